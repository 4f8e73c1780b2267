// Helpers for tests of components, modal dialogs, worker threads and pictures. They need no window unless they say so.
#pragma once

#include <toolkit/toolkit.h>
#include <gtest/gtest.h>

namespace test
{
    // Dispatches messages until the condition holds; false when it never did. All asynchronous work arrives meanwhile.
    template <typename Condition>
    bool pumpUntil (Condition condition, int limitMs = 60000)
    {
        const auto start = juce::Time::getMillisecondCounter();

        while (! condition())
            if (juce::Time::getMillisecondCounter() - start > (juce::uint32) limitMs
                 || ! juce::MessageManager::getInstance()->runDispatchLoopUntil (1))
                return false;

        return true;
    }

    // Delivers what has been posted so far.
    void pumpPosted();

    // Answers modal dialogs in their order and reports any that is missing or unexpected.
    class ModalAnswers : juce::Timer
    {
    public:
        using Answer = std::function<void (juce::Component&)>;
        explicit ModalAnswers (std::vector<Answer>);
        ~ModalAnswers() override;
        static bool areAny();

        // The usual answer: clicks the button that shows this text, anywhere in the dialog.
        static Answer click (const juce::String& buttonText);

        // Cancels work that takes too long. A busy machine shows its window as well, so that no other answer is meant for it.
        struct GivingUp
        {
            void operator() (juce::Component& dialog) const    { click ("Cancel") (dialog); }
        };

    private:
        void timerCallback() override;

        std::vector<Answer> answers;
        std::size_t next = 0;
        std::shared_ptr<std::set<juce::Component*>> open = std::make_shared<std::set<juce::Component*>>();  // answered, not yet closed
    };

    // The first component below `root` (or itself) for which the condition holds.
    juce::Component* findComponent (juce::Component& root, const std::function<bool (juce::Component&)>&);

    template <typename Type>
    Type* find (juce::Component& root)
    {
        return dynamic_cast<Type*> (findComponent (root, [] (juce::Component& c) { return dynamic_cast<Type*> (&c) != nullptr; }));
    }

    // An event for a component's own handlers (bar.mouseDown (mouseAt (bar, 10, 5))).
    juce::MouseEvent mouseAt (juce::Component&, float x, float y, juce::ModifierKeys = juce::ModifierKeys::leftButtonModifier,
                              int clicks = 1, std::optional<juce::Point<float>> pressedAt = {});

    // Through the window, so that hit-testing and event routing take part. The component must be showing.
    void clickAt (juce::Component&, int x, int y, juce::ModifierKeys = juce::ModifierKeys::leftButtonModifier);
    void dragTo (juce::Component&, juce::Point<int> from, juce::Point<int> to);

    // The component as it paints itself. Saved under the name in build/test-pictures, so that one can look at it.
    juce::Image picture (juce::Component&, const juce::String& nameToSave = {});
    juce::File savePicture (const juce::Image&, const juce::String& name);

    // A fixture from the folder tests/files beside the test.
    juce::File fixture (const juce::String& name);

    // A folder of its own for each call, removed at the end of the program.
    juce::File temporaryFolder();
    juce::File unusedOnOtherDrive();    // a file or folder that the test makes and removes
}
