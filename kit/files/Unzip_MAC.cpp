/*
 * Runs one unpacking on the calling thread and reduces its outcome to two: a refusal, a cancel and
 * a thrown desktop::Error all come back as `failed`.
 */
#include <kit/files/Unzip_MAC.h>
#include <platform/Archive.h>

Unzip_MAC::Status Unzip_MAC::startUnZipping (const juce::File& archive, const juce::File& destination, bool keepExisting, std::atomic<double>& progress)
{
    // Left set, the cancel of an earlier archive would end this one at its first progress report.
    cancelled = false;
    bool complete = false;

    try
    {
        complete = desktop::Archive::unpack (archive, destination, keepExisting, [&] (double fraction)
        {
            progress = fraction;
            return ! cancelled;
        });
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
    }

    progress = 0;
    return complete ? unpacked : failed;
}
