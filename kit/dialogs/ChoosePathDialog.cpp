/*
 * Lets the user type or browse for one path and ends the window with 1 only after that path has
 * passed a check. The OK button leads to accept(), which picks the check for a file or a folder;
 * both report through isProper(), which keeps lastValidPath and the text field in step.
 * getPromptArea() is the shared base of layout and painting, so the prompt and the row with the
 * field can't drift apart.
 */
#include <kit/dialogs/ChoosePathDialog.h>
#include <platform/desktop/Answers.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>
#include <toolkit/TypedPath.h>

using juce::File;

KvChooseEditorContent::KvChooseEditorContent (const juce::String& title, const juce::String& start, Asks what, const juce::String& text,
                                              const juce::String& okCaption)
    : DialogContent (title), asks (what), prompt (text), lastValidPath (start)
{
    path.setSelectAllWhenFocused (true);
    path.setExplicitFocusOrder (1);
    path.setText (start, false);
    // Return and Escape must travel on from the text field, or the buttons' shortcuts would do
    // nothing while the user types.
    path.setEscapeAndReturnKeysConsumed (false);
    browseButton.setSize (66, KvImageButton::usualHeight);
    browseButton.onClick = [this] { browse(); };
    addAndMakeVisible (path);
    addAndMakeVisible (browseButton);
    // The assignment takes the place of any earlier click handler, so a click is checked before
    // the window can end.
    addButton (okCaption, 1, juce::KeyPress (juce::KeyPress::returnKey)).onClick = [this] { accept(); };
    addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
}

void KvChooseEditorContent::accept()
{
    if (asks == forFile ? isFileProper() : isFolderProper())
        if (auto* window = getParentComponent())
            window->exitModalState (1);
}

// Takes over the typed path in its full form when it is valid. Otherwise it shows the message and
// puts the last valid path back, so a wrong entry is lost from the field. The first such path is
// the start value, which nobody has checked.
bool KvChooseEditorContent::isProper (bool isValid)
{
    if (isValid)
        lastValidPath = typedFile (path.getText()).getFullPathName();
    else
        Utilities::showErrorMessageDialog (TzDialogNotification, "Please select a valid location. ");

    path.setText (lastValidPath, false);
    return isValid;
}

bool KvChooseEditorContent::isFileProper()
{
    return isProper (desktop::isThere (typedFile (path.getText())));
}

// The last folder of the path is made when it is missing.
bool KvChooseEditorContent::isFolderProper()
{
    const auto folder = typedFile (path.getText());
    // Only one level may be missing: with /a there, /a/b passes and is made, but /a/b/c is refused
    // because its parent isn't a folder.
    const bool isThere = desktop::isFolder (folder), isValid = isThere || desktop::isFolder (folder.getParentDirectory());
    // An invalid path skips isFolderMeant and goes straight to the error message. When
    // isFolderMeant says no, isProper isn't reached: nothing is made, and the typed text stays for
    // correction. A folder that can't be created counts as invalid, too.
    return (! isValid || Utilities::isFolderMeant (folder)) && isProper (isThere || (isValid && folder.createDirectory()));
}

void KvChooseEditorContent::browse()
{
    const auto typed = typedFile (path.getText());
    const auto chosen = asks == forFolder ? Utilities::chooseFolder (getName(), typed)
                                          : Utilities::chooseFileToOpen (getName(), "*",
                                                                         typed != File() ? typed.getParentDirectory()
                                                                                         : File ("/usr/share/applications"));

    // After a cancelled chooser both the field and lastValidPath stay as they were. A chosen path
    // isn't checked here, as accept() does that later.
    if (chosen != File())
    {
        lastValidPath = chosen.getFullPathName();
        path.setText (lastValidPath, false);
    }
}

juce::Rectangle<int> KvChooseEditorContent::getPromptArea() const
{
    constexpr int lineHeight = 16;
    const auto area = getLocalBounds().withTrimmedLeft (getLeft()).withTrimmedRight (20);
    juce::AttributedString text (prompt);
    text.setFont (SkinSelector::getSkinInstance().getFont (13));
    juce::TextLayout lines;
    // The prompt is laid out at its real width just to count its lines. With the icon, a window
    // 400 wide leaves 400 - 108 - 20 = 272 for them.
    lines.createLayout (text, (float) area.getWidth());
    return area.withTop (isPromptBelow ? 58 : 16).withHeight (lineHeight * juce::jmax (1, lines.getNumLines()));
}

void KvChooseEditorContent::resized()
{
    DialogContent::resized();
    auto row = getPromptArea();
    // With the prompt above, three lines end at 16 + 3 * 16 = 64, and the row starts at 68. With
    // the prompt below, the row takes 30 to 52 and the prompt starts at 58. withTop keeps the old
    // bottom edge, so the height has to be set after it.
    row = row.withTop (isPromptBelow ? 30 : row.getBottom() + 4).withHeight (22);
    browseButton.setTopLeftPosition (row.removeFromRight (browseButton.getWidth()).getPosition());
    path.setBounds (row.withTrimmedRight (10));
}

void KvChooseEditorContent::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    auto& skin = SkinSelector::getSkinInstance();

    if (showIcon)
        g.drawImageAt ("icon_preset.png"_skin, 19, 17);

    g.setFont (skin.getFont (13));
    g.setColour (skin.getSettingsHeaderTextColour());
    g.drawFittedText (prompt, getPromptArea(), juce::Justification::topLeft, 5, 1.0f);
}
