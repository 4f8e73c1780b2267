// Output settings of a line with pictures: the stored block "OUTPUT SETTINGS", by a row that says what the line's has. A line
// derives through LineOutputSettingsOf.
#pragma once

#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/products/kit/SettingsArchive.h>

struct OutputLayout
{
    enum Order
    {
        usual,
        soundFirst,                              // format and place of the sound stand before the format of the picture
        ofTransitions                            // they follow it; then preset, fields and premultiply, and nothing else
    };

    Order order = usual;
    bool premultiply = true, preset = true;
    bool presetAgain = false;                    // behind the engine's settings
    int  soundsSinceList = -1;                   // format and place of the sound stand last, in lists above this version; -1: never
    bool wasTransition = false;                  // up to that version, items filed as transitions have their order
    bool soundElement = false;                   // the preferences have "AudioOutputSettings"
    ::outputFormat factoryFormat = kFormatQuickTime;
    FieldOptions   factoryFields = LowerField;
    const char*    factoryPreset = "";
};

class LineOutputSettings : public KvVideoOutputSettings
{
public:
    void applyDefaultOutputSettings() override;
    bool writeOutputSettingsToFile (juce::OutputStream&, bool full) const override;
    bool readOutputSettingsFromFile (juce::InputStream&, bool full, ProductTypes) override;

    bool writePrefernceOutputXml (juce::XmlElement&) const override;
    bool readPrefernceOutputXml (const juce::XmlElement&) override;

protected:
    explicit LineOutputSettings (const OutputLayout&);
    LineOutputSettings (const LineOutputSettings&) = default;

    // Of a line with more of them: they stand before the engine's settings.
    virtual void writeOwnValues (SettingsWriter&) const {}
    virtual void readOwnValues (SettingsReader&) {}

    const OutputLayout& layout;
};

template <typename Output, typename Base = LineOutputSettings>
class LineOutputSettingsOf : public Base
{
public:
    using Base::operator=;

    std::unique_ptr<KvOutputSettings> createCopy() const override
    {
        return std::make_unique<Output> (static_cast<const Output&> (*this));
    }

protected:
    using Base::Base;
    LineOutputSettingsOf (const LineOutputSettingsOf&) = default;
};
