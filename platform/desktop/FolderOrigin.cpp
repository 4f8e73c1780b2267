/*
 * Keeps notes in a folder about where it came from, and judges by them and by file times what may
 * be from before the user's time. Each note is a line that begins with a mark, a hash of the
 * folder's number and mostly the system's, so lines copied to a place with other numbers don't
 * count there. Notes are added to the list under the present mark and looked up by it, and the
 * questions about origin build on that lookup. Whether something is older than the program is told
 * without notes, from times alone.
 */
#include <platform/desktop/FolderOrigin.h>
#include <platform/FileMode.h>
#include <platform/SamePeople.h>
#include <platform/SharedFile.h>
#include <platform/UnfinishedFile.h>
#include <platform/WhenMade.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Machines.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>
#include <filesystem>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

namespace desktop::folderOrigin
{
    using juce::File;
    using juce::String;

    // From a disc or stick the system starts with another number each time, and a home on a drive of its own stays as it was.
    static bool outlivesSystem (int folder)
    {
        // True only where the root is an overlay or in memory and the folder is on another type of
        // drive: a tmpfs root with an ext4 home passes if that keeps owners, a home within the
        // overlay doesn't. A failed call gives false, and the mark keeps the system's part.
        struct statfs system {}, drive {};
        return statfs ("/", &system) == 0 && (system.f_type == OVERLAYFS_SUPER_MAGIC || system.f_type == TMPFS_MAGIC)
            && fstatfs (folder, &drive) == 0 && drive.f_type != system.f_type && keepsOwners (folder);
    }

