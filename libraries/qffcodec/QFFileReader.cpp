/*
 * Reads the head of a container, checks that its index fits the data without gaps, and then finds,
 * describes and extracts entries by name. LoadFile keeps no stream open: it stores the path, the
 * index and the bounds of the data, and later calls open the file again. A failed load is undone
 * as a whole, so dataEnd is above 0 only while a container is loaded, and several methods test
 * just that. Extraction goes through an unfinished file, so a target appears complete or not at
 * all.
 */
#include <platform/UnfinishedFile.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/EntryStream.h>
#include <qffcodec/QFFileReader.h>
#include <zuvelcore/Adler.h>

using juce::File;
using juce::int64;
using juce::String;

namespace
{
    constexpr int64 blockSize = 1 << 20;
    constexpr int64 noUserData = 12;        // what callers get as start and end of user data that isn't there

    File fileAt (const String& path)
    {
        // Resolved at each use, so a relative path follows the working directory of the moment; an
        // absolute one is taken as it is.
        return File::getCurrentWorkingDirectory().getChildFile (path);
    }

    std::unique_ptr<juce::FileInputStream> open (const String& path)
    {
        auto stream = std::make_unique<juce::FileInputStream> (fileAt (path));
        return stream->openedOk() ? std::move (stream) : nullptr;
    }

    String lastPart (const String& storedName)
    {
        // Stored names may carry a Windows path: "Sources\a.mov" gives "a.mov". Without a
        // backslash the whole name comes back.
        return storedName.fromLastOccurrenceOf ("\\", false, false);
    }

    // Whatever the case of the name.
    String keyOf (const String& name, QFFContentType type)
    {
        return String ((int) type) + name.toUpperCase();
    }

    // Leaves the stream behind the header block, whose place is counted from the file's start. A
    // payload ten bytes longer than ContainerHeader::size is accepted, and the ten are skipped.
    std::optional<ContainerHeader> readHeader (juce::InputStream& in, int64 length)
    {
        char payload[ContainerHeader::size];
        int64 size = 0;

        if (! ContainerBlock::readHead (in, length, "QFFH", size) || size < ContainerHeader::size
             || in.read (payload, ContainerHeader::size) != ContainerHeader::size)
            return {};

        // Later versions may have more to tell.
        return in.setPosition (ContainerBlock::headSize + size) ? std::optional (ContainerHeader::read (payload)) : std::nullopt;
    }

    String decipher (const ContainerHeader& header, const String& password)
    {
        // A password given for a container with clear texts is ignored.
        return DecryptText (header.fileName.getData(), header.fileName.getSize(), header.textsAreEnciphered ? password : String());
    }
}

bool QFFileReader::LoadFile (String path)
{
    // Comes first, so that a failed load leaves nothing of the container before.
    UnloadFile();
    const auto file = open (path);

    if (file == nullptr)
        return false;

    // The index is read in small records, which would otherwise each go to the file.
    juce::BufferedInputStream buffered (*file, 32768);

    if (! readBlocks (buffered))
    {
        UnloadFile();
        return false;
    }

    // Has to be set before ReadUserData, which opens the file by it. A container without user data
    // still counts as loaded.
    filePath = path;
    ReadUserData();
    return true;
}

