/*
 * Keeps named colours in the presets database under one type and offers them in a popup menu.
 * choose() reads the records afresh each time, draws one row per colour and returns the one
 * picked; save() asks for a name and writes the record. Both give nothing when the user backs out.
 * The two agree on the stored form, the ARGB value as a signed decimal number.
 */
#include <kit/colours/ColourPresets.h>
#include <kit/database/PresetsDB.h>
#include <kit/presets/SavePresetDialog.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/KvPopupMenuLookAndFeel.h>
#include <widgetry/skin/SkinImage.h>

static const char* const presetType = "Color Picker";

// A tick, the name, and the colour in a sunken frame.
struct CPPopupMenuCustomComp : juce::PopupMenu::CustomComponent
{
    CPPopupMenuCustomComp (const ColourPreset& p, bool ticked) : preset (p), isTicked (ticked) {}

    void getIdealSize (int& width, int& height) override
    {
        // Of the 52 pixels beside the text, 44 are the margins in paint(). A name of 100 pixels
        // gives 152, one of 40 is raised to 110, and one of 200 is held at 240 and shortened when
        // drawn.
        width = juce::jlimit (110, 240, SkinSelector::getSkinInstance().getFont (12.0f).getStringWidth (preset.name) + 52);
        height = 20;
    }

    void paint (juce::Graphics& g) override
    {
        auto& skin = SkinSelector::getSkinInstance();
        const juce::Image tick = isItemHighlighted() ? "color_tick_deselect.png"_skin : "color_tick_select.png"_skin;

        if (isItemHighlighted())
            g.fillAll (skin.getPopUpMenuBackgroundHighlightColour());

        if (isTicked)
            g.drawImageAt (tick, 5, (getHeight() - tick.getHeight()) / 2);

        g.setColour (isItemHighlighted() ? skin.getPopUpMenuHighlightTextColour() : skin.getPopUpMenuTextColour());
        g.setFont (skin.getFont (12.0f));
        g.drawText (preset.name, 20, 0, getWidth() - 44, getHeight(), juce::Justification::centredLeft);

        const auto box = getLocalBounds().removeFromRight (20).withSizeKeepingCentre (15, 15);
        g.setColour (skin.getColourBoxTopOutlineBorderColour());
        g.fillRect (box);
        g.setColour (skin.getColourBoxBottomOutlineBorderColour());
        // Covering all but the right and bottom edge leaves the first colour only there, which
        // makes the frame look sunken.
        g.fillRect (box.withTrimmedRight (1).withTrimmedBottom (1));
        g.setColour (preset.colour);
        g.fillRect (box.reduced (1));
    }

    // A copy, because the vector in choose() moves its elements as it grows.
    const ColourPreset preset;
    const bool isTicked;
};

std::optional<ColourPreset> ColourPresets::choose (juce::Component& below, const juce::String& currentName)
{
    std::vector<ColourPreset> presets;
    KvPopupMenuLookAndFeel look;
    juce::PopupMenu menu;
    menu.setLookAndFeel (&look);

    for (auto& record : PresetsDB::getPresetRecord (presetType))
    {
        auto& preset = presets.emplace_back (ColourPreset { record.presetName,
                                                            juce::Colour ((juce::uint32) record.presetValue.getIntValue()) });
        // Item ids are the index plus one, since 0 means that the menu was dismissed; the disabled
        // -1 is ruled out below too.
        menu.addCustomItem ((int) presets.size(), std::make_unique<CPPopupMenuCustomComp> (preset, preset.name == currentName), nullptr,
                            preset.name);
    }

    if (presets.empty())
        menu.addItem (-1, "(no choices)", false);

    const int chosen = menu.showAt (&below);
    return chosen > 0 ? std::optional (presets[(std::size_t) chosen - 1]) : std::nullopt;
}

std::optional<ColourPreset> ColourPresets::save (juce::Colour colour)
{
    SavePresetDialog dialog (presetType, {});

    if (dialog.run() != 1)
        return {};

    // Opaque white, 0xffffffff, is stored as "-1", and the cast in choose() turns it back.
    const PresetsData record { presetType, juce::String ((int) colour.getARGB()), dialog.getPresetName() };

    if (PresetsDB::addPresetRecord (record))
        return ColourPreset { record.presetName, colour };

    Utilities::showErrorMessageDialog (TzDialogNotification, "The preset could not be saved.");
    return {};
}
