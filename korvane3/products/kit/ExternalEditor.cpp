/*
 * Finds the program for an item's file and opens in it what CopiesForEditors::keep returns. If the
 * preferences name no program that exists, the user is asked, and his choice is saved at once. An
 * empty File stands for cancelled, refused or not found in each of these steps and ends the way.
 * Both overloads of openInExternalEditor pass through mayStart before a program is started.
 */
#include <korvane3/products/kit/ExternalEditor.h>
#include <korvane3/catalog/CopiesForEditors.h>
#include <korvane3/catalog/install/SmallJob.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/dialogs/ChoosePathDialog.h>
#include <kit/files/MissingDrive.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/ProgramsInSettings.h>
#include <platform/desktop/ShownNames.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static KvUserPreferences& preferences()       { return *KvUserPreferences::getInstance(); }
// A juce::File wants an absolute path, so that is tested first. An empty or relative entry counts
// as missing.
static bool exists (const String& path)       { return File::isAbsolutePath (path) && desktop::isThere (File (path)); }

GeneralPreferences::Editors& getEditors (TypeOfExtrnlEditorReq kind)
{
    auto& general = preferences().general();
    // A kind other than the first two gets the list for graphics.
    return kind == kVectorEditors ? general.aiEditors : kind == kAnimationEditors ? general.animationEditors : general.graphicsEditors;
}

File chooseApplication (const String& title)    { return Utilities::chooseFileToOpen (title, "*", File ("/usr/share/applications")); }

static String askForEditor (const String& title, const String& description, int width, int height, const String& current = {},
                            bool isPlain = false)
{
    FakeWindow window ("Korvane 3 - Choose External Editor", false);
    auto chooser = std::make_unique<KvChooseEditorContent> (title, current, KvChooseEditorContent::forFile, description);
    chooser->showIcon = ! isPlain;
    chooser->isPromptBelow = isPlain;
    // The window owns the chooser from here on. The reference is read after the loop, while the
    // window still lives.
    const auto& content = window.setContentComponent (std::move (chooser));
    window.setBounds (Utilities::getXY (width, height));
    // A loop that ends with anything but 1 counts as cancelled and gives an empty path.
    return window.runModalLoop() == 1 ? content.getApplicationPath() : String();
}

bool mayStart (const File& program)
{
    namespace programs = desktop::programsInSettings;
    // Returns false so that a refusal and its message fit into one expression.
    const auto tell = [] (const String& why) { Utilities::showErrorMessageDialog (TzDialogNotification, why); return false; };

    if (! program.existsAsFile() || programs::mayStart (program))    // who starts one that is missing tells him
        return true;

    // Names the place behind the links, so that the user decides about the program itself and not
    // about a link to it.
    const auto place = desktop::asShown (desktop::behindLinks (program));

    // Comes before the question, as the user has no choice about these.
    if (programs::isAmongOwnFiles (program))
        return tell (place + " lies among Korvane's own files, and no program is started there. Please choose another one.");

    constexpr int yes = 1;
    // True needs both a yes and an agreement that could be stored. If storing fails, tell shows
    // why, and its false becomes the result.
    return Utilities::showErrorMessageDialog (TzDialogNotification, "Your settings come from another home folder. "
                                                  + desktop::asShown (program.getFileNameWithoutExtension()) + " is " + place
                                                  + " now.\n\nDo you want to start it?", Utilities::kButtonsYesNoClicked) == yes
        && (programs::agreeTo (program)
            || tell ("It can't be noted to what you have agreed. " + FolderMove::tellNoRoomForNotes ("your choice")));
}

// Turns a refusal into an empty file, which the callers of findEditor take as no editor.
static File ifWanted (const File& editor)    { return mayStart (editor) ? editor : File(); }

File findEditor (PreferredEditor kind)
{
    auto& general = preferences().general();
    // A reference into the preferences, so that the assignment further down changes the entry
    // itself. A copy would lose the choice.
    auto& known = kind == PreferredEditor::layered ? general.externalEditorPath
                : kind == PreferredEditor::vectors ? general.externalEditorPathForIllustrator : general.ctaExternalEditorPath;

    // A stored path whose program has gone doesn't end here but leads to the question again.
    if (exists (known))
        return ifWanted (File (known));

    static constexpr auto forVectors = "Locate an application which supports Illustrator\xc2\xae file format (Example Adobe "
                                       "Photoshop\xc2\xae, "
                                       "Adobe Illustrator\xc2\xae, Coreldraw\xc2\xae etc)";
    // The text for vectors holds bytes beyond ASCII, so it must go through String::fromUTF8.
    const auto chosen = kind == PreferredEditor::layered ? askForEditor ("Choose External Editor", {}, 390, 140, known)
                      : kind == PreferredEditor::vectors ? askForEditor ("Choose External Editor", String::fromUTF8 (forVectors), 390, 190,
                                                                         {}, true)
                      : askForEditor ("Choose photoshop Editor",
                                      "Choose an application for example Photoshop, Coreldraw, Paint, etc...", 420, 140);

    if (! exists (chosen))
        return {};

    known = chosen;

    // The path for cutouts needs no further call here, as the assignment to known has set it.
    if (kind == PreferredEditor::layered)
        preferences().SetExternalEditorPath (chosen);
    else if (kind == PreferredEditor::vectors)
        preferences().SetExternalEditorPathForIllustrator (chosen);

    preferences().WritePreferencesToFile();
    return ifWanted (File (chosen));
}

static void open (const File& found, const File& editor)
{
    File file;
    const auto keep = [&] { file = CopiesForEditors::keep (found, editor); };

    // Both ways fill the same file through the lambda's reference, and the result is tested below.
    // Only the slow one shows that it is at work.
    if (CopiesForEditors::isPictureOfProgram (found))    // some are large
        KvComnEventsThread::runModally ("Preparing the file for the external editor", [&] (auto&) { keep(); return String(); });
    else
        keep();

    // Without a copy nothing is opened. trim removes the blank at the end if there is nothing to
    // say about the drive.
    if (file == File())
        Utilities::showErrorMessageDialog (TzDialogNotification, (found.getFileName() + " could not be copied to your documents folder. "
                                                                + Utilities::tellMissingDrive (desktop::Folders::results())).trim());
    else if (! desktop::openWith (editor, file))
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           editor.getFileNameWithoutExtension() + " can't open " + file.getFileName() + ".");
}

void openInExternalEditor (const ItemFile& wanted, PreferredEditor kind)
{
    // Without its disc there is nothing to edit. What must be unpacked waits until there is an editor for it.
    const auto found = wanted.isUnpacked ? File() : wanted.locate();

    if (! wanted.isUnpacked && found == File())
        return;

    // What must be unpacked goes to the other overload, which locates it only now. Other files
    // were located above and are opened directly.
    if (const auto editor = findEditor (kind); editor != File())
        wanted.isUnpacked ? openInExternalEditor (wanted, editor) : open (found, editor);
}

void openInExternalEditor (const ItemFile& wanted, const File& editor)
{
    // mayStart is asked first, so that nothing is located or unpacked for a program that is
    // refused.
    if (const auto found = mayStart (editor) ? wanted.locate() : File(); found != File())
        open (found, editor);
}
