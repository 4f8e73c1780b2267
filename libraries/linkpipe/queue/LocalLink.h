// A connection between two programs of one user, over the loopback address, in the frames of juce::InterprocessConnection. Unlike
// that class it never waits: a peer that stops in the middle of a message, or doesn't read, holds nobody up. Whatever is no frame ends
// it. Message thread.
#pragma once

#include <toolkit/toolkit.h>

class LocalLink : juce::Timer
{
public:
    // Null: nobody listens there, or another user does. The secret is the first message, which a program that isn't ours doesn't get.
    static std::unique_ptr<LocalLink> connectTo (int port, const juce::String& secret);
    ~LocalLink() override;

    void send (const juce::MemoryBlock&);

    // Either may delete the link.
    std::function<void (const juce::MemoryBlock&)> onMessage;
    std::function<void()> onLost;

    // Any process and any web page can connect: only who says the secret becomes a client.
    class Listener
    {
    public:
        Listener (const juce::String& secret, std::function<void (std::unique_ptr<LocalLink>)> onClient);
        ~Listener();
        JUCE_DECLARE_NON_COPYABLE (Listener)

        int getPort() const    { return port; }    // a free one; 0: there is none

    private:
        void accept();
        void hear (const LocalLink& stranger, const juce::MemoryBlock& message);
        std::unique_ptr<LocalLink> take (const LocalLink& stranger);

        const juce::String secret;
        const std::function<void (std::unique_ptr<LocalLink>)> onClient;
        const int handle;
        int port = 0;
        std::deque<std::unique_ptr<LocalLink>> strangers;
    };

private:
    explicit LocalLink (int handle);
    void timerCallback() override;
    void receive();
    void lose();

    static constexpr juce::uint32 longestMessage = 10 * 1024 * 1024 - 1;

    const int handle;
    bool isLost = false;
    juce::uint32 longestBody = longestMessage;
    std::string received, unsent;
    JUCE_DECLARE_WEAK_REFERENCEABLE (LocalLink)
};
