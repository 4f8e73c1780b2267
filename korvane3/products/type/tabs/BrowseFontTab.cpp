#include <korvane3/products/type/tabs/BrowseFontTab.h>
#include <korvane3/editor/library/EffectPage.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/products/type/FontThumbnails.h>
#include <widgetry/skin/SkinSelector.h>

static bool& previewsInEditWindow()    { return KvUserPreferences::getInstance()->general().previewInEditWindowForBrowser; }

LYBrowseFontComponent::LYBrowseFontComponent (Kind offered)
    : Component (offered == fonts ? "Browse" : gFontLayoutFolderName), kind (offered), chooser (offered),
      applyButton (offered == fonts ? "Apply" : "Open")
{
    rows.setItemLayout (0, -0.2, -1.0, -0.3);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, -0.1, -1.0, -0.7);

    for (auto* child : std::initializer_list<Component*> { &preview, &bar, &chooser, &applyButton, &cancelButton, &bottomBar })
        addAndMakeVisible (child);

    chooser.VolumeSelectionChanged = [this] { enableApplyTypes(); };
    chooser.onOptionChange = [this] { followChoice(); };
    applyButton.onClick = [this] { finish (true); };
    applyButton.setTooltip (EffectPage::applyTip);
    cancelButton.onClick = [this] { finish (false); };

    chooser.onChosen = [this] (const LettrifyProductData& chosen, bool isFinal)
    {
        if (! pending || pending->getPreset() != chosen.getPreset())
            pick (chosen);

        if (isFinal && pending)
            finish (true);
    };

    bottomBar.onToggle = [this]
    {
        previewsInEditWindow() = bottomBar.GetToggleState();
        followChoice();
    };
}

const LettrifyProductData& LYBrowseFontComponent::getFont() const
{
    const auto* own = LYLayerHolderModel::get().getOwnFont();
    return static_cast<const LettrifyProductData&> (*(own != nullptr ? *own : *item).productData);
}

void LYBrowseFontComponent::enableApplyTypes()
{
    if (item == nullptr)
        return;

    const auto volume = pending ? pending->volumeName : chooser.getVolume();
    chooser.EnableApplyTypeCombo (volume == getFont().volumeName || getFont().IsVolumeSupportedForApplyTypes (volume));
}

void LYBrowseFontComponent::RefreshComponent()
{
    if (item == nullptr)
        return;

    bottomBar.SetToggleState (previewsInEditWindow());
    preview.SetPreviewImage (kind == fonts ? LettrifyDataHandler::GetLettrifyPreviewImage (getFont()) : juce::Image());
    chooser.SetCurrentText (dynamic_cast<const LettrifySettings*> (item->itemSettings.get()));

    if (kind == fonts)
        chooser.UpdateCellsWithSelectedIdAs (getFont(), true);
    else
        chooser.RefreshComponent();

    enableApplyTypes();
}

//---- Trying and keeping

void LYBrowseFontComponent::pick (const LettrifyProductData& chosen)
{
    if (item == nullptr)
        return;

    pending = chosen;
    enableApplyTypes();
    preview.SetPreviewImage (LettrifyDataHandler::GetLettrifyPreviewImage (chosen));
    followChoice();
}

void LYBrowseFontComponent::followChoice()
{
    if (pending && bottomBar.GetToggleState())
        load();
    else
        LYLayerHolderModel::get().endTrial (false);
}

bool LYBrowseFontComponent::load()
{
    auto& model = LYLayerHolderModel::get();
    const auto chosen = *pending;
    const bool isShown = kind == fonts ? model.tryFont (chosen, chooser.GetSelectedApplyType())
                                       : model.tryLayout (chosen, chooser.ShouldPreserveFont());
    model.onTrialUndone = [page = SafePointer (this)]
    {
        if (page != nullptr)
            page->forgetChoice();
    };

    if (! isShown)
        forgetChoice();

    return isShown;
}

void LYBrowseFontComponent::forgetChoice()
{
    pending.reset();
    preview.SetPreviewImage ({});
    chooser.forgetChoice();
}

void LYBrowseFontComponent::ResetBatchItemData()
{
    if (pending)
        LYLayerHolderModel::get().endTrial (true);

    forgetChoice();
}

void LYBrowseFontComponent::finish (bool applies)
{
    if (applies && pending && ! isOnlyTrying() && ! load())
        return;

    if (! applies)
        LYLayerHolderModel::get().endTrial (false);
    else if (pending)
        LYLayerHolderModel::get().applyTrial();

    forgetChoice();
    juce::NullCheckedInvocation::invoke (onFinished);
}

//---- Look

void LYBrowseFontComponent::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getPlayerBackgroundColour());
    g.fillRect (getLocalBounds().withTop (chooser.getBottom()));
}

void LYBrowseFontComponent::resized()
{
    constexpr int buttonWidth = 80;
    auto area = getLocalBounds();
    auto foot = area.removeFromBottom (78).withTrimmedTop (6);
    const auto buttons = foot.removeFromTop (KvImageButton::largeHeight).withSizeKeepingCentre (170, KvImageButton::largeHeight);
    applyButton.setBounds (buttons.withWidth (buttonWidth));
    cancelButton.setBounds (buttons.withLeft (buttons.getRight() - buttonWidth));
    bottomBar.setBounds (foot.withTrimmedTop (5).withHeight (SettingsBottomComp::usualHeight));
    Component* stack[] { &preview, &bar, &chooser };
    rows.layOutComponents (stack, (int) std::size (stack), 0, 0, area.getWidth(), area.getHeight(), true, true);
    repaint();
}
