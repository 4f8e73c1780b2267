#include <platform/desktop/Installation.h>
#include <platform/FileMode.h>
#include <platform/FileTags.h>
#include <platform/InPlace.h>
#include <platform/MadeFiles.h>
#include <platform/SamePeople.h>
#include <platform/ZeroEnded.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/MakersFiles.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/Signature.h>
#include <platform/desktop/Replacement.h>
#include <platform/desktop/Trash.h>
#include <csignal>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;
    using juce::StringArray;

    static juce::Array<File> allBelow (const File& folder)
    {
        return folder.findChildFiles (File::findFilesAndDirectories, true, "*", File::FollowSymlinks::no);
    }

    static File samePlaceIn (const File& folder, const File& installed)
    {
        return folder.getChildFile (installed.getRelativePathFrom (Folders::installation()));
    }

    File Installation::patchRecord()    { return Folders::installation().getChildFile ("versionCheck.xml"); }

    static bool isListed (const File& entry)
    {
        const auto folder = entry.getParentDirectory();
        return folder.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no).contains (entry);
    }

    // What can't be read would be missing in the next installation, and what only a colleague may change would be this user's in it.
    static bool canBeKept (const File& entry)
    {
        struct stat info {};
        const auto* path = entry.getFullPathName().toRawUTF8();

        if (lstat (path, &info) != 0)    // it has gone meanwhile, or its name isn't in UTF-8, and nothing could copy it
            return ! isListed (entry);

        if (S_ISLNK (info.st_mode))
            return true;

        return access (path, R_OK | (S_ISDIR (info.st_mode) ? X_OK : 0) | (isOursOrSystems (info) ? 0 : W_OK)) == 0;
    }

    File Installation::findObstacle()
    {
        const auto folder = Folders::installation();

        if (! patchRecord().existsAsFile() || ! folder.hasWriteAccess() || ! folder.getParentDirectory().hasWriteAccess())
            return folder;

        // What is mounted in it would move along, and a copy lie in its place. A drive's own folder can't be replaced.
        if (const auto drive = isMountPoint (folder) ? folder : findMountIn (folder); drive != File())
            return drive;

        const auto all = allBelow (folder);
        const auto* kept = std::find_if_not (all.begin(), all.end(), canBeKept);

        if (kept != all.end())
            juce::Logger::writeToLog ("The installation can't be replaced, as it holds " + kept->getFullPathName());

        return kept == all.end() ? File() : *kept;
    }

    bool Installation::canBeReplaced()    { return findObstacle() == File(); }

    String Installation::versionIn (const File& folder)
    {
        return samePlaceIn (folder, Folders::resources (Program::korvane).getChildFile ("version.txt")).loadFileAsString().trim();
    }

    String Installation::version()          { return versionIn (Folders::installation()); }
    juce::int64 Installation::identity()    { return (juce::int64) Folders::installation().getFileIdentifier(); }

    juce::int64 Installation::size()
    {
        juce::int64 bytes = 0;

        for (auto& file : allBelow (Folders::installation()))
            if (! file.isSymbolicLink() && ! file.isDirectory())
                bytes += file.getSize();

        return bytes;
    }

    void copyWithoutLinks (const File& source, const File& dest, const std::function<bool()>& goesOn)
    {
        // The user finds his files by their times, and so does the program.
        const juce::ScopeGuard dated { [&, time = source.getLastModificationTime()] { dest.setLastModificationTime (time); } };

        if (! source.isDirectory() || dest == source || dest.isAChildOf (source))
        {
            if (! source.existsAsFile())
                copy (source, dest);    // or it tells why it can't be
            else if (! copyFile (source, dest, [&] (double) { return goesOn(); }))
                fail ("Was told to stop copying", source, ECANCELED);

            return copyTags (source, dest);
        }

        createFolderLike (source, dest);

        for (auto& entry : source.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
            if (const FileMode kind (entry); kind.isFile() || kind.isFolder())    // pipes and sockets hold nothing
                copyWithoutLinks (entry, File (dest.getFullPathName() + "/" + entry.getFileName()), goesOn);
    }

    static File deliveredList (const File& installation)
    {
        return samePlaceIn (installation, Folders::resources (Program::korvane).getChildFile ("Delivered.txt"));
    }

    static juce::int64 nanoseconds (const timespec& time)    { return time.tv_sec * 1'000'000'000LL + time.tv_nsec; }

    NextInstallation::Files NextInstallation::filesIn (const File& folder)
    {
        Files files;
        const auto delivered = deliveredList (folder);    // follows the others

        struct stat info {};

        for (auto& file : allBelow (folder))
            if (lstat (file.getFullPathName().toRawUTF8(), &info) == 0 && S_ISREG (info.st_mode) && file != delivered)
                files[file.getRelativePathFrom (folder)] = { nanoseconds (info.st_mtim), nanoseconds (info.st_ctim) };

        return files;
    }

    static void checkObstacle()
    {
        const auto obstacle = Installation::findObstacle();

        if (obstacle != File() && ! obstacle.exists() && ! obstacle.isSymbolicLink())
            throw Error (("Please give " + obstacle.getFullPathName() + " another name: it has letters that can't be read.").toStdString());

        if (obstacle != File())
            fail ("Can't replace", obstacle, EACCES);
    }

    // Until the exchange nobody else looks in: what is unpacked there can be the user's, and has no modes of its own yet.
    NextInstallation::NextInstallation (Start s, const std::function<bool()>& goesOn)
        : work (Folders::installation()), folder (work.get().getChildFile (Folders::installation().getFileName())), start (s),
          before (filesIn (Folders::installation()))
    {
        checkObstacle();

        // Others couldn't save anything until it is given up.
        if (const auto free = Folders::installation().getBytesFreeOnVolume(); start == asCopy && free > 0 && free < Installation::size())
            fail ("Can't copy", Folders::installation(), ENOSPC);

        if (! work.isThere() || ! inPlace::makeFolder (folder, 0700))
            fail ("Can't make a folder beside", Folders::installation());

        if (start == asCopy)
            copyWithoutLinks (Folders::installation(), folder, goesOn);

        copied = filesIn (folder);

        // What the user has put there meanwhile comes along with the exchange, as it is then.
        std::erase_if (copied, [&] (auto& file) { return ! before.contains (file.first) && folder.getChildFile (file.first).deleteFile(); });
    }

    juce::int64 NextInstallation::identity() const    { return (juce::int64) folder.getFileIdentifier(); }

    static constexpr auto allPrograms = { Program::korvane, Program::updates, Program::downloads, Program::rollBack, Program::diagnostics };

    static constexpr const char* trialOfStart = "--can-start";

    bool Installation::isTrialOfStart (int numArguments, const char* const* arguments)
    {
        return numArguments == 2 && arguments[1] == std::string_view (trialOfStart);
    }

    bool Installation::canStartIn (const File& folder)
    {
        constexpr int longestSeconds = 10;    // the program's end can wait for it
        return std::ranges::all_of (allPrograms, [&] (auto which)
        {
            const auto program = samePlaceIn (folder, Programs::file (which));
            return ! program.exists() || Programs::run (program, { trialOfStart }, {}, longestSeconds) == 0;
        });
    }

    // What updates have brought, a line for each. With this one it also has what the last one has changed among the programs.
    static constexpr const char *broughtRecord = ".brought", *withChanges = "*";

    // What else lies in the installation the user has put there, or an update that noted it.
    static bool isOfPrograms (const String& path)
    {
        const auto topmost = path.upToFirstOccurrenceOf ("/", false, false);
        return topmost == "Frameworks" || path == Installation::patchRecord().getFileName()
            || std::ranges::any_of (allPrograms, [&] (auto program) { return topmost == Programs::bundle (program); });
    }

    // The user has saved something among the programs since an update, and the backup has it as it was before. He gets both: somebody may
    // also have spoiled a program. Who copies a file can leave it its old time, and an update isn't quite done when it writes the record.
    // When the whole installation was copied, or got other rights, so did the record.
    static bool isSince (const std::pair<juce::int64, juce::int64>& record, const std::pair<juce::int64, juce::int64>& changed)
    {
        constexpr juce::int64 minute = 60'000'000'000;
        return changed.first > record.first || changed.second - minute > std::max (record.first, record.second);
    }

    // Where the program looks for pictures to lay over others, and for sounds, he may have put his own. The build lists those that it delivers:
    // the times of files don't tell them apart once all were copied. Earlier ones listed no sounds.
    static bool isMediumOfUser (const File& installed, const String& path)
    {
        const auto file = installed.getChildFile (path);
        return std::ranges::any_of (std::array { "Overlays", "Alert_sfx" }, [&] (const String& kind)
        {
            const auto place = path.upToFirstOccurrenceOf ("/" + kind + "/", false, false);
            const auto list = installed.getChildFile (place + "/" + kind + ".txt");
            return place != path && file.existsAsFile() && (kind == "Overlays" || list.existsAsFile())
                && ! list.loadFileAsString().contains (digestOf (file));
        });
    }

    // The programs' files as they were delivered, or as updates have brought them: "digest  path" for each. The build writes the first
    // list, and an update the next. What isn't in it the user has put there, or changed. Earlier versions have none: there only his media
    // are known.
    struct Delivered
    {
        explicit Delivered (const File& folder) : installation (folder)
        {
            for (const auto& line : juce::StringArray::fromLines (deliveredList (folder).loadFileAsString()))
                if (const auto path = line.fromFirstOccurrenceOf ("  ", false, false); path.isNotEmpty())
                    digests[path] = line.upToFirstOccurrenceOf (" ", false, false);
        }

        // Nobody puts the record of patches there but installs and updates, which write it anew, and the build doesn't list it.
        bool lack (const String& path) const
        {
            if (path == Installation::patchRecord().getFileName())
                return false;

            if (digests.empty())
                return isMediumOfUser (installation, path);

            const auto file = installation.getChildFile (path);
            const auto known = digests.find (path);
            return file.existsAsFile() && (known == digests.end() || (known->second != digestOf (file) && ! isCode (file)));
        }

        // A patch may have changed it in its place, or an update have brought the list, but not all that the list names.
        static bool isCode (const File& file)
        {
            char start[4] {};
            return juce::FileInputStream (file).read (start, sizeof (start)) == sizeof (start) && std::memcmp (start, "\177ELF", 4) == 0;
        }

        void write (const File& next) const
        {
            String text;

            for (const auto& [path, digest] : digests)
                text << digest << "  " << path << "\n";

            if (text.isNotEmpty())
                replaceFile (deliveredList (next), text.toStdString());
        }

        const File installation;
        std::map<String, String> digests;
    };

    bool Installation::isOfUser (const File& folder, const File& entry)
    {
        const auto installed = Folders::installation();
        const MakersFiles makers;

        const auto isHis = [&] (const File& file)
        {
            const auto path = file.getRelativePathFrom (folder);
            const auto before = installed.getChildFile (path);
            return isOfPrograms (path) ? isMediumOfUser (installed, path)
                                       : before.exists() && ! makers.contain (before);    // what isn't there an update has just brought
        };

        if (! entry.isDirectory())
            return isHis (entry);

        // Among the programs his overlays and sounds come along, whatever becomes of their folder.
        return ! isOfPrograms (entry.getRelativePathFrom (folder))
            && std::ranges::any_of (entry.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no), isHis);
    }

    static bool isSameFile (const File& a, const File& b)    { return a.getFileIdentifier() == b.getFileIdentifier(); }

    // Whoever is writing it goes on in the same one, and a colleague's remains his. Some drives give a file no second name: then it is a copy.
    static bool keepSameFile (const File& installed, const File& next)
    {
        if (isSameFile (installed, next))    // another name of it wouldn't take this one's place
            return true;

        const auto fresh = next.getSiblingFile (juce::Uuid().toString());

        if (! next.getParentDirectory().createDirectory() || ! inPlace::link (installed, fresh))
            return false;

        const bool isKept = FileMode (fresh).isFile() && inPlace::rename (fresh, next);

        if (! isKept)
            inPlace::remove (fresh);

        return isKept;
    }

    // The user's file can have the name that a folder had, or the other way round. What the next installation has there gets another one.
    static void makeWayFor (const File& his, const File& next)
    {
        const auto putAside = [] (const File& other) { inPlace::rename (other, other.getNonexistentSibling()); };

        if (his.isDirectory() && ! inPlace::remove (his))
            putAside (his);

        for (auto around = his.getParentDirectory(); around.isAChildOf (next); around = around.getParentDirectory())
            if (around.existsAsFile())
                putAside (around);
    }

    // An update notes in the installation what it brought there, so that a roll-back can tell that from what the user has added. Colleagues
    // who share the installation can write such a note too, so what lies beside the programs only goes when this user's notes know it.
    juce::StringArray NextInstallation::keepWhatIsTheUsers (const Files& now) const
    {
        constexpr const char *settings = "Installation.xml", *record = broughtRecord;
        const auto installed = Folders::installation();
        const Delivered delivered (installed);
        MakersFiles makers;
        const auto next = filesIn (folder);
        auto brought = juce::StringArray::fromLines (installed.getChildFile (record).loadFileAsString());

        const auto isTheUsers = [&] (const String& path, const State& changed)
        {
            if (path == record)
                return false;

            if (start == asCopy)
                return isOfPrograms (path) ? ! next.contains (path) && (! before.contains (path) || delivered.lack (path))
                                           : ! before.contains (path) || before.at (path) != changed;

            // Updates from before there was a record brought nothing that lies beside the programs.
            return isOfPrograms (path) ? now.contains (record) && ! next.contains (path)
                                             && (! brought.contains (path) || delivered.lack (path))
                                       : ! (brought.contains (path) && makers.contain (installed.getChildFile (path)));
        };

        const auto isTakenAway = [&] (const String& path) { return ! isOfPrograms (path) && before.contains (path) && ! now.contains (path); };

        for (const auto& [path, changed] : next)
            if (start == asCopy && isTakenAway (path))    // by the user, since the copy was made
                folder.getChildFile (path).deleteFile();

        for (const auto& [path, changed] : now)
            if (isTheUsers (path, changed))
            {
                makeWayFor (folder.getChildFile (path), folder);

                // A copy of a new film would hold up the program's end.
                if (isOfPrograms (path) || ! keepSameFile (installed.getChildFile (path), folder.getChildFile (path)))
                    copyWithoutLinks (installed.getChildFile (path), folder.getChildFile (path));
            }

        juce::StringArray renamed;
        const auto keepAs = [&] (const File& his, const File& place)
        {
            copyWithoutLinks (his, place);
            renamed.add (place.getRelativePathFrom (folder));
        };

        if (start == empty)
        {
            for (const auto& [path, changed] : now)
                if (const auto earlier = folder.getChildFile (path), later = installed.getChildFile (path);
                    isOfPrograms (path) && next.contains (path) && ! later.hasIdenticalContentTo (earlier)
                     && (delivered.lack (path) || (now.contains (record) && isSince (now.at (record), changed))
                          || (brought.contains (withChanges) && ! brought.contains (path))))    // between the backup and the update
                    keepAs (later, earlier.getNonexistentSibling());

            if (! now.contains (settings))
                folder.getChildFile (settings).deleteFile();

            for (const auto& [path, changed] : now)
                if (! isOfPrograms (path) && isTheUsers (path, changed))
                    keepSameFile (installed.getChildFile (path), folder.getChildFile (path));

            return renamed;
        }

        auto nowDelivered = delivered.digests.empty() ? Delivered (folder) : delivered;
        std::set<String> replaced { record };

        for (const auto& [path, changed] : next)
        {
            const auto file = folder.getChildFile (path), earlier = installed.getChildFile (path);

            if (isTakenAway (path) || ! file.existsAsFile())    // it has made way for a folder of his
                continue;

            const auto copy = copied.find (path);
            const bool isUntouched = copy != copied.end() && copy->second == changed;    // else the user may have gone on with his since
            const bool wasReplaced = ! isUntouched && ! file.hasIdenticalContentTo (earlier)
                                  && (isOfPrograms (path) ? delivered.lack (path) : before.contains (path));

            if (wasReplaced)
                replaced.insert (path);

            if (wasReplaced && ! makers.contain (earlier))    // the update brings something by the name of his
                keepAs (earlier, file.getNonexistentSibling());

            const bool isChanged = wasReplaced || (isOfPrograms (path) && ! isUntouched && ! file.hasIdenticalContentTo (earlier));

            if (before.contains (path) ? ! isChanged : file.hasIdenticalContentTo (earlier))    // he may have saved it since
                continue;

            brought.addIfNotAlreadyThere (path);

            if (! isOfPrograms (path))
                makers.add (file);
            else if (! nowDelivered.digests.empty())
                nowDelivered.digests[path] = digestOf (file);
        }

        for (const auto& [path, changed] : now)
            if (const auto file = folder.getChildFile (path); ! isOfPrograms (path) && ! replaced.contains (path) && file.existsAsFile())
                keepSameFile (installed.getChildFile (path), file);

        nowDelivered.write (folder);
        brought.addIfNotAlreadyThere (withChanges);
        replaceFile (folder.getChildFile (record), brought.joinIntoString ("\n").toStdString());
        return renamed;
    }

    // Those that hold only links come with no file. One that the user has moved away since the copy was made has none left in the copy, and
    // gives its name to the link that he may have put there.
    static void keepFoldersOfTheUser (const File& installed, const File& next)
    {
        const auto foldersIn = [] (const File& root)
        {
            auto all = allBelow (root);
            all.removeIf ([&] (auto& entry) { return ! FileMode (entry).isFolder() || isOfPrograms (entry.getRelativePathFrom (root)); });
            std::sort (all.begin(), all.end(), [] (auto& a, auto& b) { return a.getFullPathName() < b.getFullPathName(); });
            return all;
        };

        const auto his = foldersIn (installed);    // none that a link leads to

        for (const auto& folder : his)
            if (const auto again = samePlaceIn (next, folder); ! again.exists())
                createFolderLike (folder, again);

        auto made = foldersIn (next);

        for (int i = made.size(); --i >= 0;)    // the inner ones first
            if (! his.contains (installed.getChildFile (made[i].getRelativePathFrom (next))))
                made[i].deleteFile();           // unless it holds something
    }

    // Others may use the program too, whatever this user's mask and group are, and its owner can still replace it.
    static void openToSamePeople (const File& file, const File& installed)
    {
        if (isSameFile (file, installed))
            return;

        const FileMode own (file), before (installed);
        const bool isNew = own.isFile() != before.isFile() || own.isFolder() != before.isFolder();
        letSamePeopleIn (file, isNew ? behindLinks (Folders::installation()) : installed);
    }

    // The installation is away for a moment: beside its place, as a loss of power in that moment would have the next start remove it with
    // the work folder. A kill would leave no program at all, so another process does it, which a log-out doesn't end either. It keeps the
    // locks of this one, and no start comes between. As a copy of it, it may only ask the system.
    static int changePlacesInSteps (const File& next, const File& installed)
    {
        const int from = inPlace::openFolderOf (next), to = inPlace::openFolderOf (installed);
        const juce::ScopeGuard closing { [=] { close (from); close (to); } };
        const auto brought = next.getFileName().toStdString(), name = installed.getFileName().toStdString();
        const auto aside = "." + name + "-" + juce::Uuid().toString().toStdString();

        const auto rename = [] (int folder, const std::string& old, int newFolder, const std::string& newName)
        {
            return renameat (folder, old.c_str(), newFolder, newName.c_str()) == 0 ? 0 : errno;
        };

        sigset_t all, before;
        sigfillset (&all);
        pthread_sigmask (SIG_SETMASK, &all, &before);
        const auto process = fork();

        if (process == 0)
        {
            int error = rename (to, name, to, aside);

            if (error == 0)
            {
                error = rename (from, brought, to, name);
                error == 0 ? rename (to, aside, from, brought) : rename (to, aside, to, name);
            }

            _exit (error);
        }

        const int whyNot = errno;
        pthread_sigmask (SIG_SETMASK, &before, nullptr);
        int status = 0;

        if (process < 0)
            return whyNot;

        TEMP_FAILURE_RETRY (waitpid (process, &status, 0));
        const bool wasEndedBetween = rename (to, aside, to, name) == 0;
        return wasEndedBetween || ! WIFEXITED (status) ? EINTR : WEXITSTATUS (status);
    }

    // Network drives and some others can't do that in one step.
    static bool changePlaces (const File& next, const File& installed)
    {
        if (inPlace::rename (next, installed, RENAME_EXCHANGE))
            return true;

        if (errno != EINVAL && errno != ENOSYS)
            return false;

        errno = changePlacesInSteps (next, installed);
        return errno == 0;
    }

    // An update can lack a library, or be made for a newer system. Then not even the roll-back would start any more. The system's loader
    // tells, without running anything.
    static void checkStart (const File& program, const File& installed)
    {
        if (access (program.getFullPathName().toRawUTF8(), X_OK) != 0)
            fail ("Can't start", installed);

        juce::ChildProcess loader;

        if (loader.start (juce::StringArray { "ldd", "-r", program.getFullPathName() }))
            for (const auto& line : juce::StringArray::fromLines (loader.readAllProcessOutput()))
                if (line.contains ("not found") || line.contains ("undefined symbol"))
                    throw Error (("Can't start " + installed.getFullPathName() + ": " + line.trim()).toStdString());
    }

    // What has changed beside the programs. They themselves mustn't.
    juce::StringArray NextInstallation::checkUnchanged (const Files& earlier, const Files& now)
    {
        juce::StringArray changed;

        for (const auto& [path, state] : earlier)
            if (const auto known = now.find (path); known == now.end() || known->second != state)
                changed.add (path);

        for (const auto& path : changed)
            if (isOfPrograms (path))
                throw Error (("Somebody has changed " + Folders::installation().getChildFile (path).getFullPathName()).toStdString());

        return changed;
    }

    // In the work folder, until the exchange is done: the marks of the folder that is replaced and of the next one, and what the first held
    // just before. Earlier versions noted no next one.
    static constexpr const char* listOfSeen = "Seen";

    static juce::int64 timeOf (const File& file)
    {
        struct stat info {};
        return lstat (file.getFullPathName().toRawUTF8(), &info) == 0 ? nanoseconds (info.st_mtim) : -1;
    }

    // To write all that an exchange changes can take a while, in which the user may have saved something in the earlier installation. It
    // replaces none of the new programs. By the next start he may also have gone on in the new one: what he has there since stays, and only
    // the times of contents tell, as each file that he removed or replaced there has changed here, too.
    bool NextInstallation::bringWhatCameLate (const File& replaced, const File& installed, const Files& seen, When when)
    {
        const Delivered earlier (replaced), now (installed);
        bool isAllThere = true;

        // A folder or link that he has made there just now comes as it is, with its rights.
        if (when == atOnce)
            for (const auto& entry : allBelow (replaced))
                if (const auto path = entry.getRelativePathFrom (replaced); ! isOfPrograms (path) && ! FileMode (entry).isFile()
                     && ! FileMode (installed.getChildFile (path)).isThere())
                    inPlace::rename (entry, installed.getChildFile (path));

        // Where a file has the name of a folder around it by now, it comes beside that.
        const auto bring = [&] (const String& path, bool isTaken)
        {
            auto file = installed.getChildFile (path);

            for (auto around = file.getParentDirectory(); around.isAChildOf (installed); around = around.getParentDirectory())
                if (around.existsAsFile())
                {
                    file = around.getSiblingFile (file.getFileName());
                    isTaken = true;
                }

            if (isTaken || FileMode (file).isFolder())
                file = file.getNonexistentSibling();

            const bool isThere = file.getParentDirectory().createDirectory() && inPlace::rename (replaced.getChildFile (path), file);
            isAllThere = isAllThere && isThere;
            return isThere ? file : File();
        };

        for (const auto& [path, changed] : filesIn (replaced))
        {
            const auto known = seen.find (path);
            const bool isKnown = known != seen.end() && known->second.first == changed.first
                              && (when == atNextStart || known->second.second == changed.second);

            if (isKnown || (isOfPrograms (path) && ! earlier.lack (path)))
                continue;

            const auto late = replaced.getChildFile (path), file = installed.getChildFile (path);
            const bool isSavedSince = when == atNextStart && file.exists() && ! isSameFile (late, file)
                                   && (known == seen.end() || timeOf (file) != known->second.first);
            bring (path, isSavedSince || (isOfPrograms (path) && ! now.lack (path)));
        }

        // Only a roll-back leaves no record. Without an earlier one nobody knows whether these came with an update or are the user's.
        if (! seen.contains (broughtRecord) && ! installed.getChildFile (broughtRecord).exists())
            for (const auto& [path, changed] : seen)
                if (isOfPrograms (path) && FileMode (replaced.getChildFile (path)).isFile() && ! installed.getChildFile (path).exists())
                    if (const auto file = bring (path, false); file != File())
                        moveToTrash (file);

        return isAllThere;
    }

    bool NextInstallation::completeExchange (const File& workFolder)
    {
        const auto inner = workFolder.getChildFile (workFolder.getFileName()), list = inner.getChildFile (listOfSeen);

        const auto isOfUser = [] (const File& file) { return FileMode (file).isOfUser(); };

        if (! isOfUser (workFolder) || ! isOfUser (inner) || ! isOfUser (list) || ! FileMode (list).isFile())
            return true;

        const auto lines = readZeroEnded (list);
        Files seen;

        for (int i = 1; i < lines.size(); ++i)
            seen[lines[i].fromFirstOccurrenceOf (" ", false, false)] = { lines[i].getLargeIntValue(), 0 };

        // Before the exchange it is the next one that lies there, and goes. The list may have come with somebody else's settings, or another
        // folder of the user's have got the installation's name in the last moment.
        for (const auto& folder : inner.findChildFiles (File::findDirectories, false, "*", File::FollowSymlinks::no))
        {
            const auto mark = folderOrigin::markOf (folder);

            if (mark.isEmpty() || lines[0].isEmpty())    // nothing tells
                return false;

            const auto installed = workFolder.getSiblingFile (folder.getFileName());

            if (mark == lines[0])
                return FileMode (installed).isFolder() && bringWhatCameLate (folder, installed, seen, atNextStart);

            if (mark != lines[1] && renameToFree (folder, installed) == File())
                return false;
        }

        return true;
    }

    void NextInstallation::exchange()
    {
        checkObstacle();    // the user can have put it there since
        const auto installed = Folders::installation();
        const int replaced = inPlace::open (installed, O_PATH | O_DIRECTORY | O_CLOEXEC);
        const juce::ScopeGuard closing { [=] { close (replaced); } };
        auto seen = filesIn (installed);

        // A colleague's update or a patch that came meanwhile isn't in the copy, and would be gone.
        if (start == asCopy)
            checkUnchanged (before, seen);

        const auto renamed = keepWhatIsTheUsers (seen);
        keepFoldersOfTheUser (installed, folder);

        for (const auto& [path, state] : filesIn (folder))    // a second name changes it, too
            if (const auto known = seen.find (path); known != seen.end() && isSameFile (folder.getChildFile (path), installed.getChildFile (path)))
                known->second = state;

        // Some lead to the system's libraries, and an update can bring those of the machine on which it was packed.
        const auto isOfSystem = [&] (const File& link) { return link.existsAsFile() && ! link.getLinkedTarget().isAChildOf (installed); };

        for (auto& link : allBelow (installed))
            if (const auto again = samePlaceIn (folder, link); link.isSymbolicLink() && again.getParentDirectory().isDirectory()
                 && (! again.exists() || (again.existsAsFile() && isOfSystem (link))))
                if (! again.deleteFile() || ! File::createSymbolicLink (again, link.getNativeLinkedTarget(), true))
                    fail ("Can't write", again);

        for (const auto which : allPrograms)
            if (const auto program = samePlaceIn (folder, Programs::file (which)); which == Program::korvane || program.exists())
                checkStart (program, Programs::file (which));

        // What the installation lacks by now can have been for the user alone, and an archive doesn't tell. Only what an update brings is new.
        const auto isBrought = [&] (const String& path)
        {
            const auto below = before.lower_bound (path + "/");
            return start == asCopy && ! before.contains (path) && ! renamed.contains (path)
                && (below == before.end() || ! below->first.startsWith (path + "/"));
        };

        for (auto& file : allBelow (folder))
        {
            const auto path = file.getRelativePathFrom (folder);
            const auto place = installed.getChildFile (path);

            if (isOfPrograms (path) || place.exists() || isBrought (path))
                openToSamePeople (file, place);

            if (FileMode (place).isFolder())
            {
                copyTags (place, file);
                file.setLastModificationTime (place.getLastModificationTime());    // what was put there has given it the present one
            }
        }

        copyTags (installed, folder);
        openToSamePeople (folder, installed);

        // Who shares the installation can have laid another file in the place of a private one, whose copy would now be for him, too.
        for (const auto& path : checkUnchanged (seen, filesIn (installed)))
            if (FileMode copy (folder.getChildFile (path)); copy.isFile()
                 && ! isSameFile (folder.getChildFile (path), installed.getChildFile (path)))
                copy.set (copy.get() & 0700);

        juce::StringArray noted { folderOrigin::markOf (inPlace::behindHandle (replaced)), folderOrigin::markOf (folder) };

        for (const auto& [path, state] : seen)
            noted.add (String (state.first) + " " + path);

        const auto list = work.get().getChildFile (listOfSeen);
        replaceFile (list, joinZeroEnded (noted));

        // Folders too are on the disk before the name leads to them.
        if (const int handle = open (folder.getFullPathName().toRawUTF8(), O_RDONLY | O_CLOEXEC); handle >= 0)
        {
            syncfs (handle);
            close (handle);
        }

        for (const auto& [path, changed] : seen)
            if (! isOfPrograms (path) && ! isSameFile (folder.getChildFile (path), installed.getChildFile (path))
                 && inPlace::isBeingWritten (installed.getChildFile (path)))
                throw Error (("Another program is writing " + installed.getChildFile (path).getFullPathName()).toStdString());

        if (! changePlaces (folder, installed))
            fail ("Can't replace", installed);

        // He can also have given its name to another folder of the user's, which mustn't go with the work folder.
        if (folder.getFileIdentifier() != inPlace::behindHandle (replaced).getFileIdentifier())
        {
            if (inPlace::rename (folder, installed.getNonexistentSibling()))
                return;

            const int whyNot = errno;

            if (! changePlaces (folder, installed))    // else his has that name again
                work.leaveToNextStart();

            fail ("Can't replace", installed, whyNot);
        }

        if (! renamed.isEmpty())
            BegunJob::leave (Installation::renamedFiles, renamed);

        if (bringWhatCameLate (folder, installed, seen, atOnce))
            inPlace::remove (list);
        else
            work.leaveToNextStart();
    }
}
