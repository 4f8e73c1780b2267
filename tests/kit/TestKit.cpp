/*
 * Drives components and modal dialogs from a test on the message thread, and makes pictures and
 * folders for it. Posted calls, timers and dialogs get on only while messages are dispatched, so a
 * ModalAnswers must live around the code that pumps, and answers from its timer. Clicks and drags
 * go through the window's peer, while mouseAt merely builds an event that the test hands to a
 * component itself.
 */
#include <testkit/TestKit.h>

namespace test
{
    void pumpPosted()
    {
        // Shared with the posted call, which may still arrive after pumpUntil has given up and
        // this function has returned.
        auto arrived = std::make_shared<bool> (false);
        // Posted calls arrive in their order, so once this one has come, those posted before it
        // are through. What they post in turn may still be waiting.
        juce::MessageManager::callAsync ([arrived] { *arrived = true; });
        pumpUntil ([&] { return *arrived; });
    }

    // Counts the living ModalAnswers, not the dialogs, so areAny() stays true even when the
    // answers are used up.
    static int numAnswering = 0;

    bool ModalAnswers::areAny()    { return numAnswering > 0; }

    ModalAnswers::ModalAnswers (std::vector<Answer> a) : answers (std::move (a))
    {
        ++numAnswering;
        startTimer (1);
    }

    ModalAnswers::~ModalAnswers()
    {
        --numAnswering;
        // With three answers and two dialogs, `next` is 2 and the test fails here.
        EXPECT_EQ (next, answers.size()) << "dialogs that never came";
    }

    void ModalAnswers::timerCallback()
    {
        // Index 0 is the topmost modal component. Each tick deals with one dialog at most.
        auto& manager = *juce::ModalComponentManager::getInstance();
        int above = 0;

        while (dynamic_cast<juce::Label*> (manager.getModalComponent (above)) != nullptr)    // is typed in: modal, but no dialog
            ++above;

        auto* dialog = manager.getModalComponent (above);

        // A dialog stays modal for a while after its answer. As it is in the set already, the next
        // tick doesn't spend another answer on it.
        if (dialog == nullptr || ! open->insert (dialog).second)
            return;

        // A later dialog may get the same address, so the pointer must leave the set on closing.
        // The callback shares the set because the dialog can outlive this object, and is attached
        // before the answer, which may close the dialog at once.
        manager.attachCallback (dialog, juce::ModalCallbackFunction::create ([s = open, dialog] (int) { s->erase (dialog); }));

        // target() finds GivingUp only if the answer is that object itself; a lambda that calls it
        // would not be recognised.
        const bool isGivenUp = next < answers.size() && answers[next].target<GivingUp>() != nullptr;

        if (dialog->getComponentID() == "passes" && ! isGivenUp)    // most often only a busy machine shows it, and it ends by itself
            return;

        if (next < answers.size())
        {
            // `next` moves on before the answer runs, so an answer that dispatches messages cannot
            // be applied to a second dialog.
            answers[next++] (*dialog);
        }
        else if (! dialog->getName().endsWith (" - Progress"))    // it takes a while as well, and he could give it up
        {
            ADD_FAILURE() << "unexpected dialog " << dialog->getName();
            // Closed with 0, so that whoever waits for the dialog goes on and the test ends.
            dialog->exitModalState (0);
        }
    }

    ModalAnswers::Answer ModalAnswers::click (const juce::String& buttonText)
    {
        // The text is copied, as the answer runs long after click() has returned.
        return [buttonText] (juce::Component& dialog)
        {
            auto* found = findComponent (dialog, [&] (juce::Component& c)
            {
                auto* button = dynamic_cast<juce::Button*> (&c);
                return button != nullptr && button->getButtonText() == buttonText;
            });

            if (found != nullptr)
            {
                // triggerClick only posts the click, so the dialog is still open when this
                // returns.
                static_cast<juce::Button*> (found)->triggerClick();
            }
            else
            {
                ADD_FAILURE() << "dialog " << dialog.getName() << " has no button " << buttonText;
                dialog.exitModalState (0);
            }
        };
    }

    juce::Component* findComponent (juce::Component& root, const std::function<bool (juce::Component&)>& condition)
    {
        // Depth first, a parent before its children, and hidden components count as well.
        if (condition (root))
            return &root;

        for (auto* child : root.getChildren())
            if (auto* found = findComponent (*child, condition))
                return found;

        return nullptr;
    }

