// Settings of a texture or a blend: a canvas and the layers on it, each of which shows a texture. They are stored as one document.
#pragma once

#include <korvane3/presets/LYPresetData.h>
#include <korvane3/products/cutouts/GbkProductData.h>

class GBKSettings : public LineSettingsOf<GBKSettings, PackagedStillSettings>
{
public:
    GBKSettings();

    void applyDefaultSettings (ProductTypes) override;
    bool applyDefaultSettingsFromPreference (const ItemProductSettings&) override;
    void applySettingsFromProductData (const KvProductData&) override;
    void applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target) override;
    void setPreviewPath (const KvProductData&) override;                 // of every texture
    void CopyCanvasValues (const GBKSettings&);

    bool writeSettingsToFile (juce::OutputStream&, bool full, const KvProductData* item) const override;
    bool readSettingsFromFile (juce::InputStream&, juce::String& message, bool full, ProductTypes) override;
    bool hasPicturesInShortRecord() const override                       { return false; }
    void wasReadFromList (const KvProductData&) override;

    //---- Blends. "PRESET" is the document that their packages have, too

    bool isBlend() const                                                 { return isPresetLoaded; }
    void LoadPresetXml (const juce::XmlElement& preset);
    std::unique_ptr<juce::XmlElement> GetXmlElementFor() const;
    juce::StringArray GetAllTextureUIds() const;
    void SetVolumeDependencyDescription (juce::StringArray& codes) const override;

    //---- Textures

    const GbkProductData* getTexture (const Layer&) const;               // null: it shows none, or one that nobody knows
    // The largest scale at which a visible layer shows the same texture. 0: none does.
    double getScaleOf (const Layer&) const;
    juce::File findPackage (const Layer&) const;                         // that a render needs: installed, or copied from its disc
    void useWholePictures();                                             // in place of the small ones that the canvas needs

    // Stills are rendered on the message thread, which must not wait for a disc.
    std::vector<CopyFileInfo> GetCopyInfo (const KvProductData&) override;
    void ClearCopiedFile() override                                      { folderOfCopies.reset(); }
    std::vector<const GbkProductData*> getMissing() const;               // textures that a render needs from a disc

    LYPresetData presetData;

protected:
    void copyOwnValues (const LineSettings&) override;

private:
    void addCanvas (juce::XmlElement& parent) const;
    void readCanvas (const juce::XmlElement& parent);
    juce::XmlElement SaveSettingsAsLikeXML (bool full) const;
    void ReadSettingsValueAndUpdate (const juce::XmlElement&, bool full);

    std::map<int, GbkProductData> textures;                              // by the source that shows them
    int askedAfterChange = -1;                                           // of the library: the catalog, for those that it didn't know
    std::shared_ptr<juce::File> folderOfCopies;
    bool isPresetLoaded = false;
};