// Takes the blocks in the order in which QFFFileWriter puts them: QFFH, QFFM, QFFI, QFFD. It fills
// members as it goes, so the caller has to unload after a false.
bool QFFileReader::readBlocks (juce::InputStream& in)
{
    const auto length = in.getTotalLength();
    const auto found = readHeader (in, length);

    if (! found)
        return false;

    header = *found;

    int64 metadataSize = 0, indexSize = 0, dataSize = 0;
    char metadata[ContainerBlock::metadataSize], record[Entry::recordSize];

    // A metadata block may be longer than the part known here; the rest is skipped to reach the
    // index.
    if (! ContainerBlock::readHead (in, length, "QFFM", metadataSize) || metadataSize < ContainerBlock::metadataSize
         || in.read (metadata, sizeof (metadata)) != sizeof (metadata)
         || ! in.setPosition (in.getPosition() + metadataSize - ContainerBlock::metadataSize))
        return false;

    // Each look at a package reads the whole index, and most are taken while the window waits.
    constexpr int64 mostEntries = 100000;
    // Read as an unsigned number, so it can't be negative, and the limit keeps the product with
    // recordSize far from overflowing.
    const int64 count = juce::ByteOrder::littleEndianInt (metadata);

    if (count > mostEntries || juce::ByteOrder::littleEndianInt (metadata + 4) != Entry::recordSize
         || ! ContainerBlock::readHead (in, length, "QFFI", indexSize) || indexSize != count * Entry::recordSize)
        return false;

    for (int64 i = 0; i < count; ++i)
    {
        if (in.read (record, Entry::recordSize) != Entry::recordSize)
            return false;

        entries.push_back (Entry::read (record));
    }

    // The size of the data is stored twice, in the metadata and in the block's own head, and both
    // must agree.
    if (! ContainerBlock::readHead (in, length, "QFFD", dataSize)
         || juce::ByteOrder::littleEndianInt64 (metadata + 8) != (juce::uint64) dataSize)
        return false;

    dataBegin = in.getPosition();
    dataEnd = dataBegin + dataSize;

    // Whoever adds user data writes behind the last entry, so an index with holes could make him overwrite the others.
    auto next = (juce::uint64) dataBegin;

    // Each entry has to begin where the one before ended. With data from 500 to 900, entries
    // 500-700, 700-700 and 700-900 pass, the empty one included; a start at 710 would not.
    for (auto& entry : entries)
    {
        if (entry.begin != next || entry.end < entry.begin)
            return false;

        next = entry.end;
    }

    // The last entry must reach the end of the data; an index without entries needs data of size
    // 0.
    return next == (juce::uint64) dataEnd;
}

// Takes the lookup table along with the rest. It is made only once, so one kept from before would
// point into the old index.
void QFFileReader::UnloadFile()
{
    *this = {};
}

void QFFileReader::ReadUserData()
{
    // Stays empty when no QFFU block follows the data, which is no error.
    userData = {};
    const auto file = dataEnd > 0 ? open (filePath) : nullptr;
    int64 size = 0;

    if (file != nullptr && file->setPosition (dataEnd) && ContainerBlock::readHead (*file, file->getTotalLength(), "QFFU", size))
        userData = juce::Range<int64>::withStartAndLength (file->getPosition(), size);
}

std::unique_ptr<juce::InputStream> QFFileReader::GetUserData (unsigned long long& start, unsigned long long& end) const
{
    auto stream = dataEnd > 0 ? open (filePath) : nullptr;

    if (stream == nullptr)
        return nullptr;

    // User data lies behind the blocks of the head, so a start of 0 can only mean that there is
    // none. The caller then gets 12 for both start and end, a length of 0, and not a null stream.
    const bool exists = userData.getStart() > 0;
    start = (unsigned long long) (exists ? userData.getStart() : noUserData);
    end = (unsigned long long) (exists ? userData.getEnd() : noUserData);
    stream->setPosition ((int64) start);
    return stream;
}

// The short check ends where the data begins and reads only the head; the whole one goes on to the
// end of the data. User data lies behind both ranges, so it can be replaced without new checksums.
bool QFFileReader::ValidateCheckSum (bool whole, const std::function<bool()>& goesOn) const
{
    uint32_t sum = 0;
    return dataEnd > 0
        && AdlerOfFileRange (fileAt (filePath).getFullPathName().toRawUTF8(), ContainerHeader::summedFrom,
                             (uint64_t) (whole ? dataEnd : dataBegin), sum, goesOn)
        && sum == (whole ? header.dataChecksum : header.indexChecksum);
}

