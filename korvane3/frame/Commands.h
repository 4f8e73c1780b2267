// The commands of menus and keys. Each is a description: its number, its name in the menu, its key, what it does, and when.
#pragma once

#include <korvane3/data/state/KvStateManager.h>
#include <kit/KvEventHandler.h>
#include <concepts>

struct Command
{
    using Invocation = juce::ApplicationCommandTarget::InvocationInfo;

    // Most commands send one event. They can be used as soon as a feature carries that event out.
    struct Action
    {
        Action (Event::Id event) : isPossible ([event] { return KvEventHandler::isHandled (event); }),
                                   run ([event] (auto&) { KvEventHandler::getInstance()->handleEvent (event); }) {}

        template <std::invocable Function>
        Action (Function function) : run ([function] (auto&) { function(); }) {}

        template <std::invocable<const Invocation&> Function>
        Action (Function function) : run (function) {}

        std::function<bool()> isPossible = [] { return true; };
        std::function<void (const Invocation&)> run;
    };

    struct Keys : std::vector<juce::KeyPress>
    {
        using vector::vector;
        Keys (juce::KeyPress key) : vector { key } {}
    };

    int id = 0;                                              // 0: a line between commands, or a menu of its own
    juce::String name;
    Keys keys;
    Action action { [] {} };
    std::function<bool()> isEnabled = always;
    std::function<juce::String()> currentName = {};          // for a name that depends on what is shown; empty: not in the menu
    std::vector<Command> subMenu = {};
    juce::String whatItNeeds = {};                           // shown in place of its key while it can't be used

    juce::String getName() const                                          { return currentName != nullptr ? currentName() : name; }
    bool isInMenu() const                                                 { return id < 120 || id >= 200; }

    static bool always()                                                  { return true; }
    static Command line()                                                 { return {}; }
    static Command menu (const char* name, std::vector<Command> entries)  { return { .name = name, .subMenu = std::move (entries) }; }
};

using Commands = std::vector<Command>;

// The menus, in their order.
Commands fileCommands();
Commands editCommands();
Commands batchCommands();
Commands wizardCommands();
Commands windowCommands();
Commands helpCommands();
Commands programCommands();
Commands hiddenCommands();                                   // these have only keys

void toggleBothPanels();                                     // the left one and the batch list

// The key that the desktop's own shortcuts use.
inline juce::KeyPress commandAnd (int key, int otherModifiers = 0)
{
    return { key, juce::ModifierKeys::commandModifier | otherModifiers, 0 };
}

//---- Conditions that several commands share

inline bool isOnSettingsCard()    { return KvStateManager::getInstance()->getActiveWindowState() == kSettingsCard; }
inline bool hasBatchItems()       { return KvStateManager::getInstance()->doesBatchHaveItems(); }

// The batch list sorted by discs is only for looking.
inline bool areDiscsShown()       { constexpr int discs = 3; return KvStateManager::getInstance()->currentBatchViewType == discs; }
