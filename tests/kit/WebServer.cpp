/*
 * Answers HTTP requests on the local machine with whatever the test's function returns. The
 * constructor listens and starts the thread, run() takes one connection after the other, and
 * serve() reads one request, asks the function and sends its reply. The function therefore runs on
 * the server's thread and not on the test's.
 */
#include <testkit/WebServer.h>

namespace test
{
    WebServer::WebServer (std::function<Answer (const Request&)> a)
        : Thread ("web server"), answer (std::move (a))
    {
        // Port 0 lets the system choose a free one, which address() asks for later.
        listener.createListener (0, "127.0.0.1");
        startThread();
    }

    WebServer::~WebServer()
    {
        // The order matters: the flag is set first, closing the listener then ends the wait for a
        // connection, and only then can the thread be awaited without a limit.
        signalThreadShouldExit();
        listener.close();
        stopThread (-1);
    }

    juce::String WebServer::address (const juce::String& path) const
    {
        return "http://127.0.0.1:" + juce::String (listener.getBoundPort()) + "/" + path;
    }

    void WebServer::run()
    {
        while (! threadShouldExit())
            if (const std::unique_ptr<juce::StreamingSocket> client { listener.waitForNextConnection() })
                serve (*client);
    }

    void WebServer::serve (juce::StreamingSocket& client)
    {
        std::string received;
        std::size_t head = std::string::npos, bodySize = 0;
        std::array<char, 4096> block;

        // Reads on until the head and the announced body are there: with the head ending at 100
        // and a body of 20 bytes, 124 are needed.
        while (head == std::string::npos || received.size() < head + 4 + bodySize)
        {
            const int size = client.waitUntilReady (true, 10000) == 1 ? client.read (block.data(), int (block.size()), false) : 0;

            // Ten seconds of silence, a closed connection and an error all end here, without an
            // answer.
            if (size <= 0)
                return;

            received.append (block.data(), std::size_t (size));

            // Without a Content-Length the text after it is empty, which counts as 0.
            if (head == std::string::npos && (head = received.find ("\r\n\r\n")) != std::string::npos)
                bodySize = std::size_t (juce::String (received.substr (0, head)).fromFirstOccurrenceOf ("Content-Length:", false, true).getIntValue());
        }

        const auto line = juce::StringArray::fromTokens (juce::String (received.substr (0, received.find ("\r\n"))), " ", {});
        const auto reply = answer ({ line[0], line[1], juce::String::fromUTF8 (received.data() + head + 4, int (bodySize)) });
        auto body = reply.text.toStdString();

        if (juce::MemoryBlock data; reply.file.loadFileAsData (data))
            body.assign (data.begin(), data.end());

        // Ten bytes of body with five missing are announced as 15; the connection closes after
        // ten.
        const auto text = "HTTP/1.1 " + std::to_string (reply.status) + " -\r\nConnection: close\r\nContent-Length: "
                          + std::to_string (body.size() + std::size_t (reply.missing)) + "\r\n\r\n" + body;

        for (std::size_t sent = 0; sent < text.size() && client.waitUntilReady (false, 10000) == 1;)    // the socket no longer blocks
            if (const int size = client.write (text.data() + sent, int (text.size() - sent)); size > 0)
                sent += std::size_t (size);
            else
                break;
    }
}
