// A web server on this machine for tests of downloads and web services. It answers one request after the other.
#pragma once

#include <toolkit/toolkit.h>

namespace test
{
    class WebServer : juce::Thread
    {
    public:
        struct Request
        {
            juce::String method, path, body;    // the path with its query
        };

        struct Answer
        {
            juce::String text;
            int status = 200;
            int missing = 0;                    // bytes that are announced and never sent
            juce::File file;                    // sent instead of the text
        };

        // `answer` runs on the server's thread.
        explicit WebServer (std::function<Answer (const Request&)> answer);
        ~WebServer() override;

        juce::String address (const juce::String& path = {}) const;    // "http://127.0.0.1:…/path"

    private:
        void run() override;
        void serve (juce::StreamingSocket&);

        std::function<Answer (const Request&)> answer;
        juce::StreamingSocket listener;
    };
}
