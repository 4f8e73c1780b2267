#include <korvane3/products/type/TextCanvasSizePanel.h>
#include <korvane3/remixer/SettingsPanel.h>
#include <korvane3/remixer/tabs/SettingsPage.h>
#include <platform/desktop/VeryFont.h>
#include <widgetry/skin/SkinSelector.h>

using juce::dontSendNotification;
using juce::Justification;

static constexpr auto defaultPreset = "Default";

LettrifyRemixerSettings::LettrifyRemixerSettings()
{
    table.addRow ("Presets", { presets });
    typefaceRow = &lastRows.addRow ("Font", { typeface });
    addAndMakeVisible (canvas);
    addAndMakeVisible (lastRows);

    canvas.lockKeepsNewSize = true;
    canvas.setLinked (false);

    const auto stored = PresetsDB::getPresetRecord (CanvasComponent::presetType);

    if (std::none_of (stored.begin(), stored.end(), [] (auto& preset) { return preset.presetName == defaultPreset; }))
        presets.ownEntries.add (defaultPreset);

    canvas.onChange = whileEditing ([this] { canvasSizeChanged (canvas.isLinked()); });
    canvas.onUnitChange = edits ([this]
    {
        const auto before = text->getCanvasDetails();
        text->sizeUnit = canvas.getCanvas().sizeUnit;
        text->resolutionUnit = canvas.getCanvas().resolutionUnit;
        text->keepInHistory (before);
    });
    typeface.onChange = whileEditing ([this] { fontChosen(); });
    presets.offersCustom = false;
    presets.onChoose = [this] (const PresetsData& preset) { return text != nullptr && presetChosen (preset); };
    presets.onNameChange = edits ([this] { text->canvasPreset = presets.getPreset(); });
    presets.getValue = [this] { return canvas.GetPresetValue(); };
    presets.isShown = [this] (const juce::String& value) { return canvas.hasSizeOf (value); };
    presets.getProposedName = [this] { return "Custom-" + canvas.GetPresetDescription(); };

    powerScaling.setTitle (powerScalingTitle.getText());
    powerScaling.setTooltip ("Scales the canvas, and the text with it");
    powerScaling.onClick = whileEditing ([this] { updateSettingsFromUI(); notifyTarget (SettingsMessage::scaleCanvas); });
    addChildComponent (powerScaling);
    powerScaling.addAndMakeVisible (powerScalingTitle);
    powerScalingTitle.setInterceptsMouseClicks (false, false);
    powerScalingTitle.setJustificationType (Justification::centredRight);
    powerScalingTitle.setFont (SkinSelector::getSkinInstance().getFont (12, juce::Font::bold));
    powerScaling.setVisible (SettingsPage::isOffered (SettingsMessage::scaleCanvas));
    setItemBatchData (nullptr);
}

void LettrifyRemixerSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    setEnabled (take (newItem, text));

    if (text == nullptr)
        return;

    canvas.RefreshComponent (text->getCanvas());
    presets.setPreset (text->canvasPreset);

    if (typeface.getNumItems() == 0 && text->isSystemFont())
        typeface.addItemList (juce::Font::findAllTypefaceNames(), 1);

    typeface.setText (text->getFont().getTypefaceName(), dontSendNotification);
    lastRows.setShown (*typefaceRow, text->isSystemFont());
    KvSettingsView::layOutAround (*this);
}

void LettrifyRemixerSettings::canvasSizeChanged (bool scalesText)
{
    auto chosen = canvas.getCanvas();
    chosen.anchor = Justification::topLeft;
    chosen.scaleLayout = scalesText;
    notifyTarget (SettingsMessage::backToElements);    // a scaling that was only tried would count from the old size
    text->setCanvas (chosen);
    text->canvasPreset = PresetChooser::custom;
    presets.setPreset (text->canvasPreset);

    pictureChanged();
    notifyTarget (SettingsMessage::canvasSizeChanged);
}

