// What a client asked the stand-in server, and what a route answers.
#pragma once

#include <toolkit/toolkit.h>

namespace standin
{
    struct Request
    {
        juce::String method;
        juce::String target;                // as sent: escaped, with the query
        juce::String path;                  // "/a b.zip"
        juce::StringPairArray headers;      // names in any case
        std::string body;

        // Of the query, or of a posted form of either kind.
        std::map<juce::String, std::string> fields;
        std::map<juce::String, juce::String> fileNames;    // of those that are files

        juce::String field (const juce::String& name) const;

        // Nothing while more must arrive.
        static std::optional<Request> parse (const std::string& received);
    };

    struct Answer
    {
        std::string body;
        int status = 200;
        juce::File file;                    // sent instead of the body
        juce::String location;              // of a redirect
        int missing = 0;                    // bytes that are announced and never sent
        juce::String encoding {};           // in which the body is kept

        static Answer text (const juce::String& text, int status = 200)    { return { text.toStdString(), status }; }
    };
}