//==============================================================================
// A package can have thousands of entries, and a list that asks for each.
const QFFileReader::Entry* QFFileReader::find (const String& name, QFFContentType type, bool anyType) const
{
    // Made at the first search and not while loading. call_once lets several threads search the
    // same reader at once.
    std::call_once (places->areMade, [&]
    {
        // try_emplace keeps the first of two entries with the same name and type, so the earlier
        // one in the index wins.
        for (size_t i = 0; i < entries.size(); ++i)
            places->byKey.try_emplace (keyOf (lastPart (entries[i].name), entries[i].contentType), i);
    });

    // One past the last index stands for not found.
    auto first = entries.size();

    // With anyType the name is tried under the five types and the lowest index wins: found as a
    // preview at 7 and as xml at 3, it gives 3.
    for (const auto each : { QFFContentType::source, QFFContentType::preview, QFFContentType::thumbnail, QFFContentType::xml,
                             QFFContentType::unknowncontent })
        if (anyType || each == type)
            if (const auto found = places->byKey.find (keyOf (name, each)); found != places->byKey.end())
                first = std::min (first, found->second);

    return first < entries.size() ? &entries[first] : nullptr;
}

// The type goes in as the one wanted and comes out as the one found, which can differ only with
// anyType. On false the three arguments are as they were.
bool QFFileReader::GetQFFDataFileOffset (const String& name, unsigned long long& begin, unsigned long long& end,
                                         QFFContentType& type, bool anyType) const
{
    const auto* entry = find (name, type, anyType);

    if (entry == nullptr)
        return false;

    begin = entry->begin;
    end = entry->end;
    type = entry->contentType;
    return true;
}

// The stream comes back even when no entry has the name. It then stands at the start of the file,
// and begin, end and type are unchanged. The bytes are those stored; nothing is deciphered here.
std::unique_ptr<juce::InputStream> QFFileReader::GetDataFileOffset (const String& name, unsigned long long& begin, unsigned long long& end,
                                                                    QFFContentType& type, bool anyType) const
{
    auto stream = dataEnd > 0 ? open (filePath) : nullptr;

    if (stream != nullptr && GetQFFDataFileOffset (name, begin, end, type, anyType))
        stream->setPosition ((int64) begin);

    return stream;
}

bool QFFileReader::isEncrypted (const String& name, QFFContentType type) const
{
    const auto* entry = find (name, type, false);
    return entry != nullptr && entry->isEncrypted;
}

std::optional<QFFDescriptor> QFFileReader::Describe (const String& name, QFFContentType type) const
{
    const auto* entry = find (name, type, false);
    return entry != nullptr ? std::optional (describe (*entry)) : std::nullopt;
}

QFFDescriptor QFFileReader::describe (const Entry& entry) const
{
    // The stream and the bytes in memory stay null, so whoever reads the descriptor opens the file
    // by its name.
    return { .fileName = filePath, .fileToAccess = lastPart (entry.name),
             .begin = (int64) entry.begin, .end = (int64) entry.end, .isEncrypted = entry.isEncrypted };
}

std::vector<String> QFFileReader::namesOf (QFFContentType type) const
{
    std::vector<String> names;

    for (auto& entry : entries)
        if (entry.contentType == type)
            names.push_back (lastPart (entry.name));

    return names;
}

long long QFFileReader::GetPreviewFileSize() const
{
    juce::uint64 bytes = 0;

    for (auto& entry : entries)
        if (entry.contentType == QFFContentType::preview || entry.contentType == QFFContentType::thumbnail)
            bytes += entry.end - entry.begin;

    // In units of 1024 bytes, rounded down after adding up: two entries of 600 bytes give 1, a
    // single one gives 0.
    return (long long) (bytes / 1024);
}

String QFFileReader::GetFileName (const String& password) const
{
    return decipher (header, password);
}

// Reads no further than the header, so it is quick, but an answer doesn't mean that LoadFile would
// accept the file.
String QFFileReader::GetQFFFileName (const String& path, const String& password)
{
    const auto file = open (path);
    const auto found = file != nullptr ? readHeader (*file, file->getTotalLength()) : std::nullopt;
    return found ? decipher (*found, password) : String();
}

//==============================================================================
bool QFFileReader::IsSafeFileName (const String& name)
{
    // These names would lead to the folder itself, its parent or somewhere below. Backslashes
    // aren't looked for, so a stored name has to go through lastPart first: "x\.." becomes ".."
    // and is refused.
    return name.isNotEmpty() && name != "." && name != ".." && ! name.containsChar ('/');
}

