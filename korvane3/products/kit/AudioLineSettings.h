// Settings of the lines that sell sound: how it is converted, and where the file goes. A line binds its classes with the templates:
//
//     class KvStrumvaultSettings : public AudioSettingsOf<KvStrumvaultSettings, kStrumvault> {};
#pragma once

#include <korvane3/data/records/ItemProductSettings.h>
#include <korvane3/data/records/KvAudioItemSettings.h>
#include <korvane3/data/records/KvBatchItemDS.h>

// The part that is alike for the settings of these lines: defaults, storing and reading. The
// converted values themselves are inherited, and only the line's type is added here. Copying is
// left to AudioSettingsOf, which knows the final class.
class AudioLineSettings : public KvAudioItemSettings
{
public:
    void applyDefaultSettings (ProductTypes) override;
    bool applyDefaultSettingsFromPreference (const ItemProductSettings&) override;
    void applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target) override;

    bool writeSettingsToFile (juce::OutputStream&, bool full, const KvProductData* item) const override;
    bool readSettingsFromFile (juce::InputStream&, juce::String& message, bool full, ProductTypes) override;

    bool writePrefernceXml (juce::XmlElement& parent) const override;
    bool readPrefernceXml (const juce::XmlElement&, bool isItemSettings) override;
    bool writeSettingXml (juce::XmlElement& parent) const override        { return writePrefernceXml (parent); }
    // Looks for the line's element inside parent, so it takes the same parent that writeSettingXml
    // was given.
    bool readSettingXml (const juce::XmlElement& parent) override         { return readPrefernceXml (parent, false); }

protected:
    // A virtual call from a constructor reaches this class's version, not one of a derived class.
    // A line with other defaults has to set them in its own constructor.
    explicit AudioLineSettings (ProductTypes line) : productType (line)   { applyDefaultSettings (line); }

    // Called by readPrefernceXml, after the common values and only when an element was found.
    virtual void readOwnPreferences (const juce::XmlElement&) {}          // what a line adds to the element "itemSettings"

private:
    // Defined in the .cpp, so it can be used only there.
    template <typename Self, typename Archive>
    static void values (Self&, Archive&);

    const ProductTypes productType;
};

class AudioLineOutputSettings : public KvAudioOutputSettings
{
public:
    void applyDefaultOutputSettings() override;

    bool writeOutputSettingsToFile (juce::OutputStream&, bool full) const override;
    bool readOutputSettingsFromFile (juce::InputStream&, bool full, ProductTypes) override;

    bool writePrefernceOutputXml (juce::XmlElement& parent) const override;
    bool readPrefernceOutputXml (const juce::XmlElement& parent) override;
    bool writeSettingOutputXml (juce::XmlElement& parent) const override  { return writePrefernceOutputXml (parent); }
    bool readSettingOutputXml (const juce::XmlElement& parent) override   { return readPrefernceOutputXml (parent); }

protected:
    // Here too the defaults are those of this class, even if a line overrides the method.
    explicit AudioLineOutputSettings (ProductTypes line) : productType (line)    { applyDefaultOutputSettings(); }
    const juce::XmlElement* findElement (const juce::XmlElement& parent) const;    // the line's, among those of others; null: none

private:
    const ProductTypes productType;
};

// Settings must be the very class that derives from this template, because createCopy casts to it.
// It also needs a default constructor for createItemSettingsObject.
template <typename Settings, ProductTypes line>
class AudioSettingsOf : public AudioLineSettings
{
public:
    AudioSettingsOf() : AudioLineSettings (line) {}

    std::unique_ptr<KvItemSettings> createCopy() const override
    {
        return std::make_unique<Settings> (static_cast<const Settings&> (*this));
    }

    std::unique_ptr<KvItemSettings> createItemSettingsObject() const override    { return std::make_unique<Settings>(); }

    // Copies only between settings of the same class; others leave this object as it was. Fields
    // that a line adds aren't in this list, so such a line must copy them itself.
    KvItemSettings& operator= (const KvItemSettings& other) override
    {
        if (const auto* same = dynamic_cast<const Settings*> (&other))
        {
            renderMode = same->renderMode;
            sampleRate = same->sampleRate;
            numOfChannels = same->numOfChannels;
            bitDepth = same->bitDepth;
            globalAudioSettingsPreset = same->globalAudioSettingsPreset;
        }

        return *this;
    }
};

// The same binding for the output settings. The inherited operator= is named in it because the
// implicit one of this class would otherwise hide it.
template <typename Output, ProductTypes line>
class AudioOutputSettingsOf : public AudioLineOutputSettings
{
public:
    AudioOutputSettingsOf() : AudioLineOutputSettings (line) {}
    using KvAudioOutputSettings::operator=;

    std::unique_ptr<KvOutputSettings> createCopy() const override
    {
        return std::make_unique<Output> (static_cast<const Output&> (*this));
    }
};
