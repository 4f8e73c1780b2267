// What the catalog knows of packages and training videos: an install writes it. An id is unique only within its package. Any thread.
#pragma once

#include <korvane3/catalog/packages/PackageDescription.h>
#include <qffcodec/ContainerLayout.h>

// What is installed, under which name and where.
struct ContentInstall
{
    std::vector<TzDownloadParserContent> contents;
    juce::File package;
    std::optional<TzDownloadType> type;                    // none: each item says its own
    juce::String digest;                                   // by which it is known again; empty for what the program keeps itself

    // The parts of a collection go by one key in place of their file's name, and add to what the others brought.
    juce::String packageKey;

    // Of template packages, which become volumes of their line.
    const juce::XmlElement* filters = nullptr;
    bool mergesFilters = false;                            // the sets of an earlier install stay
    std::map<juce::String, const juce::XmlElement*> discs; // by item: where its sources and previews lie
    juce::String volumeType;
    double totalPreviewSize = 0, totalSize = 0;

    juce::String getKey() const            { return packageKey.isNotEmpty() ? packageKey : package.getFileNameWithoutExtension(); }
    juce::String getNameInRows() const     { return getKey() + package.getFileExtension(); }
};

namespace KorvaneDB
{
    inline constexpr int trainingType = 16;                // beside the values of TzDownloadType

    // Takes the place of what the catalog had of the package. False: nothing was changed.
    bool InstallDownloadedContent (const ContentInstall&);
    bool UnInstallDownloadedContent (const juce::String& packageFile);
    bool UnInstallDownloadedContents (const juce::StringArray& packageFiles);
    bool IsDownloadedContentExistsInDB (const juce::String& packageFile);

    // A downloaded font that the user has, and to which these say that they belong, or one of these volumes. Any package can say so. Empty:
    // there is none.
    juce::String findFontOfUser (const std::vector<TzDownloadParserContent>&, const std::set<juce::String>& volumes);

    // Takes the videos of a description, and nothing else of it. Those that replace older ones are noted, with their pages.
    bool UpdateTzTrainingContents (const std::vector<TzDownloadParserContent>&, juce::StringPairArray& reInstalled);
    bool IsTzTrainingItemExistsInDB (const juce::String& itemId);

    int GetTotalTzDownloadItemsFromDB();
    bool isTzDProduct (const juce::String& productName);
    juce::String GetQDKItemDisplayName (int itemIdentifier, const juce::String& packageFile);

    bool RelocateWatchFolder (const juce::File& oldFolder, const juce::File& newFolder);    // of all packages there

    juce::StringPairArray PopulateAllQFF();                                                 // folders by package; no plug-ins, no videos

    // Nothing in the program calls these.
    bool RelocateContent (const juce::String& packageFile, const juce::File& newFolder);
    juce::StringArray GetContentsOnWatchFolderPath (const juce::File& folder);              // names of packages

    // The package that the user has under this name is no edition of it, by its items. Anybody can choose the name.
    bool areOthersInstalled (const ContentInstall&);

    // As it was at some moment. What is downloaded anew under the same name is another one, and so is what was copied on.
    struct SeenPackage
    {
        SeenPackage (const juce::File&);    // now
        juce::File file;
        juce::int64 size, written;
    };

    // Files that the user was asked about. The catalog remembers them, so that all are offered again when it is lost.
    bool wasOffered (const SeenPackage&);
    bool isCopyOfOffered (const SeenPackage&);    // the same, or one with a time of its own
    void noteAsOffered (const SeenPackage&);

    // Gives a catalog of an earlier version of the program what these need.
    bool upgradeDownloadTables();
}
