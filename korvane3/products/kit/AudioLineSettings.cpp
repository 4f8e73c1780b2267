/*
 * Keeps one line's sound settings and output settings in two forms, a binary record and an XML
 * element. Both forms carry a product type, and the readers compare it with the line's own before
 * they change a value, so data of another line is left alone. In the binary form only the order of
 * the fields tells them apart, so a writer and its reader must change together. In XML most
 * attributes may be absent, and the present value then stays.
 */
#include <korvane3/products/kit/AudioLineSettings.h>
#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/products/kit/SettingsArchive.h>
#include <platform/desktop/Folders.h>

using juce::String;

// Elements of several lines may stand side by side. The last one of this line counts.
static const juce::XmlElement* elementOf (ProductTypes line, const juce::XmlElement& parent, const char* tag)
{
    const juce::XmlElement* found = nullptr;

    for (const auto* element : parent.getChildWithTagNameIterator (tag))
        if (element->getIntAttribute ("productType") == line)
            found = element;

    return found;
}

//---- The sound

void AudioLineSettings::applyDefaultSettings (ProductTypes)
{
    sampleRate = 44100;
    bitDepth = 16;
    numOfChannels = 2;
    renderMode = kRenderWithOwnEngine;
}

bool AudioLineSettings::applyDefaultSettingsFromPreference (const ItemProductSettings& defaults)
{
    // Without stored defaults, or when they are this very object, there is nothing to take over
    // and the caller gets false.
    if (defaults.itemSettings == nullptr || defaults.itemSettings.get() == this)
        return false;

    // The cast leads to the virtual operator= that AudioSettingsOf overrides. The implicit
    // assignment of this class would hide it, and it is deleted because productType is const.
    static_cast<KvItemSettings&> (*this) = *defaults.itemSettings;
    return true;
}

void AudioLineSettings::applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target)
{
    static_cast<KvItemSettings&> (*this) = *source.itemSettings;
    target.setOutputValuesFromObjectNotName (source);
}

// One list serves both directions: with a writer it stores the fields of a const object, with a
// reader it fills them. Its order is that of the stream, so a field put in the middle would shift
// those after it.
template <typename Self, typename Archive>
void AudioLineSettings::values (Self& s, Archive& archive)    { archive (s.sampleRate, s.bitDepth, s.numOfChannels, s.renderMode); }

// The full form is marked "SETT" and has only the line's type before the values. The other,
// "NSET", adds the file version, both types of the item, its volume and its category, so item must
// not be null there.
bool AudioLineSettings::writeSettingsToFile (juce::OutputStream& out, bool full, const KvProductData* item) const
{
    RecordWriter write (out);

    if (full)
        write (String ("SETT"), productType);
    else
        write (String ("NSET"), KvDataModel::GetCurrentVideoSettingsFileVersion(), item->itemProductType, item->productType,
               item->volumeName, item->getCategoryID());

    values (*this, write);
    write (globalAudioSettingsPreset);
    return true;
}

// Takes both forms, told apart by their tag. On an unknown tag or another line's type it returns
// false with the settings unchanged, but the stream has already moved past the fields read so far.
bool AudioLineSettings::readSettingsFromFile (juce::InputStream& in, String&, bool full, ProductTypes)
{
    // The version stands in the header itself, so the header is read with 0 in its place. A second
    // reader with the real version then goes on in the same stream.
    SettingsReader header (in, full, 0);
    const auto tag = header.next<String>();
    const bool isFile = tag == "NSET";
    const int fileVersion = isFile ? header.next<int>() : 0;

    // The item's itemProductType, which the writer puts before the productType that is compared
    // next.
    if (isFile)
        header.dropped (kNoProductType);

    if ((! isFile && tag != "SETT") || header.next<int>() != productType)
        return false;

    if (isFile)
    {
        header.dropped (String());    // volume and category
        header.dropped (String());
    }

    SettingsReader read (in, full, fileVersion);
    values (*this, read);

    if (full)
    {
        read.above (12, [&] { read (globalAudioSettingsPreset); });
    }
    else
    {
        // Cleared first, because the lambda may not run for an older layout. The preset of before
        // would then stay beside the values just read.
        globalAudioSettingsPreset = {};
        read.aboveLayout (1, [&] { read (globalAudioSettingsPreset); });
    }

    return true;
}

