#include <korvane3/editor/library/GenericSettingsTabBrowserComp.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/EffectLibrary.h>
#include <korvane3/presets/TextureImporter.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;

static bool& previewsInEditWindow()    { return KvUserPreferences::getInstance()->general().previewInEditWindowForBrowser; }

GenericSettingsTabBrowserComp::GenericSettingsTabBrowserComp()
{
    rows.setItemLayout (0, -0.2, -1.0, -0.4);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, 23, 23, 23);
    rows.setItemLayout (3, -0.1, -1.0, -1.0);

    for (auto* child : std::initializer_list<Component*> { &preview, &bar, &buttonRow, &browser, &applyButton, &cancelButton, &bottomBar })
        addAndMakeVisible (child);

    buttonRow.addChildComponent (addCustomButton);
    buttonRow.addChildComponent (useColorsButton);

    browser.onChosen = [this] (const File& package) { choose (package); };
    applyButton.onClick = [this] { finish (true); };
    cancelButton.onClick = [this] { finish (false); };
    addCustomButton.onClick = [this] { SaveCustomItemToLibrary(); };

    useColorsButton.onClick = [this]
    {
        if (visit == nullptr)
            return;

        visit->useColorsOnly = useColorsButton.getToggleState();
        applied = File();
        choose (File (chosen));
    };

    bottomBar.onToggle = [this]
    {
        previewsInEditWindow() = bottomBar.GetToggleState();
        previewsInEditWindow() ? (void) Apply() : Cancel();
    };
}

void GenericSettingsTabBrowserComp::RefreshComponent (Effect& effect, GenericSettingsBrowserAction::Subject subject)
{
    ResetBatchItemData();
    visit = std::make_unique<GenericSettingsBrowserAction> (effect, subject);
    visit->useColorsOnly = useColorsButton.getToggleState();

    for (auto* part : std::initializer_list<Component*> { &preview, &bar, &buttonRow })
        part->setVisible (visit->hasPreviews());

    addCustomButton.setVisible (visit->isOfTextures() && ! Fill::of (&effect)->isPattern());
    useColorsButton.setVisible (visit->isOfGradients());
    bottomBar.SetToggleState (previewsInEditWindow());
    preview.SetPreviewImage ({});
    resized();
    browser.show (visit->getLibrary());
}

void GenericSettingsTabBrowserComp::ResetBatchItemData()
{
    Cancel();
    visit.reset();
    chosen = File();
}

//---- Choosing

void GenericSettingsTabBrowserComp::choose (const File& package)
{
    if (visit == nullptr || package == File())
        return;

    if (const auto fault = TextureImporter (package).findFault(); fault.isNotEmpty())
        return (void) Utilities::showErrorMessageDialog (TzDialogNotification, fault);

    chosen = package;
    preview.SetPreviewImage (visit->getPreview (package));

    if (bottomBar.GetToggleState())
        Apply();
}

bool GenericSettingsTabBrowserComp::Apply()
{
    if (visit == nullptr || chosen == applied || chosen == File())
        return true;

    if (const auto fault = visit->ApplyForEffect (chosen); fault.isNotEmpty())
    {
        chosen = applied;
        Utilities::showErrorMessageDialog (TzDialogNotification, fault);
        return false;
    }

    applied = chosen;
    juce::NullCheckedInvocation::invoke (onEffectChanged);
    return true;
}

void GenericSettingsTabBrowserComp::Cancel()
{
    applied = File();

    if (visit != nullptr && visit->Cancel())
        juce::NullCheckedInvocation::invoke (onEffectChanged);
}

void GenericSettingsTabBrowserComp::finish (bool applies)
{
    if (applies && ! Apply())
        return;

    const bool isApplied = applies && applied != File();

    if (applies)
        visit.reset();

    ResetBatchItemData();
    juce::NullCheckedInvocation::invoke (std::function (onFinished), isApplied);
}

void GenericSettingsTabBrowserComp::SaveCustomItemToLibrary()
{
    const SafePointer stillThere (this);

    if (const auto package = EffectLibrary::addCustomPicture (K4LibraryManager::textures()); package != File() && stillThere != nullptr)
        browser.showPackage (package);
}

//---- Look

void GenericSettingsTabBrowserComp::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getBatchPanelBackgroundColour());
    g.setColour (skin.getPlayerBackgroundColour());
    g.fillRect (getLocalBounds().withTop (browser.getBottom()));

    if (buttonRow.isVisible())
    {
        g.setColour (skin.getEffectsSubHeadingBgColour());
        g.fillRect (buttonRow.getBounds());
        g.setColour (skin.getLinesDrawnColour());
        g.drawRect (buttonRow.getBounds());
    }
}

void GenericSettingsTabBrowserComp::resized()
{
    auto area = getLocalBounds();
    bottomBar.setBounds (area.removeFromBottom (SettingsBottomComp::usualHeight));
    auto buttons = area.removeFromBottom (41).withSizeKeepingCentre (170, 25);
    applyButton.setBounds (buttons.removeFromLeft (80));
    cancelButton.setBounds (buttons.removeFromRight (80));

    Component* stack[] { &preview, &bar, &buttonRow, &browser };

    if (preview.isVisible())
        rows.layOutComponents (stack, (int) std::size (stack), 0, 0, area.getWidth(), area.getHeight(), true, true);
    else
        browser.setBounds (area);

    const auto row = buttonRow.getLocalBounds().reduced (3);
    addCustomButton.setBounds (row.withLeft (row.getRight() - 200));
    useColorsButton.setBounds (row.withLeft (row.getRight() - 115));
    repaint();
}

//---- In a window

void GenericSettingsTabBrowserComp::runModally (Effect& effect, GenericSettingsBrowserAction::Subject subject, std::function<void()> changed)
{
    FakeWindow window ("Korvane 3 - " + GenericSettingsBrowserAction (effect, subject).getTitle(), true);
    auto& tab = window.setContentComponent (std::make_unique<GenericSettingsTabBrowserComp>());
    tab.onEffectChanged = std::move (changed);
    tab.onFinished = [&] (bool) { window.exitModalState (0); };
    window.setBounds (Utilities::getXY (460, 640).translated (-300, 0));    // beside the canvas, which shows each choice
    tab.RefreshComponent (effect, subject);

    const MenuBarLock lock;
    window.runModalLoop();
    tab.ResetBatchItemData();    // the window was closed
}

// The panels of the settings card lie below the editor.
static const bool isOffered = (EffectLibrary::browse = [] (Effect& effect, bool ofTextures, std::function<void()> changed)
{
    GenericSettingsTabBrowserComp::runModally (effect, ofTextures ? GenericSettingsBrowserAction::textures : GenericSettingsBrowserAction::presets, std::move (changed));
}, true);
