/*
 * Puts a question or notice into a TzDialog and gives back the number of the button that ended it.
 * A ButtonsType selects a row of the table below, and askIn() turns that row into buttons,
 * shortcuts and check box before it runs the dialog. showErrorMessageDialog() first offers a plain
 * notice to MessagesTogether. On the message thread it then asks directly; from another thread it
 * posts the question there and polls for the answer, which both threads share.
 */
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/MessagesTogether.h>
#include <widgetry/skin/SkinImage.h>

using juce::KeyPress;
using juce::String;

namespace
{
    enum Keys { none, pressReturn, pressEscape, either };

    // A row that names fewer than three buttons leaves the rest zeroed: their caption is null, and
    // askIn() passes over them.
    struct ButtonSet
    {
        struct { const char* caption; int answer; Keys keys; } buttons[3];
        // Null: no check box. Empty: the caller supplies the caption. Otherwise this is the
        // caption.
        const char* checkBox;
    };

    constexpr const char* dontShow = "Do not show this message again.";

    // In the order of ButtonsType.
    constexpr ButtonSet buttonSets[] =
    {
        { { { "OK", 0, either } }, nullptr },
        { { { "OK", 1, pressReturn }, { "Cancel", 0, pressEscape } }, nullptr },
        { { { "Yes", 1, pressReturn }, { "No", 0, pressEscape } }, nullptr },
        { { { "Yes", 0, pressReturn }, { "No", 1, none }, { "Cancel", 2, pressEscape } }, nullptr },
        { { { "OK", 1, either } }, dontShow },
        { { { "OK", 1, pressReturn }, { "Cancel", 0, pressEscape } }, dontShow },
        { { { "Yes", 1, pressReturn }, { "No", 0, pressEscape } }, dontShow },
        { { { "Yes", 1, pressReturn }, { "No", 0, pressEscape } }, "" },
        { { { "Yes", 1, pressReturn }, { "No", 2, none }, { "Cancel", 0, pressEscape } }, dontShow },
        { { { "Render Anyway", 1, pressReturn }, { "Cancel", 0, pressEscape } }, nullptr },
        { { { "Continue Installation", 1, pressReturn }, { "Reinstall", 2, none }, { "Cancel", 0, pressEscape } }, nullptr },
        { { { "Next", 1, pressReturn }, { "Cancel", 0, pressEscape } }, nullptr },
        { { { "Retry", 1, pressReturn }, { "Cancel", 0, pressEscape } }, nullptr },
        { { { "Yes", 1, none }, { "No", 0, either } }, nullptr },
        { { { "Yes", 1, none }, { "No", 2, pressReturn }, { "Cancel", 0, pressEscape } }, nullptr }
    };

    // Has the answers 1 and 0 of kButtonsOKCancel, so a caller that asked for that set reads the
    // result as usual.
    constexpr ButtonSet continueOrInstall = { { { "Continue any way", 1, pressReturn }, { "Install Source", 0, pressEscape } }, nullptr };

    // Names can have line breaks, or be endless. What is asked, and where, must stay in sight.
    String withoutMiddle (const String& question)
    {
        constexpr int mostLines = 30, longestLine = 1000;
        auto lines = juce::StringArray::fromLines (question);

        // A line of 1500 letters keeps its first and last 500 with "..." between them.
        for (auto& line : lines)
            if (line.length() > longestLine)
                line = line.substring (0, longestLine / 2) + "..." + line.getLastCharacters (longestLine / 2);

        if (lines.size() > mostLines)
        {
            // Of 100 lines, 70 go from index 15 on. The first 15 and the last 15 stay around the
            // "...".
            lines.removeRange (mostLines / 2, lines.size() - mostLines);
            lines.insert (mostLines / 2, "...");
        }

        return lines.joinIntoString ("\n");
    }

    // Can be copied to another thread: the texts are held by value, and `set` refers to a constant
    // table that outlives every call.
    struct Question
    {
        String title, message, checkBoxCaption;
        const ButtonSet& set;
        int width, height;

        // What closing without consent means in this set: 2 for kButtonsYesNoCancel, 0 for
        // kButtonsYesNo, but 1 for kButtonsOKDontShow, whose only button is OK.
        int escapeAnswer() const
        {
            for (auto& b : set.buttons)
                if (b.keys == pressEscape || b.keys == either)
                    return b.answer;

            return 0;
        }

