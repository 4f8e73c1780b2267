#include <platform/UnfinishedFile.h>
#include <platform/FileMode.h>
#include <platform/FileTags.h>
#include <platform/FullDriveWatch.h>
#include <platform/InPlace.h>
#include <platform/Leftovers.h>
#include <platform/MadeFiles.h>
#include <platform/NotedWrites.h>
#include <platform/Sync.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace desktop
{
    static juce::File beside (const juce::File& target)
    {
        // A long name must still fit beside itself, also in an encrypted home, where names have 143 bytes at most, and a letter up to four.
        return target.getSiblingFile (Leftovers::nameOfUnfinished (target.getFileNameWithoutExtension().substring (0, 25)));
    }

    UnfinishedFile::Present UnfinishedFile::Present::at (const juce::File& file)
    {
        struct stat info {};
        return lstatWithinReach (file.getFullPathName().toRawUTF8(), info) == 0 ? Present { info.st_size, info.st_mtime } : Present();
    }

    // Some drives store even seconds only, and a server's answer can be a moment old.
    bool UnfinishedFile::Present::isSameAs (const Present& other) const
    {
        constexpr juce::int64 rounding = 2;
        return size == other.size && std::abs (time - other.time) <= rounding;
    }

    static int openAsPlace (const juce::File& file)
    {
        return inPlace::open (file, O_PATH | O_NOFOLLOW | O_CLOEXEC);
    }

    UnfinishedFile::UnfinishedFile (const juce::File& t, const Privacy& p)
        : target (t), part (beside (target)), ofContents (p), replaced (openAsPlace (target)),
          before (Present::at (target))
    {
        Leftovers::note (part);
    }

    UnfinishedFile::~UnfinishedFile()
    {
        const int why = errno;

        for (const int handle : { opened, replaced })
            if (handle >= 0)
                ::close (handle);

        bool isLeft = false;    // a drive that was just pulled out still shows its files, and takes no change

        if (! finished)
        {
            FullDriveWatch::lookAt (part.getParentDirectory());

            if (const auto* path = part.getFullPathName().toRawUTF8(); ! isOutOfReach (path))
                isLeft = ::unlink (path) != 0 && errno != ENOENT && part.exists();
        }

        if (finished || (! isLeft && part.getParentDirectory().isDirectory()))    // when its drive is back, a start removes it
            Leftovers::forget (part);

        errno = why;
    }

    int UnfinishedFile::open (int access, std::optional<mode_t> mode)
    {
        hasOwnMode = mode.has_value();
        struct stat info {};
        const bool replacesFile = fstat (replaced, &info) == 0 && S_ISREG (info.st_mode);    // then it is for those who had that one
        const mode_t untilFinished = replacesFile || ofContents.isOfUserAlone ? 0600 : 0666;
        const int handle = inPlace::open (part, access | O_CREAT | O_EXCL | O_CLOEXEC, mode.value_or (untilFinished));

        if (handle >= 0)
            opened = ::open (inPlace::behindHandle (handle).getFullPathName().toRawUTF8(), O_PATH | O_CLOEXEC);

        return handle;
    }

    // In a folder that others can write to, they can give its name to an older file of the user's.
    bool UnfinishedFile::isOwn (int file) const
    {
        struct stat found {}, written {};
        return wasMadeSince (begun, file)
            && (opened < 0 || (fstat (file, &found) == 0 && fstat (opened, &written) == 0 && found.st_dev == written.st_dev
                                && found.st_ino == written.st_ino));
    }

    // Those of the file from before. In a folder that others can write to, that can be one for all which is there for a moment only: of two
    // the one counts that fewer can read.
    void UnfinishedFile::letReadersIn()
    {
        const int there = openAsPlace (target);
        const auto now = Privacy::of (there), earlier = Privacy::of (replaced);
        const int strict = earlier.file.isEmpty() || (now.isOfUserAlone && ! now.isThatOf (replaced)) ? there : replaced;

        if (! ofContents.isOfUserAlone || ofContents.isThatOf (strict))
            letSamePeopleIn (part, strict, [this] (int file) { return isOwn (file); });

        if (there >= 0)
            ::close (there);
    }

    // Where a drive can do that, both files exchange their names. What comes out of the place tells whether somebody else has saved there
    // at the last moment.
    bool UnfinishedFile::takeName()
    {
        struct stat info {};

        if (replacesAny)
            return inPlace::rename (part, target);

        if (before.size == Present::missing)
            return renameUnlessTaken (part, target);

        if (fstat (replaced, &info) != 0 || ! S_ISREG (info.st_mode))
            return inPlace::rename (part, target);

        if (! inPlace::rename (part, target, RENAME_EXCHANGE))
            return errno == ENOENT ? renameUnlessTaken (part, target) : inPlace::rename (part, target);

        if (Present::at (part).isSameAs (before))
        {
            inPlace::remove (part);
            return true;
        }

        giveBack();
        errno = EEXIST;
        return false;
    }

    // His file gets its place again. Should yet another one have come there meanwhile, that stays beside it.
    void UnfinishedFile::giveBack()
    {
        const bool isBack = inPlace::rename (part, target, RENAME_EXCHANGE);
        const int there = openAsPlace (part);

        if ((! isBack || ! isOwn (there)) && renameToFree (part, target) == juce::File())
        {
            Leftovers::forget (part);
            part = juce::File();    // nor does it go with this
        }

        if (there >= 0)
            ::close (there);
    }

    // A film can take hours, and meanwhile the user has deleted its folder, or taken that to another drive. What is open is still there. How
    // many names it has tells nothing: some drives never count them, and others only hide what is open.
    void UnfinishedFile::bringBack()
    {
        struct stat written {};

        if (opened < 0 || fstat (opened, &written) != 0 || part.exists() || ! WorkFolder::bringBackAround (part))
            return;

        const int out = inPlace::open (part, O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, written.st_mode & 0777);

        if (out < 0)    // its drive was out of reach for a moment
            return;

        const int in = ::open (inPlace::behindHandle (opened).getFullPathName().toRawUTF8(), O_RDONLY | O_CLOEXEC);
        std::vector<char> block (1 << 20);
        off_t done = 0;

        for (ssize_t size = 0; (size = withinReach().read (in, block.data(), block.size())) > 0 && writeAll (out, block.data(), (size_t) size);)
            done += size;

        const bool isWhole = done == written.st_size;

        if (! isWhole)    // the drive is full. What was written stays open: the next attempt would take a part for all of it
            ::unlink (part.getFullPathName().toRawUTF8());

        for (const int handle : { in, out, isWhole ? std::exchange (opened, dup (out)) : -1 })
            if (handle >= 0)
                withinReach().close (handle);
    }

    bool UnfinishedFile::close (int handle)
    {
        bringBack();
        return withinReach().close (handle) == 0;
    }

    bool UnfinishedFile::finish()
    {
        bringBack();

        if (opened < 0)    // it was written by its name
            opened = openAsPlace (part);

        if (! hasOwnMode)
            letReadersIn();

        if (opened >= 0 && replaced >= 0)
            copyTags (replaced, opened);

        // Otherwise the name can reach the drive before the contents.
        if (! (! target.exists() && SyncedTogether::add (target)) && ! sync (part))
            return false;

        // Nobody is asked before: the drive may have taken minutes.
        if (const auto now = Present::at (target); ! replacesAny && now.size != Present::missing && ! now.isSameAs (before))
        {
            errno = EEXIST;
            return false;
        }

        if (! NotedWrites::mayReplace (part, target))
            return false;

        const bool wasNoted = before.size != Present::missing;
        NotedWrites::add (part, target);
        finished = takeName();

        if (const int why = errno; ! finished)
        {
            NotedWrites::add (wasNoted ? target : juce::File(), target);    // the one from before, if any, is as it was
            errno = why;
        }

        return finished;
    }

    bool UnfinishedFile::writeAll (int handle, const void* data, size_t size)
    {
        for (auto* at = static_cast<const char*> (data); size > 0;)
        {
            const auto written = withinReach().write (handle, at, size);

            if (written < 0 && errno == EINTR)
                continue;

            if (written < 0)
                return false;

            at += written;
            size -= (size_t) written;
        }

        return true;
    }

    bool UnfinishedFile::finishWith (const void* data, size_t size)
    {
        const int out = open (O_WRONLY);

        if (out < 0)
            return false;

        const bool written = writeAll (out, data, size);
        const int why = errno;
        const bool closed = close (out);

        if (! written)
            errno = why;

        return written && closed && finish();
    }

    bool UnfinishedFile::write (const juce::File& target, const void* data, size_t size)
    {
        UnfinishedFile unfinished (target);
        unfinished.replacesAny = true;
        return unfinished.finishWith (data, size);
    }

    bool UnfinishedFile::write (const juce::File& target, const juce::XmlElement& document)
    {
        juce::MemoryOutputStream text;
        document.writeTo (text);
        return write (target, text.getData(), text.getDataSize());
    }

    // On a stick that somebody else uses, too, his links look like the user's own. No list takes the place of a letter.
    juce::File behindLink (const juce::File& file)
    {
        const auto place = isOutOfReach (file.getFullPathName().toRawUTF8()) ? juce::File() : inPlace::placeToWrite (file);
        return place != juce::File() && place.hasFileExtension (file.getFileExtension()) ? place : file;
    }

    bool renameUnlessTaken (const juce::File& from, const juce::File& to)
    {
        if (inPlace::rename (from, to, RENAME_NOREPLACE))
            return true;

        if (errno != EINVAL && errno != ENOSYS)
            return false;

        // Network drives can't do that in one step. There an empty one takes the name first, and only that is replaced.
        const int claim = from.isDirectory() ? (inPlace::makeFolder (to, 0777) ? 0 : -1)
                                             : inPlace::open (to, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);

        if (claim < 0)
            return false;

        if (! from.isDirectory())
            ::close (claim);

        if (inPlace::rename (from, to))
            return true;

        const int why = errno;
        inPlace::remove (to);
        errno = why;
        return false;
    }

    juce::File renameToFree (const juce::File& from, const juce::File& wanted)
    {
        constexpr int mostAttempts = 100;
        auto name = wanted;

        for (int attempt = 0; attempt < mostAttempts; ++attempt)
        {
            if (renameUnlessTaken (from, name))
                return name;

            if (errno != EEXIST)
                break;

            name = wanted.getNonexistentSibling();
        }

        return {};
    }
}
