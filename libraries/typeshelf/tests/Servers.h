// The stand-in with two customers, and a program that nobody has used yet.
#pragma once

#include <netfetch/DQConnection.h>
#include <platform/desktop/Programs.h>
#include <standin/StandIn.h>
#include <testkit/TestKit.h>
#include <typeshelf/CustomerSession.h>
#include <typeshelf/UploadManager.h>
#include <widgetry/dialogs/TzDialog.h>

// Puts the server, two accounts and a temporary folder under any fixture. Since servers and folder
// are members, they still work while the destructor's body shuts the program down.
template <typename Fixture>
struct WithServers : Fixture
{
    using Answer = test::ModalAnswers::Answer;

    WithServers()
    {
        servers.community.addAccount ({ "ann@example.org", "se=cret&1", "Ann", "Lee" });
        servers.community.addAccount ({ "bob@example.org", "se=cret&1", "Bob", "Ray" });
    }

    // The session ends before the connection is deleted. The queue file goes last, once the
    // manager has ended, as a running one could write it again.
    ~WithServers() override
    {
        UploadManager::DeleteInstance();
        GeneralUtils::endSession();
        KeyChainAccessor::ClearAllEntries();
        DQConnection::DeleteInstance();
        // The request to end is repeated with each poll until it finds nobody to ask and the
        // process is gone.
        EXPECT_TRUE (until ([] { return ! desktop::Programs::askToEnd (desktop::Program::downloads)
                                  && ! desktop::Programs::isRunning (desktop::Program::downloads); }));
        desktop::Folders::settings().getChildFile ("DownloadQueue.xml").deleteFile();
    }

    static bool until (const std::function<bool()>& condition)    { return test::pumpUntil (condition, 90000); }

    template <typename Type>
    static Type& named (juce::Component& root, const juce::String& name)
    {
        // Name and type must both match, as components of different types may share a name.
        auto* found = test::findComponent (root, [&] (auto& c) { return c.getName() == name && dynamic_cast<Type*> (&c) != nullptr; });
        // Throws instead of returning null, so a missing control fails the test with its name.
        return found != nullptr ? dynamic_cast<Type&> (*found) : throw std::runtime_error ("No " + name.toStdString());
    }

    static Answer signInAs (const juce::String& email, const juce::String& password = "se=cret&1", const juce::String& box = {})
    {
        // Copies its arguments, because the dialog opens after this function has returned.
        return [=] (juce::Component& dialog)
        {
            named<juce::TextEditor> (dialog, "emailcontents").setText (email);
            named<juce::TextEditor> (dialog, "pwdcontents").setText (password);

            // Flips the box whatever its state was, and notifies, so that its handlers run as
            // after a click.
            if (box.isNotEmpty())
                named<juce::Button> (dialog, box).setToggleState (! named<juce::Button> (dialog, box).getToggleState(),
                                                                  juce::sendNotificationSync);

            test::picture (dialog, "sign-in");
            test::ModalAnswers::click ("Sign-In") (dialog);
        };
    }

    static void signIn (const juce::String& email)
    {
        // The first answer fills in the sign-in dialog, the second closes the message that follows
        // it.
        const test::ModalAnswers answers ({ signInAs (email), test::ModalAnswers::click ("OK") });
        ASSERT_TRUE (GeneralUtils::SignIn());
    }

    static Answer says (const juce::String& message, bool* wasSaid = nullptr)
    {
        // Sets the flag last, when the dialog has been told to close. The flag must outlive the
        // answer.
        return [=] (juce::Component& dialog)
        {
            EXPECT_EQ (dynamic_cast<TzDialog&> (dialog).body.getDescription(), message);
            dialog.exitModalState (0);

            if (wasSaid != nullptr)
                *wasSaid = true;
        };
    }

    // Waits until the action has led to this message, and closes it.
    static void expectMessage (const juce::String& message, const std::function<void()>& action)
    {
        // Declared before the answers that point to it, so it is destroyed after them.
        bool wasSaid = false;
        const test::ModalAnswers answers ({ says (message, &wasSaid) });
        action();
        EXPECT_TRUE (until ([&] { return wasSaid; }));
    }

    standin::StandIn servers;
    const juce::File folder = test::temporaryFolder();
};

using Servers = WithServers<testing::Test>;

// Closes each message at once.
struct ReadsNothing : juce::Timer
{
    // Fires every 5 ms while the object lives, as long as messages are dispatched.
    ReadsNothing()                   { startTimer (5); }
    void timerCallback() override    { juce::ModalComponentManager::getInstance()->cancelAllModalComponents(); }
};

// Random ones: WALKS=100 tries more.
inline int numberOfWalks()    { return std::max (2, juce::SystemStats::getEnvironmentVariable ("WALKS", {}).getIntValue()); }
