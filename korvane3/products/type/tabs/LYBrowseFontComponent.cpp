#include <korvane3/products/type/tabs/LYBrowseFontComponent.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/products/type/FontLists.h>
#include <korvane3/products/type/LettrifyThumbnails.h>
#include <widgetry/skin/SkinSelector.h>

using juce::dontSendNotification;

static constexpr int showAll = 1, matchingLayouts = 4;

static bool& previewsInEditWindow()    { return KvUserPreferences::getInstance()->general().previewInEditWindowForBrowser; }

LYBrowseFontComponent::LYBrowseFontComponent (Kind offered)
    : Component (offered == fonts ? "Browse" : gFontLayoutFolderName), kind (offered), applyButton (offered == fonts ? "Apply" : "Open")
{
    rows.setItemLayout (0, -0.2, -1.0, -0.3);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, 25, 25, 25);
    rows.setItemLayout (3, -0.1, -1.0, -0.7);

    for (auto* child : std::initializer_list<Component*> { &preview, &bar, &optionRow, &grid, &applyButton, &cancelButton, &bottomBar })
        addAndMakeVisible (child);

    optionRow.addAndMakeVisible (lister);
    optionRow.addAndMakeVisible (kind == fonts ? static_cast<Component&> (applyType) : preserveFont);
    applyType.addItemList ({ "Apply Look Only", "Apply Font Only", "Apply Both" }, applyLookOnly);
    applyType.setSelectedId (applyBoth, dontSendNotification);

    if (kind == layouts)
    {
        lister.addItem (FontLists::showAll, showAll);
        lister.addItem ("Show only Matching Layouts", matchingLayouts);
        lister.setSelectedId (showAll, dontSendNotification);
    }

    lister.onChange = [this] { list(); };
    applyType.onChange = preserveFont.onClick = [this] { followChoice(); };
    applyButton.onClick = [this] { finish (true); };
    cancelButton.onClick = [this] { finish (false); };

    grid.onChosen = [this] (const LettrifyProductData& chosen, bool isFinal)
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
    return static_cast<const LettrifyProductData&> (*(backUp != nullptr ? *backUp : *item).productData);
}

bool LYBrowseFontComponent::canApplyInParts (const juce::String& volume) const
{
    return volume == getFont().volumeName || getFont().IsVolumeSupportedForApplyTypes (volume);
}

//---- The list

void LYBrowseFontComponent::RefreshComponent()
{
    if (item == nullptr)
        return;

    if (kind == fonts)
    {
        volumes = { { FontLists::showAll, {} } };
        lister.clear (dontSendNotification);
        lister.addItem (FontLists::showAll, showAll);
        lister.setSelectedId (showAll, dontSendNotification);

        for (const auto& volume : KorvaneDB::getInstalledVolumes (ProductNames::getProductNameOnProductType (kTzFonts)))
        {
            volumes.emplace_back (volume.volumeName, volume.version);
            lister.addItem (volume.volumeName, (int) volumes.size());

            if (volume.volumeName == getFont().volumeName)
                lister.setSelectedId ((int) volumes.size(), dontSendNotification);
        }
    }

    bottomBar.SetToggleState (previewsInEditWindow());
    preview.SetPreviewImage (kind == fonts ? LettrifyDataHandler::GetLettrifyPreviewImage (getFont()) : juce::Image());
    list();
}

static void addLayoutsIn (const KvBatchItems& folder, const juce::String& typeface, KvBatchItems& matching)
{
    for (const auto* each : folder)
        if (const auto& record = static_cast<const LettrifyProductData&> (*each->productData); record.isFolder)
            addLayoutsIn (*FontLists::GetChildItems (record), typeface, matching);
        else if (PresetUtilities::GetTypefaceForFont (record.getPreset()) == typeface)
            matching.add (each->createCopy().release());
}

void LYBrowseFontComponent::list()
{
    if (item == nullptr || lister.getSelectedId() == 0)
        return;

    if (kind == fonts)
    {
        const auto& [name, version] = volumes[(size_t) lister.getSelectedItemIndex()];
        grid.show (FontLists::ofVolume (name, version));
        grid.select (pending ? *pending : getFont());
        applyType.setEnabled (canApplyInParts (pending ? pending->volumeName : name));
        return;
    }

    auto items = FontLists::ofVolume (gFontLayoutFolderName, "1");

    if (lister.getSelectedId() == matchingLayouts)
    {
        const auto& text = static_cast<const LettrifySettings&> (*(backUp != nullptr ? *backUp : *item).itemSettings);
        const auto all = std::exchange (items, std::make_unique<KvBatchItems>());
        addLayoutsIn (*all, text.editor.getFont().getTypefaceName(), *items);
    }

    grid.show (std::move (items));
}

//---- Trying and keeping

void LYBrowseFontComponent::pick (const LettrifyProductData& chosen)
{
    if (item == nullptr)
        return;

    pending = chosen;
    applyType.setEnabled (canApplyInParts (chosen.volumeName));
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

// Always onto the text as it was: what was tried before leaves nothing behind.
bool LYBrowseFontComponent::load()
{
    auto& model = LYLayerHolderModel::get();
    const auto chosen = *pending;
    const auto what = applyType.isEnabled() ? (NewCollectionApplyType) applyType.getSelectedId() : applyBoth;

    if (what != applyBoth)
        rollBack();

    const bool isFirst = backUp == nullptr;

    if (isFirst)
        backUp = item->createCopy();

    if (kind == fonts ? model.LoadNewFontFromProductData (chosen, what) : model.LoadFontLayout (chosen, preserveFont.getToggleState() ? backUp.get() : nullptr))
        return true;

    if (isFirst)
        backUp.reset();

    ResetBatchItemData();
    return false;
}

void LYBrowseFontComponent::rollBack()
{
    if (const auto before = std::move (backUp))
        LYLayerHolderModel::get().RollBackOldFontFrom (*before, kind == layouts);
}

void LYBrowseFontComponent::ResetBatchItemData()
{
    rollBack();
    pending.reset();
    preview.SetPreviewImage ({});
}

void LYBrowseFontComponent::finish (bool applies)
{
    if (applies && pending && backUp == nullptr && ! load())
        return;

    if (applies)
        backUp.reset();

    ResetBatchItemData();
    juce::NullCheckedInvocation::invoke (onFinished);
}

//---- Look

void LYBrowseFontComponent::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getEffectsSubHeadingBgColour());
    g.fillRect (optionRow.getBounds());
    g.setColour (skin.getPlayerBackgroundColour());
    g.fillRect (getLocalBounds().withTop (grid.getBottom()));
}

void LYBrowseFontComponent::resized()
{
    auto area = getLocalBounds();
    bottomBar.setBounds (area.removeFromBottom (SettingsBottomComp::usualHeight));
    const auto buttons = area.removeFromBottom (41).withSizeKeepingCentre (170, 25);
    applyButton.setBounds (buttons.withWidth (80));
    cancelButton.setBounds (buttons.withTrimmedLeft (90));

    Component* stack[] { &preview, &bar, &optionRow, &grid };
    rows.layOutComponents (stack, (int) std::size (stack), 0, 0, area.getWidth(), area.getHeight(), true, true);

    auto options = optionRow.getLocalBounds().reduced (6, 4);
    applyType.setBounds (options.removeFromRight (130));
    preserveFont.setBounds (applyType.getBounds());
    lister.setBounds (options.withTrimmedRight (8));
    repaint();
}
