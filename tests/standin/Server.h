// A web server on the loopback address, on a port of its own. It knows ranges, and goes wrong on demand. Any thread.
#pragma once

#include <standin/Request.h>
#include <condition_variable>

namespace standin
{
    struct Fault
    {
        int status = 0;                     // an error page in place of the answer
        juce::int64 cutAt = -1;             // the connection ends before this byte of the file
        juce::int64 holdAt = -1;            // nothing more is sent from this byte on, until the fault is gone
        juce::int64 mostAtOnce = -1;        // of what was asked for from the middle on
        bool hidesWhole = false;            // when it sends such a piece
        bool noRanges = false;
        bool noLength = false;
        bool inChunks = false;              // which tell no length, but where the end is
    };

    class Server
    {
    public:
        using Route = std::function<Answer (const Request&)>;    // routes run one at a time, on the server's threads

        Server();
        virtual ~Server();

        // A path that ends with "/" takes all below it. The longest one wins; without any the status is 404.
        void route (const juce::String& path, Route);
        void serve (const juce::String& path, const std::string& bytes);
        void serveFolder (const juce::String& path, const juce::File& folder);

        void setFault (const juce::String& path, const Fault&);    // {}: none
        void setDown (bool);                                       // every connection is dropped without an answer

        juce::String host() const;                                 // "127.0.0.1:…"
        juce::String address (const juce::String& path) const      { return "http://" + host() + path; }
        std::vector<Request> requests (const juce::String& path = "/") const;    // so far, oldest first

    protected:
        void stop();    // before what the routes use is gone

    private:
        void listen();
        void converse (int client);
        Answer answer (const Request&);
        void send (int client, const Request&, const Answer&);
        Fault faultOf (const juce::String& path) const;    // locked

        int listener = -1, port = 0;
        std::thread listening;

        mutable std::mutex lock;
        std::mutex routing;
        std::condition_variable changed;
        std::map<juce::String, Route> routes;
        std::map<juce::String, Fault> faults;
        std::vector<Request> asked;
        std::set<int> clients;
        bool isDown = false;
    };

    // A port of the loopback address that no other test gets, for as long as this stands. A program may still listen there.
    class ReservedPort
    {
    public:
        ReservedPort();
        ~ReservedPort();
        JUCE_DECLARE_NON_COPYABLE (ReservedPort)

        int number = 0;

    private:
        const int handle;
    };
}
