// The program as the user starts it, with all that it says.
#pragma once

#include <platform/desktop/Programs.h>
#include <platform/desktop/System.h>
#include <testkit/TestKit.h>
#include <csignal>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

// Starts the program as a child process and watches it from outside: one screen pixel tells of its
// window, /proc of the files it has mapped, and a file collects what it writes to both output
// streams. waitForEnd() and end() reap the child and set its id to zero, so the destructor kills
// only a child that is still held. getLoadedFiles() needs that id and has to come before them,
// while getOutput() also works afterwards.
class RunningProgram
{
public:
    explicit RunningProgram (const juce::StringArray& arguments = {},
                             const juce::File& program = desktop::Programs::file (desktop::Program::korvane))
    {
        std::vector<std::string> texts { program.getFullPathName().toStdString() };
        std::vector<char*> argv;

        for (auto& argument : arguments)
            texts.push_back (argument.toStdString());

        // Pointers are taken only now that the list is complete, as a growing vector would move
        // its strings.
        for (auto& text : texts)
            argv.push_back (text.data());

        argv.push_back (nullptr);

        posix_spawn_file_actions_t files;
        posix_spawn_file_actions_init (&files);
        posix_spawn_file_actions_addopen (&files, STDOUT_FILENO, output.getFullPathName().toRawUTF8(), O_CREAT | O_WRONLY | O_APPEND, 0600);
        // This comes after the opening, so errors join the same file.
        posix_spawn_file_actions_adddup2 (&files, STDOUT_FILENO, STDERR_FILENO);
        EXPECT_EQ (posix_spawn (&process, texts.front().c_str(), &files, nullptr, argv.data(), environ), 0);
        posix_spawn_file_actions_destroy (&files);
    }

    ~RunningProgram()
    {
        if (process != 0)
            kill (process, SIGKILL);
    }

    // The screen is black before; the start picture stands in its middle.
    static bool isWindowPainted()
    {
        const auto pixel = desktop::screenPixel ({ 100, 300 });
        return pixel && pixel->getBrightness() > 0.1f;
    }

    // Gives the raw wait status, to be read with WIFEXITED and its like, not an exit code.
    int waitForEnd()
    {
        int status = 0;
        waitpid (std::exchange (process, 0), &status, 0);
        return status;
    }

    int end()
    {
        kill (process, SIGTERM);
        return waitForEnd();
    }

    juce::String getLoadedFiles() const
    {
        return juce::FileInputStream (juce::File ("/proc/" + juce::String (process) + "/maps")).readEntireStreamAsString();
    }

    juce::String getOutput() const         { return output.loadFileAsString(); }

private:
    const juce::File output = test::temporaryFolder().getChildFile ("output.txt");
    pid_t process = 0;
};
