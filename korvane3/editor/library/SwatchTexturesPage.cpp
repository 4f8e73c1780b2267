/*
 * Gives the swatches textures from the library, with a preview on top that can be folded away. A
 * package chosen in the browser is checked first, then shown in the preview and put into the
 * clicked swatch. The base class holds the copy that the swatches show and passes changes on to
 * the effect. Two stretchable layouts lie one above the other: that of the preview, and below it
 * that of the swatches and the browser.
 */
#include <korvane3/editor/library/LibraryTab.h>
#include <korvane3/editor/library/SwatchTexturesPage.h>
#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/presets/TextureImporter.h>
#include <widgetry/dialogs/MessageDialog.h>

LettrifyTexFFAssignTexComp::LettrifyTexFFAssignTexComp()
{
    previewRows.setItemLayout (0, -0.4, -1.0, -0.4);
    previewRows.setItemLayout (1, 8, 8, 8);
    previewRows.setItemLayout (2, -0.1, -1.0, -1.0);
    rows.setItemLayout (0, -0.4, -0.7, -0.5);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, -0.3, -0.6, -0.4);

    previewToggle.setImages ({ "Panel_Close.png"_skin }, { "Panel_Open.png"_skin });
    previewToggle.setToggleState (true, juce::dontSendNotification);
    // Only shows the state. Clicks go to the "Preview" button, which flips it, and resized() reads
    // it to decide whether there is a preview.
    previewToggle.setInterceptsMouseClicks (false, false);

    previewButton.onClick = [this]
    {
        previewToggle.setToggleState (! previewToggle.getToggleState(), juce::dontSendNotification);
        resized();
    };

    // The page can be deleted while the user is still busy with saving, so the browser is touched
    // only if the page is still there. An empty file means that there is no package to show.
    addCustomButton.onClick = [this, stillThere = SafePointer (this)]
    {
        if (const auto package = GenericSettingsTabBrowserComp::SaveCustomItemToLibrary (K4LibraryManager::textures());
            package != juce::File() && stillThere != nullptr)
            browser.showPackage (package, false);
    };

    browser.onChosen = [this] (const juce::File& package) { choose (package); };

    for (auto* child : std::initializer_list<Component*> { &previewButton, &previewToggle, &preview, &previewBar, &bar,
                                                           &addCustomButton, &browser })
        addAndMakeVisible (child);
}

// Called by RefreshComponent of the base class once the swatches show the new copy. The picture of
// the last visit is cleared.
void LettrifyTexFFAssignTexComp::visitBegins()
{
    preview.SetPreviewImage ({});
    auto library = GenericSettingsBrowserAction::getTextures (K4LibraryManager::textures());
    library.thumbnailSize = 120;
    browser.show (library);
}

void LettrifyTexFFAssignTexComp::choose (const juce::File& package)
{
    // A faulty package ends here with a message, before the preview or the swatch has changed.
    if (const auto fault = TextureImporter (package).findFault(); fault.isNotEmpty())
        return (void) Utilities::showErrorMessageDialog (TzDialogNotification, fault);

    preview.SetPreviewImage (TextureImporter (package).GetPreviewImageForTzX());
    matrix.UpdateClickedSwatch (package);
}

void LettrifyTexFFAssignTexComp::resized()
{
    constexpr int captionHeight = 23;
    auto area = placeButtons();
    const auto captions = area.removeFromTop (captionHeight);
    const bool showsPreview = previewToggle.getToggleState();
    previewToggle.setBounds (captions.getX() + 8, 8, 7, 8);
    previewButton.setBounds (captions.withX (20).withWidth (60).reduced (0, 3));
    preview.setVisible (showsPreview);
    previewBar.setVisible (showsPreview);

    if (showsPreview)
    {
        // The third item has no component. It stands for the free space below the bar, without
        // which the bar could not be moved. On a page 600 high the three share 200 pixels, of
        // which the preview gets at least 80.
        Component* top[] { &preview, &previewBar, nullptr };
        previewRows.layOutComponents (top, (int) std::size (top), 0, captionHeight, area.getWidth(), getHeight() / 3, true, true);
        // Moves only the upper edge, so the swatches and the browser get all the height that the
        // preview leaves.
        area.setTop (previewBar.getBottom());
    }

    Component* stack[] { &matrix, &bar, &browser };
    rows.layOutComponents (stack, (int) std::size (stack), 0, area.getY(), area.getWidth(), area.getHeight(), true, true);
    matrix.setBounds (matrix.getBounds().reduced (0, 10));
    // The button takes the right end of a strip at the top of the browser's space, so it must be
    // placed before the browser is cut down by that strip.
    addCustomButton.setBounds (browser.getBounds().removeFromTop (captionHeight).removeFromRight (200).reduced (3));
    browser.setBounds (browser.getBounds().withTrimmedTop (captionHeight));
}
