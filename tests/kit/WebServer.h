// The stand-in server with one route, for tests that answer every request themselves.
#pragma once

#include <standin/Server.h>

namespace test
{
    class WebServer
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

        // `answer` runs on the server's threads, for one request after the other.
        explicit WebServer (std::function<Answer (const Request&)> answer)
        {
            server.route ("/", [answer] (const standin::Request& request)
            {
                const auto reply = answer ({ request.method, request.target, request.body });
                return standin::Answer { .body = reply.text.toStdString(), .status = reply.status, .file = reply.file,
                                         .missing = reply.missing };
            });
        }

        juce::String address (const juce::String& path = {}) const    { return server.address ("/" + path); }
        bool wasAsked (const juce::String& path) const                { return ! server.requests (path).empty(); }

    private:
        standin::Server server;
    };
}
