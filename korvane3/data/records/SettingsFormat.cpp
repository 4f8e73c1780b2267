/*
 * Writes the settings of one item as a file, and tells from the head of such a file for whom it
 * was written. Reading goes by the tag at the start, which decides what follows it. Writing
 * gathers both settings in memory first, so that nothing reaches the stream unless they are
 * complete and can be read again.
 */
#include <korvane3/data/records/SettingsFormat.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/RecordStream.h>
#include <kit/ProductNumbers.h>
#include <platform/desktop/Signature.h>

std::optional<SettingsFileHeader> SettingsFileHeader::read (juce::InputStream& file)
{
    RecordReader read (file, KvBatchItemDS::GetBatchListVersion());
    const auto tag = read.next<juce::String>();
    SettingsFileHeader header;

    if (tag == "NSET")
    {
        header.isCurrentForm = true;
        // The 0 only names the type: one int of four bytes is passed over.
        read.dropped (0);
        read (header.line, header.type, header.volume, header.category);

        // Needs the type read just before; for other types this text would swallow what follows.
        if (header.type == kSlidewisps)
            read (header.part);
    }
    else if (tag == "SETT")
    {
        read (header.type);
    }
    else if (tag == "SETV")    // multitrack songs name no type
    {
        header.type = kLayerhum;
    }
    else
    {
        return {};
    }

    return header;
}

bool writeSettings (juce::OutputStream& out, const KvBatchItemDS& item, const juce::File& file)
{
    RecordOutput text;
    desktop::DigestedStream settings (&out);
    PicturesOfDocument::Drawn pictures;
    pictures.add (*item.itemSettings);
    const bool areAnyNamed = item.itemSettings->hasPicturesInShortRecord() && PicturesOfDocument::areNamedBy (*item.itemSettings);
    // The order matters: the digest covers the settings only once they have gone through the
    // stream, and the end with the pictures comes after them.
    return item.itemSettings->writeSettingsToFile (text, false, item.productData.get())
            && withoutFolder (*item.outputSettings)->writeOutputSettingsToFile (text, false)
            && text.canBeReadAgain && settings.write (text.getData(), text.getDataSize())
            && (! areAnyNamed || PicturesOfDocument::notePlace (out, file, pictures, {}, settings.getDigest()));
}
