// Takes every user action, and every request to the application's logic, to the feature that carries it out. An event runs at
// once, on the sender's thread and inside the sender's call, and may send further events.
#pragma once

#include <kit/Events.h>
#include <toolkit/toolkit.h>
#include <typeindex>

class KvApplicationWindow;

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

// What a feature does with events. It says so beside its code, in a file for each subject, and nobody keeps a list:
//
//     static const EventActions actions
//     {
//         { Event::clearBatch,    clearBatch },
//         { Event::loadBatchList, [] (EventData path) { loadBatchList (path.valueOr<juce::String> ({})); } }
//     };
//
// Of several actions for one event the newest counts, so that a test can listen for a while.
class EventActions
{
public:
    struct Action
    {
        Action (Event::Id event, std::function<void()> act) : id (event), run ([act = std::move (act)] (EventData) { act(); }) {}
        Action (Event::Id event, std::function<void (EventData)> act) : id (event), run (std::move (act)) {}

        Event::Id id;
        std::function<void (EventData)> run;
    };

    EventActions (std::initializer_list<Action>);
    ~EventActions();
    JUCE_DECLARE_NON_COPYABLE (EventActions)

private:
    friend class KvEventHandler;
    const std::vector<Action> actions;
};

class KvEventHandler
{
public:
    static KvEventHandler* getInstance();

    // False when no feature carries the event out: the user hears that, and the log names it.
    bool handleEvent (Event::Id, EventData = {});
    static bool isHandled (Event::Id id)          { return find (id) != nullptr; }

    KvApplicationWindow* mainWindow = nullptr;    // not owned; while the program shows it

private:
    static const EventActions::Action* find (Event::Id);
};
