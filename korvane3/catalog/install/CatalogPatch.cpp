/*
 * Packs files into one zlib stream of chunks and reads them back. The kinds tie a chunk's tag to a
 * folder and, for writing, to a pattern. The three functions that read share readPatch, which
 * walks the chunks, checks them and hands those that have a folder to a callback. That callback
 * has to take exactly the chunk's size from the reader, even when it wants none of it, or the next
 * tag would be read from the middle of a file. The reader sums what comes out, and the sum is
 * compared at the end of the stream.
 */
#include <korvane3/catalog/install/CatalogPatch.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Archive.h>
#include <zuvelcore/Adler.h>
#include <toolkit/ForeignName.h>

using juce::File;

// The patch is a row of chunks: a tag, the file's name, the length of its contents, and these.
namespace
{
    struct Kind
    {
        const char* tag;
        File KvApplyPatch::Folders::* folder;
        const char* pattern;
    };

    constexpr Kind kinds[]    // in the order in which they are written
    {
        { "VXML", &KvApplyPatch::Folders::volumeXml,        "*.xml" },
        { "THUM", &KvApplyPatch::Folders::thumbnails,       "*.jpg" },
        { "QDF ", &KvApplyPatch::Folders::layeredDocuments, "*.qdf" },
        { "VOL ", &KvApplyPatch::Folders::volumeImages,     "*.png" }
    };

    // Before the contents stand 4 + 255 + 8 = 267 bytes, the last eight being the length.
    constexpr size_t tagSize = 4, nameSize = 255;    // the name's first byte is its length, which nobody reads

    bool writeChunk (juce::OutputStream& out, const Kind& kind, const File& file)
    {
        juce::FileInputStream contents (file);

        // The reader holds the length in an int, so a larger file ends the patch here.
        if (! contents.openedOk() || contents.getTotalLength() > std::numeric_limits<int>::max())
            return false;

        // Zeros fill the field behind the name. At most 253 bytes of name fit, as the first byte
        // and the closing zero take their share.
        std::array<char, nameSize> name {};
        name[0] = (char) file.getFileName().length();
        file.getFileName().copyToUTF8 (name.data() + 1, nameSize - 1);

        // The -1 copies up to the end of the file. A count that differs from the length just
        // written means that reading or writing stopped early.
        return out.write (kind.tag, tagSize) && out.write (name.data(), nameSize) && out.writeInt64 (contents.getTotalLength())
                && out.writeFromInputStream (contents, -1) == contents.getTotalLength();
    }

    class ChunkReader
    {
    public:
        // The decompressor borrows the source and doesn't own it, so the source has to be declared
        // before it. The file is kept as well, because isComplete opens it a second time.
        explicit ChunkReader (const File& patch) : file (patch), source (patch),
            in (&source, false, juce::GZIPDecompressorInputStream::zlibFormat) {}

        size_t read (void* data, size_t size)
        {
            // An error can come back as a negative count. It becomes 0, which callers take for the
            // end, and the sum is left as it was.
            const auto count = (size_t) juce::jmax (0, in.read (data, (int) size));
            sum = AdlerUpdate (sum, static_cast<const unsigned char*> (data), count);
            return count;
        }

        template <size_t size> bool fill (std::array<char, size>& data)    { return read (data.data(), size) == size; }

        // To the file, or nowhere
        bool copy (int length, juce::OutputStream* out)
        {
            std::vector<char> block (1 << 16);

            while (length > 0 && ! juce::Thread::currentThreadShouldExit())
            {
                // 200000 bytes come as three blocks of 65536 and one of 3392. Reading never goes
                // past the length, where the next chunk begins.
                const auto count = read (block.data(), std::min ((size_t) length, block.size()));

                if (count == 0 || (out != nullptr && ! out->write (block.data(), count)))
                    return false;

                length -= (int) count;
            }

            // When the thread was told to stop some length is left, so a cancelled copy counts as
            // failed. A length of 0 succeeds without reading.
            return length <= 0;
        }

        // The stream ends with the sum of all that it held. A patch that was cut off doesn't.
        bool isComplete()
        {
            // A zlib stream closes with its Adler-32 in big-endian order, outside the unpacked
            // data. It is read through a stream of its own, which leaves the decompressor's
            // position alone.
            juce::FileInputStream end (file);
            return end.openedOk() && end.setPosition (end.getTotalLength() - 4) && (uint32_t) end.readIntBigEndian() == sum;
        }

    private:
        const File file;
        juce::FileInputStream source;
        juce::GZIPDecompressorInputStream in;
        uint32_t sum = 1;
    };
}

