/*
 * Keeps, copies, resets and stores the output settings of a text. The values that only texts have
 * sit together in TextOutputValues, so they can be assigned or reset in one go beside those of the
 * base class. There are two stored forms, the element of an item and the attributes within the
 * preferences; both pass through the same write and read, which are told the differing attribute
 * names by a Names table. An item's element travels in a record stream as a tag followed by the
 * XML.
 */
#include <korvane3/products/type/TextOutputSettings.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/RecordStream.h>
#include <markupscan/ForeignXml.h>

using juce::String;
using juce::XmlElement;

static const char* const blockTag = "OUTPUT SETTINGS";
static const char* const elementName = "LettrifyOutput";

LettrifyItemOutputSettings::LettrifyItemOutputSettings()    { setFormat (kFormatPng); }

juce::StringArray LettrifyItemOutputSettings::getFormatNames()
{
    // The position counts from kFormatPng, so "JPEG" at 1 is the format after it. An entry put in
    // between would shift the names of all later ones.
    return { "PNG", "JPEG", "Targa", "TIFF", "Merged PSD", "BMP", "Layered PSD" };
}

LettrifyItemOutputSettings::Sharpening LettrifyItemOutputSettings::GetSharpenValues (ImageQuality quality)
{
    switch (quality)
    {
        case ImageQuality::smooth:      return {};
        // In the order of the struct: radius 1, threshold 5, amount 35.
        case ImageQuality::crisp:       return { 1, 5, 35 };
        case ImageQuality::sharp:       return { 1, 5, 45 };
        case ImageQuality::sharpest:    return { 1, 5, 30 };
    }

    // Reached only by a number cast to the enum that is none of its values; it gets no sharpening.
    return {};
}

// Files whose name begins with a point are hidden.
void LettrifyItemOutputSettings::nameAfter (const String& text)
{
    // Trimming comes first, so that outer spaces don't turn into underscores. Line breaks are
    // dropped rather than replaced: " Big Sale\nNow " becomes "Big_SaleNow".
    const auto legal = juce::File::createLegalFileName (text.trim().replaceCharacter (' ', '_').removeCharacters ("\r\n"));

    // The points go before the name is shortened, so they use up none of its length. "..Sale"
    // gives "Sale", while "..." leaves nothing and the old name stays.
    if (const auto name = legal.trimCharactersAtStart (".").substring (0, longestOutputName); name.isNotEmpty())
        saveName = name;
}

KvVideoOutputSettings& LettrifyItemOutputSettings::operator= (const KvOutputSettings& other)
{
    // Settings of another kind have no such values; then these stay as they are and only the part
    // of the base class is assigned.
    if (const auto* same = dynamic_cast<const LettrifyItemOutputSettings*> (&other))
        static_cast<TextOutputValues&> (*this) = *same;

    return KvVideoOutputSettings::operator= (other);
}

// Whether the name follows the text stays with the name.
void LettrifyItemOutputSettings::restoreOwnValues (const KvOutputSettings& before)
{
    // The cast is unchecked, so the caller must pass settings of this very class.
    // LettrifySettings::keepOutput does so with a copy of the same output.
    autoName = static_cast<const LettrifyItemOutputSettings&> (before).autoName;
}

void LettrifyItemOutputSettings::applyDefaultOutputSettings()
{
    // This flag belongs to the values that are reset as a whole below, so it has to be set aside
    // and put back.
    const bool keptAutoName = autoName;
    KvVideoOutputSettings::applyDefaultOutputSettings();
    static_cast<TextOutputValues&> (*this) = {};
    autoName = keptAutoName;
    setFormat (kFormatPng);
}

//---- Stored forms. They name the same values in two ways

namespace
{
    // Only the keys that are spelled differently are listed; the others are literals in write and
    // read.
    struct Names
    {
        const char *autoCrop, *rendering, *subLayers, *visibleOnly;
        int usualScaling;                   // where none is stored
    };

    constexpr Names ofItems { "AutoCrop", "PsdRenderingType", "PreserveSubLayers", "RenderVisibleLayersOnly", 5 };
    constexpr Names ofPreferences { "AutoCrop", "psdRenderingType", "preserveSubLayers", "renderVisibleLayersOnly", 0 };

    void write (XmlElement& element, const TextOutputValues& values, const Names& names)
    {
        element.setAttribute (names.autoCrop, values.autoCrop ? 1 : 0);
        element.setAttribute (names.rendering, values.psdRenderingType);
        element.setAttribute (names.subLayers, values.preserveSubLayers ? 1 : 0);
        element.setAttribute (names.visibleOnly, values.renderVisibleLayersOnly ? 1 : 0);
        element.setAttribute ("CategorizeGroups", values.categorizeGroups ? 1 : 0);
        element.setAttribute ("FontScalingQuality", values.fontScalingQuality);
        element.setAttribute ("ImageQuality", (int) values.imageQuality);
        element.setAttribute ("AutoName", values.autoName ? 1 : 0);
    }

