#include <platform/UnfinishedFile.h>
#include <fcntl.h>
#include <unistd.h>

namespace desktop
{
    static juce::File beside (const juce::File& target)
    {
        // Hidden, and the same length for every name: a long name must still fit beside itself.
        return target.getSiblingFile ("." + target.getFileNameWithoutExtension().substring (0, 60) + "-"
                                      + juce::String::toHexString (juce::Random::getSystemRandom().nextInt64()) + ".part");
    }

    // A link keeps pointing to the file that it stands for.
    UnfinishedFile::UnfinishedFile (const juce::File& t) : target (t.isSymbolicLink() ? t.getLinkedTarget() : t), part (beside (target)) {}

    UnfinishedFile::~UnfinishedFile()
    {
        if (! finished)
            ::unlink (part.getFullPathName().toRawUTF8());
    }

    bool UnfinishedFile::finish()
    {
        finished = ::rename (part.getFullPathName().toRawUTF8(), target.getFullPathName().toRawUTF8()) == 0;
        return finished;
    }

    bool UnfinishedFile::write (const juce::File& target, const void* data, size_t size)
    {
        UnfinishedFile unfinished (target);
        const int out = ::open (unfinished.file().getFullPathName().toRawUTF8(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);

        if (out < 0)
            return false;

        auto* at = static_cast<const char*> (data);

        for (auto left = size; left > 0;)
        {
            const auto written = ::write (out, at, left);

            if (written < 0 && errno == EINTR)
                continue;

            if (written < 0)
            {
                const int why = errno;
                ::close (out);
                errno = why;
                return false;
            }

            at += written;
            left -= (size_t) written;
        }

        return ::close (out) == 0 && unfinished.finish();
    }
}
