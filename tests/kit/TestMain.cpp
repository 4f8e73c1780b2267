#include <platform/LeftBehind.h>
#include <platform/desktop/Folders.h>
#include <platform/media/ReadingProcess.h>
#include <testkit/HomeOfTests.h>
#include <testkit/TestKit.h>

// Assertions of the toolkit and of our own code are failures of the test that is running.
struct FailingLogger : juce::Logger
{
    FailingLogger()              { setCurrentLogger (this); }
    ~FailingLogger() override    { setCurrentLogger (nullptr); }

    void logMessage (const juce::String& message) override
    {
        if (message.startsWith ("JUCE Assertion"))
            ADD_FAILURE() << message;
    }
};

int main (int argc, char** argv)
{
    if (! test::hasHome())
        return 2;

    desktop::Folders::initialise();

    if (argc > 1 && std::string_view (argv[1]) == "--juce-gtkwebkitfork-child")    // a web view's process
        return juce::JUCEApplicationBase::main (argc, (const char**) argv);

    media::ReadingProcess::prepare();
    testing::InitGoogleTest (&argc, argv);
    FailingLogger logger;
    // Only a standalone program gets the toolkit's X error handler; otherwise the first window ends the process.
    juce::JUCEApplicationBase::createInstance = []() -> juce::JUCEApplicationBase* { return nullptr; };
    const auto awaitOthers = [] { LeftBehind::isAny (60000); };
    const juce::ScopeGuard atEnd { awaitOthers };    // previews that end with the windows leave their decoders behind
    juce::ScopedJuceInitialiser_GUI gui;
    juce::Desktop::getInstance();    // made first, the display goes last: pages that are kept to the end hold cursors of it
    const int result = RUN_ALL_TESTS();
    awaitOthers();    // what still works uses what goes now
    test::pumpPosted();
    return result;
}