bool QFFileReader::extract (const Entry& entry, const File& target, std::atomic<double>* progress, const std::atomic<bool>* cancel) const
{
    constexpr int steps = 10;
    EntryStream in (describe (entry));

    if (! in.openedOk() || target.getParentDirectory().createDirectory().failed())
        return false;

    const auto size = in.getTotalLength();
    // An empty entry gets an empty block; its loop never reads, and an empty file is written.
    std::vector<char> block ((size_t) std::min (size, blockSize));
    desktop::UnfinishedFile unfinished (target);

    {
        // The inner scope closes the stream before finish puts the file in its place.
        juce::FileOutputStream out (unfinished.file());

        if (out.failedToOpen())
            return false;

        int64 done = 0;

        for (int step = 1; step <= steps; ++step)
        {
            // Asked once a step, so a cancelled extraction stops after at most a tenth of the
            // entry, and the target stays as it was.
            if (cancel != nullptr && *cancel)
                return false;

            // The last step takes what the division leaves: 25 bytes end at 2, 4 and so on to 18,
            // then at 25.
            const auto stepEnd = step == steps ? size : size / steps * step;

            while (done < stepEnd)
            {
                const auto wanted = (int) std::min (stepEnd - done, blockSize);

                if (in.read (block.data(), wanted) != wanted || ! out.write (block.data(), (size_t) wanted))
                    return false;

                done += wanted;
            }

            // Adds to the value and doesn't set it, so that extractions in turn can share one
            // counter; a complete one has added 1.
            if (progress != nullptr)
                *progress = *progress + 1.0 / steps;
        }

        out.flush();

        // On a full drive the stream's last write can fall short without an error.
        if (out.getStatus().failed() || unfinished.file().getSize() != size)
            return false;
    }

    return unfinished.finish();
}

// With overwrite off, a target that exists already counts as success and is not compared with the
// entry.
bool QFFileReader::ExtractFileToLocation (const String& name, const String& target, QFFContentType type, bool overwrite) const
{
    const auto* entry = find (name, type, false);
    return entry != nullptr && ((! overwrite && fileAt (target).exists()) || extract (*entry, fileAt (target)));
}

// When an existing target is kept, progress doesn't move.
bool QFFileReader::ExtractFileToLocation (const String& name, const String& target, QFFContentType type, std::atomic<double>& progress,
                                          const std::atomic<bool>& cancel, bool overwrite) const
{
    const auto* entry = find (name, type, false);
    return entry != nullptr && ((! overwrite && fileAt (target).exists()) || extract (*entry, fileAt (target), &progress, &cancel));
}

bool QFFileReader::extractInto (const Entry& entry, const String& folder, bool overwrite) const
{
    // The folder comes from the caller but the name from the container, hence the test before the
    // two are joined.
    const auto name = lastPart (entry.name);

    if (! IsSafeFileName (name))
        return false;

    const auto target = fileAt (folder).getChildFile (name);
    return (! overwrite && target.exists()) || extract (entry, target);
}

bool QFFileReader::ExtractDataFiletoLocation (const String& name, const String& folder, QFFContentType type, bool overwrite) const
{
    const auto* entry = find (name, type, false);
    return entry != nullptr && extractInto (*entry, folder, overwrite);
}

bool QFFileReader::extractAll (QFFContentType type, const String& folder, bool overwrite) const
{
    // False when nothing is loaded, yet true when a loaded container has no entry of the type.
    bool allWritten = dataEnd > 0;

    // The extraction stands before the &&, so one failure doesn't keep the other entries from
    // being written.
    for (auto& entry : entries)
        if (entry.contentType == type)
            allWritten = extractInto (entry, folder, overwrite) && allWritten;

    return allWritten;
}

bool QFFileReader::ExtractSourceFilesToLocation (const String& folder, bool overwrite) const
{
    return extractAll (QFFContentType::source, folder, overwrite);
}

bool QFFileReader::ExtractPreviewFilesToLocation (const String& folder, bool overwrite) const
{
    return extractAll (QFFContentType::preview, folder, overwrite);
}

bool QFFileReader::ExtractThumbNailsToLocation (const String& folder, bool overwrite) const
{
    return extractAll (QFFContentType::thumbnail, folder, overwrite);
}

bool QFFileReader::ExtractXmlFilesToLocation (const String& folder, bool overwrite) const
{
    return extractAll (QFFContentType::xml, folder, overwrite);
}
