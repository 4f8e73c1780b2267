#include <qffcodec/QFFUserDataCreator.h>
#include <qffcodec/QFFileReader.h>
#include <filesystem>

bool QFFUserDataCreator::AddUserData (const juce::File& container, std::unique_ptr<juce::InputStream> userData)
{
    QFFileReader reader;

    if (userData == nullptr || ! reader.LoadFile (container.getFullPathName()))
        return false;

    juce::MemoryBlock data;
    userData->readIntoMemoryBlock (data);

    // JUCE would let everybody write.
    std::error_code ignored;
    std::filesystem::permissions (container.getFullPathName().toStdString(), std::filesystem::perms::owner_write,
                                  std::filesystem::perm_options::add, ignored);

    juce::FileOutputStream out (container);

    if (out.failedToOpen() || ! out.setPosition (reader.GetEndOfData()))
        return false;

    ContainerBlock::writeHead (out, "QFFU", data.getSize());

    if (! data.isEmpty())
        out.write (data.getData(), data.getSize());

    const auto end = out.getPosition();
    out.flush();
    return out.getStatus().wasOk() && container.getSize() >= end;
}