    void read (const XmlElement& element, TextOutputValues& values, const Names& names)
    {
        // A flag that is missing reads as false, whatever the struct starts with. That is why
        // write stores each flag, even one that is off.
        values.autoCrop = element.getBoolAttribute (names.autoCrop);
        const int rendering = element.getIntAttribute (names.rendering);
        // Anything outside 1 to 4 becomes the default and isn't moved to the nearest limit: a
        // missing attribute reads as 0 and gives 2, and so does 7.
        values.psdRenderingType = rendering >= 1 && rendering <= 4 ? rendering : TextOutputValues().psdRenderingType;
        values.preserveSubLayers = element.getBoolAttribute (names.subLayers);
        values.renderVisibleLayersOnly = element.getBoolAttribute (names.visibleOnly);
        values.categorizeGroups = element.getBoolAttribute ("CategorizeGroups");
        // Here a number out of range goes to the nearest limit, 9 to 5. A missing one is 5 for
        // items and 0 for preferences.
        values.fontScalingQuality = juce::jlimit (0, 5, element.getIntAttribute ("FontScalingQuality", names.usualScaling));
        values.imageQuality = (ImageQuality) juce::jlimit (1, 4, element.getIntAttribute ("ImageQuality", (int) ImageQuality::crisp));
        values.autoName = element.getBoolAttribute ("AutoName");
    }
}

std::unique_ptr<XmlElement> LettrifyItemOutputSettings::GetXml (bool withName) const
{
    auto element = std::make_unique<XmlElement> (elementName);
    element->setAttribute ("Location", saveLocation);

    if (withName)
        element->setAttribute ("FileName", saveName);

    element->setAttribute ("Format", (int) outputFormat);
    element->setAttribute ("MyListID", myListId);
    element->setAttribute ("OutPutType", outputType);
    element->setAttribute ("OutputSettings", engineSettings->SaveSettingsAsStr());
    write (*element, *this, ofItems);
    return element;
}

bool LettrifyItemOutputSettings::LoadFromXml (const XmlElement* element, bool withName)
{
    // Checked before anything is assigned, so a foreign or unreadable element leaves the settings
    // untouched.
    if (element == nullptr || ! element->hasTagName (elementName))
        return false;

    saveLocation = documentsFolder();    // the stored one is a folder of the machine that wrote it

    if (withName)
        saveName = element->getStringAttribute ("FileName");

    myListId = element->getIntAttribute ("MyListID");
    outputType = element->getIntAttribute ("OutPutType");
    read (*element, *this, ofItems);
    // The premultiply choice isn't in the element; the one that the present engine settings hold
    // is passed on.
    loadEngineSettings ((::outputFormat) element->getIntAttribute ("Format"), element->getStringAttribute ("OutputSettings"),
                        engineSettings->_shouldPremultiply);
    return true;
}

bool LettrifyItemOutputSettings::writeOutputSettingsToFile (juce::OutputStream& out, bool full) const
{
    RecordWriter write (out);
    // The reader takes the two strings in this order.
    write (String (blockTag), GetXml (full)->toString());
    return true;
}

bool LettrifyItemOutputSettings::readOutputSettingsFromFile (juce::InputStream& in, bool full, ProductTypes)
{
    RecordReader read (in, 0);
    // With another tag the second string isn't read at all, and the null element makes LoadFromXml
    // fail.
    const auto element = read.next<String>() == blockTag ? xml::parseForeign (read.next<String>()) : nullptr;

    if (! LoadFromXml (element.get(), full))
        return false;

    // This has to follow LoadFromXml, which has just set the documents folder that serves as the
    // fallback here. The element can't be null any more, as LoadFromXml refuses that.
    saveLocation = chooseStoredFolder (in, element->getStringAttribute ("Location"), saveLocation);
    return true;
}

bool LettrifyItemOutputSettings::writePrefernceOutputXml (XmlElement& parent) const
{
    // The base class has to write first, because the child element that is filled below is
    // expected to exist by then.
    if (! KvVideoOutputSettings::writePrefernceOutputXml (parent))
        return false;

    write (*parent.getChildByName ("outputSettings"), *this, ofPreferences);
    return true;
}

bool LettrifyItemOutputSettings::readPrefernceOutputXml (const XmlElement& parent)
{
    // Without the child the present values stay, and the base class alone decides about success.
    if (const auto* stored = parent.getChildByName ("outputSettings"))
        read (*stored, *this, ofPreferences);

    return KvVideoOutputSettings::readPrefernceOutputXml (parent);
}
