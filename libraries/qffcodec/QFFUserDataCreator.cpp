/*
 * Writes a QFFU block where a container's data ends, over one that may be there already. The file
 * is opened once, and both the reader that finds the place and the stream that writes go through
 * that handle.
 */
#include <qffcodec/QFFUserDataCreator.h>
#include <qffcodec/QFFileReader.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <fcntl.h>
#include <unistd.h>

static bool addTo (const juce::File& container, std::unique_ptr<juce::InputStream> userData)
{
    QFFileReader reader;

    if (userData == nullptr || ! reader.LoadFile (container.getFullPathName()))
        return false;

    juce::MemoryBlock data;
    userData->readIntoMemoryBlock (data);

    // Checked before the container is opened for writing, so a document that is too large changes
    // nothing.
    if (data.getSize() > QFFUserDataCreator::largest)
        return false;

    juce::FileOutputStream out (container);

    if (out.failedToOpen() || ! out.setPosition (reader.GetEndOfData()))
        return false;

    ContainerBlock::writeHead (out, "QFFU", data.getSize());

    if (! data.isEmpty())
        out.write (data.getData(), data.getSize());

    const auto end = out.getPosition();
    out.flush();
    // The file may be longer than what was written: where 300 bytes replace 500, its length stays,
    // and the block's head tells how much counts.
    return out.getStatus().wasOk() && container.getSize() >= end;
}

// In a folder that others can write to, its name may lead to another file a moment later.
bool QFFUserDataCreator::AddUserData (const juce::File& file, std::unique_ptr<juce::InputStream> userData)
{
    if (desktop::FileMode mode (file); mode.isFile())
        mode.set (mode.get() | 0200);    // JUCE would let everybody write

    const int handle = desktop::inPlace::openExisting (file, O_RDWR);
    const bool isAdded = handle >= 0 && addTo (desktop::inPlace::behindHandle (handle), std::move (userData));

    // Kept open until here because addTo reaches the file through it.
    if (handle >= 0)
        close (handle);

    return isAdded;
}
