#include <platform/desktop/System.h>
#include <csignal>
#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

namespace desktop
{
    // Prepared beforehand: a crashed program can't be trusted to allocate memory.
    struct CrashReport
    {
        std::string path, header;
        std::vector<char> stack = std::vector<char> (1 << 16);
    };

    static CrashReport* report = nullptr;

    // The first handler resets itself, so returning runs into the fault again, which then ends the program as usual.
    static void writeReport (int signal)
    {
        // What the last crash left there is replaced. A link to a file of the user's would have that written.
        unlink (report->path.c_str());
        const int file = open (report->path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);

        if (file >= 0)
        {
            void* calls[64];
            [[maybe_unused]] const auto size = write (file, report->header.data(), report->header.size());
            backtrace_symbols_fd (calls, backtrace (calls, int (std::size (calls))), file);
            close (file);
        }

        raise (signal);
    }

    void startCrashReports (const juce::File& file, const juce::String& company, const juce::String& address)
    {
        static auto& prepared = *new CrashReport;    // outlives the program's other objects, whose end may crash too
        file.getParentDirectory().createDirectory();
        prepared.path = file.getFullPathName().toStdString();
        prepared.header = (company + "\n" + address + "\nStarted: " + juce::Time::getCurrentTime().toISO8601 (true) + "\n\n").toStdString();
        report = &prepared;

        void* call;
        backtrace (&call, 1);    // loads what it needs

        const stack_t own { prepared.stack.data(), 0, prepared.stack.size() };    // a full stack is a reason to crash
        sigaltstack (&own, nullptr);

        struct sigaction action {};
        action.sa_handler = writeReport;
        action.sa_flags = int (SA_RESETHAND) | SA_ONSTACK;

        for (int signal : { SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT })
            sigaction (signal, &action, nullptr);
    }
}
