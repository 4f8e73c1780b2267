/*
 * Lets a folder be typed or browsed for, and keeps the last one taken in `folder` while the text
 * field may hold something else. Typed text goes through getTyped(), and what passes goes to
 * take(), which calls onChange only if the folder differs. setFolder() changes both without that
 * call.
 */
#include <toolkit/TypedPath.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/FolderField.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

FolderField::FolderField (const juce::String& titleOfChooser, const juce::File& f) : title (titleOfChooser)
{
    path.setFont (SkinSelector::getSkinInstance().getFont (13.0f));
    path.onReturnKey = [this] { accept(); };
    path.onFocusLost = [this]
    {
        // If not strict, text that names no folder stays in the field and `folder` keeps its
        // value. The delayed call checks the pointer, as the field may be gone by then.
        if (const auto typed = getTyped(); typed != juce::File())
            take (typed);
        else if (isStrict)    // a message would take the keyboard while it is given away
            juce::MessageManager::callAsync ([field = SafePointer (this)] { if (field != nullptr) field->accept(); });
    };
    path.onEscapeKey = [this] { isStrict ? void (accept()) : setFolder (folder); };
    browse.onClick = [this]
    {
        if (const auto chosen = Utilities::chooseFolder (title, folder); chosen != juce::File())
            take (chosen);
    };
    addAndMakeVisible (path);
    addAndMakeVisible (browse);
    setFolder (f);
}

void FolderField::setFolder (const juce::File& newFolder)
{
    folder = newFolder;
    path.setText (folder.getFullPathName(), false);
}

void FolderField::take (const juce::File& newFolder)
{
    const bool isOther = newFolder != folder;
    setFolder (newFolder);

    if (isOther && onChange != nullptr)
        onChange();
}

juce::File FolderField::getTyped() const
{
    // An empty file means that the text can't be used. The present folder and alwaysAccepted pass
    // even if they don't exist on the disc.
    const auto typed = typedFile (path.getText());
    return typed == folder || typed == alwaysAccepted || typed.isDirectory() ? typed : juce::File();
}

bool FolderField::accept()
{
    // Comes before getTyped(), whose empty result couldn't tell "no folder" from a bad path.
    if (path.getText() == folder.getFullPathName())    // which may be none
        return Utilities::isFolderMeant (folder);

    if (const auto typed = getTyped(); typed != juce::File())
    {
        const bool isMeant = Utilities::isFolderMeant (typed);
        isMeant ? take (typed) : setFolder (folder);
        return isMeant;
    }

    // The old path returns before the message takes the keyboard, so that onFocusLost doesn't find
    // the bad text again.
    setFolder (folder);
    Utilities::showErrorMessageDialog (TzDialogNotification, "Please select a valid location. ");
    return false;
}

void FolderField::enablementChanged()
{
    path.setEnabled (isEnabled());
    browse.setEnabled (isEnabled());
}

void FolderField::setButton (const juce::String& caption, int width, int distance)
{
    browse.setButtonText (caption);
    buttonWidth = width;
    gap = distance;
    resized();
}

void FolderField::resized()
{
    auto area = getLocalBounds();
    browse.setBounds (area.removeFromRight (buttonWidth).withSizeKeepingCentre (buttonWidth, KvImageButton::usualHeight));
    path.setBounds (area.withTrimmedRight (gap));
}
