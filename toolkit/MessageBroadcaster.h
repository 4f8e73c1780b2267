// Tells listeners about a record, a text or a command word. Unlike juce::ChangeBroadcaster it never merges messages:
// each one arrives with its own record. Message thread only, except sendChangeMessage().
#pragma once

#include <toolkit/toolkit.h>

template <typename Record>
class MessageBroadcaster
{
public:
    struct Listener
    {
        virtual ~Listener() = default;
        virtual void changeListenerCallback (const Record&) = 0;
    };

    void addChangeListener (Listener* listener)       { listeners.add (listener); }
    void removeChangeListener (Listener* listener)    { listeners.remove (listener); }

    // A listener may delete the broadcaster.
    void sendSynchronousChangeMessage (const Record& record)
    {
        struct Gone
        {
            bool shouldBailOut() const    { return alive.expired(); }
            std::weak_ptr<bool> alive;
        };
        listeners.callChecked (Gone { life }, [&] (Listener& listener) { listener.changeListenerCallback (record); });
    }

    // From any thread; arrives on the message thread, unless this broadcaster is gone by then.
    void sendChangeMessage (Record record)
    {
        juce::MessageManager::callAsync ([this, alive = std::weak_ptr (life), record = std::move (record)]
                                         { if (! alive.expired()) sendSynchronousChangeMessage (record); });
    }

private:
    juce::ListenerList<Listener> listeners;
    std::shared_ptr<bool> life = std::make_shared<bool>();
};
