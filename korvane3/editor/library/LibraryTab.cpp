/*
 * Lets the user pick a package for an effect, see it and apply it. RefreshComponent() opens a
 * visit and fills the browser; a pick there goes to choose(), which updates the preview and either
 * applies at once or shows the pattern sheet. `chosen` is what was picked last and `applied` what
 * the effect has received, so Apply() works only when they differ. Cancel() undoes through the
 * visit, while keep() ends it and tells whether something was applied. Without a visit these
 * methods do nothing to the effect.
 */
#include <korvane3/editor/library/LibraryTab.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/SavedEffects.h>
#include <korvane3/presets/TextureImporter.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;

GenericSettingsTabBrowserComp::GenericSettingsTabBrowserComp()
{
    // Negative sizes are shares of the total, positive ones pixels. The preview prefers 40 % and
    // never goes below 20 %, the bar and the button row are fixed, and the browser takes the rest
    // but at least 10 %.
    rows.setItemLayout (0, -0.2, -1.0, -0.4);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, 23, 23, 23);
    rows.setItemLayout (3, -0.1, -1.0, -1.0);

    for (auto* child : std::initializer_list<Component*> { &preview, &bar, &buttonRow, &browser })
        addAndMakeVisible (child);

    addCustomButton.font = SkinSelector::getSkinInstance().getFont (12);
    addCustomButton.colour = SkinColour::PopUpMenuHighlightTextColour;
    addCustomButton.justification = juce::Justification::centredRight;
    // Both buttons start hidden; RefreshComponent() shows those that suit the subject.
    buttonRow.addChildComponent (addCustomButton);
    buttonRow.addChildComponent (useColorsButton);

    browser.onChosen = [this] (const File& package) { choose (package); };

    addCustomButton.onClick = [this, stillThere = SafePointer (this)]
    {
        // The import opens dialogs, during which the tab may be deleted; `browser` is touched only
        // after that check. An empty File means that nothing was imported.
        if (const auto package = SaveCustomItemToLibrary (visit != nullptr && visit->isOfPatterns() ? K4LibraryManager::patterns()
                                                                                                    : K4LibraryManager::textures());
            package != File() && stillThere != nullptr)
            browser.showPackage (package);
    };

    useColorsButton.onClick = [this]
    {
        if (visit == nullptr)
            return;

        visit->useColorsOnly = useColorsButton.getToggleState();
        // Apply() skips a package that equals `applied`, but the switch changes the outcome for
        // the same package, so that memory is cleared first.
        applied = File();
        // A copy, since choose() takes a reference and changes `chosen` itself.
        choose (File (chosen));
    };
}

void GenericSettingsTabBrowserComp::RefreshComponent (Effect& effect, GenericSettingsBrowserAction::Subject subject,
                                                      const juce::StringArray& patternsOfFont)
{
    // Ends an earlier visit and forgets its files before the new one starts.
    ResetBatchItemData();
    visit = std::make_unique<GenericSettingsBrowserAction> (effect, subject);
    // The visit gets its settings before it is asked for its library and, later, for previews.
    visit->useColorsOnly = useColorsButton.getToggleState();
    visit->patternsOfFont = patternsOfFont;
    visit->blendsOfText = blendsOfText;

    for (auto* part : std::initializer_list<Component*> { &preview, &bar, &buttonRow })
        part->setVisible (visit->hasPreviews());

    addCustomButton.setButtonText (visit->isOfPatterns() ? "Add Custom Pattern to Library" : "Add Custom Texture to Library...");
    addCustomButton.setVisible (visit->isOfTextures());
    useColorsButton.setVisible (visit->isOfGradients());
    refreshSwitch();
    preview.SetPreviewImage ({});
    // Must follow the visibility changes above, as the layout depends on whether the preview is
    // visible.
    resized();
    browser.show (visit->getLibrary());
    switched();
}

void GenericSettingsTabBrowserComp::ResetBatchItemData()
{
    keep();
    chosen = applied = File();
}

void GenericSettingsTabBrowserComp::switched()
{
    EffectPage::switched();
    showSheet (! showsAtOnce());
}

bool& GenericSettingsTabBrowserComp::getPreviewSwitch()
{
    // Returned by reference, so that writing to it changes the preference itself. Patterns have a
    // switch of their own.
    auto& preferences = KvUserPreferences::getInstance()->general();
    return visit != nullptr && visit->isOfPatterns() ? preferences.previewInEditWindowForPattern
                                                     : preferences.previewInEditWindowForBrowser;
}

