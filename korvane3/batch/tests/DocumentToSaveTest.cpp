/*
 * Tests chooseDocumentToSave() by answering its dialogs in code and comparing the file that it
 * returns. ModalAnswers holds the answers in the order in which the dialogs are expected, so it
 * must exist before the call and outlive it. One test types names into the dialog, the other
 * accepts a protected document as it is offered.
 */
#include <korvane3/batch/DocumentToSave.h>
#include <testkit/Dialogs.h>

using test::ModalAnswers;

TEST (DocumentToSave, HasANameUnderWhichTheUserFindsIt)
{
    const auto folder = test::temporaryFolder();
    const auto other = test::temporaryFolder().getChildFile ("Mine.k3b");
    // Link.k3b leads to other, Latest.k3b to Link.k3b, and Lists to a whole folder. The questions
    // for Link and Latest both name other, so a chain is followed to its end.
    ASSERT_TRUE (folder.getChildFile ("Taken.k3b").create() && folder.getChildFile ("letter.txt").create() && other.create()
                 && other.createSymbolicLink (folder.getChildFile ("Link.k3b"), false)
                 && folder.getChildFile ("Link.k3b").createSymbolicLink (folder.getChildFile ("Latest.k3b"), false)
                 && other.getParentDirectory().createSymbolicLink (folder.getChildFile ("Lists"), false));

    const juce::String taken ("Taken.k3b already Exists"), link ("Link.k3b leads to " + other.getFullPathName()),
                       latest ("Latest.k3b leads to " + other.getFullPathName()),
                       inLists ("Mine.k3b already Exists in " + other.getParentDirectory().getFullPathName() + ".");
    // An empty question means that no second dialog is expected. The slash in Wedding 12/05
    // becomes a dash, but the one in Lists/Mine stays, as Lists is a folder there. The leading dot
    // goes before the check for an existing file: .Taken.k3b becomes Taken.k3b and so asks.
    const struct { const char *typed, *saved; juce::String question; } cases[] { { "Trip 12.5", "Trip 12.5.k3b", {} },
                                                                                 { "Wedding 12/05", "Wedding 12-05.k3b", {} },
                                                                                 { "List.k3b", "List.k3b", {} },
                                                                                 { ".NET titles", "NET titles.k3b", {} },
                                                                                 { ".Taken.k3b", "Taken.k3b", taken },
                                                                                 { "Taken", "Taken.k3b", taken },
                                                                                 { "Taken.k3b", "Taken.k3b", taken },
                                                                                 { "Link", "Link.k3b", link },
                                                                                 { "Latest", "Latest.k3b", latest },
                                                                                 { "Lists/Mine", "Lists/Mine.k3b", inLists },
                                                                                 { "letter.txt", "letter.txt.k3b", {} } };    // another file

    for (const auto& c : cases)
    {
        std::vector<ModalAnswers::Answer> given { [&] (juce::Component& dialog)
        {
            // A read-only editor can't be the field for the name, so it is passed over.
            auto* name = test::findComponent (dialog, [] (auto& child)
            {
                const auto* field = dynamic_cast<juce::TextEditor*> (&child);
                return field != nullptr && ! field->isReadOnly();
            });
            dynamic_cast<juce::TextEditor&> (*name).setText (c.typed);
            ModalAnswers::click ("Save") (dialog);
        } };

        if (c.question.isNotEmpty())
            given.push_back (test::saying (c.question, "Yes"));

        const ModalAnswers answers (std::move (given));
        // For a link the expected result is the link's own path, not its target's, as juce::File
        // compares paths.
        EXPECT_EQ (chooseDocumentToSave ("Save", ".k3b", folder), folder.getChildFile (c.saved)) << c.typed;
    }
}

TEST (DocumentToSave, IsNoneThatTheUserHasProtected)
{
    const auto master = test::temporaryFolder().getChildFile ("Master.k3b");
    ASSERT_TRUE (master.create() && master.setReadOnly (true));
    const ModalAnswers answers ({ ModalAnswers::click ("Save"), test::saying ("Master.k3b already Exists", "Yes"),
                                  test::saying ("Master.k3b is protected against changes", "OK") });
    // Yes to replacing isn't enough: after the refusal the result is the empty File.
    EXPECT_EQ (chooseDocumentToSave ("Save", ".k3b", master), juce::File());
}
