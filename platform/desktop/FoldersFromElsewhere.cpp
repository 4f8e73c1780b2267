#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/DamagedFile.h>
#include <platform/InPlace.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/ShownNames.h>
#include <platform/desktop/UsersLinks.h>
#include <toolkit/OutOfReach.h>
#include <climits>
#include <fcntl.h>
#include <mutex>
#include <sys/stat.h>
#include <unistd.h>

namespace desktop::foldersFromElsewhere
{
    using juce::File;
    using juce::String;

    struct Consent
    {
        std::vector<File> places;
        File real {};                 // where it lay then: whoever can put a link in its place, it leads no further
        File otherPath {};            // the same folder without the links above it, as other settings may name it
        bool awaitsUser = false;      // see closeHere
    };

    using All = std::map<File, Consent>;

    static bool isIn (const File& folder, const File& place)    { return folder == place || folder.isAChildOf (place); }

    // The places were real ones when he agreed. What is a link now came later.
    static bool holds (const Consent& consent, const File& place)
    {
        const auto isThere = [&] (const File& agreed) { return agreed != File() && isIn (place, agreed); };
        return isThere (consent.real) || std::ranges::any_of (consent.places, isThere);
    }

    static File theFile()    { return Folders::maker().getChildFile ("FoldersFromElsewhere.xml"); }
    static File theCopy()    { return theFile().withFileExtension ("last"); }    // without the list nothing would be asked about
    static File home()       { return File::getSpecialLocation (File::userHomeDirectory); }

    // A home can be copied, or lie elsewhere one day.
    static constexpr const char* inHome = "~/";

    static void addPath (juce::XmlElement& element, const File& file, const File& around)
    {
        element.setAttribute ("path", file.isAChildOf (around) ? inHome + file.getRelativePathFrom (around) : file.getFullPathName());
    }

    static File pathIn (const juce::XmlElement& element, const File& around)
    {
        const auto path = element.getStringAttribute ("path");
        return path.startsWith (inHome) ? around.getChildFile (path.substring (2)) : File::isAbsolutePath (path) ? File (path) : File();
    }

    enum class State { whole, lost, away };    // away: it can't be read just now. Until one is whole, no link counts

    struct List
    {
        All& around (const File& folder)    // what counts for it here
        {
            const auto own = ofMachines.find (machine);
            return ofMachines[own != ofMachines.end() && own->second.contains (folder) ? machine : String()];
        }

        All folders {};                         // as they count here
        State state = State::whole;
        std::map<String, All> ofMachines {};    // with the same home, by their marks; without one: of all that have none of their own
        String machine {};                      // this one's mark
    };

    static constexpr const char *ofMachine = "machine", *awaitsUser = "awaitsUser";

    static List read()
    {
        List list { .machine = folderOrigin::markOf (Folders::maker()) };
        std::unique_ptr<juce::XmlElement> document;

        for (const auto& file : { theFile(), theCopy() })
        {
            const auto path = file.getFullPathName();
            struct stat info {};
            juce::MemoryBlock text;

            if (document != nullptr || (statWithinReach (path.toRawUTF8(), info) != 0 && errno == ENOENT))
                continue;

            const bool isRead = file.loadFileAsData (text);
            document = juce::parseXML (text.toString());
            list.state = document != nullptr ? State::whole : isRead || ! isOutOfReach (path.toRawUTF8()) ? State::lost : State::away;

            if (isRead && document == nullptr && file == theFile())
                setAside (file);
        }

        if (document == nullptr)
            return list;

        if (! theFile().exists())
            theCopy().copyFileTo (theFile());

        const auto realHome = behindLinks (home());

        for (const auto* folder : document->getChildIterator())
        {
            const auto path = pathIn (*folder, home());
            Consent consent { .otherPath = behindLinks (path.getParentDirectory()).getChildFile (path.getFileName()),
                              .awaitsUser = folder->getBoolAttribute (awaitsUser) };

            for (const auto* place : folder->getChildIterator())
                (place->hasTagName ("real") ? consent.real : consent.places.emplace_back()) = pathIn (*place, realHome);

            list.ofMachines[folder->getStringAttribute (ofMachine)][path] = consent;
        }

        list.folders = list.ofMachines[list.machine];
        list.folders.merge (All (list.ofMachines[String()]));
        return list;
    }

    // It is asked for nearly each new file, and another program of the user's may have written the list. To read it, files and folders are
    // looked up, which may ask here again. The program's last files are written when other objects are gone.
    struct Known
    {
        std::mutex oneAtATime;
        std::shared_ptr<const List> list = std::make_shared<const List> (List { .state = State::away });
        std::optional<std::array<juce::int64, 4>> state;    // of the file that was read
    };

    static Known& theKnown()
    {
        static auto& known = *new Known();
        return known;
    }

