/*
 * Writes a container in one pass although its head depends on the data. Room for the head is
 * filled with zeros, the entries are copied behind it while their offsets and a running Adler sum
 * are noted, and the head is then written over the zeros. LoadUserData opens an unfinished file
 * and has to come first; AddData only queues, and the reading is left to WriteFile. The file takes
 * the target's name in the last step, so an earlier failure leaves what was there.
 */
#include <platform/UnfinishedFile.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/FrameStream.h>
#include <qffcodec/QFFFileWriter.h>
#include <zuvelcore/Adler.h>

using juce::File;
using juce::String;

namespace
{
    constexpr size_t blockSize = 1 << 20;

    // Whatever is not one of the three names counts as a preview, so files from a folder "Stills"
    // become previews too.
    QFFContentType typeOfFolder (const String& name)
    {
        if (name.equalsIgnoreCase ("sources"))       return QFFContentType::source;
        if (name.equalsIgnoreCase ("thumbnails"))    return QFFContentType::thumbnail;
        if (name.equalsIgnoreCase ("xmls"))          return QFFContentType::xml;
        return QFFContentType::preview;
    }

    // As much as there is: some streams give less at a time than they are asked for.
    size_t fill (juce::InputStream& in, std::vector<char>& block)
    {
        size_t filled = 0;

        while (filled < block.size())
        {
            const auto count = in.read (block.data() + filled, (int) (block.size() - filled));

            // A block that isn't full thus means the end or a read error, and writeData ends its
            // loop on that.
            if (count <= 0)
                break;

            filled += (size_t) count;
        }

        return filled;
    }
}

QFFFileWriter::QFFFileWriter() = default;
QFFFileWriter::~QFFFileWriter() = default;

bool QFFFileWriter::LoadUserData (const std::vector<String>& files, const String& containerPath, const String& productId,
                                  TzDownloadType type, const String& password)
{
    // A writer can be used again. The choices made with SetEnciphering are kept, since Unload
    // doesn't touch them.
    Unload();

    const auto target = File::getCurrentWorkingDirectory().getChildFile (containerPath);

    unfinished = std::make_unique<desktop::UnfinishedFile> (target);
    out = std::make_unique<juce::FileOutputStream> (unfinished->file());

    if (out->failedToOpen())
    {
        Unload();
        return false;
    }

    header.downloadType = type;
    // Goes into the header, so that a reader knows whether to use its password on the two texts.
    header.textsAreEnciphered = password.isNotEmpty();
    header.fileName = EncryptText (target.getFileName(), password);
    header.productId = EncryptText (productId, password);

    for (auto& path : files)
    {
        const auto file = File::getCurrentWorkingDirectory().getChildFile (path);
        // Queued without a stream; the file set on the new entry tells writeData what to open.
        AddData (nullptr, file.getFileName(), typeOfFolder (file.getParentDirectory().getFileName()));
        entries.back().file = file;
    }

    return true;
}

void QFFFileWriter::AddData (std::unique_ptr<juce::InputStream> stream, const String& name, QFFContentType type)
{
    Entry entry;
    entry.description.name = name;
    entry.description.contentType = type;
    entry.stream = std::move (stream);
    entries.push_back (std::move (entry));
}

// Looked up when an entry is written, so a change counts for entries that were added before it
// too, up to WriteFile.
void QFFFileWriter::SetEnciphering (QFFContentType type, bool on)
{
    if (on)
        enciphered.insert (type);
    else
        enciphered.erase (type);
}

void QFFFileWriter::Unload()
{
    entries.clear();
    header = {};
    // The stream is closed before the object that looks after its file goes.
    out.reset();
    unfinished.reset();
}

// Asked before the first byte is written, so a name that is too long or a listed file that has
// gone costs no copying.
bool QFFFileWriter::canBeStored() const
{
    return out != nullptr
        && header.fileName.getSize() <= ContainerHeader::maxFileNameBytes
        && header.productId.getSize() <= ContainerHeader::maxProductIdBytes
        && std::all_of (entries.begin(), entries.end(), [] (const Entry& entry)
           {
               return entry.description.name.isNotEmpty()
                   && entry.description.name.getNumBytesAsUTF8() <= (size_t) QFFFileContentDescription::maxNameBytes
                   && (entry.stream != nullptr || entry.file.existsAsFile());
           });
}

