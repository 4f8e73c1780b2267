#include <widgetry/dialogs/ChooseFile.h>
#include <platform/desktop/Folders.h>
#include <widgetry/dialogs/MenuBarLock.h>

static juce::FileChooser makeChooser (const juce::String& title, const juce::String& pattern, const juce::File& start)
{
    const bool isTrial = std::getenv ("KORVANE_ROOT") != nullptr;    // keeps to itself: no other program's dialogs
    return { title, start != juce::File() ? start : desktop::Folders::documents(), pattern, ! isTrial };
}

juce::File Utilities::chooseFolder (const juce::String& title, const juce::File& start)
{
    const MenuBarLock lock;
    auto chooser = makeChooser (title, {}, start);
    return chooser.browseForDirectory() ? chooser.getResult() : juce::File();
}

static juce::TextEditor* findNameField (juce::Component& parent)
{
    for (auto* child : parent.getChildren())
    {
        if (auto* field = dynamic_cast<juce::TextEditor*> (child); field != nullptr && ! field->isReadOnly())
            return field;

        if (auto* field = findNameField (*child))
            return field;
    }

    return nullptr;
}

// The toolkit's own dialog keeps the focus for itself, and a name that is typed at once would be lost.
static void focusNameField()
{
    auto* dialog = dynamic_cast<juce::FileChooserDialogBox*> (juce::Component::getCurrentlyModalComponent());

    if (auto* field = dialog != nullptr ? findNameField (*dialog) : nullptr)
    {
        dialog->setWantsKeyboardFocus (false);
        field->onEscapeKey = [dialog] { dialog->exitModalState (0); };
        field->grabKeyboardFocus();
    }
}

static void focusNameFieldSoon()
{
    juce::MessageManager::callAsync (focusNameField);

    // The main window takes its focus back shortly after a menu has closed.
    constexpr int untilMenuIsGone = 150;
    juce::Timer::callAfterDelay (untilMenuIsGone, []
    {
        if (auto* dialog = juce::Component::getCurrentlyModalComponent(); dialog != nullptr && ! dialog->hasKeyboardFocus (true))
            focusNameField();
    });
}

juce::File Utilities::chooseFileToOpen (const juce::String& title, const juce::String& pattern, const juce::File& folder)
{
    const MenuBarLock lock;
    auto chooser = makeChooser (title, pattern, folder);
    focusNameFieldSoon();
    return chooser.browseForFileToOpen() ? chooser.getResult() : juce::File();
}

juce::File Utilities::chooseFileToSave (const juce::String& title, const juce::String& pattern, const juce::File& start)
{
    const MenuBarLock lock;
    auto chooser = makeChooser (title, pattern, start);
    focusNameFieldSoon();
    return chooser.browseForFileToSave (true) ? chooser.getResult() : juce::File();
}
