#include <platform/Sync.h>
#include <fcntl.h>
#include <unistd.h>

namespace desktop
{
    bool sync (const juce::File& file)
    {
        const int handle = ::open (file.getFullPathName().toRawUTF8(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);

        if (handle < 0)
            return errno == EACCES;    // a folder into which one can only drop

        const bool isSynced = ::fsync (handle) == 0 || errno == EINVAL;    // not every file system knows how
        const int why = errno;
        ::close (handle);
        errno = why;
        return isSynced;
    }

    static thread_local SyncedTogether* outermost = nullptr;

    SyncedTogether::SyncedTogether()
    {
        if (outermost == nullptr)
            outermost = this;
    }

    SyncedTogether::~SyncedTogether()
    {
        if (outermost != this)
            return;

        outermost = nullptr;
        waitFor (files);
    }

    void SyncedTogether::waitFor (const std::set<juce::File>& files)
    {
        // All set out before the first is waited for: then they arrive in one go.
        for (const auto& file : files)
            if (const int handle = ::open (file.getFullPathName().toRawUTF8(), O_RDONLY | O_CLOEXEC | O_NONBLOCK); handle >= 0)
            {
                ::sync_file_range (handle, 0, 0, SYNC_FILE_RANGE_WRITE);
                ::close (handle);
            }

        for (const auto& file : files)
            if (! sync (file) && errno != ENOENT)
                juce::Logger::writeToLog (file.getFullPathName() + " may not have reached its drive");
    }

    bool SyncedTogether::add (const juce::File& file)
    {
        if (outermost != nullptr)
            outermost->files.insert (file);

        return outermost != nullptr;
    }
}
