/*
 * Keeps a registry of action groups, which each group joins when it is constructed and leaves when
 * it is destroyed. An event is looked up there only when it is sent or asked about, so what
 * handles it can change while the program runs.
 */
#include <kit/KvEventHandler.h>

// Filled while the libraries load, and by tests.
static std::vector<const EventActions*>& allActions()
{
    // Local to the function, so that it exists before the first static group registers, whatever
    // the order in which source files are initialised.
    static std::vector<const EventActions*> all;
    return all;
}

EventActions::EventActions (std::initializer_list<Action> list) : actions (list)    { allActions().push_back (this); }
EventActions::~EventActions()                                                       { std::erase (allActions(), this); }

KvEventHandler* KvEventHandler::getInstance()
{
    static KvEventHandler router;
    return &router;
}

const EventActions::Action* KvEventHandler::find (Event::Id id)
{
    // Backwards, as push_back puts the newest group last. Within one group the first entry for an
    // event wins.
    for (auto group = allActions().rbegin(); group != allActions().rend(); ++group)
        for (const auto& action : (*group)->actions)
            if (action.id == id)
                return &action;

    return nullptr;
}

bool KvEventHandler::handleEvent (Event::Id id, EventData data)
{
    if (const auto* action = find (id))
    {
        action->run (data);
        return true;
    }

    juce::Logger::writeToLog ("Nothing carries out event 0x" + juce::String::toHexString (id));
    juce::LookAndFeel::getDefaultLookAndFeel().playAlertSound();    // as for a key whose command is greyed out
    return false;
}
