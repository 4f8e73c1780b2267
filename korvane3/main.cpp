#include <kit/HelperProgram.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/shell/KorvaneApp.h>
#include <korvane3/shell/MovedHome.h>
#include <platform/InPlace.h>
#include <platform/LeftBehind.h>
#include <platform/desktop/FontInstall.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/System.h>
#include <platform/media/ReadingProcess.h>
#include <toolkit/ObjectMemory.h>
#include <toolkit/WellFormedText.h>
#include <deque>
#include <filesystem>
#include <iostream>
#include <thread>
#include <unistd.h>

// The toolkit waits for all threads in the end. One may be reading thumbnails from a drive that no longer answers, and all is saved.
struct EndingApp : KorvaneApp
{
    void initialise (const juce::String& arguments) override
    {
        KorvaneApp::initialise (arguments);
        desktop::endWithDisplay();    // the toolkit has a handler of its own until then
    }

    void shutdown() override
    {
        constexpr int longestEndMs = 10000;
        KorvaneApp::shutdown();
        std::thread ([]
        {
            juce::Thread::sleep (longestEndMs);
            std::_Exit (EXIT_SUCCESS);
        }).detach();
    }
};

static int runToolkit (int argc, char** argv)
{
    juce::JUCEApplicationBase::createInstance = []() -> juce::JUCEApplicationBase* { return new EndingApp(); };
    return juce::JUCEApplicationBase::main (argc, (const char**) argv);
}

int main (int argc, char** argv)
{
    if (desktop::Installation::isTrialOfStart (argc, argv))
        return 0;

    useBigPagesForObjects();
    desktop::Folders::initialise();
    juce::StringArray arguments;

    // Another file can have the mended name, also one in the folder in which the program was started.
    std::deque<std::string> notInUtf8;
    std::error_code error;

    if (mendUtf8 (std::filesystem::current_path (error).native()))
        std::filesystem::current_path ("/", error);

    for (int i = 1; i < argc; ++i)
    {
        if (mendUtf8 (argv[i]))
            argv[i] = notInUtf8.emplace_back (desktop::inPlace::fileOf (argv[i]).getFullPathName().toStdString()).data();

        arguments.add (juce::String::fromUTF8 (argv[i]));
    }

    if (arguments[0] == "--juce-gtkwebkitfork-child")    // the web view's helper process
        return runToolkit (argc, argv);

    MovedHome::correctOwnFolders();
    media::ReadingProcess::prepare();
    const auto installation = desktop::Installation::identity();

    if (! desktop::SingleInstance::claim (desktop::Program::korvane, arguments))
    {
        std::cout << "Korvane 3 is running already; its window comes to the front." << std::endl;

        if (! desktop::SingleInstance::isUnanswered())
            HelperProgram::tellIfOnOtherScreen (desktop::Program::korvane, "Korvane 3");
        else if (! arguments.contains ("-r"))    // nobody may sit here
            HelperProgram::tell ("Korvane 3 is running already, but doesn't answer. It may be busy, or just ending, or a message of it "
                                 "waits for you. Please try again in a while.");

        return 0;
    }

    // The one before has just brought a new version when it ended, and this program's files are no longer there.
    if (desktop::Installation::identity() != installation)
        execv (desktop::Programs::file (desktop::Program::korvane).getFullPathName().toRawUTF8(), argv);

    if (! desktop::hasDisplay())
    {
        std::cerr << "Korvane 3 needs a display: start it in a desktop session, or under xvfb-run." << std::endl;
        return 1;
    }

    KvFacadeFactory::setLines (ProductLine::all());
    desktop::Fonts::endSession();    // what a crash left
    const int result = runToolkit (argc, argv);
    desktop::Fonts::endSession();

    if (LeftBehind::isAny())    // it still uses what would go now
        std::_Exit (result);

    return result;
}