    String markOf (const File& folder)
    {
        const int handle = open (folder.getFullPathName().toRawUTF8(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        const auto number = Privacy::of (handle).file;
        const bool isMadeKnown = ! number.endsWith (" 0.0");    // else its number alone could be guessed
        const String system (isMadeKnown && outlivesSystem (handle) ? std::string() : thisSystem());

        if (handle >= 0)
            close (handle);

        // The hex text lacks leading zeros, so padding gives all marks one length. An empty mark
        // means the folder has no number: nothing counts as noted for it, and nothing is written.
        return number.isEmpty() ? String() : String::toHexString ((number + " " + system).hashCode64()).paddedLeft ('0', lengthOfMark);
    }

    // These texts stand in the stored lists and must match as whole lines, so a changed one would
    // no longer find earlier notes.
    static constexpr const char* facts[] { "begun here", "of an earlier version", "from elsewhere", "links shown",
                                              "programs noted", "trusted", "used alone" };    // by Fact

    static File theList (const File& folder)    { return folder.getChildFile ("Origin.txt"); }

    static juce::StringArray read (const File& folder)
    {
        constexpr juce::int64 largest = 1 << 16;
        auto lines = juce::StringArray::fromLines (SharedFile (theList (folder)).readText (largest));
        lines.removeEmptyStrings();
        return lines;
    }

    static constexpr const char* since = " since ";

    // A home can be copied in several passes, and its folders are as old as the first. In hundredths of a second; 0: an earlier version noted it.
    static juce::int64 findSince (const juce::StringArray& lines, const String& mark)
    {
        for (const auto& line : lines)
            if (line.startsWith (mark + since))
                return line.substring ((mark + since).length()).getLargeIntValue();

        return 0;
    }

    bool isNoted (const File& folder, Fact fact)
    {
        const auto mark = markOf (folder);
        return mark.isNotEmpty() && read (folder).contains (mark + " " + facts[fact]);
    }

    // Beside those of other machines that use the same home
    bool note (const File& folder, Fact fact)
    {
        const auto mark = markOf (folder);
        auto lines = read (folder);
        lines.addIfNotAlreadyThere (mark + " " + facts[fact]);

        // Only the first time is kept. A later one would make files that came in between count as
        // the former user's.
        if (fact == fromElsewhere && findSince (lines, mark) == 0)
            lines.add (mark + since + String (juce::Time::currentTimeMillis() / 10));

        const auto text = lines.joinIntoString ("\n") + "\n";
        const bool isNoted = mark.isNotEmpty() && UnfinishedFile::write (theList (folder), text.toRawUTF8(), text.getNumBytesAsUTF8());

        if (! isNoted)
            juce::Logger::writeToLog (theList (folder).getFullPathName() + " can't be written: " + String (strerror (errno)));

        return isNoted;
    }

    bool isKnown (const File& folder)
    {
        return isNoted (folder, ofEarlierVersion) || ! mayHoldFromBefore (folder);
    }

    bool mayHoldFromBefore (const File& folder)    { return ! isNoted (folder, begunHere) && ! isNoted (folder, fromElsewhere); }

    bool mayBeUsedByFormer (const File& settings, const File& file, bool isDriveAway)
    {
        // The noted time goes before the folder's age. With 5000 noted and a folder made at 4000,
        // a file made at 4500 counts as earlier, which the folder's age alone would deny.
        const auto noted = findSince (read (settings), markOf (settings)), came = noted != 0 ? noted : whenMade (settings);
        const auto home = behindLinks (File::getSpecialLocation (File::userHomeDirectory));
        return isNoted (settings, fromElsewhere) && ! isNoted (settings, usedAlone)
            && (isDriveAway || mayBeShared (file) || ! behindLinks (file).isAChildOf (home)) && whenMade (file) < came;
    }

    // In hundredths of a second. No archive can set this time, but some drives show that of the last writing, which it can.
    static juce::int64 whenChanged (const std::string& path)
    {
        struct statx info {};
        // 12 s and 340,000,000 ns give 1234. A link is asked for its own time, not its target's,
        // and 0 means unknown.
        return statx (AT_FDCWD, path.c_str(), AT_SYMLINK_NOFOLLOW, STATX_CTIME, &info) == 0
                   ? info.stx_ctime.tv_sec * 100 + info.stx_ctime.tv_nsec / 10'000'000 : 0;
    }

    static bool tellsChanges (const std::string& path)
    {
        constexpr unsigned long encrypted = ECRYPTFS_SUPER_MAGIC, ofServer = NFS_SUPER_MAGIC, ofProgram = FUSE_SUPER_MAGIC;
        struct statfs drive {};
        // O_PATH needs no right to read the file, and is enough to ask about its drive.
        const int handle = open (path.c_str(), O_PATH | O_CLOEXEC);
        const bool isKnown = fstatfs (handle, &drive) == 0
                          && (std::ranges::count (std::array { encrypted, ofServer, ofProgram }, (unsigned long) drive.f_type) > 0
                              || keepsOwners (handle));

        if (handle >= 0)
            close (handle);

        return isKnown;
    }

    // A folder changes with each file that comes or goes, so what it holds is asked, too.
    static bool wasUnchangedSince (const std::string& path, juce::int64 when)
    {
        namespace fs = std::filesystem;
        const auto isOlder = [=] (const std::string& file)
        {
            // An unknown time is 0 and must not pass for a very old one.
            const auto changed = whenChanged (file);
            return changed != 0 && changed < when;
        };

        if (! tellsChanges (path))
            return false;

        if (isOlder (path))
            return true;

        // Depth 0 is what lies in the folder, depth 1 what lies in its subfolders. One older entry
        // is enough; an error, or a thousand entries without one, leads to false.
        constexpr int deepest = 1, mostAsked = 1000;
        std::error_code error;
        fs::recursive_directory_iterator entry (path, fs::directory_options::skip_permission_denied, error);

        for (int i = 0; i < mostAsked && ! error && entry != fs::recursive_directory_iterator(); ++i, entry.increment (error))
        {
            if (isOlder (entry->path()))
                return true;

            if (entry.depth() == deepest)
                entry.disable_recursion_pending();
        }

        return false;
    }

    bool isOlderThanProgram (const File& file)
    {
        static const auto sinceWhen = []
        {
            const auto program = File::getSpecialLocation (File::currentExecutableFile);
            // The later time counts: with a program made at 500 and changed at 900, a file made at
            // 700 is older.
            return std::max (whenMade (program), whenChanged (program.getFullPathName().toStdString()));    // a new build can take its place
        }();

        if (const auto made = whenMade (file); made != 0)
            return made < sinceWhen;

        const auto path = file.getFullPathName().toStdString();
        return answerWithinReach<bool> (path.c_str(), [=, when = sinceWhen] { return wasUnchangedSince (path, when); });
    }
}
