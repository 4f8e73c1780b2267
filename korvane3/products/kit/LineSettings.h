// Item settings of a movie line. A line gives its rows, and derives through LineSettingsOf, which binds its class:
//
//     class KvSwoopetsSettings : public LineSettingsOf<KvSwoopetsSettings>
//     {
//     public:
//         KvSwoopetsSettings() : LineSettingsOf (row, layout) {}
//         ...
//     };
//
// Stored blocks, in this order: header, SOURCES (batch lists only), COMP, LAYER, the sounds' own, MISC.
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
    void setStretch (float percent, const KvProductData*) override;
    int GetNumberofAudioItems (const KvProductData& data) const override    { return data.getNumberOfSounds(); }

    bool writeSettingsToFile (juce::OutputStream&, bool full, const KvProductData* item) const override;
    bool readSettingsFromFile (juce::InputStream&, juce::String& message, bool full, ProductTypes) override;

    // With sounds: "AudioSettings" beside "VideoSettings".
    bool writePrefernceXml (juce::XmlElement&) const override;
    bool readPrefernceXml (const juce::XmlElement&, bool isItemSettings) override;

    const std::vector<CanvasRow>& getDefaultCanvases() const     { return row.canvases; }
    void applyCanvas (const CanvasRow&);                         // and its variant

protected:
    LineSettings (const SettingsRow&, const SettingsLayout&);

    //---- What a line changes

    virtual void fitCanvas (const KvVideoProductData&);          // to an item; by default its size and rate
    virtual void writeHeader (SettingsWriter&, const KvProductData&) const {}      // of a settings file: fields behind the common ones
    virtual bool readHeader (SettingsReader&, int fileVersion, juce::String& message)    { return true; }

    // The single values in the block "MISC", made of the pieces of MiscBlock.h. The default has what all lines have.
    virtual void writeMisc (SettingsWriter&) const;
    virtual void readMisc (SettingsReader&);

    virtual void takeOwnValues (const LineSettings& other) {}    // of a line with more of them; `other` may be another line's

    //---- Copies

    void copyFrom (const LineSettings&);                         // everything, with sources of its own
    virtual void assign (const LineSettings&);                   // the user's choices; length, range and media stay

    const SettingsRow& row;
    const SettingsLayout& layout;
    juce::String variant;                                        // of the item; see KvVideoProductData::getVariant
    int storedLayers = 0;                                        // in the blocks that were read last

private:
    void addLayers();
    bool isHalved (const KvVideoProductData&) const;
    void writeBlocks (SettingsWriter&) const;
    void readBlocks (SettingsReader&);
    bool hasSoundBlocks (const SettingsReader&) const;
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
