#include <kit/KvLogger.h>
#include <kit/ProgramFolders.h>

// The toolkit lets only loggers hand a line to a particular logger.
struct Forward : juce::Logger
{
    static void to (juce::Logger& logger, const juce::String& message)    { (logger.*&Forward::logMessage) (message); }
};

// Whoever starts the program with sudo in another's home would add to what a link leads to there, and the owner couldn't add to root's log.
static juce::File findLog()
{
    const auto file = juce::File (Utilities::getSkinSpecificFolder()).getChildFile ("logfile.txt");

    if (file.isSymbolicLink() || ! file.hasWriteAccess())
        file.deleteFile();

    return file;
}

// Whoever logged before goes on hearing every line: a test run finds failed assertions that way.
class KvLogger::ApplicationLog : public juce::FileLogger, juce::DeletedAtShutdown
{
public:
    ApplicationLog()
        : FileLogger (findLog(), "Starting Logger", keptFromEarlierRuns), earlier (juce::Logger::getCurrentLogger())
    {
        juce::Logger::setCurrentLogger (this);
    }

    ~ApplicationLog() override
    {
        juce::Logger::setCurrentLogger (earlier);
        loggerInstance = nullptr;
        tellRepeats();
    }

    void logMessage (const juce::String& message) override
    {
        write (message);

        if (earlier != nullptr)
            Forward::to (*earlier, message);
    }

private:
    // A damaged file can bring the same complaint a million times, or a million different ones.
    void write (const juce::String& message)
    {
        const std::scoped_lock hold (lock);

        if (message == last)
        {
            ++repeats;
            return;
        }

        tellRepeats();
        last = message;
        FileLogger::logMessage (message);
        written += (juce::int64) message.getNumBytesAsUTF8();

        if (written > keptFromEarlierRuns)
        {
            trimFileSize (getLogFile(), keptFromEarlierRuns);
            written = 0;
        }
    }

    void tellRepeats()
    {
        if (const int times = std::exchange (repeats, 0); times > 0)
            FileLogger::logMessage ("(" + juce::String (times) + (times == 1 ? " time more)" : " times more)"));
    }

    juce::Logger* const earlier;
    std::recursive_mutex lock;    // why the file can't be written may be worth a line
    juce::String last;
    int repeats = 0;
    juce::int64 written = 0;
};

KvLogger::ApplicationLog* KvLogger::loggerInstance = nullptr;

static std::mutex& creation()
{
    static std::mutex mutex;
    return mutex;
}

juce::FileLogger& KvLogger::getInstance()
{
    const std::scoped_lock lock (creation());

    if (loggerInstance == nullptr)
        loggerInstance = new ApplicationLog();

    return *loggerInstance;
}

void KvLogger::destroyInstance()
{
    const std::scoped_lock lock (creation());
    delete loggerInstance;
}
