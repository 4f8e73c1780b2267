// Where an item renders to, under which name and in which format. The lines of sound derive from KvAudioOutputSettings, all
// others from KvVideoOutputSettings.
#pragma once

#include <kit/ProductTypes.h>

enum outputFormat : int
{
    kNoFormat              = 0,
    kFormatWav             = 1,
    kFormatAiff            = 2,
    kFormatMp3             = 3,
    kFormatQuickTime       = 4,
    kFormatAvi             = 5,
    kFormatAviType2        = 6,
    kFormatWindowsMedia    = 7,
    kFormatRtv             = 8,
    kFormatPng             = 9,     // 9 to 14: stills, or sequences of them
    kFormatJpeg            = 10,
    kFormatTarga           = 11,
    kFormatTiff            = 12,
    kFormatPhotoshop       = 13,
    kFormatBmp             = 14,
    kFormatLayeredDocument = 15,    // ".psd" with its layers
    kFormatVectorCopy      = 16     // ".ai"
};

enum TrackOptions : int
{
    kSoundInMovie  = 1,
    kSoundSeparate = 2
};

class KvOutputSettings
{
public:
    virtual ~KvOutputSettings() = default;

    virtual std::unique_ptr<KvOutputSettings> createCopy() const = 0;

    // Everything, the save name included, or all but the name.
    virtual KvOutputSettings& operator= (const KvOutputSettings&);
    void setOutputValuesExceptName (const KvOutputSettings&);

    int          myListId = 0;              // the user's list that takes the output; 0 none
    juce::String saveLocation;              // folder
    juce::String saveName;                  // without folder and suffix
    int          outputType = 1;            // a code for the alpha channel, kept and stored
    juce::String presetName;
    ::outputFormat outputFormat = kNoFormat;

    juce::String getPresetName() const;     // that of the standard preset while none was chosen

    virtual void applyDefaultOutputSettings() = 0;

    // `full`: with the save name, for a batch list. Reading is false when the block doesn't begin with its tag.
    virtual bool writeOutputSettingsToFile (juce::OutputStream&, bool full) const = 0;
    virtual bool readOutputSettingsFromFile (juce::InputStream&, bool full, ProductTypes) = 0;

    virtual bool writePrefernceOutputXml (juce::XmlElement&) const = 0;
    virtual bool readPrefernceOutputXml (const juce::XmlElement&) = 0;
    virtual bool writeSettingOutputXml (juce::XmlElement&) const = 0;
    virtual bool readSettingOutputXml (const juce::XmlElement&) = 0;

    // New settings, converted for another line; null when there is no way.
    virtual std::unique_ptr<KvOutputSettings> createCopyForCBK (ProductTypes) const    { return {}; }

protected:
    KvOutputSettings() = default;
    KvOutputSettings (const KvOutputSettings&) = default;
};

class KvAudioOutputSettings : public KvOutputSettings
{
public:
    using KvOutputSettings::operator=;
};
