/*
 * Keeps how a video item is put out: the format, and an engine settings object whose class depends
 * on it. setFormat is where the two change together, and it starts the new format with fresh
 * settings. chooseFormat adds a memory of the formats left before, while loadEngineSettings fills
 * the fresh object from stored text. The XML pair stores and restores these values through the
 * same path.
 */
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <platform/desktop/Folders.h>

// The engine settings exist from the start, since the other methods use them without asking.
KvVideoOutputSettings::KvVideoOutputSettings() : engineSettings (std::make_unique<QuickTimeOutputSettings>())
{
    outputFormat = kFormatQuickTime;
}

// Each copy owns its own engine settings, so a change in one does not reach the other.
KvVideoOutputSettings::KvVideoOutputSettings (const KvVideoOutputSettings& other)
    : KvOutputSettings (other), engineSettings (other.engineSettings->CreateCopy()), isSoundPutOut (other.isSoundPutOut)
{
}

KvVideoOutputSettings& KvVideoOutputSettings::operator= (const KvOutputSettings& other)
{
    // A record of another kind changes nothing, not even the common fields.
    if (const auto* video = dynamic_cast<const KvVideoOutputSettings*> (&other); video != nullptr && video != this)
    {
        KvOutputSettings::operator= (other);
        engineSettings = video->engineSettings->CreateCopy();
        isSoundPutOut = video->isSoundPutOut;
    }

    return *this;
}

juce::String KvVideoOutputSettings::documentsFolder()
{
    return desktop::Folders::results().getFullPathName();
}

void KvVideoOutputSettings::setFormat (::outputFormat format)
{
    // Indexed by the distance from kFormatPng, so the order must follow that of the formats:
    // kFormatPng + 2 gives TargaSequence.
    static constexpr ImageSequenceType stills[] { PNGSequence, JPEGSequence, TargaSequence, TiffSequence, PhotoShopSequence, BMPSequence };
    outputFormat = format;

    if (format == kFormatQuickTime)
    {
        engineSettings = std::make_unique<QuickTimeOutputSettings>();
    }
    else if (format >= kFormatPng && format <= kFormatLayeredDocument)
    {
        auto sequence = std::make_unique<ImageSequenceOutputSettings>();

        // The layered document has no entry in the table and keeps the type with which the object
        // starts.
        if (format != kFormatLayeredDocument)
            sequence->SetImageSequenceType (stills[format - kFormatPng]);

        engineSettings = std::move (sequence);
    }
}

void KvVideoOutputSettings::chooseFormat (::outputFormat format)
{
    // Must come before setFormat, which replaces both the format and the settings. Choosing the
    // current format again therefore brings its settings back unchanged.
    formatsLeft[outputFormat] = engineSettings->CreateCopy();
    setFormat (format);

    if (const auto left = formatsLeft.find (format); left != formatsLeft.end())
        engineSettings = left->second->CreateCopy();
}

void KvVideoOutputSettings::loadEngineSettings (::outputFormat format, const juce::String& text, bool premultiply)
{
    // The format goes first because its object has to read the text. The premultiply flag goes
    // last and so wins over what the text may set.
    setFormat (format);
    engineSettings->LoadSettingsFromStr (text);
    engineSettings->_shouldPremultiply = premultiply;
}

void KvVideoOutputSettings::applyDefaultOutputSettings()
{
    saveLocation = documentsFolder();
    myListId = 0;
    outputType = 1;
    // Makes new engine settings even if the format was QuickTime already.
    setFormat (kFormatQuickTime);
}

bool KvVideoOutputSettings::writePrefernceOutputXml (juce::XmlElement& parent) const
{
    // The attribute names are the stored form and must match those in readPrefernceOutputXml;
    // outputType is kept as "alphaType".
    auto* element = parent.createNewChildElement ("outputSettings");
    element->setAttribute ("presetName", getPresetName());
    element->setAttribute ("saveLocation", saveLocation);
    element->setAttribute ("outputFormat", (int) outputFormat);
    element->setAttribute ("alphaType", outputType);
    element->setAttribute ("shouldPremultiply", engineSettings->_shouldPremultiply ? 1 : 0);
    element->setAttribute ("audioFormat", (int) getAudioFormat());
    element->setAttribute ("TrackOption", (int) getTrackOptions());
    element->setAttribute ("settings", engineSettings->SaveSettingsAsStr());
    return true;
}

bool KvVideoOutputSettings::readPrefernceOutputXml (const juce::XmlElement& parent)
{
    const auto* element = parent.getChildByName ("outputSettings");

    // Without the element all values stay as they were.
    if (element == nullptr)
        return false;

    presetName = element->getStringAttribute ("presetName");
    saveLocation = element->getStringAttribute ("saveLocation");
    outputType = element->getIntAttribute ("alphaType", 1);
    loadEngineSettings ((::outputFormat) element->getIntAttribute ("outputFormat", kFormatQuickTime),
                        element->getStringAttribute ("settings"), element->getBoolAttribute ("shouldPremultiply"));
    // After loadEngineSettings, so that a missing attribute falls back to the value in force once
    // the settings are loaded, and a present one is not overwritten by them.
    SetAudioFormat (element->getIntAttribute ("audioFormat", getAudioFormat()));
    SetTrackOptions ((TrackOptions) element->getIntAttribute ("TrackOption", getTrackOptions()));
    return true;
}
