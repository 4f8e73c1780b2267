#include <kit/KvLogger.h>
#include <kit/ProgramFolders.h>

// The toolkit lets only loggers hand a line to a particular logger.
struct Forward : juce::Logger
{
    static void to (juce::Logger& logger, const juce::String& message)    { (logger.*&Forward::logMessage) (message); }
};

// Whoever logged before goes on hearing every line: a test run finds failed assertions that way.
class KvLogger::ApplicationLog : public juce::FileLogger, juce::DeletedAtShutdown
{
public:
    ApplicationLog()
        : FileLogger (juce::File (Utilities::getSkinSpecificFolder()).getChildFile ("logfile.txt"), "Starting Logger", keptFromEarlierRuns),
          earlier (juce::Logger::getCurrentLogger())
    {
        juce::Logger::setCurrentLogger (this);
    }

    ~ApplicationLog() override
    {
        juce::Logger::setCurrentLogger (earlier);
        loggerInstance = nullptr;
    }

    void logMessage (const juce::String& message) override
    {
        FileLogger::logMessage (message);

        if (earlier != nullptr)
            Forward::to (*earlier, message);
    }

private:
    juce::Logger* const earlier;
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