    juce::MouseEvent mouseAt (juce::Component& target, float x, float y, juce::ModifierKeys mods, int clicks,
                              std::optional<juce::Point<float>> pressedAt)
    {
        const auto now = juce::Time::getCurrentTime();
        const juce::Point<float> at (x, y);
        // With `pressedAt` the event is a drag: at x 30, pressed at 10, its distance from the
        // start is 20. Without it, the press lies at the same place and the event counts as not
        // dragged.
        return { juce::Desktop::getInstance().getMainMouseSource(), at, mods, juce::MouseInputSource::defaultPressure,
                 juce::MouseInputSource::defaultOrientation, juce::MouseInputSource::defaultRotation,
                 juce::MouseInputSource::defaultTiltX, juce::MouseInputSource::defaultTiltY,
                 &target, &target, now, pressedAt.value_or (at), now, clicks, pressedAt.has_value() };
    }

    static void sendMouse (juce::Component& target, juce::Point<int> at, juce::ModifierKeys mods)
    {
        auto* peer = target.getPeer();

        if (peer == nullptr)
        {
            ADD_FAILURE() << target.getName() << " is in no window";
            return;
        }

        peer->handleMouseEvent (juce::MouseInputSource::InputSourceType::mouse,
                                peer->globalToLocal (target.localPointToGlobal (at).toFloat()), mods, 0, 0,
                                juce::Time::currentTimeMillis());
    }

    void clickAt (juce::Component& target, int x, int y, juce::ModifierKeys mods)
    {
        juce::Component::SafePointer<juce::Component> alive (&target);

        // Moves there, presses and releases. The handler of the press may delete the target, hence
        // the check before each event.
        for (auto m : { juce::ModifierKeys(), mods, juce::ModifierKeys() })
            if (alive != nullptr)
                sendMouse (target, { x, y }, m);
    }

    void dragTo (juce::Component& target, juce::Point<int> from, juce::Point<int> to)
    {
        const juce::ModifierKeys pressed (juce::ModifierKeys::leftButtonModifier);
        sendMouse (target, from, {});
        sendMouse (target, from, pressed);

        // Four equal steps: from 0 to 40 they are 10, 20, 30 and 40. Multiplying before dividing
        // makes the last one land exactly on `to`.
        for (int i = 1; i <= 4; ++i)
            sendMouse (target, from + (to - from) * i / 4, pressed);

        sendMouse (target, to, {});
    }

    juce::Image picture (juce::Component& component, const juce::String& name)
    {
        auto image = component.createComponentSnapshot (component.getLocalBounds());

        if (name.isNotEmpty())
            savePicture (image, name);

        return image;
    }

    juce::File savePicture (const juce::Image& image, const juce::String& name)
    {
        const auto folder =
            juce::File::getSpecialLocation (juce::File::currentExecutableFile).getParentDirectory().getSiblingFile ("test-pictures");
        const auto file = folder.getChildFile (name + ".png");
        file.getParentDirectory().createDirectory();
        // A FileOutputStream appends to a file that exists, so an older picture has to go first.
        file.deleteFile();
        juce::FileOutputStream out (file);
        EXPECT_TRUE (juce::PNGImageFormat().writeImageToStream (image, out)) << file.getFullPathName();
        return file;
    }

    juce::File fixture (const juce::String& name)
    {
        const char* folder = std::getenv ("TEST_FILES");
        // Without TEST_FILES the root folder stands in, as a File needs an absolute path; the
        // check below then tells what is missing.
        const auto file = juce::File (juce::String::fromUTF8 (folder == nullptr ? "/" : folder)).getChildFile (name);
        EXPECT_TRUE (file.exists()) << file.getFullPathName() << " is missing; ./test sets TEST_FILES";
        return file;
    }

    // Other test programs run at the same time.
    juce::File unusedOnOtherDrive()
    {
        // The process number keeps the programs apart. Nothing is created here.
        return juce::File ("/dev/shm").getNonexistentChildFile ("korvane-test-" + juce::String (getpid()), {});
    }

    juce::File temporaryFolder()
    {
        struct Folders
        {
            ~Folders()    { for (auto& f : made) f.deleteRecursively(); }
            std::vector<juce::File> made;
        };
        // Its destructor removes the folders when the program ends normally.
        static Folders folders;

        auto folder = juce::File::getSpecialLocation (juce::File::tempDirectory).getNonexistentChildFile ("test", {});
        // Made at once, so that the next call finds this name taken and chooses another.
        folder.createDirectory();
        folders.made.push_back (folder);
        return folder;
    }
}
