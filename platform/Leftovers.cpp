#include <platform/Leftovers.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <platform/ProcessLock.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Machines.h>
#include <toolkit/OutOfReach.h>
#include <deque>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <random>
#include <set>
#include <sstream>
#include <unistd.h>

// A note is a file with the path, named after the process. A link would do, too, but one to a long path takes a hundred times longer
// to remove, and a first start writes hundreds of files.
namespace desktop
{
    namespace fs = std::filesystem;

    static fs::path& notes()
    {
        static auto& folder = *new fs::path();    // files are given up until the very end
        return folder;
    }

    // The program's own: there everything may go.
    static fs::path& temporary()
    {
        static auto& folder = *new fs::path();
        return folder;
    }

    static fs::path noteOf (const juce::File& file)
    {
        return notes() / (markOfMachine() + "-" + juce::String (getpid()) + "-" + juce::String (file.hashCode64())).toStdString();
    }

    // Each process that keeps notes holds the byte of its number in a file that all know. A container has numbers of its own, another machine
    // can have the same name as this one, and of root's processes the user learns nothing else.
    static int lockOfProcesses()
    {
        static const int file = open ((temporary() / "Running").c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, 0644);
        return file;
    }

    struct Left
    {
        fs::path path;
        Leftovers::Kind kind = Leftovers::file;
        std::string boot;    // earlier versions noted none
    };

    static std::string home()    { return juce::File::getSpecialLocation (juce::File::userHomeDirectory).getFullPathName().toStdString(); }

    // When the user has copied his home to a new place, the notes came along, and so did what they name.
    static Left readNote (const fs::path& note)
    {
        std::ifstream in (note);
        std::string path, about, homeThen, boot;
        int kind = Leftovers::file;
        std::getline (in, path, '\0');
        std::getline (in, about, '\0');
        std::getline (in, homeThen, '\0');
        std::istringstream (about) >> kind >> boot;
        const bool wasInHome = ! homeThen.empty() && path.starts_with (homeThen + "/");
        return { wasInHome ? home() + path.substr (homeThen.size()) : path, Leftovers::Kind (kind), boot };
    }

    // One that was killed can stay in the list of processes for a while, but has no program any more. After the next start of the computer
    // another program or thread of the user's has its number. What has another name now may be a container, whose processes can't be seen.
    static bool mayWriterRun (const juce::File& note)
    {
        const auto words = juce::StringArray::fromTokens (note.getFileName(), "-", {});
        const auto machine = words[0], process = words[1];

        if (! isOfThisMachine (machine) || processLock::isByteHeld (lockOfProcesses(), process.getIntValue()))
            return true;

        const auto boot = note.isSymbolicLink() ? std::string() : readNote (note.getFullPathName().toStdString()).boot;
        std::error_code error;
        std::ignore = fs::read_symlink ("/proc/" + process.toStdString() + "/exe", error);
        return (! error || machine != markOfMachine()) && (boot.empty() || boot == thisBoot());
    }

    // What lay in another unfinished folder has gone with that. The server of a drive may be gone, too.
    static bool isOnMissingDrive (const fs::path& left)
    {
        return left.has_parent_path() && left.string().find (".part/") == std::string::npos && ! hasAccess (left.parent_path().c_str(), F_OK);
    }

    // By a link that came with somebody else's settings, say
    static bool leadsOut (const fs::path& left)
    {
        std::error_code error;
        const auto place = fs::weakly_canonical (left.parent_path(), error), own = fs::weakly_canonical (temporary(), error);
        return place != own && ! place.string().starts_with (own.string() + "/");
    }

    static bool remove (const Left& left)
    {
        const juce::File unfinished (juce::String::fromUTF8 (left.path.c_str()));

        if (left.path.string().starts_with (temporary().string() + "/"))
            return leadsOut (left.path) || inPlace::removeTree (unfinished);

        if (left.path.extension() != ".part" || ! left.path.filename().string().starts_with ("."))    // as a web browser's download
            return true;

        if (left.kind == Leftovers::file)
            return inPlace::remove (unfinished) || errno == ENOENT;

        return NextInstallation::completeExchange (unfinished)
            && inPlace::removeOwnFolder (unfinished, left.kind == Leftovers::closedFolder);
    }

