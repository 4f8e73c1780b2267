// What the program has put on this machine for one thing: a volume, a package, a library. Nothing else of the user's is ever replaced or
// removed: neither a name nor a place tells whose a file is, and one that has changed since isn't the program's any more. Where several
// people share a folder, neither is what belongs to another one.
#pragma once

#include <toolkit/toolkit.h>
#include <sys/types.h>

namespace desktop
{
    bool isOfFileManager (const juce::File&);    // they note their view of each folder that they have shown; nobody misses that

    class MadeFiles
    {
    public:
        // The user may have moved folders to a larger drive, and put links of his own in their places, or above them. But an archive can bring
        // such links, too. So nothing there counts as made until he has agreed: see UsersLinks. Of what no stranger chooses he isn't asked.
        enum Links { areAskedAbout, areFollowed };

        // `thing` names it for good, like "volume MY_LOOPS_D01". What was noted for it before is known at once.
        explicit MadeFiles (const juce::String& thing, Links = areAskedAbout);
        ~MadeFiles();
        JUCE_DECLARE_NON_COPYABLE (MadeFiles)

        const juce::String& getThing() const        { return thing; }
        bool isStored() const                       { return notStored.empty(); }    // false: the drive is full
        bool isEmpty() const;                       // nothing is noted: it isn't there, or was made before there were notes
        bool contains (const juce::File&) const;    // it was made for this thing, and nobody has changed it since
        bool maySuit (const juce::File&) const;     // it is noted, and as large as then: somebody may have written the same anew
        bool isAsMade (const juce::File&) const;    // and as old; or those beside it have lost their times too, as in a copied home
        bool isNoted (const juce::File&) const;     // whatever has its place now
        bool isAsMade (const juce::File& noted, const juce::File& now) const;    // the user has taken it there, and left it as it was

        // Nothing has that name, or only what was made for this thing. A link counts as somebody else's.
        bool mayWrite (const juce::File& target) const;

        // Creates the folder and those above it that are missing. False: it can't be, or something else has the name.
        bool makeFolder (const juce::File&);

        std::vector<juce::File> findLedElsewhere() const;        // by links to which the user hasn't agreed: the outermost folders
        bool leadsElsewhere (const juce::File& folder) const;
        bool isInPlace (const juce::File& folder) const;         // it was made, and is where it was, or where he has agreed

        // It lies in a folder that the user has made himself since, in the place of the one that is noted, or that another drive has there.
        bool isInAnother (const juce::File&) const;
        bool holdsWhatWasMade (const juce::File& folder) const;    // most of it
        bool isMadeAnew (const juce::File& folder) const;          // since it was noted, whatever it holds. Some drives don't tell that

        // Of a folder that others have made: where it really lies now.
        void notePlace (const juce::File& folder);
        bool isPlaceNoted (const juce::File& folder) const;

        // It was there before anything was made in it, also empty, and the user may go on using it. Nobody knows that of one that was copied,
        // or lies on a drive that doesn't tell when it was made, so it counts as such, too.
        bool heldOthers (const juce::File& folder) const;
        void noteAsOthers (const juce::File& folder);            // one that is noted, after a move to its place

        // Links around what is noted whose drive isn't connected. What lies there is neither gone nor the user's.
        std::set<juce::File> findLinksToDrivesAway() const;

        // To be called while the file still has the name under which it is written, so that no moment is left in which it is nobody's.
        void add (const juce::File& written, const juce::File& target);
        void add (const juce::File& file)    { add (file, file); }

        // The drive tells that it has changed since it was noted, though it looks as it did: a program has set its time back.
        bool wasTouched (const juce::File&) const;

        // The files, then the folders that hold nothing else by then; of all that was made, or of what lies in `folder`. No link is
        // followed. False: something of it can't be removed and stays noted. What somebody has changed stays, and is forgotten.
        bool remove (const juce::File& folder = {});
        bool remove (const std::set<juce::File>& places);    // what lies in any of them, or is one

        // A folder, or a file, has another place now, or also lies there. Where the user says so, his own folder can be the one that is there.
        enum class By { program, user };
        void moved (const juce::File& from, const juce::File& to, By = By::program);    // some of it may be still to come
        void copied (const juce::File& from, const juce::File& to, By = By::program);
        void forgetPlacesAround (const juce::File& former);    // where nothing is noted any more, and links are the user's affair

        void forget();                                       // all of it is the user's from here on, or noted for another thing
        void leave (const std::set<juce::File>&);            // these are
        void noteFor (MadeFiles& other) const;               // all of it, as it was made: no drive is asked

        // All things that have notes, one after the other. To read those of a volume takes a while, so only the wanted ones are.
        static void forEach (const std::function<void (MadeFiles&)>&, const std::function<bool (const juce::String& thing)>& isWanted = {});

        std::vector<juce::File> getFiles() const;
        std::set<juce::File> findNotedIn (const std::set<juce::File>& places) const;    // or are one of these
        juce::Time getLastNoted() const;               // when it was written down, whatever that is

