// What a package has put on this machine. Packages aren't signed, so one replaces and removes only what it brought itself. What an install
// adds disappears again unless it is kept, and what it replaced is there again: a package is installed as a whole or not at all.
#pragma once

#include <korvane3/catalog/packages/Holders.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/BegunJob.h>

class BroughtFiles : public desktop::MadeFiles
{
public:
    // Of templates the package need not be there: it stands for the folder of its name beside it. What earlier versions of the program
    // installed counts, too, and so does what another machine has put into a library that both use.
    explicit BroughtFiles (const juce::File& package);
    ~BroughtFiles();

    // Whether a file of the package may have this place: it is free, or a package of this name has brought what is there, and nobody else
    // needs that.
    bool mayHave (const juce::File& target) const;

    // Writes one there. What is there stays until the new file is whole. Then it goes to the trash, as it may have been bought, unless it is
    // the same; what the user has changed gets another name. False: the writing fails, or somebody else's file has the place.
    bool write (const juce::File& target, const std::function<bool()>& writing);
    bool makeWay (const juce::File& target, const juce::File& written);    // for whoever looks at both first
    bool moveAway (const juce::File& target);                              // to the trash, whatever comes in its place
    juce::String tellRenamed() const;    // for the user: where he finds what had to go; mostly empty

    // Nobody has changed it since, whichever machine or version of the program has installed it.
    bool isAsInstalled (const juce::File& file) const    { return contains (file) || found.contains (file) || takenOver.contains (file); }

    // Templates that were found again: a film of his can have a clip's place. It gets another name, as what he has changed does. So does a
    // project that an earlier version has moved, which gave all files the same time: he may have worked in it before.
    bool mayBeOfUser (const juce::File&) const;
    bool areFoundAgain() const    { return wereFoundAgain; }

    bool isIn (const juce::File& folder) const;    // or was, when the user uninstalled it and kept its files
    bool isAnythingThere() const;

    // Of all downloads and plug-ins that are installed. Their names and those of volumes can be the same. Reads the notes of each: whoever
    // looks through many folders asks once.
    static std::set<juce::File> ofPackages();
    static juce::String findPackageIn (const juce::File& folder);    // one that has files there, or nothing

    void keep();

    // While the program starts: what an install had replaced comes back if the program was killed before its end. The text is for the user,
    // and mostly empty.
    static juce::String settle();

    // What those have left there whom the user has uninstalled may be replaced, and goes to the trash.
    void takeOverWhatIsLeft (const juce::File& target);

    // Packages and volumes share textures and the like. These are the same as the package's, and have come with others: they stay when those
    // go. What an earlier edition of the package needed is none of its affair any more.
    void noteNeeded (const std::vector<juce::File>&);

    // They may be of another package of this name, which was bought, and is gone: they never go for good. Films that the user has kept when
    // he uninstalled it are his own from keep() on, unless this one has brought them, too. Looks and the like make way for others.
    enum Doubted { mayGo, areKept };
    void doubt (Doubted = mayGo);
    bool isKept (const juce::File&) const;    // such a film

    // The user has put another one in its place since, and it is his, also when he has given it to whoever made the package.
    bool isExchanged (const juce::File&) const;
    void lookForExchanged();    // before an install notes or writes the first one

    // The package has another folder now. What it brought that has moved, too, was added there.
    void keepMoved (const std::function<bool (const juce::File&)>& hasMoved);

    // They weren't empty, as the user has put films there. What their volume or templates bring next lies beside these again, but they are his.
    static constexpr const char *foldersLeft = "folders that downloads have left", *templatesLeft = "folders that templates have left";

    // Of these fonts, which were installed for one thing, those that no other has go when the program ends. Where others have one of that
    // family, theirs takes the place. Returned is what isn't that thing's any more.
    static std::set<juce::File> removeFonts (const std::vector<juce::File>&);

    // A removal was begun then, and cut off: see MadeFiles::findChangedSince. `whichFolder`: that of its name.
    void leaveChangedSince (juce::Time, const juce::String& whichFolder);

    // All of it, whatever folder it went to, but for what lies beside another package of its name, and for copies in other
    // places. A font goes when the program ends, as texts may still use it, and stays if other templates have it, too. The rest
    // goes to the trash, if its drive has one. What lies behind a link of the user's goes, too, but stays noted while its drive is away.
    // False: something is left that could go.
    bool removeAll();

private:
    bool isFilmKeptBefore (const juce::File&) const;    // he may have changed it since
    bool isBesideNamesake (const juce::File&) const;
    bool isInOtherCopy (const juce::File&) const;
    std::set<juce::File> known() const;
    void leaveToOthers();
    void takeOverList (const juce::File& package);         // which older versions wrote
    void takeOverTemplates (const juce::File& folder);     // of which they wrote none
    bool moveFoundToTrash();

    const juce::File package;
    const bool wereFoundAgain;                             // templates: see MadeForVolume::noteAsFound
    MadeFiles found;                                       // what is doubtful, or nobody here has noted: it may be the user's
    const Holders::Arrival arrival;
    std::optional<Holders> others;
    std::set<juce::File> earlier, doubted;                 // of these, since the last keep()
    std::set<juce::File> ledElsewhere;                     // folders of theirs whose paths now lead to others of the user's
    Doubted whatIsDoubted = mayGo;
    std::set<juce::File> cameBack;                         // noted, and missing until then
    std::optional<std::set<juce::File>> exchanged;         // since the last keep(), as soon as it is looked for

    struct Replaced
    {
        juce::File place, now;
        bool isUsers = false;                              // he had changed it, and it has another name
        bool wasNoted = false;
        juce::String linkedFolder {};                      // see desktop::BringingBack
        juce::String mark {};                              // see desktop::MovedAway
        bool isWaiting = false;                            // for its drive, which was pulled out

        juce::StringArray describe() const;                // for notes
    };

    juce::File replace (Replaced, const std::function<juce::File (const juce::File&)>& moveAway);    // where it lies then

    std::vector<Replaced> replaced;
    std::optional<desktop::BegunJob> begun;                // from the first one on
    juce::StringArray newNames;
    juce::StringArray othersAway;                          // in the trash: he may have kept them when he uninstalled the package
    juce::StringArray leftAway;                            // the same, of others
    std::map<juce::File, std::vector<juce::String>> takenOver;    // with the notes of those who had left them
};
