// Takes every user action, and every request to the application's logic, to one of seven delegates. An event runs at once, on
// the sender's thread and inside the sender's call; a delegate may send further events.
#pragma once

#include <kit/Events.h>
#include <toolkit/toolkit.h>
#include <typeindex>

class KvApplicationWindow;
class KvEventHandler;

// What an event carries: borrowed for the duration of the call, and handed out only as the type that was sent.
class EventData
{
public:
    EventData() = default;
    EventData (std::nullptr_t) {}

    template <typename Type>
    EventData (Type* toLend) : data (toLend), type (typeid (Type)) {}

    template <typename Type>
    Type* as() const
    {
        jassert (data == nullptr || type == typeid (Type));
        return type == typeid (Type) ? static_cast<Type*> (data) : nullptr;
    }

    template <typename Type>
    Type valueOr (Type otherwise) const
    {
        auto* value = as<Type>();
        return value != nullptr ? *value : otherwise;
    }

    bool isEmpty() const    { return data == nullptr; }

private:
    void* data = nullptr;
    std::type_index type = typeid (void);
};

class KvDelegate
{
public:
    virtual ~KvDelegate() = default;

    // A code that the delegate doesn't know does nothing.
    virtual void delegatedEvent (int code, juce::Component*, EventData) = 0;
};

class KvEventHandler : public juce::DeletedAtShutdown
{
public:
    static KvEventHandler* getInstance();    // message thread
    ~KvEventHandler() override;

    void handleEvent (int id, juce::Component* sender = nullptr, EventData = {});

    // The makers of the delegates, in the order of Event::delegates. The shell sets them before the first event; each router
    // makes its own delegates.
    using DelegateMaker = std::function<std::unique_ptr<KvDelegate> (KvEventHandler&)>;
    static void setDelegates (std::vector<DelegateMaker>);

    KvApplicationWindow* mainWindow = nullptr;    // not owned; from the start-up event to the shutdown event

private:
    KvEventHandler();

    std::vector<std::unique_ptr<KvDelegate>> delegates;
    static KvEventHandler* instance;
};