        // A removal was begun then, was cut off, and is completed now. What the user has put there since, as from a backup, is his, though
        // it is the same and as old. So is what was changed by a program that gives files their time again. `whichFolder`: see Privacy.
        // If another one has that name by now, all of it is his.
        std::set<juce::File> findChangedSince (juce::Time, const juce::File& folder, const juce::String& whichFolder) const;

        // The same after a job that has made what is in these places, and was cut off when it had noted the last file.
        std::set<juce::File> findChangedSinceNoted (const std::set<juce::File>& places) const;

        std::set<juce::File> findNotedAnew() const;    // for this thing, by somebody else who has its notes

    private:
        struct Stamp
        {
            juce::int64 size = folder, time = 0;
            juce::int64 born = 0;    // when the folder was made, which tells it from another in its place, or the file was changed. 0: unknown
            static constexpr juce::int64 unlikeAny = -1;    // so it can't be known by that
            static constexpr juce::int64 folder = -1, missing = -2, somethingElse = -3;
            static constexpr juce::int64 wasThere = -4;    // a folder in which something was made. Its time tells where it really lies, too
            static constexpr juce::int64 never = -(juce::int64 (1) << 60);    // a time that no file has

            static Stamp of (const juce::File&);
            static Stamp ofFolder (const juce::File&, bool heldOthers);    // its time tells both, and where it really lies
            Stamp afterMove (const juce::File&, const juce::File& from, const juce::File& to, By) const;
            bool fits (const Stamp&) const;
            bool wasTouchedSince (const Stamp& now) const;    // though it may fit
            bool operator== (const Stamp&) const = default;
        };

        using Notes = std::map<juce::String, Stamp>;    // by path: what lies in a folder stands behind it

        bool leadsThroughLink (const juce::File&) const;
        std::optional<bool> findMostIn (const juce::File& folder) const;
        bool isSameFolder (const juce::File&, const Stamp& noted) const;
        bool fitsAfterJourney (const juce::File&, const Stamp& noted) const;
        void read();
        void note (const juce::String& path, const Stamp&);
        void append (const juce::String& path, const Stamp&);
        void change (const Notes&);    // what is missing there is forgotten
        bool removeIf (const std::function<bool (const juce::File&)>& isMeant);
        bool areTimesKept (const std::function<bool (const juce::File&)>& isMeant) const;
        void forgetIf (const std::function<bool (const juce::File&)>& isMeant);

        const juce::String thing;
        const Links links;
        const juce::File list;
        Notes notes, notStored;
        Notes places;    // of folders that others had made
        int handle = -1;

        // Many files of one folder are asked for in a row.
        struct Way
        {
            juce::File folder;
            ino_t number = 0;
            dev_t drive = 0;
            int numAgreed = 0;
            bool leadsElsewhere = false;
        };

        mutable Way last;
        mutable std::optional<juce::int64> journey;    // by how many seconds most files seem younger than they are noted. 0: there was none
        mutable std::optional<bool> timesKept;
    };

    // What all things have noted by now, whatever has become of it since. To read the notes of each takes many times as long, and lists that
    // are as they were the last time aren't read again.
    class NotesOfAll
    {
    public:
        NotesOfAll();
        std::vector<juce::String> findThings (const juce::File&) const;    // that have noted it, and rarely another one

    private:
        struct List;
        std::vector<std::shared_ptr<const List>> lists;
    };

    // A folder of the program's own, in which it works for a while. It is new, nobody else can look into it or exchange it, whoever may write
    // beside it, and it goes with all that it holds; after a crash the next start removes it.
    class WorkFolder
    {
    public:
        WorkFolder();                                      // among the user's temporary files
        explicit WorkFolder (const juce::File& beside);    // on the drive of that file, hidden, when its contents are to move there
        ~WorkFolder();
        JUCE_DECLARE_NON_COPYABLE (WorkFolder)

        bool isThere() const                      { return handle >= 0; }    // false: the drive takes none
        const juce::File& get() const noexcept    { return folder; }         // by a path that is good for as long as this lives
        juce::Array<juce::File> getContents() const;

        // Of the one in which this file was: the user has deleted the folder around it, or taken that to another drive. Both are made anew, and
        // the path stays. False: they can't be.
        static bool bringBackAround (const juce::File&);
        bool isInPlace() const;    // and has all that was written there

        // It holds files of the user's that can't be moved to their place yet: see NextInstallation::completeExchange.
        void leaveToNextStart() noexcept    { isLeft = true; }

    private:
        const juce::File outer;    // see inPlace::OwnFolder
        bool isClosed = false, isLeft = false;
        std::atomic<bool> wasGone { false };
        int handle = -1;
        juce::File folder;
    };

    // Removes a folder with all that it holds, which is only right for the program's own private ones: its temporary files, and what it
    // keeps in Folders::maker() beside the user's library. Any other is refused, and so is a link that leads out of them.
    bool removePrivateFolder (const juce::File&);
}
