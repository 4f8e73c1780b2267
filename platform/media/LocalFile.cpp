/*
 * Reads a regular file through one descriptor, while a server's file gets the toolkit's stream.
 * Each read starts at the object's own position, moves it on by what came and reports it to
 * ReadingProcess.
 */
#include <platform/desktop/Answers.h>
#include <platform/media/LocalFile.h>
#include <platform/media/ReadingProcess.h>
#include <toolkit/RegularFile.h>
#include <sys/stat.h>
#include <unistd.h>

namespace media
{
    Input LocalFile::open (const juce::File& file)
    {
        if (desktop::hasServer (file))
            return file.createInputStream();

        const int handle = openRegularFile (file.getFullPathName().toRawUTF8());
        return handle >= 0 ? std::make_unique<LocalFile> (handle) : nullptr;
    }

    static juce::int64 getLength (int handle)
    {
        // A failed fstat counts as length 0, so the stream is exhausted from the start.
        struct stat info {};
        return fstat (handle, &info) == 0 ? info.st_size : 0;
    }

    LocalFile::LocalFile (int h) : handle (h), length (getLength (h)) {}
    LocalFile::~LocalFile()    { close (handle); }

    bool LocalFile::setPosition (juce::int64 to)
    {
        // Clamped, yet false: with length 100, going to 150 stops at 100.
        position = juce::jlimit<juce::int64> (0, length, to);
        return position == to;
    }

    // By place: whoever has the same handle reads elsewhere.
    int LocalFile::read (void* to, int wanted)
    {
        const auto got = (int) TEMP_FAILURE_RETRY (pread (handle, to, (size_t) wanted, position));

        // The position stays where it was.
        if (got < 0)
        {
            ReadingProcess::endWithFile();
            return 0;
        }

        position += got;
        ReadingProcess::beginStepAt (position, furthest);
        return got;
    }
}