void GenericSettingsTabBrowserComp::showSheet (bool isWanted)
{
    // Sheets exist for patterns alone. An invalid image tells the listener to take the sheet away.
    if (onSheetShown != nullptr && visit != nullptr && visit->isOfPatterns())
        onSheetShown (isWanted ? visit->GetPreviewImageForPatternFill (chosen) : juce::Image());
}

//---- Choosing

void GenericSettingsTabBrowserComp::choose (const File& package)
{
    if (visit == nullptr || package == File())
        return;

    // Tested before anything is stored, so a faulty package leaves the earlier choice and its
    // preview in place.
    if (const auto fault = TextureImporter (package).findFault(); fault.isNotEmpty())
        return (void) Utilities::showErrorMessageDialog (TzDialogNotification, fault);

    chosen = package;
    preview.SetPreviewImage (visit->getPreview (package));

    if (showsAtOnce())
        Apply();
    else
        showSheet (true);
}

bool GenericSettingsTabBrowserComp::Apply()
{
    // Having nothing to do counts as success.
    if (visit == nullptr || chosen == applied || chosen == File())
        return true;

    if (const auto fault = visit->ApplyForEffect (chosen); fault.isNotEmpty())
    {
        // Falls back to the last package that worked, so that `chosen` does not name one the
        // effect never received.
        chosen = applied;
        Utilities::showErrorMessageDialog (TzDialogNotification, fault);
        return false;
    }

    // Recorded before the change is told, so that an Apply() called in response finds nothing left
    // to do.
    applied = chosen;
    tellEffectChanged();
    return true;
}

void GenericSettingsTabBrowserComp::Cancel()
{
    // Cleared so that a keep() afterwards answers that nothing was applied.
    applied = File();

    if (visit != nullptr && visit->Cancel())
        tellEffectChanged();
}

bool GenericSettingsTabBrowserComp::keep()
{
    // The sheet has to go first, because showSheet() does nothing once the visit is gone.
    showSheet (false);
    visit.reset();
    return applied != File();
}

File GenericSettingsTabBrowserComp::SaveCustomItemToLibrary (LibraryHandler& library)
{
    // For those who make textures: a picture that is encoded already, and a small one of their own.
    const bool isPreEncoded = juce::ModifierKeys::getCurrentModifiers().isCtrlDown();
    const auto picture = Utilities::chooseFileToOpen ("Select File to Save as Custom Pattern/Texture",
                                                      isPreEncoded ? "*.jpg;*.png;*.cgi" : "*.jpg;*.png");
    std::vector described { EffectSaveInfo::of (picture) };

    File package, small;

    // Repeats after a failed import, with the description kept for the next attempt. It ends on
    // success, when no picture was chosen, or when describePictures() returns false.
    while (picture != File() && package == File() && EffectLibrary::describePictures (described))    // the drive may be full the first time
    {
        // Asked again only while no preview file has been chosen. It must have the extension of
        // the picture: for a .png the pattern is "*.png".
        if (isPreEncoded && small == File())
            small = Utilities::chooseFileToOpen ("Select Preview File", "*" + picture.getFileExtension());

        package = ImportTextureThread (described.front(), isPreEncoded, small).importInto (library);
    }

    return package;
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

    // Without previews the resizable stack is bypassed and the browser gets the whole area.
    if (preview.isVisible())
        rows.layOutComponents (stack, (int) std::size (stack), 0, 0, area.getWidth(), area.getHeight(), true, true);
    else
        browser.setBounds (area);

    const auto row = buttonRow.getLocalBounds().reduced (3);
    addCustomButton.setBounds (row.withTrimmedRight (10).removeFromRight (200));
    useColorsButton.setBounds (row.withLeft (row.getRight() - 115));
    repaint();
}

//---- In a window

void GenericSettingsTabBrowserComp::runModally (Effect& effect, GenericSettingsBrowserAction::Subject subject,
                                                std::function<void()> changed)
{
    auto* tab = new GenericSettingsTabBrowserComp();
    // The first action is a temporary, made just for its title. The last lambda captures by
    // reference, so it has to run before runInWindow() returns.
    runInWindow (tab, GenericSettingsBrowserAction (effect, subject).getTitle(), std::move (changed),
                 [&] { tab->RefreshComponent (effect, subject); });
}

// The panels of the settings card lie below the editor.
static const bool isOffered = (EffectLibrary::browse = [] (Effect& effect, bool ofTextures, std::function<void()> changed)
{
    // The hook is assigned during static initialisation; the `true` after the comma merely gives
    // the constant its value.
    const auto subject = ofTextures ? GenericSettingsBrowserAction::textures : GenericSettingsBrowserAction::presets;
    GenericSettingsTabBrowserComp::runModally (effect, subject, std::move (changed));
}, true);
