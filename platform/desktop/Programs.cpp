#include <platform/desktop/Programs.h>
#include <platform/desktop/GLib.h>
#include <sys/wait.h>

namespace desktop
{
    using juce::File;
    using juce::String;
    using juce::StringArray;

    struct BundleNames
    {
        const char* bundle;
        const char* executable;
    };

    static BundleNames namesOf (Program program)
    {
        switch (program)
        {
            case Program::korvane:        return { "Korvane 3.0.app", "Korvane3" };
            case Program::updates:        return { "fetchwarden.app", "fetchwarden" };
            case Program::downloads:      return { "fetchqueue.app", "fetchqueue" };
            case Program::rollBack:       return { "rewindkeeper.app", "rewindkeeper" };
            case Program::diagnostics:    return { "storevigil.app", "storevigil" };
        }

        jassertfalse;
        return {};
    }

    String Programs::bundle (Program program)    { return namesOf (program).bundle; }

    File Programs::file (Program program)
    {
        return Folders::installation()
            .getChildFile (bundle (program))
            .getChildFile ("Contents/MacOS")
            .getChildFile (namesOf (program).executable);
    }

    // Programs that aren't ours must not write into our private folder for temporary files.
    static Owned<char*> environmentFor (const File& program)
    {
        Owned<char*> environment (g_get_environ());

        if (! program.isAChildOf (Folders::installation()))
            for (auto* own : { "TMPDIR", "KORVANE_ROOT" })
                environment.reset (g_environ_unsetenv (environment.release(), own));

        return environment;
    }

    struct CommandLine
    {
        CommandLine (const File& program, const StringArray& arguments, const File& folder)
            : texts { program.getFullPathName().toStdString() },
              environment (environmentFor (program)),
              folderPath (folder.getFullPathName().toStdString())
        {
            for (auto& argument : arguments)
                texts.push_back (argument.toStdString());

            for (auto& text : texts)
                argv.push_back (text.data());

            argv.push_back (nullptr);
        }

        const char* workingFolder() const    { return folderPath.empty() ? nullptr : folderPath.c_str(); }

        std::vector<std::string> texts;
        std::vector<char*> argv;
        Owned<char*> environment;
        std::string folderPath;
    };

    static bool started (bool success, const CallError& error)
    {
        if (! success)
            juce::Logger::writeToLog (error.text());

        return success;
    }

    bool Programs::start (const File& program, const StringArray& arguments, const File& folder)
    {
        CommandLine line (program, arguments, folder);
        CallError error;
        const bool success = g_spawn_async (line.workingFolder(), line.argv.data(), line.environment.get(), G_SPAWN_DEFAULT, nullptr,
                                            nullptr, nullptr, error);
        return started (success, error);
    }

    std::future<int> Programs::begin (const File& program, const StringArray& arguments, const File& folder)
    {
        CommandLine line (program, arguments, folder);
        CallError error;
        GPid process = 0;
        std::promise<int> ended;
        auto status = ended.get_future();

        if (started (g_spawn_async (line.workingFolder(), line.argv.data(), line.environment.get(), G_SPAWN_DO_NOT_REAP_CHILD, nullptr,
                                    nullptr, &process, error), error))
            std::thread ([process, ended = std::move (ended)] () mutable
            {
                int how = 0;
                TEMP_FAILURE_RETRY (waitpid (process, &how, 0));
                ended.set_value (WIFEXITED (how) ? WEXITSTATUS (how) : 128 + WTERMSIG (how));
            }).detach();
        else
            ended.set_value (-1);

        return status;
    }

    int Programs::run (const File& program, const StringArray& arguments, const File& folder, int longestSeconds)
    {
        auto status = begin (program, arguments, folder);

        if (status.wait_for (std::chrono::seconds (longestSeconds)) == std::future_status::ready)
            return status.get();

        juce::Logger::writeToLog (program.getFullPathName() + " isn't waited for any longer");
        return -1;
    }
}
