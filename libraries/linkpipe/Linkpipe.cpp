#include <linkpipe/Linkpipe.h>

static std::atomic<bool> isInitialised = false;

bool Linkpipe::Init()       { return ! isInitialised.exchange (true); }
void Linkpipe::CleanUp()    { isInitialised = false; }    // libcurl stays: the toolkit uses it too

juce::String Linkpipe::addressOfHost (const juce::String& hostAndPort)
{
    const bool isThisMachine = hostAndPort.containsOnly ("0123456789.:") ? hostAndPort.startsWith ("127.")
                                                                         : hostAndPort.upToFirstOccurrenceOf (":", false, false) == "localhost";
    return (isThisMachine ? "http://" : "https://") + hostAndPort;
}
