/*
 * Gives a small program its application object and runs its jobs. main() does what has to come
 * before JUCE starts, claims the single instance and leaves the description where the application
 * object can find it. That object sets up log, dialogs and look, and works through the list of
 * jobs within initialise(), so windows get their events from the loops of the jobs. Later launches
 * arrive through a callback, which can add their command line to the list.
 */
#include <kit/HelperProgram.h>
#include <kit/KvLogger.h>
#include <kit/database/CatalogDatabase.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/System.h>
#include <widgetry/ProgramState.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/TzDialog.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <iostream>

using juce::String;

namespace
{
    // Not owned: the object on which main() is called must live until JUCE's main() has returned.
    // A temporary does, as it lasts to the end of the full expression.
    const HelperProgram* described = nullptr;
    juce::StringArray jobs;    // the first one runs

    // A message that only tells something makes way for what the user wants next. Other windows wait for him, perhaps unseen.
    void makeWay (bool isOtherJobWanted)
    {
        auto* window = juce::Component::getCurrentlyModalComponent();
        auto* dialog = dynamic_cast<TzDialog*> (window);

        if (isOtherJobWanted && dialog != nullptr && dialog->body.getNumButtons() == 1)
            return dialog->exitModalState (0);

        if (window == nullptr || window->getPeer() == nullptr)
            return;

        window->getPeer()->setMinimised (false);
        window->toFront (true);
    }

    class HelperApplication : public juce::JUCEApplication
    {
    public:
        const String getApplicationName() override       { return described->name; }
        const String getApplicationVersion() override    { return "1.0"; }
        void systemRequestedQuit() override              {}    // not in the middle of a job

        void initialise (const String&) override
        {
            KvLogger::getInstance();
            ProgramState::get().hasMainWindow = false;
            DialogStyle::get() = described->dialogs;
            look = std::make_unique<KvLookAndFeel>();
            juce::LookAndFeel::setDefaultLookAndFeel (look.get());

            // Without arguments this adds an empty string, which counts as a job like others, so
            // the loop runs at least once.
            jobs.add (getCommandLineParameterArray().joinIntoString (" ").trim());
            desktop::SingleInstance::onLaunch ([] (const desktop::SingleInstance::Launch& launch)
            {
                launch.take();
                // The running job is still in the list, so a launch that repeats it adds nothing
                // and just brings the window to the front. Without takesLaterJobs that is so for
                // each launch.
                makeWay (described->takesLaterJobs && jobs.addIfNotAlreadyThere (launch.arguments.joinIntoString (" ").trim()));
            });

            for (; ! jobs.isEmpty(); jobs.remove (0))
            {
                // Passes a copy, because a launch during the job can add to the list and move its
                // strings in memory. The program ends with the status of the last job.
                setApplicationReturnValue (described->job (String (jobs[0])));

                if (described->takesLaterJobs)    // one that came while no window stood hasn't been heard yet
                    juce::MessageManager::getInstance()->runDispatchLoopUntil (50);
            }

            // Comes once the list is empty, so that a later launch can claim the instance instead
            // of handing its job to a program about to end.
            desktop::SingleInstance::release();
            quit();
        }

        void shutdown() override
        {
            Databasefunc::DestroyInstance();
            juce::LookAndFeel::setDefaultLookAndFeel (nullptr);
            look.reset();
            KvLogger::destroyInstance();
        }

    private:
        std::unique_ptr<KvLookAndFeel> look;
    };
}

// The search begins at 1, past the job that is running, and gives -1 when nothing is found. The
// command line has to be in the form in which it was added: joined by single blanks and trimmed.
bool HelperProgram::isLaterJob (const String& commandLine)    { return jobs.indexOf (commandLine, false, 1) > 0; }

void HelperProgram::tell (const String& message)
{
    if (! desktop::hasDisplay())
        return;

    // Only a program with an application gets over the harmless errors of a display.
    juce::JUCEApplicationBase::createInstance = []() -> juce::JUCEApplicationBase* { return nullptr; };
    const juce::ScopedJuceInitialiser_GUI messages;
    ProgramState::get().hasMainWindow = false;
    // Declared after the initialiser and so destroyed before it, while JUCE is still up.
    KvLookAndFeel look;
    juce::LookAndFeel::setDefaultLookAndFeel (&look);
    Utilities::showErrorMessageDialog (TzDialogNotification, message);
    juce::LookAndFeel::setDefaultLookAndFeel (nullptr);
}

void HelperProgram::tellIfOnOtherScreen (desktop::Program program, const String& name)
{
    if (desktop::Programs::isOnOtherScreen (program))
        tell (name + " is open on another screen, or with another user's rights. To use it here, close it there first.");
}

int HelperProgram::main (int argc, char** argv) const
{
    if (desktop::Installation::isTrialOfStart (argc, argv))
        return 0;

    desktop::Folders::initialise();
    desktop::Folders::installation();                            // found while the program's file is where it was started
    desktop::Folders::maker().setAsCurrentWorkingDirectory();    // the installation's folder may be exchanged

    if (! desktop::hasDisplay())
    {
        std::cerr << name << " needs a display: start it in a desktop session." << std::endl;
        return 1;
    }

    juce::StringArray arguments;

    for (int i = 1; i < argc; ++i)
        arguments.add (String::fromUTF8 (argv[i]));

    if (! desktop::SingleInstance::claim (program, arguments))
    {
        // With no arguments, arguments[0] is an empty string and not an error. A quiet job ends
        // without a word even when the other instance is on another screen.
        if (quietJob == nullptr || arguments[0] != quietJob)
            tellIfOnOtherScreen (program, name);

        return statusWhenRunning;
    }

    described = this;
    juce::JUCEApplicationBase::createInstance = []() -> juce::JUCEApplicationBase* { return new HelperApplication(); };
    return juce::JUCEApplicationBase::main (argc, (const char**) argv);
}
