// A count from one number to another between two moves, each a revealer or a wipe that hands over where it fills the screen; or one
// such move alone. Each of the three layers has a layer of sound.
#pragma once

#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/counts/KvTickfallProductData.h>
#include <korvane3/products/kit/LineSettings.h>

// What the settings know of the item's clips, and what the user chose of them.
struct TickfallValues
{
    enum Clips { revealerClip, wipeClip, countClip, numClips };

    struct Clip
    {
        int frames = 0, fullScreenFrame = 0;
        double fps = 0;
    };

    std::array<Clip, numClips> clips;
    int productStartCount = 0, productEndCount = 0, numberOffset = 0, inIndex = 0, outIndex = 0, hasBase = 0;

    static constexpr int base = -1;              // as a number: the clip's end, where it shows none
    int startCount = 0, endCount = 0;
    KvVideoItemSettings::InMove inMove = KvVideoItemSettings::revealIn;
    KvVideoItemSettings::OutMove outMove = KvVideoItemSettings::wipeOut;
    std::array<bool, 3> soundIsWanted { true, true, true };    // by layer; it stays while a move is off
};

class KvTickfallSettings : public LineSettingsOf<KvTickfallSettings>, public TickfallValues
{
public:
    enum Layers { inLayer, outLayer, countLayer, numLayers };    // from the top
    using Kind = KvTickfallProductData::VolumeKind;

    KvTickfallSettings();

    Kind getKind() const                     { return KvTickfallProductData::kindOf (variant); }
    bool isCount() const                     { return getKind() == Kind::count; }
    // The main layer is the one that the user edits.
    Layers getMainLayer() const              { return isCount() ? countLayer : getKind() == Kind::revealer ? inLayer : outLayer; }
    Layer& layer (int place) const           { return *composition->GetLayerAt (place); }
    bool isUsed (int place) const;
    Clips clipOn (int place) const;
    static const KvTickfallProductData* recordOf (Clips, const KvTickfallProductData& item);    // null: the item has none

    void SetStartCount (int) override;
    void SetEndCount (int) override;
    void SetInMove (InMove) override;
    void SetOutMove (OutMove) override;
    bool countsOtherwise() const override    { return startCount != productStartCount || endCount != getLastOfProduct(); }
    void ResetTickfallSettings();
    void setStretch (float percent, const KvProductData*) override;
    void ScaleLayers() override;
    void ArrangeLayers();                    // a new length brings the whole work area
    int getFrameAtRest (const KvProductData&) const override;

    bool isHeard (int place) const           { return composition->GetAudioLayerAt (place)->visible; }
    void setHeard (int place, bool);
    void AudioOptionChanged() override;
    int GetNumberofAudioItems (const KvProductData&) const override    { return 1; }

    void TransformationChanged() override    { followCount(); }
    void EffectsChanged() override           { followCount(); }
    void MasksChanged() override             { followCount(); }

    void applyCanvas (const CanvasRow&) override;
    bool applyDefaultSettingsFromPreference (const ItemProductSettings&) override;
    void applySettingsFromProductData (const KvProductData&) override;
    void applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target) override;
    void setPreviewPath (const KvProductData&) override;

    bool readSettingsFromFile (juce::InputStream&, juce::String& message, bool full, ProductTypes) override;
    bool writePrefernceXml (juce::XmlElement&) const override;
    bool readPrefernceXml (const juce::XmlElement&, bool isItemSettings) override;

    static const SettingsBlock kindAndMedia;

protected:
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;

    void assignOwnValues (const LineSettings&) override;
    void copyOwnValues (const LineSettings&) override;
    void assignSounds (const LineSettings&) override {}    // they follow from the values

private:
    // Defaults have no sources. Those of an item are all kept: its three movies, then their sounds.
    bool hasSources() const                  { return keptSources.size() == 2 * numClips; }
    int movieOf (Clips clip) const           { return keptSources[clip]; }
    int soundOf (Clips clip) const           { return keptSources[(size_t) numClips + clip]; }

    int getLastOfProduct() const             { return hasBase ? base : productEndCount; }

    void switchLayers();
    void placeCount();
    void place (Layers, int startTime, int first, int last);
    void rearrange();
    void followCount();
};