bool AudioLineSettings::writePrefernceXml (juce::XmlElement& parent) const
{
    auto* element = parent.createNewChildElement ("itemSettings");
    element->setAttribute ("productType", productType);
    // An unsigned 32-bit number would fit the overloads for int and double equally well, so the
    // cast is needed to choose one.
    element->setAttribute ("sampleRate", (int) sampleRate);
    element->setAttribute ("bitDepth", bitDepth);
    element->setAttribute ("numOfChannels", numOfChannels);
    element->setAttribute ("renderMode", renderMode);

    if (globalAudioSettingsPreset.isNotEmpty())
        element->setAttribute ("GlobalAudioSettings", globalAudioSettingsPreset);

    return true;
}

// With isItemSettings the given element is the one to read, otherwise it is the parent in which
// this line's element is sought. Where there is none, the values stay and the result is still
// true.
bool AudioLineSettings::readPrefernceXml (const juce::XmlElement& given, bool isItemSettings)
{
    if (const auto* element = isItemSettings ? &given : elementOf (productType, given, "itemSettings"))
    {
        sampleRate = (uint32_t) element->getIntAttribute ("sampleRate", (int) sampleRate);
        bitDepth = (uint16_t) element->getIntAttribute ("bitDepth", bitDepth);
        numOfChannels = (uint16_t) element->getIntAttribute ("numOfChannels", numOfChannels);
        renderMode = (KvRenderModes) element->getIntAttribute ("renderMode", renderMode);
        // The writer leaves this attribute out when the preset is empty, so here a missing one
        // means empty, not "keep the present value" as for those above.
        globalAudioSettingsPreset = element->getStringAttribute ("GlobalAudioSettings");
        // Comes last, so what a line reads for itself can replace the common values.
        readOwnPreferences (*element);
    }

    return true;
}

//---- The file

void AudioLineOutputSettings::applyDefaultOutputSettings()
{
    saveLocation = desktop::Folders::results().getFullPathName();
    outputFormat = kFormatWav;
}

bool AudioLineOutputSettings::writeOutputSettingsToFile (juce::OutputStream& out, bool) const
{
    RecordWriter write (out);
    write (productType, saveLocation, saveName, outputFormat);
    return true;
}

bool AudioLineOutputSettings::readOutputSettingsFromFile (juce::InputStream& in, bool full, ProductTypes)
{
    SettingsReader read (in, full, 0);

    if (read.next<int>() != productType)
        return false;

    saveLocation = chooseStoredFolder (in, read.next<String>(), desktop::Folders::results().getFullPathName());
    // A longer name in the stream is cut to the catalog's limit.
    saveName = read.next<String>().substring (0, CatalogLimits::lettersOfName);
    read (outputFormat);
    return true;
}

bool AudioLineOutputSettings::writePrefernceOutputXml (juce::XmlElement& parent) const
{
    auto* element = parent.createNewChildElement ("outputSettings");
    element->setAttribute ("productType", productType);
    element->setAttribute ("saveLocation", saveLocation);
    element->setAttribute ("saveName", saveName);
    element->setAttribute ("outputFormat", outputFormat);
    return true;
}

const juce::XmlElement* AudioLineOutputSettings::findElement (const juce::XmlElement& parent) const
{
    return elementOf (productType, parent, "outputSettings");
}

bool AudioLineOutputSettings::readPrefernceOutputXml (const juce::XmlElement& parent)
{
    if (const auto* element = findElement (parent))
    {
        saveLocation = element->getStringAttribute ("saveLocation", saveLocation);
        saveName = element->getStringAttribute ("saveName", saveName);
        // The member has the same name as the enum and hides it, hence the :: in the cast.
        outputFormat = (::outputFormat) element->getIntAttribute ("outputFormat", outputFormat);
    }

    return true;
}
