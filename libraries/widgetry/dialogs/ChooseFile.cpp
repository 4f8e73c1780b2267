#include <widgetry/dialogs/ChooseFile.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/ShownNames.h>
#include <platform/desktop/UsersLinks.h>
#include <toolkit/OutOfReach.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <clocale>
#include <cstring>
#include <langinfo.h>

// A trial keeps to itself.
static bool usesDialogsOfDesktop()
{
    return std::getenv ("KORVANE_ROOT") == nullptr && juce::FileChooser::isPlatformDialogAvailable();
}

namespace
{
    // The desktop's dialog writes the name that was chosen in the letters of its locale, with "?" for all that this lacks: two files would
    // become one. And when the system hasn't got one of the session's locales, be it that of dates, the dialog has only plain letters.
    struct AllLetters
    {
        AllLetters()
        {
            const auto language = juce::SystemStats::getEnvironmentVariable ("LANG", {});

            if (! hasAll (""))
                setenv ("LC_ALL", language.isNotEmpty() && hasAll (language.toRawUTF8()) ? language.toRawUTF8() : "C.UTF-8", 1);
        }

        ~AllLetters()    { before.isEmpty() ? unsetenv ("LC_ALL") : setenv ("LC_ALL", before.toRawUTF8(), 1); }
        JUCE_DECLARE_NON_COPYABLE (AllLetters)

        static bool hasAll (const char* name)
        {
            const auto locale = newlocale (LC_ALL_MASK, name, nullptr);
            const bool has = locale != nullptr && std::strcmp (nl_langinfo_l (CODESET, locale), "UTF-8") == 0;

            if (locale != nullptr)
                freelocale (locale);

            return has;
        }

        const juce::String before = juce::SystemStats::getEnvironmentVariable ("LC_ALL", {});
    };
}

// The desktop's dialog is a program of its own, which blocks no window of this one: whoever clicks there would hide it, and could change
// what he is choosing for. The toolkit also has the program work in the folder in which that dialog begins. On a stick it would then keep
// the user from taking that out.
class WhileDialogIsOpen : juce::Component
{
public:
    explicit WhileDialogIsOpen (const juce::String& title) : Component (title)
    {
        if (! usesDialogsOfDesktop())
            return;

        // It has no window of its own. A dialog behind it that is clicked on would be brought to the front again and again, in its place.
        if (auto* behind = getCurrentlyModalComponent())
            behind->addChildComponent (*this);

        setVisible (true);
        enterModalState (false);
    }

    ~WhileDialogIsOpen() override
    {
        exitModalState (0);
        workingFolder.setAsCurrentWorkingDirectory();
    }

private:
    void inputAttemptWhenModal() override
    {
        constexpr int opensWithinSeconds = 2;    // who clicks twice on "Browse" hasn't seen it yet

        if ((juce::Time::getCurrentTime() - opened).inSeconds() > opensWithinSeconds)
            Utilities::showErrorMessageDialog (TzDialogNotification, "Please finish in the window " + getName().quoted()
                                                                         + " first. It may lie behind this one.");
    }

    const MenuBarLock menuBar;
    const AllLetters letters;
    const juce::File workingFolder = juce::File::getCurrentWorkingDirectory();
    const juce::Time opened = juce::Time::getCurrentTime();
};

// The desktop's dialogs tell capitals apart, and photos from cameras are called "DSC_0001.JPG".
static juce::String inAllSpellings (const juce::String& pattern)
{
    auto endings = juce::StringArray::fromTokens (pattern.replace ("*.jpg", "*.jpg;*.jpeg"), ";", {});

    for (const auto& ending : juce::StringArray (endings))
        endings.addIfNotAlreadyThere (ending.toUpperCase());

    return endings.joinIntoString (";");
}

static juce::File findPlace (const juce::File& start)
{
    // In one that was renamed meanwhile a hurried "Save" would make a second folder.
    const bool canStartThere = start != juce::File() && desktop::answers (start)
                            && (desktop::isFolder (start) || desktop::isFolder (start.getParentDirectory()));
    return canStartThere ? start : desktop::Folders::documents();
}

static juce::FileChooser makeChooser (const juce::String& title, const juce::String& pattern, const juce::File& start)
{
    return { title, findPlace (start), inAllSpellings (pattern), usesDialogsOfDesktop() };
}

