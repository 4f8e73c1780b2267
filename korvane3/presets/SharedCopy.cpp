#include <korvane3/presets/SharedCopy.h>
#include <korvane3/presets/TextureImporter.h>
#include <markupscan/ForeignXml.h>
#include <motionstage/packages/TexturePackage.h>
#include <platform/media/PhotoRemarks.h>
#include <qffcodec/EntryStream.h>

using juce::MemoryBlock;
using juce::String;
using juce::XmlElement;

// Fills find their textures and patterns by ids.
static bool forgetFolders (XmlElement& element)
{
    bool hasChanged = false;

    if (element.getStringAttribute ("name") == "Folder or TzD path" && element.getStringAttribute ("value").startsWithChar ('/'))
    {
        element.setAttribute ("value", String());
        hasChanged = true;
    }

    for (auto* child : element.getChildIterator())
        hasChanged = forgetFolders (*child) || hasChanged;

    return hasChanged;
}

static MemoryBlock withoutFolders (const MemoryBlock& text)
{
    const auto document = xml::parseForeign (text.toString());

    if (document == nullptr || ! forgetFolders (*document))
        return text;

    juce::MemoryOutputStream changed;
    document->writeTo (changed);
    return changed.getMemoryBlock();
}

bool SharedCopy::makeReady (const juce::File& package)
{
    QFFileReader reader;
    PackageWriter writer;
    writer.info = TextureImporter (package).getInfo();
    bool hasChanged = false;

    if (package.hasFileExtension ("tzTexture;tzPattern"))
        writer.productId = TexturePackage::productId;

    if (! reader.LoadFile (package.getFullPathName()))
        return false;

    for (const auto& entry : reader.getContentDescription())
    {
        const auto name = String (entry.name).replaceCharacter ('\\', '/').fromLastOccurrenceOf ("/", false, false);
        MemoryBlock data;

        if (const auto place = reader.Describe (name, entry.contentType))    // the mark of an author has no contents
            EntryStream (*place).readIntoMemoryBlock (data);

        auto ready = name.endsWithIgnoreCase (".xml") ? withoutFolders (data) : media::withoutRemarks (data);
        hasChanged = hasChanged || ready != data;
        writer.add (name, entry.contentType, std::move (ready));
    }

    return ! hasChanged || writer.write (package);
}
