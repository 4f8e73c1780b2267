/*
 * Takes pictures of the colour widgets and of the dialogs and menus that belong to them. Plain
 * widgets are handed to the sheet as factories, while whatever blocks until it is answered goes
 * through a helper that takes the picture from inside the wait and then closes the window. The
 * later pictures need stored presets, so a new catalog is made and filled before them and closed
 * at the end.
 */
#include <kit/colours/ColorChooserDialog.h>
#include <kit/colours/ColourPicker.h>
#include <kit/colours/ColourPresets.h>
#include <kit/colours/EyeDropperDialog.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/database/PresetsDB.h>
#include <kit/presets/LoadPresetsButton.h>
#include <kit/presets/SavePresetDialog.h>
#include <testkit/WidgetSheet.h>

using juce::Colour;
using test::WidgetSheet;

// Runs what waits for an answer, and takes its picture meanwhile.
template <typename Run>
static void whileOpen (WidgetSheet& sheet, const char* name, Run run, std::function<void (juce::Component&)> prepare = {})
{
    // The answer has to be in place before run() is called, since that returns only after the
    // window has closed.
    test::ModalAnswers answers ({ [&] (juce::Component& window)
    {
        if (prepare != nullptr)
            prepare (window);

        // The result isn't looked at: a window that gets no focus within the limit has its picture
        // taken without it.
        test::pumpUntil ([&] { return window.hasKeyboardFocus (true); }, 300);
        sheet.picture (name, window);
        window.exitModalState (0);
    } });
    run();
}

static const WidgetSheet::Section colours ("Colours", [] (WidgetSheet& sheet)
{
    const Colour teal (40, 150, 160);
    sheet.states ("Swatch", [=] { return std::make_unique<RGBColorPickerButton> (teal); }, 26, 14);
    sheet.states ("Large swatch", [=] { return std::make_unique<RGBColorPickerButton> (teal); }, 40, 22);
    sheet.states ("Picker", [=] { return std::make_unique<KvColorPicker> (teal, true); }, 46, 14);
    sheet.states ("Presets", [] { return std::make_unique<LoadPresetsButton> ("p", "Load Preset"); }, 100, 15);
    sheet.states ("Presets, dialog", [] { return std::make_unique<LoadPresetsButton> ("p", "Warm evening light on the hills"); }, 100, 22);

    whileOpen (sheet, "Chooser", [=] { ColorChooserDialog (teal).showColorDialog(); });
    whileOpen (sheet, "With preview", [=] { ColorChooserDialog (teal, [] (Colour) {}).showColorDialog(); }, [] (juce::Component& dialog)
    {
        test::find<CGColourSelector> (dialog)->setCurrentColour (juce::Colours::orange, false);
    });

    // The connections are closed before their file is deleted, so that the new catalog begins
    // without earlier presets.
    Databasefunc::DestroyInstance();
    Databasefunc::getCatalogFile().deleteFile();
    EXPECT_TRUE (Databasefunc::CreateCatalog());

    // A colour is stored as its signed ARGB number in decimal: orange, 0xffffa500, becomes
    // "-23296".
    for (auto& [name, colour] : { std::pair { "Sunset", juce::Colours::orange }, { "Night", juce::Colours::midnightblue },
                                  { "Lake", teal } })
        PresetsDB::addPresetRecord ({ "Color Picker", juce::String ((int) colour.getARGB()), name });

    juce::Component button;
    button.setBounds (100, 100, 100, 22);
    button.addToDesktop (0);
    button.setVisible (true);
    whileOpen (sheet, "Stored colours", [&] { ColourPresets::choose (button, "Lake"); },
               [] (juce::Component& menu) { menu.keyPressed (juce::KeyPress (juce::KeyPress::downKey)); });
    whileOpen (sheet, "Save preset", [] { SavePresetDialog ("Color Picker", "Lake").run(); });
    whileOpen (sheet, "Eye dropper", [&] { EyeDropperDialog (teal, button).pick(); }, [] (juce::Component&)
    {
        // This point lies on the button, which covers 100 to 200 across and 100 to 122 down.
        juce::Desktop::setMousePosition ({ 150, 110 });
        // The condition is never met, so this just handles messages until the limit is reached.
        test::pumpUntil ([] { return false; }, 60);
    });
    Databasefunc::DestroyInstance();
});
