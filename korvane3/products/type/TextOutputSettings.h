// Where a text is rendered to, and how finely its letters are drawn there. It is a picture, or a document with a layer for each word.
#pragma once

#include <korvane3/data/records/NamedAfterText.h>
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/data/records/OwnOutputValues.h>

enum class ImageQuality : int { smooth = 1, crisp, sharp, sharpest };

struct TextOutputValues : NamedAfterText
{
    bool autoCrop = false;                         // kept for other versions
    int  psdRenderingType = 2;                     // the layers of a document: 1 letters, 2 words, 3 sentences, 4 the whole text
    bool preserveSubLayers = true;                 // each of them in one layer for every layer of the letters' look
    bool renderVisibleLayersOnly = true;
    bool categorizeGroups = false;                 // those of a word between markers
    int  fontScalingQuality = 5;
    ImageQuality imageQuality = ImageQuality::crisp;
};

class LettrifyItemOutputSettings : public KvVideoOutputSettings, public TextOutputValues, public OwnOutputValues
{
public:
    LettrifyItemOutputSettings();

    static juce::StringArray getFormatNames();     // as the user sees them, from kFormatPng on

    struct Sharpening { double radius = 0; int threshold = 0, amount = 0; };
    static Sharpening GetSharpenValues (ImageQuality);
    void nameAfter (const juce::String& text);     // without any text the name stays

    std::unique_ptr<KvOutputSettings> createCopy() const override    { return std::make_unique<LettrifyItemOutputSettings> (*this); }
    KvVideoOutputSettings& operator= (const KvOutputSettings&) override;
    void restoreOwnValues (const KvOutputSettings&) override;
    void applyDefaultOutputSettings() override;

    bool writeOutputSettingsToFile (juce::OutputStream&, bool full) const override;
    bool readOutputSettingsFromFile (juce::InputStream&, bool full, ProductTypes) override;
    bool writePrefernceOutputXml (juce::XmlElement&) const override;
    bool readPrefernceOutputXml (const juce::XmlElement&) override;

private:
    std::unique_ptr<juce::XmlElement> GetXml (bool withName) const;
    bool LoadFromXml (const juce::XmlElement*, bool withName);
};
