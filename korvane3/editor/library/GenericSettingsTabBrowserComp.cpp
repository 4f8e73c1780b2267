#include <korvane3/editor/library/GenericSettingsTabBrowserComp.h>
#include <korvane3/presets/EffectLibrary.h>
#include <korvane3/presets/TextureImporter.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;

GenericSettingsTabBrowserComp::GenericSettingsTabBrowserComp()
{
    rows.setItemLayout (0, -0.2, -1.0, -0.4);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, 23, 23, 23);
    rows.setItemLayout (3, -0.1, -1.0, -1.0);

    for (auto* child : std::initializer_list<Component*> { &preview, &bar, &buttonRow, &browser })
        addAndMakeVisible (child);

    buttonRow.addChildComponent (addCustomButton);
    buttonRow.addChildComponent (useColorsButton);

    browser.onChosen = [this] (const File& package) { choose (package); };

    addCustomButton.onClick = [this, stillThere = SafePointer (this)]
    {
        if (const auto package = SaveCustomItemToLibrary (K4LibraryManager::textures()); package != File() && stillThere != nullptr)
            browser.showPackage (package);
    };

    useColorsButton.onClick = [this]
    {
        if (visit == nullptr)
            return;

        visit->useColorsOnly = useColorsButton.getToggleState();
        applied = File();
        choose (File (chosen));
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
    refreshSwitch();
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

    if (showsAtOnce())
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
    tellEffectChanged();
    return true;
}

void GenericSettingsTabBrowserComp::Cancel()
{
    applied = File();

    if (visit != nullptr && visit->Cancel())
        tellEffectChanged();
}

bool GenericSettingsTabBrowserComp::keep()
{
    visit.reset();
    return applied != File();
}

File GenericSettingsTabBrowserComp::SaveCustomItemToLibrary (LibraryHandler& library)
{
    // For those who make textures: a picture that is encoded already, and a small one of their own.
    const bool isPreEncoded = juce::ModifierKeys::getCurrentModifiers().isCtrlDown();
    const auto picture = Utilities::chooseFileToOpen ("Select File to Save as Custom Pattern/Texture", isPreEncoded ? "*.jpg;*.png;*.cgi" : "*.jpg;*.png");
    std::vector described { EffectSaveInfo::of (picture) };

    if (picture == File() || ! EffectLibrary::describePictures (described))
        return {};

    const auto small = isPreEncoded ? Utilities::chooseFileToOpen ("Select Preview File", "*" + picture.getFileExtension()) : File();
    return ImportTextureThread (described.front(), isPreEncoded, small).importInto (library);
}

//---- Look

void GenericSettingsTabBrowserComp::paint (juce::Graphics& g)
{
    EffectPage::paint (g);

    if (buttonRow.isVisible())
    {
        auto& skin = SkinSelector::getSkinInstance();
        g.setColour (skin.getEffectsSubHeadingBgColour());
        g.fillRect (buttonRow.getBounds());
        g.setColour (skin.getLinesDrawnColour());
        g.drawRect (buttonRow.getBounds());
    }
}

void GenericSettingsTabBrowserComp::resized()
{
    const auto area = placeButtons();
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
    auto* tab = new GenericSettingsTabBrowserComp();
    runInWindow (tab, GenericSettingsBrowserAction (effect, subject).getTitle(), std::move (changed), [&] { tab->RefreshComponent (effect, subject); });
}

// The panels of the settings card lie below the editor.
static const bool isOffered = (EffectLibrary::browse = [] (Effect& effect, bool ofTextures, std::function<void()> changed)
{
    GenericSettingsTabBrowserComp::runModally (effect, ofTextures ? GenericSettingsBrowserAction::textures : GenericSettingsBrowserAction::presets, std::move (changed));
}, true);