    static std::array<juce::int64, 4> stateOfFile()
    {
        struct stat info {};
        return statWithinReach (theFile().getFullPathName().toRawUTF8(), info) != 0
                   ? std::array<juce::int64, 4>()
                   : std::array<juce::int64, 4> { (juce::int64) info.st_ino, info.st_size, info.st_mtim.tv_sec, info.st_mtim.tv_nsec };
    }

    // What was known before still holds when it can't be read any more.
    static std::shared_ptr<const List> getList()
    {
        auto& known = theKnown();
        const auto state = stateOfFile();
        thread_local bool isReading = false;

        if (const std::lock_guard hold (known.oneAtATime); state == known.state || isReading)
            return known.list;

        isReading = true;
        const auto fresh = read();
        isReading = false;
        const std::lock_guard hold (known.oneAtATime);

        if (fresh.state == State::whole || known.list->state != State::whole)
            known.list = std::make_shared<const List> (fresh);

        if (fresh.state != State::away)
            known.state = state;

        return known.list;
    }

    static bool store (const List& list)
    {
        juce::XmlElement document ("folders");
        const auto realHome = behindLinks (home());

        for (const auto& [machine, all] : list.ofMachines)
            for (const auto& [folder, consent] : all)
            {
                auto* element = document.createNewChildElement ("folder");
                addPath (*element, folder, home());
                addPath (*element->createNewChildElement ("real"), consent.real, realHome);

                if (machine.isNotEmpty())
                    element->setAttribute (ofMachine, machine);

                if (consent.awaitsUser)
                    element->setAttribute (awaitsUser, true);

                for (const auto& place : consent.places)
                    addPath (*element->createNewChildElement ("place"), place, realHome);
            }

        const bool isStored = UnfinishedFile::write (theCopy(), document) && UnfinishedFile::write (theFile(), document);

        if (! isStored)
            juce::Logger::writeToLog (theFile().getFullPathName() + " can't be written: " + String (strerror (errno)));

        return isStored;
    }

    // The folder can itself be a link, and lead to where he hasn't agreed.
    static Consent consentFor (const File& folder, const Consent& before)
    {
        const auto itself = behindLinks (folder.getParentDirectory()).getChildFile (folder.getFileName()), real = behindLinks (folder);
        return { .places = before.places, .real = holds (before, real) ? real : itself, .awaitsUser = before.awaitsUser };
    }

    bool takeOver (const std::vector<File>& folders, const std::vector<File>& placesOutside)
    {
        auto list = *getList();

        for (const auto& folder : folders)
            list.around (folder)[folder] = consentFor (folder, { placesOutside });

        return list.state != State::away && store (list);    // it would lose what it holds
    }

    bool closeHere (const std::vector<File>& folders)
    {
        auto list = *getList();
        auto& consents = list.ofMachines[folderOrigin::markOf (Folders::maker())];

        for (const auto& folder : folders)
            consents[folder] = consentFor (folder, { .awaitsUser = true });

        return list.state != State::away && store (list);
    }

    std::vector<File> getClosed()
    {
        std::vector<File> folders;

        for (const auto& [folder, consent] : getList()->folders)
            if (consent.awaitsUser)
                folders.push_back (folder);

        return folders;
    }

    void forget (const std::vector<File>& folders)
    {
        auto list = *getList();
        size_t numKnown = 0;

        for (auto& [machine, all] : list.ofMachines)
            for (const auto& folder : folders)
                numKnown += all.erase (folder);

        if (numKnown > 0 || list.state == State::lost)
            store (list);
    }

    void moved (const File& from, const File& to)
    {
        auto list = *getList();
        bool isAny = false;

        for (auto& [machine, consents] : list.ofMachines)
        {
            All all, after;

            for (const auto& [folder, consent] : consents)
                if (isIn (folder, from))
                {
                    const auto now = to.getChildFile (folder.getRelativePathFrom (from));
                    isAny = true;

                    if (machine != list.machine || ! list.folders.contains (now))    // what he has just agreed to for the new place holds
                        after.emplace (now, consentFor (now, consent));
                }
                else
                    all.emplace (folder, consent);

            all.merge (after);
            consents = all;
        }

        if (isAny)
            store (list);
    }

    bool contain (const File& folder)
    {
        const auto list = getList();
        return list->state != State::whole || list->folders.contains (folder);
    }

    std::vector<File> getAll()
    {
        std::vector<File> folders;

        for (const auto& [machine, all] : getList()->ofMachines)
            for (const auto& [folder, consent] : all)
                folders.push_back (folder);

        return folders;
    }

    // Also of one that isn't there yet. No file: a link leads nowhere, or so far that nobody can say where to.
    static File realPlaceOf (const File& folder)
    {
        const int handle = ::open (folder.getFullPathName().toRawUTF8(), O_PATH | O_DIRECTORY | O_CLOEXEC);

        if (handle < 0)
        {
            const auto above = errno == ENOENT && ! folder.isSymbolicLink() && ! folder.isRoot() ? realPlaceOf (folder.getParentDirectory())
                                                                                                 : File();
            return above != File() ? above.getChildFile (folder.getFileName()) : above;
        }

        const auto place = inPlace::asNamed (inPlace::behindHandle (handle));
        close (handle);
        return place;
    }

