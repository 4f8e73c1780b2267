// How the maker's web service is asked: a form with the name of an action, who asks, and a small document of arguments.
// Any thread but the message thread; see ServiceWorker.
#pragma once

#include <linkpipe/NAConnection.h>

class Customer;

namespace WebService
{
    juce::String kNormalLink();
    juce::String kSecureLink();
    juce::String commentsPages();    // all of them begin with it

    // The program's version, as every request names it.
    void setBuild (const juce::String&);
    juce::String getBuild();

    struct Reply
    {
        int transferCode = 0;    // libcurl's
        int status = -1;
        juce::String text;       // of an error page too: the service may refuse a request with one

        bool isExcuse() const;     // of a server that is too busy
        bool hasArrived() const;   // from the service: a hotel's gate answers, too
        bool isAccepted() const;   // what was asked, not refused
        bool isDocument() const;   // the same in the service's own form: what a list of it lacks isn't there
        bool isSuccess() const;

        juce::String getDocument() const;                   // cut out of what surrounds it
        std::unique_ptr<juce::XmlElement> parse() const;
    };

    class Request
    {
    public:
        Request (const juce::String& link, const juce::String& action, const Customer* asker = nullptr,
                 NARequest::NARequestMethod = NARequest::kPost);

        Request& withField (const juce::String& name, const juce::String& value);
        Request& withDocument (std::initializer_list<std::pair<const char*, juce::String>> arguments);
        Reply send (TransferLimit limit = TransferLimit::reply()) const;

    private:
        NARequest request;
    };

    // Windows show what replies say: longer texts and lists than the service has are cut off where they are read.
    constexpr int lettersOfName = 300, lettersOfText = 10'000, entriesOfList = 1000;

    // Replies are searched as text, since the service doesn't always write well-formed XML. Empty without the opening.
    juce::String between (const juce::String& text, const juce::String& opening, const juce::String& closing);
    juce::String element (const juce::String& text, const juce::String& tag);    // with its escapes undone

    // What the service says becomes names of files, and addresses to fetch.
    juce::String fileNameIn (const juce::String& addressOrName);    // empty: none
    juce::String nameOfDownload (const juce::String& addressOrName);    // and none for a program: it comes among the user's files
    bool isWebAddress (const juce::String&);                   // of a usual length
}
