// The whole program within a test, but for its end.
#pragma once

#include <korvane3/batch/RescuedBatchList.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/shell/KorvaneApp.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Programs.h>
#include <testkit/TestKit.h>

namespace test
{
    // Answers to the dialogs of a render: the progress goes on by itself; the message at the end offers to show the files.
    inline void rendering (juce::Component&) {}

    inline void renderComplete (juce::Component& dialog)
    {
        auto* showFiles = find<juce::ToggleButton> (dialog);

        if (showFiles == nullptr)
        {
            ADD_FAILURE() << "the render isn't complete";
            return dialog.exitModalState (0);
        }

        showFiles->setToggleState (false, juce::sendNotification);
        ModalAnswers::click ("OK") (dialog);
    }
}

struct Program : testing::Test
{
    Program()
    {
        using namespace desktop::folderOrigin;

        for (const auto& own : { desktop::Folders::settings(), desktop::Folders::maker() })    // other tests may have filled them
            if (! isKnown (own))
                EXPECT_TRUE (own.createDirectory() && note (own, begunHere));

        start();
    }

    ~Program()
    {
        leaveBatchList();     // or the next test's program would have it back
        app->shutdown();
        rescueBatchList();    // nothing, but the next list isn't left any more
        delete KvDataModel::getInstance();
        delete KvStateManager::getInstance();
    }

    void start (const juce::String& document = {})
    {
        EXPECT_TRUE (desktop::SingleInstance::claim (desktop::Program::korvane, {}));
        app.reset();
        app = std::make_unique<KorvaneApp>();
        end = std::make_unique<EventActions> (std::initializer_list<EventActions::Action> { { Event::shutdownApplication,
                                                                                              [this] { ++ends; } } });
        app->initialise ({});
        app->anotherInstanceStarted (document);
        test::pumpPosted();
    }

    static KvApplicationWindow& window()                    { return *KvEventHandler::getInstance()->mainWindow; }
    static void send (Event::Id event)                      { KvEventHandler::getInstance()->handleEvent (event); }

    std::unique_ptr<KorvaneApp> app;
    std::unique_ptr<EventActions> end;    // the test goes on
    int ends = 0;
};
