/*
 * Collects documents in memory and packs them, sorted by name, into one compressed stream.
 */
#include <makemedia/LayerPatch.h>

void LayerPatch::add (const juce::File& document)
{
    // The key is the name without its folder, so a second document of the same name replaces the
    // first.
    if (! document.loadFileAsData (documents[document.getFileName()]))
        throw std::runtime_error (("can't read " + document.getFullPathName()).toStdString());
}

juce::MemoryBlock LayerPatch::data() const
{
    juce::MemoryOutputStream patch;

    {
        // The inner block ends the compressor, which flushes its last bytes into `patch` before
        // they are read.
        juce::GZIPCompressorOutputStream out (patch);

        for (const auto& [file, document] : documents)
        {
            std::array<char, 255> name {};
            name[0] = (char) file.length();
            file.copyToUTF8 (name.data() + 1, name.size() - 1);
            out.write ("QDF ", 4);
            out.write (name.data(), name.size());
            out.writeInt64 ((juce::int64) document.getSize());
            out.write (document.getData(), document.getSize());
        }
    }

    return patch.getMemoryBlock();
}
