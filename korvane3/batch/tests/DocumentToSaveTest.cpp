#include <korvane3/batch/DocumentToSave.h>
#include <testkit/Dialogs.h>

using test::ModalAnswers;

TEST (DocumentToSave, HasANameUnderWhichTheUserFindsIt)
{
    const auto folder = test::temporaryFolder();
    ASSERT_TRUE (folder.getChildFile ("Taken.k3b").create().wasOk() && folder.getChildFile ("letter.txt").create().wasOk());

    const struct { const char *typed, *saved; bool isTaken; } cases[] { { "Trip 12.5", "Trip 12.5.k3b", false },
                                                                         { "List.k3b", "List.k3b", false },
                                                                         { ".NET titles", "NET titles.k3b", false },
                                                                         { ".Taken.k3b", "Taken.k3b", true },
                                                                         { "Taken", "Taken.k3b", true },
                                                                         { "Taken.k3b", "Taken.k3b", true },
                                                                         { "letter.txt", "letter.txt.k3b", false } };    // another file

    for (const auto& c : cases)
    {
        std::vector<ModalAnswers::Answer> given { [&] (juce::Component& dialog)
        {
            auto* name = test::findComponent (dialog, [] (auto& child)
            {
                const auto* field = dynamic_cast<juce::TextEditor*> (&child);
                return field != nullptr && ! field->isReadOnly();
            });
            dynamic_cast<juce::TextEditor&> (*name).setText (c.typed);
            ModalAnswers::click ("Save") (dialog);
        } };

        if (c.isTaken)
            given.push_back (test::saying ("Taken.k3b already Exists", "Yes"));

        const ModalAnswers answers (std::move (given));
        EXPECT_EQ (chooseDocumentToSave ("Save", ".k3b", folder), folder.getChildFile (c.saved)) << c.typed;
    }
}
