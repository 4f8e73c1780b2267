// The life of a program that has no main window: it shows its dialogs in the skin, one after the other, and ends by itself.
#pragma once

#include <platform/desktop/Folders.h>
#include <widgetry/dialogs/DialogStyle.h>

struct HelperProgram
{
    desktop::Program program;
    const char* name;

    // On the message thread, with the arguments joined by blanks. Its result is the program's exit status.
    std::function<int (const juce::String& commandLine)> job;

    // A second start brings the window that waits to the front. With this, what it asks for is also done after the running job,
    // unless it is that job.
    bool takesLaterJobs = false;
    int statusWhenRunning = 0;    // of that second start
    const char* quietJob = nullptr;    // nobody has asked for this one, nor hears that it can't be done

    DialogStyle dialogs = DialogStyle::ofCompanion();

    int main (int argc, char** argv) const;

    // For programs that have just been started and end at once. The second one: the user has another session, and the running program waits
    // for him there.
    static void tell (const juce::String& message);
    static void tellIfOnOtherScreen (desktop::Program, const juce::String& name);

    static bool isLaterJob (const juce::String& commandLine);    // it waits for the one that runs. Message thread
};
