/*
 * Lets the user choose a picture behind the text, try it on the canvas and then keep or drop it.
 * The dialog paints straight into the editor, so the background from before is remembered and put
 * back on cancel. Choices reach the canvas through EditorRepaint, for a preview and for Apply
 * alike, and runModally stores the scaling and the history step once the dialog has ended with
 * Apply.
 */
#include <korvane3/products/type/BackgroundPicturePage.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/products/type/TextSettings.h>
#include <mediagate/StillConversion.h>
#include <platform/desktop/Answers.h>
#include <platform/media/InTime.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <toolkit/TypedPath.h>

using juce::File;

BackGroundOptionsComponent::BackGroundOptionsComponent (LettrifySettings& edited) : DialogContent ("Background Options"), text (edited),
    before (edited.editor.getBackground())
{
    path.setText (before.imagePath, false);
    // The entries are numbered upwards from stretchPicture, so their order must match the
    // constants of the settings.
    scaling.addItemList ({ "Stretch to Canvas", "Auto Scale to Canvas", "Auto Fit to Canvas", "Actual Size" },
                         LettrifySettings::stretchPicture);
    // A stored value outside the range is moved to its nearest end, so that one entry is always
    // selected.
    scaling.setSelectedId (juce::jlimit<int> (LettrifySettings::stretchPicture, LettrifySettings::actualPictureSize,
                                              text.backgroundScaling), juce::dontSendNotification);
    tile.setToggleState (before.isTiled, juce::dontSendNotification);

    scaling.onChange = tile.onClick = [this] { choiceChanged(); };
    preview.onClick = [this] { EditorRepaint (! preview.getToggleState()); };
    // The assignment is chained, so the button and the return key in the path field run the same
    // function.
    path.onReturnKey = addButton ("Apply", 1, juce::KeyPress (juce::KeyPress::returnKey)).onClick = [this] { apply(); };
    path.onEscapeKey = addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey)).onClick;

    browseButton.onClick = [this]
    {
        if (const auto picture = Utilities::chooseFileToOpen ("Select Image to be set as Text Editor background",
                                                              "*.png;*.jpg"); picture != File())
        {
            path.setText (picture.getFullPathName(), false);
            choiceChanged();
        }
    };

    for (auto* child : std::initializer_list<Component*> { &caption, &path, &browseButton, &scaling, &tile, &preview })
        addAndMakeVisible (child);

    choiceChanged();
}

bool BackGroundOptionsComponent::runModally (LettrifySettings& text)
{
    // Taken before the dialog can change anything, since the history needs the state that an undo
    // goes back to.
    const auto details = text.getCanvasDetails();
    FakeWindow window ("Korvane 3 - Background Options", true);
    auto& options = window.setContentComponent (std::make_unique<BackGroundOptionsComponent> (text));
    window.setBounds (Utilities::getXY (388, 220));

    const MenuBarLock lock;
    const bool isApplied = window.runModalLoop() != 0;

    if (! isApplied)
    {
        options.EditorRepaint (true);
        return false;
    }

    text.backgroundScaling = options.scaling.getSelectedId();
    text.keepInHistory (details);

    return true;
}

void BackGroundOptionsComponent::choiceChanged()
{
    // Tiling is offered from fitPicture upwards, that is for the fitted and the actual size.
    tile.setEnabled (scaling.getSelectedId() >= LettrifySettings::fitPicture);

    if (preview.getToggleState())
        EditorRepaint (false);
}

void BackGroundOptionsComponent::EditorRepaint (bool restore)
{
    // Starting from the saved background means that a restore needs no further step, and that what
    // isn't set below stays as it was.
    auto shown = before;

    if (! restore)
    {
        constexpr int longestMs = 3000;
        const media::Patience patience (media::Patience::ofWindow (longestMs));
        const auto typed = typedFile (path.getText());
        shown.imagePath = typed.getFullPathName();
        shown.image = typed != File() ? Utility::GetImageUsingQT (typed) : juce::Image();
        shown.placement = LettrifySettings::placementOf (scaling.getSelectedId());
        // A tick left on a disabled box doesn't count, so switching to a stretched picture drops
        // the tiling but remembers the tick.
        shown.isTiled = tile.isEnabled() && tile.getToggleState();
        shown.colour = juce::Colours::black;
        shown.status = shown.imagePath.isNotEmpty() ? imageBackground : colourBackground;
    }

    text.editor.setBackground (shown);
}

void BackGroundOptionsComponent::apply()
{
    const auto tell = [] (const char* message) { Utilities::showErrorMessageDialog (TzDialogNotification, message); };

    if (path.isEmpty())
        return tell ("Please select any image to apply.");

    if (! desktop::isFile (typedFile (path.getText())))
        return tell ("The above mentioned file doesn't exist. Please select new image.");

    PicturesOfDocument::noteChosen (typedFile (path.getText()));
    // The counter is noted before the picture is loaded. If it has changed afterwards, a load ran
    // out of time, and the missing image doesn't mean that the file is unreadable.
    const auto timesLate = media::timesLate.load();
    EditorRepaint (false);

    if (text.editor.GetBGImage().isValid() || timesLate != media::timesLate)    // the canvas shows a late one when it has come
        return getParentComponent()->exitModalState (1);

    // The file could not be read, so the old background returns and the dialog stays open for
    // another choice.
    EditorRepaint (true);
    tell ("The above mentioned file is no image that can be read. Please select new image.");
}

void BackGroundOptionsComponent::resized()
{
    DialogContent::resized();
    caption.setBounds (12, 12, 120, 14);
    path.setBounds (12, 31, 283, 22);
    browseButton.setBounds (305, 31, 70, 21);
    scaling.setBounds (12, 65, 283, 22);
    tile.setBounds (12, 99, 100, 16);
    preview.setBounds (12, 123, 100, 16);
}
