#include <korvane3/products/type/tabs/BrowseFontTab.h>
#include <korvane3/editor/library/EffectPage.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/products/type/FontThumbnails.h>
#include <widgetry/skin/SkinSelector.h>

static CgTextEditor& editorOf (KvBatchItemDS& text)    { return static_cast<LettrifySettings&> (*text.itemSettings).editor; }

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

void LYBrowseFontComponent::SetCurrentBatchItemSettings (KvBatchItemDS* edited)
{
    item = edited;
    cameEdited = item != nullptr && item->edited;
}

const LettrifyProductData& LYBrowseFontComponent::getFont() const
{
    return static_cast<const LettrifyProductData&> (*(backUp != nullptr ? *backUp : *item).productData);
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
    chooser.SetCurrentText (dynamic_cast<const LettrifySettings*> ((backUp != nullptr ? *backUp : *item).itemSettings.get()));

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
        rollBack();
}

void LYBrowseFontComponent::keepTypedWords()
{
    if (shownLayout == nullptr)
        return;

    if (const auto words = editorOf (*item).getText(); words != shownLayout->words)
        typedWords = words;

    std::exchange (shownLayout, nullptr)->asLeft = item->itemSettings->createCopy();
}

// Always onto the text as it was: what was tried before leaves nothing behind.
bool LYBrowseFontComponent::load()
{
    auto& model = LYLayerHolderModel::get();
    const auto chosen = *pending;
    const auto what = chooser.GetSelectedApplyType();
    keepTypedWords();

    if (what != applyBoth)
        rollBack();

    const bool isFirst = backUp == nullptr;

    if (isFirst)
        backUp = item->createCopy();

    auto* const copyToTryOn = isFirst ? backUp.get() : nullptr;

    if (kind == fonts ? model.LoadNewFontFromProductData (chosen, what, copyToTryOn) : loadLayout (chosen, copyToTryOn))
    {
        KvStateManager::getInstance()->getTrial = [page = SafePointer (this)]
        {
            return page != nullptr ? page->getTrial() : KvStateManager::ItemTrial();
        };
        model.trial = { [page = SafePointer (this)] { return page != nullptr && page->backUp != nullptr; },
                        [this] { ResetBatchItemData(); } };
        return true;
    }

    isFirst ? backUp.reset() : rollBack();
    ResetBatchItemData();
    return false;
}

bool LYBrowseFontComponent::isOnlyTrying() const
{
    return backUp != nullptr && typedWords.isEmpty() && ! item->GetUndoManager().canUndo()
        && editorOf (*item).getTimeOfStep (false) == juce::Time();
}

KvStateManager::ItemTrial LYBrowseFontComponent::getTrial() const
{
    if (backUp == nullptr)
        return {};

    // The words go along to another font, and are no reason to keep the one before.
    const bool isWorkedOn = ! isOnlyTrying(),
        wasWorkedOn = kind == layouts ? backUp->edited : cameEdited || backUp->GetUndoManager().canUndo();
    return isWorkedOn && ! wasWorkedOn ? KvStateManager::ItemTrial() : KvStateManager::ItemTrial { backUp.get(), isWorkedOn };
}

bool LYBrowseFontComponent::loadLayout (const LettrifyProductData& chosen, KvBatchItemDS* copyToTryOn)
{
    if (copyToTryOn != nullptr && ownText != nullptr)
        typedWords = editorOf (*item).getText();    // may have been written on since

    auto& tried = triedLayouts[chosen.getPreset()];
    return LYLayerHolderModel::get().LoadFontLayout (chosen, chooser.ShouldPreserveFont() ? backUp.get() : nullptr, copyToTryOn,
                                                     [&] (LettrifySettings& text)
    {
        if (const auto* left = dynamic_cast<const LettrifySettings*> (tried.asLeft.get()))
            text.takeWordsAndCanvas (*left);

        if (typedWords.isNotEmpty())
            text.editor.setText (typedWords);

        tried.words = text.editor.getText();
        shownLayout = &tried;
    });
}

void LYBrowseFontComponent::rollBack()
{
    keepTypedWords();

    if (const auto before = std::move (backUp))
    {
        if (typedWords.isNotEmpty() && ownText == nullptr)
            ownText = std::make_unique<CgTextEditor> (editorOf (*before));

        LYLayerHolderModel::get().RollBackOldFontFrom (*before, kind == layouts, typedWords);
    }
}

// "Redo" brings back a layout in which the user has written.
void LYBrowseFontComponent::takeBack()
{
    keepTypedWords();
    const bool hasWork = kind == layouts && backUp != nullptr && ! isOnlyTrying();
    typedWords.clear();

    if (hasWork)
    {
        LYLayerHolderModel::get().keepLook (std::move (backUp), true);
        LYLayerHolderModel::get().exchangeLook (false);
    }
    else
    {
        rollBack();
    }

    if (ownText != nullptr && editorOf (*item).takeWordsFrom (*ownText))
        editorOf (*item).textChanged();    // the file may be named after it
}

void LYBrowseFontComponent::ResetBatchItemData()
{
    if (backUp != nullptr)
    {
        LYLayerHolderModel::get().keepLook (std::move (backUp), kind == layouts);
        KvStateManager::getInstance()->setBatchAltered (true);
    }

    triedLayouts.clear();
    shownLayout = nullptr;
    typedWords.clear();
    ownText.reset();
    pending.reset();
    preview.SetPreviewImage ({});
    chooser.forgetChoice();
}

void LYBrowseFontComponent::finish (bool applies)
{
    if (applies && pending && backUp == nullptr && ! load())
        return;

    if (! applies)
        takeBack();

    ResetBatchItemData();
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
