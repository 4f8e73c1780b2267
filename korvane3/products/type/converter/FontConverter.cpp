/*
 * Connects a panel of buttons to the conversions and tells the user how they went. Converting
 * fonts works on `root`, which choosing a preset sets beforehand; the tools for shadows and
 * textures ask for a folder each time. The toggles for alternates and source textures are read at
 * the click and go into a new FontConversion, so no run inherits anything from the one before.
 */
#include <korvane3/products/type/converter/FontConverter.h>
#include <korvane3/data/state/SavePresetLogin.h>
#include <korvane3/products/projects/ProjectWizard.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;

// The log gets every name, the window 20 at most.
static void report (const juce::StringArray& failed)
{
    if (failed.isEmpty())
        return;

    juce::Logger::writeToLog ("Not converted: " + failed.joinIntoString (", "));

    // This answer comes alone, in place of file names, so looking at the first entry is enough.
    if (failed[0] == FontConversion::faceNotFound)
        Utilities::showErrorMessageDialog ("FileNotFound", failed[0]);
    else
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           "These files could not be converted:\n" + failed.joinIntoString ("\n", 0, 20));
}

// Works on its own copy of the conversion, which gathers `madeWay` during the call; the places can
// be read only afterwards. They are shown even when no font failed.
static void convertFonts (FontConversion conversion, const File& folder, juce::StringArray (FontConversion::*convert) (const File&))
{
    report ((conversion.*convert) (folder));
    juce::StringArray places;

    for (const auto& file : conversion.madeWay)
        places.add (file.getFullPathName());

    if (! places.isEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           "These files had the places of converted fonts, and weren't as a conversion had made them. They "
                                           "are here now:\n" + places.joinIntoString ("\n", 0, 20));
}

FontConverter::FontConverter()
{
    for (auto* button : std::initializer_list<juce::Button*> { &choose, &convert, &fixShadow, &test, &textures, &removeAlternates,
                                                               &fullSize, &sourceTexture })
        addAndMakeVisible (button);

    choose.onClick = [this] { choosePreset(); };
    test.onClick = [this] { showTestFeatures(); };
    // Takes effect at once in the shared login state, not through getOptions().
    fullSize.onClick = [this] { SavePresetLogin::getInstance().rendersFullSize = fullSize.getToggleState(); };

    convert.onClick = [this]
    {
        // Before a preset was chosen a click does nothing.
        if (root != File())
            convertFonts (getOptions(), root, &FontConversion::ConvertFonts);
    };

    fixShadow.onClick = [this]
    {
        if (const auto folder = Utilities::chooseFolder ("Choose the Folder from which to take fonts to check for DropShadow Effect...");
            folder != File())
            convertFonts (getOptions(), folder, &FontConversion::FixDropShadow);
    };

    textures.onClick = []
    {
        if (const auto folder = Utilities::chooseFolder ("Choose Texture Directory..."); folder != File())
            report (FontConversion::ConvertTexturesOn (folder));
    };
}

// Filled by position: both are bool, so a changed order of the fields in FontConversion would go
// unnoticed by the compiler.
FontConversion FontConverter::getOptions() const    { return { removeAlternates.getToggleState(), sourceTexture.getToggleState() }; }

void FontConverter::choosePreset()
{
    // Any file will do, since only its folder is kept. Without a choice the earlier folder stays.
    if (const auto preset = Utilities::chooseFileToOpen ("Choose a preset file to convert", "*"); preset != File())
        root = preset.getParentDirectory();
}

void FontConverter::showTestFeatures()
{
    juce::PopupMenu menu;
    menu.addItem ("Collect TzProject Files...",
                  [] { collectProject (Utilities::chooseFileToOpen ("Choose TzProject File", "*.tzproject")); });
    menu.show();
}

void FontConverter::collectProject (const File& file)
{
    if (file == File())
        return;

    // The wizard takes over the loaded project, which is why it is moved.
    if (TzProject package; package.LoadProject (file))
        ProjectWizard { .rules = ProjectRules::elements, .itemName = file.getFileNameWithoutExtension() }.run (std::move (package));
    else
        Utilities::showErrorMessageDialog (TzDialogNotification, "'" + file.getFileName() + "' holds no project that can be read.");
}

void FontConverter::resized()
{
    constexpr int gap = 4;
    auto area = getLocalBounds();
    // At the usual height of 66 each row gets (66 - 8) / 3 = 19 pixels, and one is left over at
    // the bottom.
    const int height = (area.getHeight() - 2 * gap) / 3;

    const auto place = [&] (std::initializer_list<juce::Component*> row)
    {
        auto line = area.removeFromTop (height);
        area.removeFromTop (gap);
        // Each row shares the full width: of 300 pixels, three buttons get 97 each and two get
        // 148.
        const int width = (line.getWidth() - gap * ((int) row.size() - 1)) / (int) row.size();

        for (auto* button : row)
        {
            button->setBounds (line.removeFromLeft (width));
            line.removeFromLeft (gap);
        }
    };

    place ({ &choose, &convert, &fixShadow });
    place ({ &removeAlternates, &sourceTexture });
    place ({ &fullSize, &test, &textures });
}
