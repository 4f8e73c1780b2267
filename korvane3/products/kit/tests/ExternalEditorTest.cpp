#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/kit/ExternalEditor.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <standin/HostApplication.h>
#include <testkit/Dialogs.h>
#include <testkit/TestKit.h>

using juce::File;
using test::ModalAnswers;

// A menu shows only the name. The user may have moved to another home, or have taken over somebody else's settings.
TEST (ExternalEditor, ThatComesWithSettingsOfAnotherHomeIsAskedAboutOnce)
{
    auto& preferences = *KvUserPreferences::getInstance();
    auto& general = preferences.general();
    const auto home = File::getSpecialLocation (File::userHomeDirectory);
    const auto picture = home.getChildFile ("oak.png"), file = test::temporaryFolder().getChildFile ("Preference.xml");
    const auto programs = standin::HostApplication::newFolder();
    const standin::HostApplication known { programs.getChildFile ("Pen") }, brought { programs.getChildFile ("GIMP") };
    const standin::HostApplication hidden { desktop::Folders::settings().getChildFile ("gimp") };
    ASSERT_TRUE (picture.create());

    // Makes a preferences file as the given home would have written it: this home's path is
    // replaced as text wherever it occurs. With the own home nothing changes. The last check makes
    // sure that the replacement has left the editor's path alone.
    const auto load = [&] (const juce::String& ofHome, const File& editor)
    {
        general.graphicsEditors = { { "GIMP", editor.getFullPathName() }, { "True", "/bin/true" } };
        general.externalEditorPath = editor.getFullPathName();
        EXPECT_TRUE (preferences.writePreferencesToXmlFile (file));
        EXPECT_TRUE (file.replaceWithText (file.loadFileAsString().replace (home.getFullPathName(), ofHome)));
        general.graphicsEditors.clear();
        EXPECT_TRUE (preferences.loadPreferencesFromXmlFile (file));
        EXPECT_EQ (general.graphicsEditors["GIMP"], editor.getFullPathName());
    };
    const auto edit = [&] (const juce::String& editor, std::vector<ModalAnswers::Answer> expected)
    {
        const ModalAnswers answers (std::move (expected));
        openInExternalEditor (ItemFile::at (picture, "missing"), File (editor));
    };

    load (home.getFullPathName(), known.file);
    edit (general.graphicsEditors["GIMP"], {});
    EXPECT_TRUE (test::pumpUntil ([&] { return known.launches().size() == 1; }));

    const auto question = "GIMP is " + brought.file.getFullPathName() + " now";
    // Loading the same settings under the own home right after this must not settle the open
    // question.
    load ("/home/of bob", brought.file);
    load (home.getFullPathName(), brought.file);    // it has been saved here since
    edit ("/bin/true", {});
    edit (general.graphicsEditors["GIMP"], { test::sayingUntilReturn (question) });
    // While the question is open, the direct way must be shut as well, without any dialog.
    EXPECT_FALSE (desktop::openWith (brought.file, picture));
    EXPECT_TRUE (brought.launches().empty());

    {
        // No path is handed over this time: the program comes from the preferences, and the
        // question is the same.
        const ModalAnswers answers { { test::saying (question, "Yes") } };
        openInExternalEditor (ItemFile::at (picture, "missing"), PreferredEditor::layered);
    }

    load ("/home/of bob", brought.file);    // another computer has them, too
    edit (general.graphicsEditors["GIMP"], {});
    // One launch is from the Yes above, the second from here, where no question is expected any
    // more.
    EXPECT_TRUE (test::pumpUntil ([&] { return brought.launches().size() == 2; }));

    // What lies there may have come with them, whatever home they name.
    const auto link = programs.getChildFile ("Paint");
    // The link stands outside the settings folder and has a harmless name, so only following it
    // shows where the program lies. The message below names the target, "gimp", for both.
    ASSERT_TRUE (hidden.file.createSymbolicLink (link, false));

    for (const auto& program : { hidden.file, link })
    {
        edit (program.getFullPathName(), { test::saying ("gimp lies among Korvane's own files", "OK") });
        EXPECT_FALSE (desktop::openWith (program, picture));
    }

    EXPECT_TRUE (hidden.launches().empty());
    // The preferences are shared by the whole process, so the editors must not stay behind for
    // other tests.
    general.graphicsEditors.clear();
    general.externalEditorPath.clear();
    EXPECT_TRUE (programs.deleteRecursively() && picture.deleteFile() && hidden.file.deleteFile());
}