    static File findPlace (const File& folder)
    {
        return answerWithinReach<File> (folder.getFullPathName().toRawUTF8(), [=] { return realPlaceOf (folder); });
    }

    // The home and the program's own folders may lie behind some of the user's.
    static bool isWithoutLinks (const File& folder, const File& place)
    {
        const auto named = inPlace::asNamed (folder);
        const auto own = { Folders::maker(), Folders::settings(), Folders::cache() };
        return place == named || std::ranges::any_of (own, [&] (auto& one) { return isIn (named, one); })
            || (isIn (named, home()) && place == findPlace (home()).getChildFile (named.getRelativePathFrom (home())));
    }

    // Of folders in each other the innermost one.
    static const All::value_type* findAround (const File& folder, const All& all)
    {
        const auto found = std::find_if (all.rbegin(), all.rend(), [&] (auto& one)
        {
            return isIn (folder, one.first) || isIn (folder, one.second.otherPath);
        });
        return found != all.rend() ? &*found : nullptr;
    }

    bool agreeTo (const File& folder, const File& place)
    {
        auto list = *getList();
        const auto* found = findAround (folder, list.folders);

        if (found == nullptr)
            return true;

        list.around (found->first)[found->first].places.push_back (place);
        return list.state != State::away && store (list);
    }

    // With the folder around it, say, to a larger drive. He has said that the links in their places are his.
    static bool isMovedByUser (const File& library, const File& place)
    {
        return usersLinks::leadTo (library) && isIn (place, usersLinks::findPlace (library));
    }

    // Where it lies may be known, also of what a link to a file leads to.
    static bool isAgreedTo (const File& folder, File& place)
    {
        const auto list = getList();
        const auto* found = findAround (folder, list->folders);

        if (found == nullptr && list->state == State::whole)
            return true;

        place = place != File() ? place : findPlace (folder);

        if (found == nullptr)    // it could be in any, until the user chooses his once more
            return isWithoutLinks (folder, place);

        return holds (found->second, place) || (place != File() && isMovedByUser (found->first, place));
    }

    // The log is a file, too, and may ask here again.
    static void log (const File& file, const std::function<String()>& why)
    {
        static auto& oneAtATime = *new std::mutex();
        static auto& told = *new std::set<File>();
        const auto isNew = [&]
        {
            const std::lock_guard hold (oneAtATime);
            return told.insert (file).second;
        };

        if (isNew())
            juce::Logger::writeToLog (why());
    }

    // Most files come and go in rows. Two folders can be called so that a hash takes them for one.
    bool mayChangeIn (const File& folder)
    {
        constexpr juce::uint32 holdsForMs = 100;
        thread_local std::array<char, PATH_MAX> agreed {};
        thread_local juce::uint32 whenAsked = 0;
        const auto now = juce::Time::getMillisecondCounter();
        const auto& path = folder.getFullPathName();

        if (now - whenAsked < holdsForMs && path == agreed.data())
            return true;

        if (File place; ! isAgreedTo (folder, place))
        {
            log (folder, [&] { return tellWhyNot (folder); });
            errno = ELOOP;
            return false;
        }

        if (path.getNumBytesAsUTF8() < agreed.size())
        {
            path.copyToUTF8 (agreed.data(), agreed.size());
            whenAsked = now;
        }

        return true;
    }

    bool mayWriteBehind (const File& file, const File& folder)
    {
        auto place = folder, target = behindLinks (file);    // he can have agreed to that one alone

        if (isAgreedTo (file.getParentDirectory(), place)
             || (target.getParentDirectory() == folder && isAgreedTo (file.getParentDirectory(), target)))
            return true;

        log (file, [&] { return file.getFullPathName() + " came from elsewhere, and leads to " + folder.getFullPathName()
                              + ". What lies there isn't written."; });
        errno = ELOOP;
        return false;
    }

    String tellWhyNot (const File& folder)
    {
        File place;

        if (isAgreedTo (folder, place))
            return {};

        const auto list = getList();
        const auto* around = findAround (folder, list->folders);
        return asShown (folder) + " leads " + (place != File() ? "to " + asShown (place) : String ("elsewhere"))
             + ", and you haven't agreed that Korvane writes there. To do so, choose "
             + (around != nullptr ? asShown (around->first) : String ("the same folder"))
             + " once more in Korvane 3 > Preferences... > Catalog, or, if it is a volume's, with \"Assign Folder\" in the Catalog "
               "Manager.";
    }

    String withReason (const String& message, const File& folder)
    {
        const auto why = tellWhyNot (folder);
        const bool isForSettings = why.isEmpty() && leadsAmongSettings (folder);
        return message + (isForSettings ? " " + tellSettings (folder) : why.isNotEmpty() ? " " + why : String());
    }
}
