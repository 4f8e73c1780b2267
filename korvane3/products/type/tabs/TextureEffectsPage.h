// The page "Add Effect to Texture": a texture gets effects of its own before letters are cut out of it. The switch at its foot shows the
// texture in place of the text.
#pragma once

#include <korvane3/editor/library/EffectPage.h>
#include <korvane3/remixer/layers/LayerPanelList.h>

class Composition;
class ImageFillEffect;

class EffectTransformationsComp : public EffectPage, KvSettingsTarget
{
public:
    EffectTransformationsComp();

    void RefreshComponent (ImageFillEffect&);              // begins a visit
    void ResetBatchItemData() override;

    std::function<void (const juce::Image&)> onPicture;    // an invalid one: the text again

    void resized() override;

private:
    bool Apply() override;
    void Cancel() override;
    bool keep() override;
    bool isWorkedOn() const override                       { return isChanged; }
    void switched() override                               { showTexture(); }
    bool& getPreviewSwitch() override                      { return showsTexture; }

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool&) override;
    void showLayersOf (Composition*);
    void showTexture() const;                              // in place of the text, or the text again
    juce::Image GetPreviewImageForPatternFill() const;

    ImageFillEffect* fill = nullptr;                       // during a visit, as the next
    std::unique_ptr<Composition> backUp;
    bool isChanged = false, showsTexture = false;
    KvVideoCompositionComponent layerList;
    juce::Viewport viewport;
};
