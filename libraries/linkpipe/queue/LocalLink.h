// A connection between two programs of one user, over the loopback address, in the frames of juce::InterprocessConnection. Unlike
// that class it never waits: a peer that stops in the middle of a message, or doesn't read, holds nobody up. Message thread.
#pragma once

#include <toolkit/toolkit.h>

class LocalLink : juce::Timer
{
public:
    // Null: nobody listens there, or another user does.
    static std::unique_ptr<LocalLink> connectTo (int port);
    ~LocalLink() override;

    void send (const juce::MemoryBlock&);

    // Either may delete the link.
    std::function<void (const juce::MemoryBlock&)> onMessage;
    std::function<void()> onLost;

    class Listener
    {
    public:
        Listener (int port, std::function<void (std::unique_ptr<LocalLink>)> onClient);
        ~Listener();
        JUCE_DECLARE_NON_COPYABLE (Listener)

        bool isOpen() const    { return handle >= 0; }

    private:
        int handle;
    };

private:
    explicit LocalLink (int handle);
    void timerCallback() override;
    void receive();

    const int handle;
    bool isLost = false;
    std::string received, unsent;
    JUCE_DECLARE_WEAK_REFERENCEABLE (LocalLink)
};
