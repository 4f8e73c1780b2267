// Answers to message dialogs that also check what they say, and the same for those of another process.
#pragma once

#include <testkit/TestKit.h>
#include <platform/desktop/Programs.h>
#include <future>

namespace test
{
    inline ModalAnswers::Answer saying (const juce::String& words, const juce::String& button = "OK", const juce::String& pictureName = {})
    {
        return [=] (juce::Component& dialog)
        {
            auto* body = findComponent (dialog, [] (auto& c) { return c.getDescription().isNotEmpty(); });
            EXPECT_TRUE (body != nullptr && body->getDescription().contains (words))
                << "\"" << words << "\" isn't in: " << (body != nullptr ? body->getDescription() : dialog.getName());

            if (pictureName.isNotEmpty())
                picture (dialog, pictureName);

            ModalAnswers::click (button) (dialog);
        };
    }

    // And then Return, which gives nothing away. It counts once the question can have been read.
    inline ModalAnswers::Answer sayingUntilReturn (const juce::String& words)
    {
        return [=] (juce::Component& dialog)
        {
            auto* body = findComponent (dialog, [] (auto& c) { return c.getDescription().isNotEmpty(); });
            EXPECT_TRUE (body != nullptr && body->getDescription().contains (words)) << (body != nullptr ? body->getDescription() : words);
            EXPECT_TRUE (pumpUntil ([&]
            {
                dialog.getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::returnKey));
                return ! dialog.isCurrentlyModal();
            }));
        };
    }

    inline void itEndsByItself (juce::Component&) {}

    // The user agrees to whatever he is asked.
    struct Agreeing : juce::Timer
    {
        Agreeing()    { startTimer (1); }

        void timerCallback() override
        {
            if (auto* dialog = juce::Component::getCurrentlyModalComponent(); dialog != nullptr && dialog->isShowing())
                for (auto* text : { "I Agree", "Yes", "OK", "Continue", "Install", "Copy" })
                    if (auto* button = findComponent (*dialog, [&] (auto& c)
                        {
                            auto* found = dynamic_cast<juce::Button*> (&c);
                            return found != nullptr && found->getButtonText() == text && found->isEnabled()
                                && ! found->getToggleState();
                        }))
                        return static_cast<juce::Button*> (button)->triggerClick();
        }
    };

    // The same, unless the test has answers of its own.
    struct AgreeingOtherwise
    {
        const std::unique_ptr<Agreeing> user { ModalAnswers::areAny() ? nullptr : new Agreeing() };
    };

    // Presses Return in whatever dialog another process shows, until the condition holds.
    template <typename Condition>
    bool agreeUntil (Condition condition)
    {
        return pumpUntil ([&]
        {
            if (condition())
                return true;

            // The dialog may be gone before the key is up. Left down, it would repeat and answer the dialogs of later tests.
            std::ignore = std::system ("xdotool search --onlyvisible --name '^Korvane 3 - ' windowfocus key Return >/dev/null 2>&1; "
                                       "xdotool keyup Return");
            juce::Thread::sleep (200);
            return false;
        }, 300000);
    }

    // A program outside of this installation would not be told of the test's root.
    inline juce::StringArray inTestRoot (const juce::File& program, const juce::StringArray& arguments = {})
    {
        juce::StringArray line { "KORVANE_ROOT=" + juce::String::fromUTF8 (std::getenv ("KORVANE_ROOT")), program.getFullPathName() };
        line.addArray (arguments);
        return line;
    }

    inline bool start (const juce::File& program)
    {
        return desktop::Programs::start (juce::File ("/usr/bin/env"), inTestRoot (program));
    }

    // The exit status.
    inline int runAgreeing (const juce::File& program, const juce::StringArray& arguments = {})
    {
        auto status = std::async (std::launch::async,
                                  [&] { return desktop::Programs::run (juce::File ("/usr/bin/env"), inTestRoot (program, arguments)); });

        if (! agreeUntil ([&] { return status.wait_for (std::chrono::seconds (0)) == std::future_status::ready; }))
        {
            ADD_FAILURE() << program.getFileName() << " doesn't end";
            std::exit (1);
        }

        return status.get();
    }
}
