/*
 * Edits the effects on a texture fill through a list of layer panels, working directly in the
 * fill's composition and keeping a copy for "Cancel". RefreshComponent() begins a visit and
 * ResetBatchItemData() ends it. In between, the panels report to handleNotification(), which marks
 * the visit as changed, passes the change on and renews the pictures. TexturePage puts all this
 * over the settings tabs and turns the picture callback into notifications.
 */
#include <korvane3/products/type/tabs/TextureEffectsPage.h>
#include <korvane3/editor/library/OverTabs.h>
#include <korvane3/products/type/tabs/LookLayerRow.h>
#include <korvane3/remixer/CopiedEffects.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/packages/PackagePictures.h>
#include <motionstage/scene/Composition.h>

using namespace SettingsMessage;

EffectTransformationsComp::EffectTransformationsComp()
{
    layerList.SetRequiredComponentsForLayerComponents (KvLayerComponent::effectsSection);
    layerList.addTarget (this);
    layerList.makePanel = [this] (Composition& composition, Layer& layer)
    {
        auto panel = std::make_unique<LYLayerComponent> (composition, layer);
        // Each panel shows the whole texture as its thumbnail, not a picture of its own layer.
        panel->getThumbnail = [this] { return GetPreviewImageForPatternFill(); };
        return panel;
    };

    // False: the list is a member, so the viewport must not delete it.
    viewport.setViewedComponent (&layerList, false);
    viewport.setScrollBarsShown (true, false);
    addAndMakeVisible (viewport);
}

void EffectTransformationsComp::RefreshComponent (ImageFillEffect& edited)
{
    // Ends an earlier visit while fill still points at its texture, so that the layers there are
    // released too.
    ResetBatchItemData();
    fill = &edited;
    backUp = std::make_unique<Composition> (*fill->GetEffectComposition());
    refreshSwitch();
    showLayersOf (fill->GetEffectComposition());
}

void EffectTransformationsComp::ResetBatchItemData()
{
    // Needs fill, which is therefore cleared further down.
    showLayersOf (nullptr);
    showsTexture = isChanged = false;
    // With the switch just turned off this sends an invalid picture, which brings the text back.
    showTexture();
    fill = nullptr;
    backUp.reset();
}

// No panel elsewhere shows these layers.
void EffectTransformationsComp::showLayersOf (Composition* shown)
{
    // The list is emptied before the layers' flags change and filled after it, so no panel is
    // there while they are switched.
    layerList.setItemBatchData (nullptr);

    if (fill != nullptr)
        for (auto* layer : fill->GetEffectComposition()->GetAllLayers())
            layer->createUI = shown != nullptr;

    layerList.setItemBatchData (shown);
    layerList.DeselectAllLayers();
    resized();
}

//---- What the user does

juce::Image EffectTransformationsComp::GetPreviewImageForPatternFill() const
{
    const auto texture = fill != nullptr ? fill->getTexture() : nullptr;
    return texture != nullptr ? PackagePictures::imageOf (*texture) : juce::Image();
}

void EffectTransformationsComp::showTexture() const
{
    juce::NullCheckedInvocation::invoke (onPicture, showsTexture ? GetPreviewImageForPatternFill() : juce::Image());
}

bool EffectTransformationsComp::Apply()    { return true; }    // each change has gone into the texture at once

void EffectTransformationsComp::Cancel()
{
    if (! std::exchange (isChanged, false))
        return;

    // The panels were made for layers that the assignment below may replace, so they have to go
    // first. The list stays empty until the next RefreshComponent().
    showLayersOf (nullptr);
    *fill->GetEffectComposition() = *backUp;
    tellEffectChanged();
}

// Clears the mark as it reports it, so a later Cancel() finds nothing to take back.
bool EffectTransformationsComp::keep()     { return std::exchange (isChanged, false); }

void EffectTransformationsComp::handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool&)
{
    auto& clipboard = *LYClipBoard::getInstance();

    switch (code)
    {
        case panelHeightChanged:
            return resized();

        case effectAdded:
        case effectChanged:
        case layerEdited:
            isChanged = true;
            tellEffectChanged();

            // All panels, not just the one that reported: they share the picture of the whole
            // texture, which is now out of date in each.
            for (auto* panel : layerList.GetLayerComponents())
                panel->Refresh();

            return showTexture();

        case copyEffects:
            // Leaves out the blends and the height of letters, which the clipboard then holds as
            // empty and 0.
            return clipboard.CopyEffects (*data.as<std::vector<Effect*>>());

        case getEffectsToPaste:
            *data.as<std::vector<std::unique_ptr<Effect>>>() = clipboard.GetEffectsToPaste();
            return;

        case isEffectClipboardEmpty:
            *data.as<bool>() = clipboard.IsClipBoardEmpty();
            return;

        default:
            return;
    }
}

void EffectTransformationsComp::resized()
{
    viewport.setBounds (placeButtons());
    const int height = layerList.getEffectsComponentHeight();
    // Room for the scroll bar is kept only when it is needed: in a viewport of 300 by 400 with a
    // bar of 8, a list 500 high gets a width of 292, one 400 high gets 300.
    layerList.setSize (viewport.getWidth() - (height > viewport.getHeight() ? viewport.getScrollBarThickness() : 0), height);
    // Called by hand because setSize() does nothing when the size is the same, though the panels
    // inside may have changed their heights.
    layerList.resized();
}

//---- Over the settings tabs

namespace
{
    struct TexturePage : OverTabs<EffectTransformationsComp>
    {
        TexturePage()
        {
            // The target gets a pointer to the parameter, which is valid only during the call.
            page.onPicture = [this] (juce::Image picture) { picture.isValid() ? notifyTarget (pictureShown, &picture)
                                                                              : notifyTarget (textShown); };
        }

        juce::String getTitle() const override    { return "Add Effect to Texture"; }

        void RefreshComponent (KvBatchItemDS&, const EffectLibraryRequest& request) override
        {
            // The request must carry an image fill: the cast to a reference throws for any other
            // effect.
            page.RefreshComponent (dynamic_cast<ImageFillEffect&> (*request.effect));
        }
    };

    const SettingsPage::Registration<TexturePage> known { addEffectToTexture };
}