    // Pictures of a sequence can be the work of days. False: some can't be moved yet, as a drive may be full, or not ready.
    static bool giveToUser (const juce::File& films)
    {
        const auto outer = films.getParentDirectory(), place = outer.getParentDirectory();

        if (films.getFileName() != outer.getFileName() || ! films.hasFileExtension ("part")    // see OwnFolder
             || films.isSymbolicLink() || outer.isSymbolicLink())
            return true;

        constexpr int visible = juce::File::findFiles | juce::File::ignoreHiddenFiles;
        bool areGiven = ! isClosed (films);

        for (const auto& film : films.findChildFiles (visible | juce::File::findDirectories, false, "*", juce::File::FollowSymlinks::no))
        {
            for (const auto& half : film.findChildFiles (juce::File::findFiles, false, ".*.part", juce::File::FollowSymlinks::no))
                inPlace::remove (half);

            if (! film.isDirectory() || ! inPlace::remove (film))    // an empty one goes
                areGiven = renameToFree (film, place.getChildFile (film.getFileName())) != juce::File() && areGiven;
        }

        return areGiven && ! isClosed (films);    // its server may have fallen asleep meanwhile
    }

    static auto findNotesOfDead()
    {
        auto found = juce::File (juce::String::fromUTF8 (notes().c_str()))
                         .findChildFiles (juce::File::findFilesAndDirectories, false, "*", juce::File::FollowSymlinks::no);
        found.removeIf (mayWriterRun);
        return found;
    }

    // It isn't where it was made. On sticks all folders are open.
    static bool removeMovedFolder (const juce::File& outer)
    {
        const auto notesOfDead = findNotesOfDead();
        const bool wasOpen = std::any_of (notesOfDead.begin(), notesOfDead.end(), [name = outer.getFileName().toStdString()] (auto& note)
        {
            const auto left = readNote (note.getFullPathName().toStdString());
            return left.kind == Leftovers::openFolder && left.path.filename() == name;
        });

        return inPlace::removeOwnFolder (outer, ! wasOpen);
    }

    // The user may have given the folder in which he renders another name since. Nobody else has that of the hidden one. Other drives aren't
    // asked: one whose server is gone would hold up the start.
    static bool giveFromRenamedFolder (const fs::path& films)
    {
        constexpr int mostAsked = 1000;
        const auto hidden = films.parent_path(), around = hidden.parent_path().parent_path();
        const auto fileOf = [] (const fs::path& path) { return juce::File (juce::String::fromUTF8 (path.c_str())); };
        const auto drive = mountPoint (fileOf (around));
        std::error_code error;
        int numAsked = 0;

        if (isOutOfReach (around.c_str()))
            return false;

        for (fs::directory_iterator place (around, error), end; ! error && place != end && numAsked < mostAsked; place.increment (error))
        {
            std::error_code unknown;

            if (place->is_symlink (unknown) || ! place->is_directory (unknown))    // what lies around them knows that
                continue;

            ++numAsked;
            const auto renamed = fileOf (place->path()), outer = renamed.getChildFile (hidden.filename().c_str()),
                       inner = outer.getChildFile (outer.getFileName());

            if (mountPoint (renamed) == drive && inner.isDirectory() && FileMode (outer).isOfUser() && FileMode (inner).isOfUser())
                return giveToUser (inner) && removeMovedFolder (outer);
        }

        return false;
    }

    // Else it stays away with its drive, or is there.
    static bool wasTakenElsewhere (juce::File folder)
    {
        while (! folder.getParentDirectory().exists())
            folder = folder.getParentDirectory();

        return ! folder.exists() && ! Folders::volumeRoots().contains (folder.getParentDirectory()) && ! isUnmounted (folder);
    }

