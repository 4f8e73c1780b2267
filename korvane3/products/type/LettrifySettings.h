// The settings of a text: the editor in which it is typed on its canvas, and how its letters look. That comes with a preset: layers
// with effects, which draw each letter.
#pragma once

#include <korvane3/data/records/DrawnItem.h>
#include <korvane3/data/records/ItemProductSettings.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <motionstage/text/CgTextEditor.h>

class LettrifySettings : public KvVideoItemSettings, public DrawnItem
{
public:
    LettrifySettings();
    ~LettrifySettings() override;

    static constexpr float typefaceHeight = 2048;    // at which letters are drawn, before they are scaled

    CgTextEditor editor;
    int resolution = 72;                   // pixels per inch
    juce::String canvasPreset = "Default";

    bool isSystemFont() const              { return kind == systemFont; }
    juce::Font getFont() const             { return font; }
    void setFont (const juce::Font&);      // an installed one. The letters keep their look

    // Takes over the look of a package's letters. False: it is missing or damaged, and nothing has changed.
    bool loadPreset (const juce::File& package);

    juce::File getLetterPictures() const   { return sharpPictures; }      // none for installed fonts
    void refreshLetters();                 // after a change to the layers or their effects
    juce::Image drawThumbnail (int size) const override;

    std::unique_ptr<KvItemSettings> createCopy() const override;
    std::unique_ptr<KvItemSettings> createItemSettingsObject() const override    { return std::make_unique<LettrifySettings>(); }
    KvItemSettings& operator= (const KvItemSettings&) override;

    void applyDefaultSettings (ProductTypes) override;
    bool applyDefaultSettingsFromPreference (const ItemProductSettings&) override;
    void applySettingsFromProductData (const KvProductData&) override;
    void applySettingsToAll (KvBatchItemDS&, KvBatchItemDS&) override {}         // each text has words of its own
    void setPreviewPath (const KvProductData&) override;

    bool writeSettingsToFile (juce::OutputStream&, bool full, const KvProductData* item) const override;
    bool readSettingsFromFile (juce::InputStream&, juce::String& message, bool full, ProductTypes) override;
    bool writePrefernceXml (juce::XmlElement&) const override;
    bool readPrefernceXml (const juce::XmlElement&, bool isItemSettings) override;

    // `full`: all of an item; otherwise only canvas and format, for defaults and settings files.
    std::unique_ptr<juce::XmlElement> GetXml (bool full) const;
    bool LoadFromXml (const juce::XmlElement*, bool full);

private:
    enum Kind : int { typeface = 0, systemFont = 1 };
    static constexpr const char* presetTag = "PRESET";

    int getGlyphSize() const;              // of which font sizes are percentages in stored forms
    std::unique_ptr<juce::XmlElement> getPreset() const;
    void takePreset (const juce::XmlElement&);
    void makePlainLook();
    void deleteSources();
    void loadFace();
    void readFormat (const juce::XmlElement&);

    Kind kind = systemFont;
    juce::Font font;
    juce::File glyphPictures, sharpPictures, drafts;     // of a typeface: its font, and the containers of its letters
    std::shared_ptr<QFontFace> face;                     // this item's own: others have another look
    std::vector<Source*> sources;                        // of the layers

    // Kept as they came, for versions that edit them
    int sizeUnit = 1, resolutionUnit = 10, backgroundScaling = 3;
    std::vector<juce::XmlElement> otherParts, otherPartsOfPreset;
};