bool LettrifyRemixerSettings::presetChosen (const PresetsData& preset)
{
    if (preset.presetName == defaultPreset)
        canvas.RefreshComponent ({ 1000, 1000 });
    else if (! canvas.LoadPreset (preset.presetValue))
        return preset.presetName == PresetChooser::custom;

    canvasSizeChanged (false);
    return true;
}

// Letters stay bold or slanted, as they are. A family without "Regular" or "Bold" names them otherwise, like "Light" and "Demi".
static juce::Font inFamily (const juce::String& family, const juce::Font& before)
{
    const auto has = [] (const juce::String& style, std::initializer_list<const char*> names)
    {
        return std::ranges::any_of (names, [&] (auto* name) { return style.containsIgnoreCase (name); });
    };
    const auto isBold = [&] (const juce::String& style) { return has (style, { "Bold", "Demi", "Heavy", "Black" }); };
    const auto isSlanted = [&] (const juce::String& style) { return has (style, { "Italic", "Oblique" }); };
    const auto wanted = desktop::VeryFont::styleOf (before);
    const auto distance = [&] (const juce::String& style)
    {
        return (isSlanted (style) != isSlanted (wanted) ? 2 : 0) + (isBold (style) != isBold (wanted) ? 1 : 0);
    };

    const juce::Font usual (family, before.getHeight(),
                            (isBold (wanted) ? juce::Font::bold : 0) | (isSlanted (wanted) ? juce::Font::italic : 0));
    const auto styles = juce::Font::findAllTypefaceStyles (family);

    if (styles.isEmpty() || styles.contains (usual.getTypefaceStyle(), true))
        return usual;

    const auto standIn = styles.contains ("Regular", true) ? juce::String ("Regular") : styles[0];    // what the toolkit takes
    const auto& nearest = *std::ranges::min_element (styles, {}, distance);
    return distance (nearest) < distance (standIn) ? juce::Font (family, nearest, before.getHeight()) : usual;
}

void LettrifyRemixerSettings::fontChosen()
{
    if (typeface.getSelectedId() == 0 || typeface.getText() == text->getFont().getTypefaceName())
        return;

    const auto font = LettrifySettings::findOwn (inFamily (typeface.getText(), text->getFont()), *item->productData, true);
    notifyTarget (SettingsMessage::backToElements);
    text->setFont (font);
    pictureChanged();
    notifyTarget (SettingsMessage::effectChanged);
}

void LettrifyRemixerSettings::handleNotification (VIDEOSETTINGS_MSG code, EventData, bool&)
{
    if (item == nullptr)
        return;

    const auto &now = text->getCanvas(), &shown = canvas.getCanvas();
    const auto valuesOf = [] (const CanvasData& data)
    {
        return std::tuple (data.width, data.height, data.resolution, data.sizeUnit, data.resolutionUnit);
    };
    const bool isUndone = code == SettingsMessage::layerEditedOnCanvas && valuesOf (now) != valuesOf (shown);

    if (isUndone || code == SettingsMessage::canvasSizeChanged || code == SettingsMessage::canvasScaled)
        setItemBatchData (item);
    else if (code == SettingsMessage::layerEditedOnCanvas)
        typeface.setText (text->getFont().getTypefaceName(), dontSendNotification);
}

int LettrifyRemixerSettings::getSettingsComponentHeight()
{
    return table.getNeededHeight() + canvas.GetRequiredHeight() + lastRows.getNeededHeight() + (powerScaling.isVisible() ? 21 : 0);
}

void LettrifyRemixerSettings::resized()
{
    auto area = getLocalBounds();
    table.setBounds (area.removeFromTop (table.getNeededHeight()));
    canvas.setBounds (area.removeFromTop (canvas.GetRequiredHeight()));
    powerScaling.setBounds (area.removeFromBottom (powerScaling.isVisible() ? 21 : 0).reduced (1, 0));
    powerScalingTitle.setBounds (powerScaling.getLocalBounds().withTrimmedRight (15));
    lastRows.setBounds (area);
}
