/*
 * Writes a skin as one compressed stream and reads it back in the same order: count, then name,
 * size and bytes. Both ways write to a temporary file first and put it in its place when it is
 * whole, so a failure leaves no half-written target.
 */
#include <widgetry/skin/KvZipImageCreator.h>

using juce::File;

bool KvZipImageCreator::compress_internal (const File& skinFolder, const File& archive, const Progress& progress)
{
    juce::Array<File> files;

    for (auto* pattern : { "*.xml", "*.png" })
        skinFolder.findChildFiles (files, File::findFiles, true, pattern);

    const juce::TemporaryFile written (archive);
    juce::FileOutputStream file (written.getFile());

    if (! skinFolder.isDirectory() || ! file.openedOk())
        return false;

    {
        // Its destructor writes the end of the compressed stream, so this block must close before
        // the file is flushed and checked.
        juce::GZIPCompressorOutputStream out (file, 9);
        out.writeInt (files.size());

        for (int i = 0; i < files.size(); ++i)
        {
            juce::MemoryBlock data;

            if ((progress != nullptr && ! progress (i / (double) files.size())) || ! files[i].loadFileAsData (data))
                return false;

            // Relative to the parent, the name begins with the skin's own folder, as in
            // "Dark/knob.png".
            out.writeString (files[i].getRelativePathFrom (skinFolder.getParentDirectory()));
            out.writeInt64 ((juce::int64) data.getSize());
            out << data;
        }
    }

    file.flush();
    return file.getStatus().wasOk() && written.overwriteTargetFileWithTemporary();
}

static bool copyExactly (juce::InputStream& in, const File& target, juce::int64 size)
{
    const juce::TemporaryFile written (target);

    {
        juce::FileOutputStream out (written.getFile());

        if (! out.openedOk() || out.writeFromInputStream (in, size) != size)
            return false;

        out.flush();

        if (out.getStatus().failed())
            return false;
    }

    return written.overwriteTargetFileWithTemporary();
}

bool KvZipImageCreator::decompress_internal (const File& archive, const File& skinsFolder, const Progress& progress)
{
    juce::FileInputStream file (archive);

    if (! file.openedOk())
        return false;

    juce::GZIPDecompressorInputStream unzipped (file);
    juce::BufferedInputStream in (unzipped, 32768);
    // Serves the progress alone; the loop runs until the stream ends.
    const int count = in.readInt();
    constexpr juce::int64 largestSkin = 256 << 20;    // in bytes, unpacked
    juce::int64 total = 0;
    int done = 0;

    for (; ! in.isExhausted(); ++done)
    {
        if (progress != nullptr && ! progress (juce::jlimit (0.0, 1.0, done / (double) juce::jmax (1, count))))
            return false;

        const auto name = in.readString();
        const auto size = in.readInt64();

        // size is tested before it is added, so total can't overflow.
        if (name.isEmpty() || name.getNumBytesAsUTF8() > PATH_MAX || size < 0 || size > largestSkin || (total += size) > largestSkin)
            return false;

        const auto target = skinsFolder.getChildFile (name);

        // The bytes of a file that isn't wanted must still be passed over, or the next name would
        // be read from their midst.
        if (target.exists() || ! target.isAChildOf (skinsFolder))
            in.skipNextBytes (size);
        else if (! target.getParentDirectory().createDirectory() || ! copyExactly (in, target, size))
            return false;
    }

    return done > 0;    // what is no archive has no files. Their count may be wrong
}
