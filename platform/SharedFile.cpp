/*
 * Opens a file once and answers from that handle, so size, owner and bytes belong together even if
 * the name is given to another file. AllowanceForOthers uses this to limit the time and bytes
 * spent on files that aren't surely the user's own.
 */
#include <platform/Crowd.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <platform/SharedFile.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace desktop
{
    SharedFile::SharedFile (const juce::File& file) : handle (inPlace::openExisting (file, O_RDONLY))
    {
        constexpr mode_t writingForOthers = 0022;

        // If this fails, the size stays 0 and others count as able to write.
        if (struct stat info {}; handle >= 0 && fstat (handle, &info) == 0)
        {
            size = info.st_size;
            canOthersWrite = (info.st_mode & writingForOthers) != 0;
        }
    }

    // A server takes its time to tell whose it is.
    bool SharedFile::isOnlyUsers() const    { return ! canOthersWrite && isOfUser (handle); }

    SharedFile::~SharedFile()
    {
        if (handle >= 0)
            withinReach().close (handle);
    }

    std::string SharedFile::readStart (size_t most) const
    {
        std::string text (std::min (most, (size_t) size), 0);    // it may become longer or shorter meanwhile
        size_t done = 0;

        // Ends at the end of the file or at an error, and keeps what came before. An error's -1
        // adds nothing to the position.
        for (ssize_t count = 1; count > 0 && done < text.size(); done += (size_t) std::max<ssize_t> (0, count))
            count = withinReach().readAt (handle, text.data() + done, text.size() - done, (off_t) done);

        text.resize (done);
        return text;
    }

    juce::String SharedFile::readText (juce::int64 most) const
    {
        const auto text = readStart ((size_t) most);
        return juce::String::createStringFromData (text.data(), (int) text.size());
    }

    bool AllowanceForOthers::hasTimeFor (const juce::File& file) const    { return secondsOfWork() < end || isNamedByUser (file); }

    bool AllowanceForOthers::covers (const SharedFile& file)
    {
        // A refused file is charged, too. From 64 MiB, one of 40 leaves 24, one of 30 is refused
        // at -6, and after that even a small one is.
        return file.isOnlyUsers() || (bytes -= file.getSize()) >= 0;
    }
}