bool QFFFileWriter::WriteFile()
{
    if (! canBeStored())
        return false;

    // One block head each for QFFH, QFFM, QFFI and QFFD. The sum has to match what writeHead puts
    // out to the byte: the first entry begins right here, and readers refuse an index whose first
    // offset isn't the start of the data.
    const auto headSize = ContainerHeader::size + ContainerBlock::metadataSize + 4 * ContainerBlock::headSize
                            + entries.size() * QFFFileContentDescription::recordSize;
    // An Adler sum over no bytes is 1, not 0.
    juce::uint32 dataSum = 1;

    if (! out->writeRepeatedByte (0, headSize))
        return false;

    for (auto& entry : entries)
        if (! writeData (entry, dataSum))
            return false;

    // Taken before going back to the start, as the length that the finished file must have.
    const auto size = out->getPosition();

    if (! out->setPosition (0))
        return false;

    writeHead (dataSum);
    out->flush();

    // On a full drive the stream's last write can fall short without an error.
    const bool isComplete = out->getStatus().wasOk() && unfinished->file().getSize() == size;
    // Closed before the file is put in its place.
    out.reset();
    return isComplete && unfinished->finish();
}

bool QFFFileWriter::writeData (Entry& entry, juce::uint32& sum)
{
    auto opened = entry.stream == nullptr ? entry.file.createInputStream() : nullptr;
    auto* in = entry.stream != nullptr ? entry.stream.get() : opened.get();

    if (in == nullptr)
        return false;

    auto& description = entry.description;
    // Measured from where the stream stands, as the caller may have read part of it.
    const auto expected = in->getTotalLength() - in->getPosition();         // negative when the stream doesn't know
    std::vector<char> block (blockSize);

    description.begin = (juce::uint64) out->getPosition();

    // Encoded stills are read without being deciphered.
    description.isEncrypted = enciphered.count (description.contentType) > 0 && ! description.name.endsWithIgnoreCase (".cgi");

    for (bool isFirst = true;; isFirst = false)
    {
        const auto count = fill (*in, block);

        // The pictures of a frame stream are enciphered one by one.
        if (isFirst && description.isEncrypted && ! FrameStream::recognises (block.data(), (int) count))
            EncryptFrame (block.data(), count);

        if (count > 0 && ! out->write (block.data(), count))
            return false;

        // Summed as stored, after any enciphering, so the file can be checked without deciphering
        // it.
        sum = AdlerUpdate (sum, reinterpret_cast<const unsigned char*> (block.data()), count);

        if (count < block.size())
            break;
    }

    description.end = (juce::uint64) out->getPosition();
    return expected < 0 || description.end - description.begin == (juce::uint64) expected;      // less: it could not be read
}

void QFFFileWriter::writeHead (juce::uint32 dataSum)
{
    juce::uint64 dataSize = 0;

    for (auto& entry : entries)
        dataSize += entry.description.end - entry.description.begin;

    // Runs twice, as the header holds a sum over the bytes that follow it: first into memory to be
    // summed, then into the file with the sums filled in. What lies from summedFrom on must come
    // out the same both times.
    const auto write = [&] (juce::OutputStream& stream)
    {
        header.write (stream);

        ContainerBlock::writeHead (stream, "QFFM", ContainerBlock::metadataSize);
        stream.writeInt ((int) entries.size());
        stream.writeInt (QFFFileContentDescription::recordSize);
        stream.writeInt64 ((juce::int64) dataSize);

        ContainerBlock::writeHead (stream, "QFFI", entries.size() * QFFFileContentDescription::recordSize);

        for (auto& entry : entries)
            entry.description.write (stream);

        ContainerBlock::writeHead (stream, "QFFD", dataSize);
    };

    juce::MemoryOutputStream summed;
    write (summed);
    header.indexChecksum = AdlerUpdate (1, static_cast<const unsigned char*> (summed.getData()) + ContainerHeader::summedFrom,
                                        summed.getDataSize() - ContainerHeader::summedFrom);
    // Joins the sum of the head with that of the data into one over both, without reading the data
    // again.
    header.dataChecksum = AdlerCombine (header.indexChecksum, dataSum, dataSize);
    write (*out);
}
