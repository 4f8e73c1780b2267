#include <platform/Leftovers.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <filesystem>
#include <fstream>
#include <random>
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

    // Several machines may share a home, and each knows only its own processes.
    static juce::String ofThisMachine()    { return juce::String::toHexString (juce::SystemStats::getComputerName().hashCode64()) + "-"; }

    static fs::path noteOf (const juce::File& file)
    {
        return notes() / (ofThisMachine() + juce::String (getpid()) + "-" + juce::String (file.hashCode64())).toStdString();
    }

    // One that was killed can stay in the list of processes for a while, but has no program any more.
    static bool isRunning (const juce::String& process)
    {
        std::error_code error;
        std::ignore = fs::read_symlink ("/proc/" + process.toStdString() + "/exe", error);
        return ! error;
    }

    struct Left
    {
        fs::path path;
        std::optional<juce::uint64> identifier;    // of a folder
    };

    static Left readNote (const fs::path& note)
    {
        std::ifstream in (note);
        std::string path;
        juce::uint64 identifier = 0;
        std::getline (in, path, '\0');
        return { path, in >> identifier ? std::optional (identifier) : std::nullopt };
    }

    // What lay in another unfinished folder has gone with that.
    static bool isOnMissingDrive (const fs::path& left)
    {
        std::error_code error;
        return left.has_parent_path() && left.string().find (".part/") == std::string::npos && ! fs::exists (left.parent_path(), error);
    }

    static void remove (const Left& left)
    {
        const juce::File file (juce::String::fromUTF8 (left.path.c_str()));

        if (left.path.string().starts_with (notes().parent_path().string() + "/"))
            inPlace::removeTree (file);
        else if (left.path.extension() == ".part")
            left.identifier ? Leftovers::removeFolder (file, *left.identifier) : inPlace::remove (file);
    }

    void Leftovers::sweep (const juce::File& notesFolder)
    {
        std::error_code error;
        notes() = notesFolder.getFullPathName().toStdString();
        fs::create_directories (notes(), error);

        for (const auto& note : notesFolder.findChildFiles (juce::File::findFilesAndDirectories, false, ofThisMachine() + "*",
                                                            juce::File::FollowSymlinks::no))
        {
            if (isRunning (note.getFileName().fromFirstOccurrenceOf ("-", false, false).upToFirstOccurrenceOf ("-", false, false)))
                continue;

            const auto path = note.getFullPathName().toStdString();
            const auto left = fs::is_symlink (path, error) ? Left { fs::read_symlink (path, error), {} } : readNote (path);

            const auto age = juce::Time::getCurrentTime() - note.getLastModificationTime();

            if (isOnMissingDrive (left.path) && age < juce::RelativeTime::days (60))    // it may come back
                continue;

            if (FileMode (note).isOfUser() && left.path == left.path.lexically_normal())
                remove (left);

            unlink (path.c_str());
        }
    }

    juce::String Leftovers::nameOfUnfinished (const juce::String& what)
    {
        std::random_device random;    // the toolkit's numbers can be told from those before
        return "." + what + "-" + juce::String::toHexString (int (random())) + juce::String::toHexString (int (random())) + ".part";
    }

    // Without a note the file is written all the same.
    void Leftovers::note (const juce::File& unfinished, std::optional<juce::uint64> ofFolder)
    {
        if (notes().empty())
            return;

        std::ofstream note (noteOf (unfinished));
        note << unfinished.getFullPathName().toStdString();

        if (ofFolder)
            note << '\0' << *ofFolder;
    }

    void Leftovers::forget (const juce::File& unfinished)
    {
        if (! notes().empty())
            unlink (noteOf (unfinished).c_str());
    }

    bool Leftovers::removeFolder (const juce::File& folder, juce::uint64 identifier)
    {
        return identifier == 0 || ! folder.exists() ? inPlace::removeTree (folder) : inPlace::removeTree (folder, identifier);
    }
}
