// Item settings of a movie line. A line gives its rows, and derives through LineSettingsOf, which binds its class:
//
//     class KvSwoopetsSettings : public LineSettingsOf<KvSwoopetsSettings>
//     {
//     public:
//         KvSwoopetsSettings() : LineSettingsOf (row, layout) {}
//         ...
//     };
//
// A copy is the same item once more. An assignment gives an item the user's choices for another one: "Apply to all", the stored
// defaults and settings files go that way, and leave the item its media, its length and the timing of its layers.
#pragma once

#include <korvane3/data/records/ItemProductSettings.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/products/kit/SettingsArchive.h>
#include <korvane3/products/kit/SettingsLayout.h>

class LineSettings : public KvVideoItemSettings
{
public:
    ~LineSettings() override;                                    // with the sources, which are these settings' own

    void applyDefaultSettings (ProductTypes) override;
    bool applyDefaultSettingsFromPreference (const ItemProductSettings&) override;
    void applySettingsFromProductData (const KvProductData&) override;
    void applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target) override;
    void setPreviewPath (const KvProductData&) override;
    void takeFromFile (const KvItemSettings& loaded) override;
    void setStretch (float percent, const KvProductData*) override;
    void SetCompositionFPS (double) override;
    int GetNumberofAudioItems (const KvProductData& data) const override    { return data.getNumberOfSounds(); }

    void TransformationChanged() override                        { CopyLayerSettings(); }
    void EffectsChanged() override                               { CopyLayerSettings(); }
    void MasksChanged() override;
    void CopyLayerSettings();                                    // where layers are alike: from the first to the others

    bool writeSettingsToFile (juce::OutputStream&, bool full, const KvProductData* item) const override;
    bool readSettingsFromFile (juce::InputStream&, juce::String& message, bool full, ProductTypes) override;

    bool writePrefernceXml (juce::XmlElement&) const override;
    bool readPrefernceXml (const juce::XmlElement&, bool isItemSettings) override;

    virtual void applyCanvas (const CanvasRow&);                 // and its variant

    const SettingsRow& row;
    const SettingsLayout& layout;

protected:
    LineSettings (const SettingsRow&, const SettingsLayout&);

    //---- What a line changes

    virtual void fitCanvas (const KvVideoProductData&);          // to an item; by default its size and rate
    virtual void writeHeader (SettingsWriter&, const KvProductData&) const {}      // of a settings file: fields behind the common ones
    struct FileHeader { int version = 0; juce::String category; };
    virtual bool readHeader (SettingsReader&, const FileHeader&, juce::String& message)    { return true; }

    // The number behind the tag "SETT". `line` is the one that the item came from.
    virtual bool isAccepted (int number, bool ofList, ProductTypes line) const;

    // The single values in the block "MISC", made of the pieces of MiscBlock.h. The default has what all lines have.
    virtual void writeMisc (SettingsWriter&) const;
    virtual void readMisc (SettingsReader&);

    LayerForm getLayerForm() const override                      { return { .addsLayers = row.layersAlike, .alike = row.layersAlike }; }

    // Of a line with more values. `other` has the same class.
    virtual void assignOwnValues (const LineSettings& other) {}                                // the user's choices
    virtual void copyOwnValues (const LineSettings& other)       { assignOwnValues (other); }    // those, and what belongs to the item

    virtual void assignLayers (const LineSettings& other);       // by default each like the other's of its place, in its own time
    virtual void assignSounds (const LineSettings& other);

    //---- Pieces for them

    Source& giveNewSource (Layer&, SOURCE_TYPE);
    static Source* getSource (const Layer*);                     // null: none
    int getFrames (const KvVideoProductData& clip) const;        // on the canvas, at its own speed

    void copyFrom (const LineSettings&);                         // with sources of its own
    void assign (const LineSettings&);

    juce::String variant;                                        // of the item; see KvVideoProductData::getVariant
    std::vector<int> keptSources;                                // ids of those that stay the item's while no layer shows them

private:
    friend struct Blocks;

    bool isHalved (const KvVideoProductData&) const;
    bool usesSource (int id) const;
    void releaseSource (int id);                                 // unless it is in use
    bool readBlocks (const SettingsLayout&, SettingsReader&, juce::String& message);
};

// Lines that share more than all do have a base of their own.
template <typename Settings, typename Base = LineSettings>
class LineSettingsOf : public Base
{
public:
    std::unique_ptr<KvItemSettings> createItemSettingsObject() const override    { return std::make_unique<Settings>(); }

    std::unique_ptr<KvItemSettings> createCopy() const override
    {
        auto copy = std::make_unique<Settings>();
        copy->copyFrom (*this);
        return copy;
    }

    KvItemSettings& operator= (const KvItemSettings& other) override
    {
        if (auto* same = dynamic_cast<const Settings*> (&other); same != nullptr && same != this)
            this->assign (*same);

        return *this;
    }

protected:
    using Base::Base;
};
