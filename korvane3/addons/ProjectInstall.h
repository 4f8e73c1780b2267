// Installs a package of templates, what lies beside it on its disc, or all members of a collection: files first, then the catalog.
#pragma once

#include <korvane3/addons/HostTemplates.h>
#include <korvane3/addons/PlugInInstallThread.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <markupscan/ForeignXml.h>

class ProjectInstall
{
public:
    explicit ProjectInstall (PlugInInstallThread&);

    // False: nothing is left of it. The thread has the reason, if the user is to hear one.
    bool InstallAEFile();

private:
    // What the catalog learns of a member.
    struct Registration
    {
        ContentInstall content;
        std::unique_ptr<juce::XmlElement> filters, folders;
    };

    bool isFolderFree();
    bool takesPlaceOf (const ContentInstall&);    // of a volume that the user has
    bool installMembers();
    bool installMember (const juce::File&, double share);
    void leaveOut (const juce::File& target);            // and name it
    bool installSource (const QFFileReader&, juce::XmlElement&, RoomToUnpack&, double share);
    juce::XmlElement& addToDescription (const char* kind, const juce::XmlElement&);
    bool isUsersOwn (const juce::File& target, const std::function<std::unique_ptr<juce::InputStream>()>& openFresh);
    void takeOverWhatWasLeft();
    bool mustStay (const juce::File&) const;             // whatever the member has in its place
    bool isAwaited (const juce::XmlElement& source) const;
    bool makeWay (const juce::File& target, const juce::File& written);    // false: the user hears what is in the way
    bool write (const juce::File& target, const std::function<bool()>& writing);    // what is there stays until the new file is whole
    bool areOthersInstalled (const QFFileReader&) const;
    void lookForOthers (const QFFileReader&, const juce::XmlElement& sources);
    void leaveOthers();
    juce::String tellOthers() const;
    void describe (const QFFileReader&);
    std::unique_ptr<juce::XmlElement> parse (const juce::String& document);
    bool hasTooLongDocuments() const                     { return bytesOfDocuments > xml::largestForeignDocument; }

    bool CopySources();
    bool hasMovieHeaders() const;
    bool copyMovieHeaders();
    bool copy (const juce::File& from, const juce::File& to);

    void notePackage() const;
    void placeDiscPicture();
    bool writeToCatalog();
    void keepEarlierProjects();
    void installFonts();

    PlugInInstallThread& thread;
    const AddOnPackage& package;
    const ProductDetail& detail;
    const ForeignName folderName;
    const juce::File packageFolder;
    const bool needsAllDiscs;
    const ForeignName headersPath;                       // beside the package, and in its folder

    BroughtFiles brought;
    juce::String note;                                   // for the user, once all is installed
    juce::StringArray leftOut;                           // programs, whatever they are called
    bool isFolderLeft = false;                           // by an uninstall, with the films that the user makes of them
    juce::StringArray ofUser;                            // what he has there, in places of theirs
    std::set<juce::File> leftBehind;                     // the same as theirs: it becomes theirs once all is installed
    HostTemplates hostTemplates { package, brought, thread.place.keepExisting, note };
    std::unique_ptr<juce::XmlElement> project;           // of all members
    std::map<int, std::vector<juce::XmlElement*>> onOtherDiscs;
    std::vector<Registration> registrations;
    juce::int64 bytesOfDocuments = 0;                    // of all members: they are kept until the end, and take many times that

    // What the members before have brought. One that only lies beside the opened package may be anybody's: it adds to this, and takes
    // the place of nothing.
    std::map<juce::File, bool> installedFiles;           // true: such a one has brought it
    std::set<juce::String> installedSources, installedItems, installedProjects;
    std::set<juce::String> awaitedSources;               // from other discs
    std::set<juce::String> awaitedFiles;                 // in small letters: they are found by any
    bool isOnlyBeside = false, isOfAnybody = false;      // the second: not on the same disc
    std::set<const juce::XmlElement*> describedByAnybody;

    bool areOnlyFilesThere = false;                      // of templates of this name: the user has kept them, as his projects need them

    // Templates of this name are installed already, and other ones. They may have been bought: those in the same folder go to the trash,
    // and those in another one stay there.
    bool areOthersOutOfWay = false;
    juce::File folderOfOthers;

    double share = 1;                                    // of the whole install, for each member
};
