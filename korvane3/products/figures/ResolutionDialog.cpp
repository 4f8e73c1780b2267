/*
 * Lets the user choose the default source resolution and keeps it in the preferences as 1, 2 or 3.
 * getDefaultResolution turns that number into an installation type, and a number outside the range
 * into no value, which makes the facade show the dialog. The dialog is modal, and its selection is
 * read after the loop ends, while the window still exists.
 */
#include <korvane3/products/figures/ResolutionDialog.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int usualType = 2;    // medium

KvUmbSetResolutionComp::KvUmbSetResolutionComp (int current) : DialogContent ("Set Default Resolution"),
    selectedType (current > 0 ? current : usualType)
{
    // The order gives the numbers: low 1, medium 2, high 3. It must agree with the table in
    // getDefaultResolution. Each onClick captures its number by value, as type goes on changing.
    for (int type = 0; auto* choice : { &low, &medium, &high })
    {
        ++type;
        choice->setRadioGroupId (3);
        choice->setToggleState (type == selectedType, juce::dontSendNotification);
        choice->onClick = [this, type] { selectedType = type; };
        addAndMakeVisible (choice);
    }

    addButton ("Apply", 1, juce::KeyPress (juce::KeyPress::returnKey));
    addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
}

void KvUmbSetResolutionComp::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (14));
    g.drawText ("Choose your resolution:", 50, 16, getWidth() - 100, 20, juce::Justification::centredLeft);
}

void KvUmbSetResolutionComp::resized()
{
    DialogContent::resized();

    // On screen the order is reversed, with high at 47, medium at 77 and low at 107. This doesn't
    // touch the numbers.
    for (int y = 47; auto* choice : { &high, &medium, &low })
    {
        choice->setBounds (80, y, getWidth() - 100, 25);
        y += 30;
    }
}

std::optional<InstallationType> getDefaultResolution()
{
    static constexpr InstallationType types[] { kInstallLow, kInstallMedium, kInstallHigh };
    const int chosen = KvUserPreferences::getInstance()->general().selectedSourceResolutionType;
    // The stored numbers begin at 1 and the table at 0, so 3 reads types[2], kInstallHigh.
    return chosen >= 1 && chosen <= 3 ? std::optional (types[chosen - 1]) : std::nullopt;
}

void ShowSetResolutionDialog()
{
    auto& preferences = *KvUserPreferences::getInstance();
    FakeWindow window ("Korvane3 - Set Default Resolution", false);
    const auto& content = window.setContentComponent (
        std::make_unique<KvUmbSetResolutionComp> (preferences.general().selectedSourceResolutionType));
    window.setBounds (Utilities::getXY (450, 230));
    const MenuBarLock lock;
    const bool isApplied = window.runModalLoop() == 1;
    auto& stored = preferences.general().selectedSourceResolutionType;

    // Cancel keeps an earlier choice and writes nothing: a stored 3 stays 3. With 0 stored it goes
    // on and saves medium.
    if (! isApplied && stored > 0)
        return;

    stored = isApplied ? content.selectedType : usualType;    // or it would be asked for with every item
    preferences.WritePreferencesToFile();
}
