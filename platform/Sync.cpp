#include <platform/Sync.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

namespace desktop
{
    static int open (const juce::File& file)
    {
        return openWithinReach (file.getFullPathName().toRawUTF8(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    }

    bool sync (const juce::File& file)
    {
        const int handle = open (file);

        if (handle < 0)
            return errno == EACCES;    // a folder into which one can only drop

        const bool isSynced = withinReach().sync (handle) == 0 || errno == EINVAL;    // not every file system knows how
        const int why = errno;
        withinReach().close (handle);
        errno = why;
        return isSynced;
    }

    // Opened for a moment; -1 for one that is gone.
    struct OpenFile
    {
        explicit OpenFile (const juce::File& file) : handle (open (file)) {}
        ~OpenFile()    { if (handle >= 0) withinReach().close (handle); }
        JUCE_DECLARE_NON_COPYABLE (OpenFile)

        const int handle;
    };

    bool writeOut (const juce::File& file)
    {
        constexpr juce::int64 step = 8 << 20;
        const OpenFile open (file);
        const auto size = file.getSize();
        bool goesOn = true;

        for (juce::int64 done = 0; goesOn && done < size; done += step)
        {
            ::sync_file_range (open.handle, done, step, SYNC_FILE_RANGE_WAIT_BEFORE | SYNC_FILE_RANGE_WRITE | SYNC_FILE_RANGE_WAIT_AFTER);
            goesOn = ! juce::Thread::currentThreadShouldExit();
        }

        return goesOn;
    }

    static thread_local SyncedTogether* innermost = nullptr;

    SyncedTogether::SyncedTogether() : outer (std::exchange (innermost, this)) {}

    SyncedTogether::~SyncedTogether()
    {
        innermost = outer;

        if (outer != nullptr)
            outer->files.merge (files);
        else
            waitFor (files);
    }

    // All that a drive has yet to write, in one go. Where another program stands between the system and the drive, only that would get it.
    static bool syncDrive (const juce::File& anyFile)
    {
        const OpenFile file (anyFile);
        struct statfs drive {};
        return file.handle >= 0 && ::fstatfs (file.handle, &drive) == 0 && drive.f_type != FUSE_SUPER_MAGIC && ::syncfs (file.handle) == 0;
    }

    bool SyncedTogether::waitFor (const std::set<juce::File>& files)
    {
        // For each file alone the drive takes some milliseconds: a minute for 20,000 previews.
        constexpr size_t worthWholeDrive = 50;
        std::map<dev_t, std::vector<juce::File>> byDrive;

        // All set out before the first is waited for: then they arrive in one go.
        for (const auto& file : files)
        {
            const OpenFile open (file);
            struct stat info {};

            if (open.handle >= 0 && ::fstat (open.handle, &info) == 0)
                ::sync_file_range (open.handle, 0, 0, SYNC_FILE_RANGE_WRITE);

            byDrive[info.st_dev].push_back (file);
        }

        int firstError = 0;

        for (const auto& [drive, together] : byDrive)
            if (together.size() < worthWholeDrive || ! syncDrive (together.front()))
                for (const auto& file : together)
                    if (! sync (file))
                    {
                        firstError = firstError != 0 ? firstError : errno;

                        if (errno != ENOENT)    // it may have been a passing one
                            juce::Logger::writeToLog (file.getFullPathName() + " may not have reached its drive");
                    }

        errno = firstError;
        return firstError == 0;
    }

    bool SyncedTogether::add (const juce::File& file)
    {
        if (innermost != nullptr)
            innermost->files.insert (file);

        return innermost != nullptr;
    }
}