// The desktop's dialog would offer the name of the folder for the file.
static juce::File nameIn (const juce::File& place, const juce::String& pattern)
{
    return usesDialogsOfDesktop() && desktop::isFolder (place)
               ? place.getNonexistentChildFile ("Untitled", pattern.fromFirstOccurrenceOf ("*", false, false)) : place;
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

// The toolkit's own dialog keeps the keyboard for itself, or the main window takes it back after a menu has closed, and a name that is
// typed at once would be lost. So it is looked after until the dialog closes.
static void keepKeyboardIn (juce::Component::SafePointer<juce::FileChooserDialogBox> dialog,
                            juce::Component::SafePointer<juce::TextEditor> field, bool wasInField = false)
{
    if (dialog == nullptr || field == nullptr || ! dialog->isShowing())
        return;

    // A window that comes to the front gives the keyboard to its first control, which is the list of folders.
    const bool isFocused = dialog->getPeer()->isFocused();
    wasInField = wasInField || (isFocused && field->hasKeyboardFocus (true));
    const bool hasKeyboard = wasInField && isFocused && dialog->hasKeyboardFocus (true);

    if (! hasKeyboard && juce::Process::isForegroundProcess() && dialog == juce::Component::getCurrentlyModalComponent())
    {
        dialog->getPeer()->grabFocus();
        field->grabKeyboardFocus();
    }

    juce::Timer::callAfterDelay (50, [=] { keepKeyboardIn (dialog, field, wasInField); });
}

enum Asking { forFile, forFolder };

static void prepareNameField (Asking asking)
{
    auto* dialog = dynamic_cast<juce::FileChooserDialogBox*> (juce::Component::getCurrentlyModalComponent());
    auto* field = dialog != nullptr ? findNameField (*dialog) : nullptr;

    if (field == nullptr)
        return;

    dialog->setWantsKeyboardFocus (false);
    field->onEscapeKey = [dialog] { dialog->exitModalState (0); };

    // Of a path the toolkit first opens the folder, and leaves the file's name in the field.
    field->onReturnKey = [=, accept = field->onReturnKey]
    {
        const bool isPath = field->getText().containsChar ('/');
        accept();

        if (isPath && ! field->isEmpty())
            accept();

        if (asking == forFolder && field->isEmpty())    // it is open now
            dialog->exitModalState (1);
    };

    field->grabKeyboardFocus();
    keepKeyboardIn (dialog, field);
}

bool Utilities::isFolderMeant (const juce::File& folder)
{
    using namespace desktop::usersLinks;
    constexpr int yes = 1;
    const auto links = tellOthers (folder, toChoice);

    if (links.isEmpty())
        return true;

    if (showErrorMessageDialog (TzDialogNotification, links + "\n\nDo you want to use that folder?", kButtonsYesNoClicked) != yes)
        return false;

    agreeToShown (folder, toChoice);    // if that can't be noted he is asked again
    return true;
}

juce::File Utilities::chooseFolder (const juce::String& title, const juce::File& start)
{
    const WhileDialogIsOpen blocking (title);
    auto chooser = makeChooser (title, {}, start);
    using Browser = juce::FileBrowserComponent;
    juce::MessageManager::callAsync ([] { prepareNameField (forFolder); });

    // The toolkit's own dialog makes new folders only where something is saved.
    if (! chooser.showDialog (Browser::canSelectDirectories | (usesDialogsOfDesktop() ? Browser::openMode : Browser::saveMode), nullptr))
        return {};

    const auto folder = chooser.getResult();

    if (! isFolderMeant (folder))
        return {};

    if (folder.createDirectory())
        return folder;

    showErrorMessageDialog (TzDialogNotification, folder.getFullPathName() + " can't be made. Please choose another folder.");
    return {};
}

juce::File Utilities::chooseFileToOpen (const juce::String& title, const juce::String& pattern, const juce::File& folder)
{
    const WhileDialogIsOpen blocking (title);
    auto chooser = makeChooser (title, pattern, folder);
    juce::MessageManager::callAsync ([] { prepareNameField (forFile); });
    return chooser.browseForFileToOpen() ? chooser.getResult() : juce::File();
}

static juce::File chooseName (const juce::String& title, const juce::String& pattern, const juce::File& start)
{
    const WhileDialogIsOpen blocking (title);
    auto chooser = makeChooser (title, pattern, nameIn (findPlace (start), pattern));
    juce::MessageManager::callAsync ([] { prepareNameField (forFile); });
    const auto file = chooser.browseForFileToSave (usesDialogsOfDesktop()) ? chooser.getResult() : juce::File();

    if (file == juce::File() || ! isOutOfReach (file.getFullPathName().toRawUTF8()))
        return file;

    // Nobody could see whether it would replace one.
    Utilities::showErrorMessageDialog (TzDialogNotification, "The drive of " + file.getFullPathName()
                                                                 + " doesn't answer. Please choose another place.");
    return {};
}

static juce::String askToReplace (const juce::File& file, const juce::File& place)
{
    const auto where = place == file ? " already Exists"
                     : file.isSymbolicLink() ? " leads to " + desktop::asShown (place)
                                             : " already Exists in " + desktop::asShown (place.getParentDirectory());
    return desktop::asShown (file.getFileName()) + where + ". Do you want to Replace it ?";
}

juce::File Utilities::chooseFileToSave (const juce::String& title, const juce::String& pattern, const juce::File& start,
                                        const std::function<juce::File (const juce::File&)>& complete)
{
    const auto chosen = chooseName (title, pattern, start);

    if (chosen == juce::File())
        return {};

    constexpr int yes = 1;
    const auto file = complete != nullptr ? complete (chosen) : chosen;
    const auto place = desktop::behindLink (file);    // what is saved goes there
    const bool hasAgreed = usesDialogsOfDesktop() && file == chosen && ! file.isSymbolicLink()    // there
                        && desktop::usersLinks::isWhereNamed (file, place);
    const auto isMeant = [&]
    {
        return file.exists() ? showErrorMessageDialog (TzDialogNotification, askToReplace (file, place), kButtonsYesNoClicked) == yes
                             : isFolderMeant (file.getParentDirectory());
    };
    return hasAgreed || isMeant() ? file : chooseFileToSave (title, pattern, file, complete);
}
