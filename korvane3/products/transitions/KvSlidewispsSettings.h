// A transition over two pictures, A and B, that stand for the clips which it leads between, so that the user sees where the cut falls.
#pragma once

#include <korvane3/data/records/OfferedChoices.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/loops/TransitionLayout.h>
#include <korvane3/remixer/player/ReferencePictures.h>

class KvSlidewispsSettings : public LineSettingsOf<KvSlidewispsSettings>, public ReferencePictures, public OfferedChoices
{
public:
    enum Layers { transition, secondAlpha, outgoing, incoming, numLayers };    // from the top

    KvSlidewispsSettings();

    void applyCanvas (const CanvasRow&) override;
    void applyDefaultSettings (ProductTypes) override;
    bool applyDefaultSettingsFromPreference (const ItemProductSettings&) override;
    void applySettingsFromProductData (const KvProductData&) override;
    void applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target) override;
    void setPreviewPath (const KvProductData&) override;
    void setStretch (float percent, const KvProductData*) override;
    void showReferences (bool) override;
    void ScaleLayers() override;
    void ArrangeLayers();
    void fitCompositionToSource();
    void fitSourceToComposition();

    void TransformationChanged() override    { followTransition(); }
    void EffectsChanged() override           { followTransition(); }
    void MasksChanged() override             { followTransition(); }

    // The second alpha moves, is cut and is bent as the transition is; its colours stay.
    static void followTransition (Composition&);
    static void takeShapingEffects (Composition&);

    std::unique_ptr<KvItemSettings> createCopyForCBK (ProductTypes) const override;
    static std::unique_ptr<KvItemSettings> makeFrom (const KvVideoItemSettings& element);    // which becomes the transition

    bool readSettingsFromFile (juce::InputStream&, juce::String& message, bool full, ProductTypes) override;
    void wasReadFromList (const KvProductData&) override;
    void keepWhatIsNotOffered (const KvItemSettings&) override;
    bool writePrefernceXml (juce::XmlElement&) const override;
    bool readPrefernceXml (const juce::XmlElement&, bool isItemSettings) override;

    int  numSounds = 0;                      // that the clip has
    int  fullScreenFrame = 0;                // of the movie: there the cut is hidden
    bool isDoubleAlpha = false;

protected:
    void writeHeader (SettingsWriter&, const KvProductData&) const override;
    bool readHeader (SettingsReader&, const FileHeader&, juce::String&) override;
    bool isAccepted (int number, bool ofList, ProductTypes line) const override;
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;

    void assignOwnValues (const LineSettings&) override;
    void copyOwnValues (const LineSettings&) override;
    void assignLayers (const LineSettings&) override;
    void assignSounds (const LineSettings&) override {}    // which one is heard was chosen for the item

private:
    Layer& layer (Layers place) const        { return *composition->GetLayerAt (place); }
    void takeClip (const KvVideoProductData&);
    void followTransition();
    void giveReferencePicture (Layers, const char* name);
};
