// Describes and carries out every command of menus and keys. What can be used is asked anew each time a menu opens or a key is
// pressed.
#pragma once

#include <korvane3/frame/Commands.h>

class KvApplicationCommandTarget : public juce::ApplicationCommandTarget
{
public:
    KvApplicationCommandTarget();

    struct Menu
    {
        const char* name;
        Commands commands;
    };

    const std::vector<Menu>& getMenus() const    { return menus; }

    static bool canPerform (const Command&);

    ApplicationCommandTarget* getNextCommandTarget() override    { return nullptr; }
    void getAllCommands (juce::Array<juce::CommandID>&) override;
    void getCommandInfo (juce::CommandID, juce::ApplicationCommandInfo&) override;
    bool perform (const InvocationInfo&) override;

private:
    void index (const Commands&);

    const std::vector<Menu> menus;
    const Commands hidden;
    std::map<int, const Command*> byId;
};
