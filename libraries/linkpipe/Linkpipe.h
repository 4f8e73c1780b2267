// The entry of the HTTP library. Its objects may also be made directly, and work without Init.
#pragma once

#include <linkpipe/NAConnection.h>
#include <linkpipe/NAURLDownload.h>

struct Linkpipe
{
    static bool Init();    // false: done before
    static void CleanUp();

    static auto CreateConnectionInstance (const NARequest& request)                    { return std::make_unique<NAConnection> (request); }
    static auto CreateRequestInstance (const juce::String& url)                        { return std::make_unique<NARequest> (url); }
    static auto CreateResponseInstance (const juce::String& url)                       { return std::make_unique<NAResponse> (url); }
    static auto CreateDownloadInstance (const juce::String& url, bool synchronous)     { return std::make_unique<NAURLDownload> (url, synchronous); }

    // "https://host", or "http://host" for this machine, where nobody can listen in.
    static juce::String addressOfHost (const juce::String& hostAndPort);
};