    void Leftovers::giveFromMovedFolders (const std::vector<juce::File>& roots, const std::function<bool()>& goesOn)
    {
        constexpr int mostAsked = 200000;
        std::map<juce::String, juce::File> missing;    // the notes, by the name of the hidden folder, which nobody else has

        for (const auto& note : findNotesOfDead())
            if (const auto left = readNote (note.getFullPathName().toStdString());
                left.kind == films && FileMode (note).isOfUser() && ! isOutOfReach (left.path.c_str()))
                if (const juce::File work (juce::String::fromUTF8 (left.path.c_str())), outer = work.getParentDirectory();
                    wasTakenElsewhere (outer.getParentDirectory()))
                    missing[work.getFileName()] = note;

        for (const auto& root : roots)
        {
            const auto drive = mountPoint (root);
            std::deque<juce::File> folders { root };

            for (int numAsked = 0; ! missing.empty() && ! folders.empty() && ++numAsked < mostAsked && goesOn(); folders.pop_front())
                for (const auto& entry : folders.front().findChildFiles (juce::File::findDirectories, false, "*",
                                                                         juce::File::FollowSymlinks::no))
                    if (const auto name = entry.getFileName(); missing.contains (name))
                    {
                        const auto inner = entry.getChildFile (name);

                        if (inner.isDirectory() && FileMode (entry).isOfUser() && FileMode (inner).isOfUser() && giveToUser (inner)
                             && removeMovedFolder (entry))
                        {
                            missing[name].deleteFile();
                            missing.erase (name);
                        }
                    }
                    else if (! name.startsWithChar ('.') && ! entry.isSymbolicLink() && mountPoint (entry) == drive)
                        folders.push_back (entry);
        }
    }

    void Leftovers::sweep (const juce::File& notesFolder, const juce::File& temporaryFolder)
    {
        std::error_code error;
        notes() = notesFolder.getFullPathName().toStdString();
        temporary() = temporaryFolder != juce::File() ? temporaryFolder.getFullPathName().toStdString() : notes().parent_path().string();
        fs::create_directories (notes(), error);
        processLock::holdByte (lockOfProcesses(), getpid());
        const auto found = findNotesOfDead();

        std::set<fs::path> kept, missing;

        for (const auto& note : found)    // before the folder around them goes
            if (const auto left = readNote (note.getFullPathName().toStdString()); left.kind == films && FileMode (note).isOfUser())
            {
                if (! giveToUser (juce::File (juce::String::fromUTF8 (left.path.c_str()))))
                    kept.insert ({ left.path, left.path.parent_path() });
                else if (! fs::exists (left.path, error) && ! giveFromRenamedFolder (left.path))    // another drive may have the place of theirs
                    missing.insert ({ left.path, left.path.parent_path() });
            }

        for (const auto& note : found)
        {
            const auto path = note.getFullPathName().toStdString();
            const auto left = fs::is_symlink (path, error) ? Left { fs::read_symlink (path, error), {} } : readNote (path);

            if (kept.contains (left.path))
                continue;

            const bool isRecent = juce::Time::getCurrentTime() - note.getLastModificationTime() < juce::RelativeTime::days (60);
            const bool isNote = FileMode (note).isOfUser() && left.path == left.path.lexically_normal();
            const bool isAway = isNote && (missing.contains (left.path)    // for now
                                           || isOnMissingDrive (left.kind == films ? left.path.parent_path() : left.path));

            if (! isNote || (isAway ? ! isRecent : remove (left)))
                unlink (path.c_str());
        }
    }

    juce::String Leftovers::nameOfUnfinished (const juce::String& what)
    {
        std::random_device random;    // the toolkit's numbers can be told from those before
        return "." + what + "-" + juce::String::toHexString (int (random())) + juce::String::toHexString (int (random())) + ".part";
    }

    // Without a note the file is written all the same.
    void Leftovers::note (const juce::File& unfinished, Kind kind)
    {
        std::error_code error;
        const auto path = unfinished.getFullPathName().toStdString();
        const auto place = path.starts_with ("/proc/") ? fs::weakly_canonical (path, error).string() : path;    // by a handle

        if (! notes().empty() && (kind == films || place.find (".part/") == std::string::npos))    // else it goes with its WorkFolder
            std::ofstream (noteOf (unfinished)) << place << '\0' << int (kind) << ' ' << thisBoot() << '\0' << home();
    }

    bool Leftovers::contain (const juce::File& file)
    {
        if (notes().empty() || ! file.hasFileExtension ("part") || ! file.getFileName().startsWithChar ('.'))
            return false;

        const juce::File folder (juce::String::fromUTF8 (notes().c_str()));
        const auto noted = folder.findChildFiles (juce::File::findFiles, false, "*", juce::File::FollowSymlinks::no);
        return std::any_of (noted.begin(), noted.end(), [name = file.getFileName().toStdString()] (auto& note)
        {
            const auto left = readNote (note.getFullPathName().toStdString());
            return left.kind != films && left.path.filename() == name && FileMode (note).isOfUser();
        });
    }

    void Leftovers::forget (const juce::File& unfinished)
    {
        if (! notes().empty())
            unlink (noteOf (unfinished).c_str());
    }
}
