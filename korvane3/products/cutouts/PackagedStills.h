// What the lines of stills in packages share: cut-outs and textures.
#pragma once

#include <korvane3/data/records/StillValues.h>
#include <korvane3/products/kit/FolderCell.h>
#include <korvane3/products/kit/LineBatchImages.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineSettings.h>

// Of a record
struct PackagedStill
{
    virtual ~PackagedStill() = default;
    int resDpi = 0;
};

// For sources that are unpacked or copied; it goes, with all in it, when the last one lets go.
std::shared_ptr<juce::File> makeFolderForNow();

class PackagedStillSettings : public LineSettings, public StillCanvasValues
{
public:
    void applyDefaultSettings (ProductTypes) override;
    bool applyDefaultSettingsFromPreference (const ItemProductSettings&) override;
    void applySettingsFromProductData (const KvProductData&) override;
    void setPreviewPath (const KvProductData&) override;
    bool writePrefernceXml (juce::XmlElement&) const override;
    bool readPrefernceXml (const juce::XmlElement&, bool isItemSettings) override;

protected:
    PackagedStillSettings (const SettingsRow&, const SettingsLayout&);

    void fitCanvas (const KvVideoProductData&) override;
    void assignOwnValues (const LineSettings&) override;
    void openPackage();                          // the preview's: stored settings name only its file
};

class PackagedStillOutput : public LineOutputSettings, public StillOutputValues
{
public:
    PackagedStillOutput& operator= (const KvOutputSettings&) override;
    bool writePrefernceOutputXml (juce::XmlElement&) const override;
    bool readPrefernceOutputXml (const juce::XmlElement&) override;

protected:
    PackagedStillOutput();
    PackagedStillOutput (const PackagedStillOutput&) = default;

    void writeOwnValues (SettingsWriter&) const override;
    void readOwnValues (SettingsReader&) override;
};

class PackagedStillImages : public LineBatchImages
{
protected:
    juce::Image findImage (const KvProductData&) const override;
};

class PackagedStillCell : public FolderCell
{
public:
    using FolderCell::FolderCell;

protected:
    ThumbnailPlace findThumbnail() override;
    juce::String getCaption() const override;
    void paintBehind (juce::Graphics&) override;
};
