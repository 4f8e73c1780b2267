// The entry of the HTTP library. Its objects may also be made directly, and work without Init.
#pragma once

#include <linkpipe/NAConnection.h>
#include <linkpipe/NAURLDownload.h>

struct Linkpipe
{
    // Nothing in the program calls these.
    static bool Init();    // false: done before
    static void CleanUp();

    static auto CreateConnectionInstance (const NARequest& request, TransferLimit limit)
    {
        return std::make_unique<NAConnection> (request, limit);
    }

    static auto CreateRequestInstance (const juce::String& url)                        { return std::make_unique<NARequest> (url); }
    static auto CreateResponseInstance (const juce::String& url)                       { return std::make_unique<NAResponse> (url); }

    static auto CreateDownloadInstance (const juce::String& url, bool synchronous, TransferLimit limit)
    {
        return std::make_unique<NAURLDownload> (url, synchronous, limit);
    }

    // What stands at an address, also behind redirects, is handed over as it arrives, with its whole length or -1. False: there was no
    // answer, an error page or half of a file, or it was stopped by the limit, `take`, `shouldStop` or the end of the calling thread.
    static bool read (const juce::String& url, TransferLimit, const std::function<bool (std::string_view bytes, juce::int64 length)>& take,
                      const std::function<bool()>& shouldStop = {});
    static juce::String readText (const juce::String& url, TransferLimit);    // empty when that is false

    // Servers, and the gates of hotels, send their excuses with the status of success too.
    static bool isWebPage (std::string_view firstBytes);

    // "https://host", or "http://host" for this machine, where nobody can listen in.
    static juce::String addressOfHost (const juce::String& hostAndPort);
    static bool isOnThisMachine (const juce::String& hostAndPort);    // a path may follow
};
