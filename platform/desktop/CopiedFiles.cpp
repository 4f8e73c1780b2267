/*
 * Copies, moves and links files and folders. The bytes of each file go through copyFrom, from a
 * Source that keeps the original open into a Replacement that takes the final name only at the
 * end; copy() goes down through folders to it by way of copyEntry and copyFolder. move() tries a
 * rename first and copies only if the places lie on different drives. Whatever deletes an original
 * first waits until the copy is on the drive. Failures throw, except in the functions for links
 * and in makeWritable, where false tells of most of them.
 */
#include <platform/desktop/Documents.h>
#include <platform/FileMode.h>
#include <platform/FileTags.h>
#include <platform/InPlace.h>
#include <platform/Leftovers.h>
#include <platform/NotedWrites.h>
#include <platform/SamePeople.h>
#include <platform/Sync.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/Replacement.h>
#include <toolkit/OutOfReach.h>
#include <cstring>
#include <filesystem>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    // Size and times are kept as they were when the file was opened. Progress, the end of reading
    // and the check before deleting all go by them.
    struct Source
    {
        explicit Source (const File& f) : file (f), handle (inPlace::openExisting (file, O_RDONLY))
        {
            if (handle < 0 || fstat (handle, &status) != 0)
                fail ("Can't read", file);
        }

        ~Source()    { withinReach().close (handle); }

        // Its number is nobody else's while it is open.
        bool isStillThere() const
        {
            // Opens the name anew and compares what it leads to now with what was copied. Another
            // file under that name, or a later change of size or time, gives false, and so does a
            // copy that has taken the original's own place.
            const int now = inPlace::openExisting (file, O_RDONLY);
            struct stat found {};
            const bool isSame = now >= 0 && fstat (now, &found) == 0 && found.st_dev == status.st_dev && found.st_ino == status.st_ino
                             && found.st_size == status.st_size && found.st_mtim.tv_sec == status.st_mtim.tv_sec
                             && found.st_mtim.tv_nsec == status.st_mtim.tv_nsec;

            if (now >= 0)
                close (now);

            return isSame;
        }

        // What somebody adds meanwhile isn't copied: he could do so for ever. Some drives tell no lengths.
        off_t bytesAfter (off_t done) const
        {
            struct stat now {};
            // A file that was empty at first and has grown since tells a length now, so it isn't
            // taken for one of these, and 0 bytes are left. With 1000 bytes at the start and 600
            // done it is 400, however long the file has become.
            const bool isUntold = status.st_size == 0 && fstat (handle, &now) == 0 && now.st_size == 0;
            return isUntold ? std::numeric_limits<off_t>::max() : std::max<off_t> (0, status.st_size - done);
        }

        const File file;
        const int handle;
        struct stat status {};
    };

    // A copy is for nobody else, and always its owner's to change. The modes on a disc say nothing.
    static mode_t modeOfCopy (int handle, const struct stat& original, gid_t group)
    {
        struct statvfs drive {};

        // On a read-only drive just the owner's right to execute is taken over, as 0755 or 0644. A
        // drive that can't be asked is treated the same.
        if (fstatvfs (handle, &drive) != 0 || (drive.f_flag & ST_RDONLY) != 0)
            return (original.st_mode & S_IXUSR) != 0 ? 0755 : 0644;

        return modeWithoutList (handle, original, group) | S_IRUSR | S_IWUSR;
    }

    // Which group a new file or folder gets there.
    static gid_t groupIn (const File& folder)
    {
        struct stat info {};
        // With the set-group-ID bit, a folder hands its own group to what is made in it; otherwise
        // it is the group of the process.
        return stat (folder.getFullPathName().toRawUTF8(), &info) == 0 && (info.st_mode & S_ISGID) != 0 ? info.st_gid : getegid();
    }

    void createFolderLike (const File& source, const File& dest)
    {
        // A folder that is there already keeps its mode.
        if (dest.isDirectory())
            return;

        if (const auto created = NotedWrites::makeFolder (dest); created.failed())
            throw Error (created.getErrorMessage().toStdString());

        FileMode copy (dest);
        const int handle = open (source.getFullPathName().toRawUTF8(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);

        // Only takes rights away from what the new folder got: 0755 with a 0700 from modeOfCopy
        // becomes 0700, while 0775 leaves it at 0755. The owner's rights stay, else the contents
        // couldn't be put in.
        if (struct stat original {}; handle >= 0 && fstat (handle, &original) == 0)
            copy.set (copy.get() & (~0777u | S_IXUSR | modeOfCopy (handle, original, groupIn (dest.getParentDirectory()))));

        if (handle >= 0)
            close (handle);
    }

    // In a shared folder somebody can have made a file of any size, which takes no room there. Not every drive tells rightly where it is
    // empty.
    static bool isHole (const Source& source, const std::vector<char>& block, std::size_t size)
    {
        constexpr off_t blockSize = 512;
        // Fewer bytes stored than the length says means that there are holes somewhere. The block
        // is then compared with itself one byte on: if the first byte is 0 and each equals the
        // next, all are 0. The size has to be at least 1.
        return source.status.st_blocks * blockSize < source.status.st_size && block[0] == 0
            && std::memcmp (block.data(), block.data() + 1, size - 1) == 0;
    }

    // False if progress stops it: putInPlace() isn't reached then, and dest isn't replaced.
    static bool copyFrom (const Source& source, const File& dest, const Progress& progress, bool withTime = false)
    {
        Replacement replacement (dest, modeOfCopy (source.handle, source.status, groupIn (dest.getParentDirectory())));
        // As large as the file, within 4 KiB and 1 MiB. A file that tells no length gets the
        // smallest.
        std::vector<char> block (std::size_t (juce::jlimit<off_t> (1 << 12, 1 << 20, source.status.st_size)));

        for (off_t done = 0;;)
        {
            if (progress && ! progress (source.status.st_size > 0 ? double (done) / double (source.status.st_size) : 1.0))
                return false;

            // When bytesAfter() gives 0, this asks for nothing, gets 0 and so ends the loop. A
            // file that was shortened meanwhile ends it as well.
            const auto size = withinReach().read (source.handle, block.data(), std::min (block.size(), std::size_t (source.bytesAfter (done))));

            if (size < 0 && errno == EINTR)
                continue;

            if (size < 0)
                fail ("Can't read", source.file);

            if (size == 0)
                break;

            // If no hole can be left there, the zeros are written like other bytes.
            if (! isHole (source, block, std::size_t (size)) || ! replacement.leaveHole (size))
                replacement.write (block.data(), std::size_t (size));

            done += size;
        }

        // After the last write, which would set the time anew.
        if (withTime)
            replacement.giveTime (source.status.st_mtim);

        replacement.putInPlace();
        return true;
    }

    bool copyFile (const File& source, const File& dest, const Progress& progress)    { return copyFrom (Source (source), dest, progress); }

    bool copyWithTime (const File& source, const File& dest, const Progress& progress)
    {
        return copyFrom (Source (source), dest, progress, true);
    }

    bool moveFile (const File& file, const File& dest, const Progress& progress)
    {
        // Stays open until the end, as isStillThere() below needs the file's number to be kept.
        const Source source (file);
        SyncedTogether together;

        if (! copyFrom (source, dest, progress))
            return false;

        // Before the original is deleted, for its tags go with it.
        copyTags (file, dest);

        if (! together.wait())    // the original goes next
            fail ("Can't write", dest);

        // The copy is complete by now, so an original that stays is only logged, and the result is
        // still true.
        if (! source.isStillThere())
            juce::Logger::writeToLog (file.getFullPathName() + " was copied, and stays: it has changed since, or is the copy itself");
        else if (! inPlace::remove (file))
            juce::Logger::writeToLog (file.getFullPathName() + " was copied, and can't be deleted: " + String (strerror (errno)));

        return true;
    }

    void replaceFile (const File& file, std::string_view contents)
    {
        if (! UnfinishedFile::write (file, contents.data(), contents.size()))
            fail ("Can't write", file);
    }

    // Some drives take no links. What has the name then keeps it.
    bool placeLink (const String& target, const File& link)
    {
        const int folder = foldersFromElsewhere::mayChangeIn (link.getParentDirectory()) ? inPlace::openFolderOf (link) : -1;

        if (folder < 0)
            return false;

        // Guards run in reverse order: the name is forgotten first, while the handle that its path
        // leads through is still open.
        const juce::ScopeGuard closing { [=] { close (folder); } };
        // Both names lead through the open handle, so link and rename happen in one folder even if
        // its path comes to mean another meanwhile.
        const auto place = inPlace::behindHandle (folder), fresh = place.getChildFile ("." + juce::Uuid().toString() + ".part");

        Leftovers::note (fresh);
        const juce::ScopeGuard forgetting { [=] { Leftovers::forget (fresh); } };

        // symlink() never replaces anything, so the link is made under a fresh name, and the
        // rename puts it over the earlier one in a single step.
        if (symlink (target.toRawUTF8(), fresh.getFullPathName().toRawUTF8()) != 0)
            return false;

        if (inPlace::rename (fresh, place.getChildFile (link.getFileName())))
            return true;

        unlink (fresh.getFullPathName().toRawUTF8());
        return false;
    }

    // In a copy of the folder, or after it has moved, a whole path would still lead to the file that lies, or lay, in the first one.
    bool makeLink (const File& target, const File& link)
    {
        const auto folder = link.getParentDirectory();

        // Only a link may be replaced; a real file or folder under that name stays, and the answer
        // is false.
        if (! target.existsAsFile() || (link.exists() && ! link.isSymbolicLink()))
            return false;

        folder.createDirectory();
        // For a link in /a, the target /a/b/c becomes "b/c", while /x/c is named in full.
        return placeLink (target.isAChildOf (folder) ? target.getRelativePathFrom (folder) : target.getFullPathName(), link);
    }

    // The toolkit's goes out of a folder around both and in again, by a name that this may have no more.
    String pathFrom (const File& folder, const File& target)
    {
        const std::filesystem::path place (target.getFullPathName().toStdString());
        // Works on the names alone, without looking at the drive: from /a/b to /a/c/d it is
        // "../c/d".
        return String::fromUTF8 (place.lexically_relative (folder.getFullPathName().toStdString()).c_str());
    }

    static juce::Array<File> contentsOf (const File& folder)
    {
        return folder.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no);
    }

    void copyLink (const File& link, const File& dest, const File& folder)
    {
        const auto target = inPlace::targetOf (link);

        if (target == File())
            fail ("Can't read", link, EACCES);

        // What lies within the folder is named from the link's own place, so that the copied link
        // leads to the copied target: /s/a/link to /s/b becomes "../b". With an empty folder every
        // target is named in full.
        const bool goesAlong = target == folder || target.isAChildOf (folder);
        const auto path = goesAlong ? pathFrom (inPlace::asNamed (link).getParentDirectory(), target) : target.getFullPathName();

        if (! NotedWrites::mayWrite (dest) || ! placeLink (path, dest))
            fail ("Can't write", dest);
    }

    static void copyFolder (const File& source, const File& dest);

    static void copyEntry (const File& source, const File& dest)
    {
        // A link to a file is followed, and the copy holds the contents. Links to folders, and
        // those that lead nowhere, stay links.
        if (source.isSymbolicLink() && ! source.existsAsFile())    // a link to a folder could lead in circles
        {
            copyLink (source, dest, {});
        }
        else if (source.isDirectory())
        {
            copyFolder (source, dest);
        }
        else
        {
            copyFile (source, dest, {});
        }
    }

    static void copyFolder (const File& source, const File& dest)
    {
        const inPlace::CopiedFolder folder (source);

        if (! folder.isThere())
            fail ("Can't read", source);

        createFolderLike (source, dest);

        // The first entry that fails ends the whole copy by its exception, and what was copied
        // before stays; move() clears that away.
        for (auto& entry : folder.getContents())
            if (! inPlace::isStrangersLink (entry))
                copyEntry (entry, dest.getChildFile (entry.getFileName()));
    }

    void copy (const File& source, const File& dest)
    {
        if (! source.isDirectory() || source.isSymbolicLink())
            return copyEntry (source, dest);

        // The new folder would turn up among the contents that are still to be copied.
        if (dest == source || dest.isAChildOf (source))
            fail ("Can't copy a folder into itself:", source, EINVAL);

        SyncedTogether together;
        copyFolder (source, dest);

        if (! together.wait())
            fail ("Can't write", dest);
    }

    static bool areOne (const File& a, const File& b)
    {
        // lstat doesn't follow links, so a link and its target count as two.
        struct stat first {}, second {};
        return lstat (a.getFullPathName().toRawUTF8(), &first) == 0 && lstat (b.getFullPathName().toRawUTF8(), &second) == 0
            && first.st_dev == second.st_dev && first.st_ino == second.st_ino;
    }

    void move (const File& source, const File& dest)
    {
        if (const auto created = dest.getParentDirectory().createDirectory(); created.failed())
            throw Error (created.getErrorMessage().toStdString());

        // Asked before the rename, so that nothing comes between that and the look at errno.
        const bool isFolder = source.isDirectory() && ! source.isSymbolicLink();

        if (inPlace::rename (source, dest))
            return;

        if (errno != EXDEV)
            fail ("Can't move to", dest);

        // Between two mounts of one drive a rename fails with EXDEV too. Copying and then deleting
        // the source would delete the only one there is.
        if (areOne (source, dest))    // the folder is mounted in two places
            return;

        // A file may replace a file, but a folder needs a free name. The clearing up below depends
        // on it: what it removes can't have been there before.
        if (dest.isDirectory() || (isFolder && (dest.exists() || dest.isSymbolicLink())))
            fail ("Can't move to", dest, EEXIST);

        try
        {
            SyncedTogether together;
            copy (source, dest);

            if (! together.wait())    // the original goes next
                fail ("Can't write", dest);
        }
        catch (const Error&)
        {
            if (isFolder)    // it is the copy, as nothing was there; a file is whole or not there
                inPlace::removeTree (dest);

            throw;
        }

        if (! inPlace::removeTree (source))    // only scripts of updates move folders this way, and those are the program's own
            fail ("Can't remove", source);
    }

    bool makeWritable (const File& file, bool recursive)
    {
        FileMode mode (file);

        // A link is left as it is and counts as success; what isn't there counts as failure.
        if (! mode.isThere() || mode.isLink())
            return mode.isThere();

        // Comes before the contents, since a folder without these rights couldn't be listed. 0555
        // becomes 0755 for a folder, and 0444 becomes 0644 for a file.
        bool success = mode.set (mode.get() | (mode.isFolder() ? S_IRWXU : S_IRUSR | S_IWUSR));

        if (recursive && mode.isFolder())
            for (auto& entry : contentsOf (file))
                success = makeWritable (entry, true) && success;

        return success;
    }
}