        int ask (bool& isTicked) const
        {
            TzDialog dialog (title);
            const int answer = askIn (dialog);
            // Has to be read while the dialog still exists. Without a check box it is false.
            isTicked = dialog.body.getCheckButtonStatus();
            return answer;
        }

        int askIn (TzDialog& dialog) const
        {
            for (auto& b : set.buttons)
            {
                if (b.caption == nullptr)
                    continue;

                const bool takesReturn = b.keys == pressReturn || b.keys == either, takesEscape = b.keys == pressEscape || b.keys == either;
                auto& button = dialog.body.addButton (b.caption, b.answer, takesReturn ? KeyPress (KeyPress::returnKey) : KeyPress(),
                                                      takesEscape ? KeyPress (KeyPress::escapeKey) : KeyPress());

                if (takesReturn)    // which else presses the first one, as that has the keyboard
                    button.setExplicitFocusOrder (1);
            }

            if (set.checkBox != nullptr)
                dialog.body.addCheckButton (*set.checkBox != 0 ? String (set.checkBox) : checkBoxCaption);

            // Only a text with a second button, thus a real choice, is shortened here. It must be
            // set before run(), which measures it.
            dialog.body.setMessage (set.buttons[1].caption != nullptr ? withoutMiddle (message) : message);
            // A given size counts only if both numbers are there; the height is a minimum that
            // run() may raise.
            const int answer = width >= 0 && height >= 0 ? dialog.run (width, height)
                                                         : set.checkBox != nullptr ? dialog.run (390, 152) : dialog.run();

            // A session that ends takes the dialog away, and nobody has agreed to anything.
            return juce::MessageManager::getInstance()->hasStopMessageBeenSent() ? escapeAnswer() : answer;
        }
    };
}

void Utilities::tellSuccess (const String& message)
{
    TzDialog dialog (TzDialogNotification);
    // Replaces the error sign that this title would bring.
    dialog.body.setIcon ("icon_information.png"_skin);
    showMessageIn (dialog, message);
}

int Utilities::showMessageIn (TzDialog& dialog, const String& message, ButtonsType type)
{
    // The title stays empty because the caller's dialog has its own. A tick remains in that
    // dialog's body, where the caller can read it.
    return Question { {}, message, {}, buttonSets[type], -1, -1 }.askIn (dialog);
}

int Utilities::showErrorMessageDialog (const String& title, const String& message, ButtonsType type, bool* checkBoxState,
                                       const String& checkBoxCaption, int width, int height)
{
    // Only this set can be put off, as its one answer is known beforehand: 0. `checkBoxState`
    // isn't written then.
    if (type == kButtonsOK && MessagesTogether::take (message))
        return 0;

    const bool isTemplateWithoutSource = type == kButtonsOKCancel && message.startsWith ("The templates copied to the motion template");
    const Question question { title, message, checkBoxCaption, isTemplateWithoutSource ? continueOrInstall : buttonSets[type],
                              width, height };

    // Shared by pointer, since a worker that is told to end returns before the posted call has
    // run. `value` and `isTicked` need no lock: the worker reads them only after `given` was
    // signalled.
    struct Answer
    {
        bool isTicked = false;
        int value = 0;
        juce::WaitableEvent given { true };
        std::atomic<bool> isWanted { true };
    };
    const auto answer = std::make_shared<Answer>();

    if (juce::MessageManager::getInstance()->isThisTheMessageThread())
    {
        answer->value = question.ask (answer->isTicked);
    }
    else
    {
        juce::MessageManager::callAsync ([question, answer]
        {
            // A worker that has gone before its turn came leaves no dialog behind. One that is
            // already open stays, and its answer is dropped.
            if (answer->isWanted)
                answer->value = question.ask (answer->isTicked);

            answer->given.signal();
        });

        // The message thread may be waiting for this thread to end.
        while (! answer->given.wait (50))
        {
            // Looked at every 50 ms. On this way out `checkBoxState` keeps what it had.
            if (juce::Thread::currentThreadShouldExit())
            {
                answer->isWanted = false;
                return question.escapeAnswer();
            }
        }
    }

    // "Cancel" is no consent to what comes unasked from then on, such as clearing the batch list.
    const bool isCancelled = type == kButtonsOKCancelDontShow && answer->value == question.escapeAnswer();

    // Ticked and cancelled in kButtonsOKCancelDontShow gives false; ticked and "No" in
    // kButtonsYesNoDontShow gives true.
    if (checkBoxState != nullptr)
        *checkBoxState = answer->isTicked && ! isCancelled;

    return answer->value;
}