bool KvApplyPatch::CreatePatch (const File& patch, const Folders& from)
{
    patch.getParentDirectory().createDirectory();
    desktop::UnfinishedFile unfinished (patch);
    juce::FileOutputStream file (unfinished.file());

    {
        // The inner block ends the compressor, whose destructor writes the rest of the stream.
        // Only then can the file be flushed and its status tell the truth.
        juce::GZIPCompressorOutputStream out (file);

        for (const auto& kind : kinds)
        {
            const auto source = from.*kind.folder;

            // A source that is no folder stands for one file, as the volume's XML does. An empty
            // one also gives a list of one, which the next condition passes over.
            for (const auto& entry : source.isDirectory() ? source.findChildFiles (File::findFiles, false, kind.pattern)
                                                          : juce::Array<File> { source })
                if (source != File() && ! writeChunk (out, kind, entry))
                    return false;
        }
    }

    file.flush();
    return file.getStatus().wasOk() && unfinished.finish();
}

// Each file of the patch has its folder, or none.
using Taken = std::function<bool (ChunkReader&, const File& file, int size)>;

static bool readPatch (const File& patch, const KvApplyPatch::Folders& to, const Taken& take)
{
    if (! patch.existsAsFile())
        return false;

    constexpr double blockOnDrive = 4096;    // which an empty file takes, too
    ChunkReader in (patch);
    // What the patch may still unpack to, measured by its packed size. A file of 1000 bytes takes
    // 4 + 4096 + 1000 = 5100 from it, so a flood of empty files runs out as well.
    auto left = desktop::Archive::mostIn (double (patch.getSize()));

    for (;;)
    {
        std::array<char, tagSize> tag;
        std::array<char, nameSize + 1> name {};    // ends in a zero in any case
        std::array<char, 8> length;

        // Nothing left at the start of a chunk is the proper end, if the sum is right. One to
        // three bytes mean that the patch was cut off.
        if (const auto count = in.read (tag.data(), tagSize); count < tagSize)
            return count == 0 && in.isComplete();

        const auto* kind = std::find_if (std::begin (kinds), std::end (kinds),
                                         [&] (auto& k) { return std::equal (tag.begin(), tag.end(), k.tag); });

        if ((left -= double (tagSize)) < 0 || juce::Thread::currentThreadShouldExit())
            return false;

        if (kind == std::end (kinds))
            continue;

        if (in.read (name.data(), nameSize) < nameSize || ! in.fill (length))
            return false;

        // The writer admits no length beyond an int, so the lower four bytes hold it whole. A
        // value with the top bit set becomes negative and is refused below.
        const auto size = (int) juce::ByteOrder::littleEndianInt (length.data());
        const ForeignName fileName (juce::String::fromUTF8 (name.data() + 1));
        const auto folder = to.*kind->folder;

        // Contents without a folder are still read past, and their name doesn't matter then. With
        // a folder, the name is tested before a path is made of it.
        if (size < 0 || (left -= blockOnDrive + size) < 0 || (folder != File() && ! fileName.isUsable())
             || ! (folder == File() ? in.copy (size, nullptr) : take (in, fileName.in (folder), size)))
            return false;
    }
}

std::set<File> KvApplyPatch::findFilesOf (const File& patch, const Folders& to)
{
    std::set<File> files;
    // The result isn't asked for: of a damaged patch these are the files up to the damage. One
    // that comes twice is in the set once.
    readPatch (patch, to, [&] (ChunkReader& in, const File& file, int size)
    {
        files.insert (file);
        return in.copy (size, nullptr);
    });
    return files;
}

juce::int64 KvApplyPatch::getUnpackedSize (const File& patch, const Folders& to)
{
    juce::int64 total = 0;
    readPatch (patch, to, [&] (ChunkReader& in, const File&, int size)
    {
        total += size;
        return in.copy (size, nullptr);
    });
    return total;
}

bool KvApplyPatch::ExtractPatch (const File& patch, const Folders& to, const Filter& isWanted)
{
    return readPatch (patch, to, [&] (ChunkReader& in, const File& file, int size)
    {
        // What isn't wanted has to be read all the same, to get to the next chunk.
        if (isWanted != nullptr && ! isWanted (file))
            return in.copy (size, nullptr);

        if (file.getParentDirectory().createDirectory().failed())
            return false;

        // The contents go to another file first, and take the target's name when they are
        // complete. Until then a file that was there stays as it is.
        desktop::UnfinishedFile unfinished (file);
        juce::FileOutputStream out (unfinished.file());

        if (! out.openedOk() || ! in.copy (size, &out))
            return false;

        out.flush();
        return out.getStatus().wasOk() && unfinished.finish();
    });
}
