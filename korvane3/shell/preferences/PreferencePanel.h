// What the pages of the preferences dialog are made of: framed groups of controls, and check boxes for single settings.
#pragma once

#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/buttons/CheckButton.h>

class PreferencePanel : public juce::Component, juce::FocusChangeListener
{
public:
    ~PreferencePanel() override    { juce::Desktop::getInstance().removeFocusChangeListener (this); }

    // The user ends the dialog with OK, or in any other way.
    virtual void update()    {}
    virtual void cancel()    {}

    // The controls lie below each other, so that the panel knows its height for any width.
    int getHeightNeeded() const    { return heightNeeded; }

    // Stays in view below the panel while that scrolls.
    virtual juce::Component* getFoot()    { return nullptr; }

    void paint (juce::Graphics&) override;
    bool keyPressed (const juce::KeyPress&) override;

protected:
    static constexpr int margin = 10, indent = 30, rowHeight = 25;
    static constexpr int boxInset = 4;    // check boxes are drawn at the top of their bounds

    explicit PreferencePanel (int height) : heightNeeded (height)    { juce::Desktop::getInstance().addFocusChangeListener (this); }

    static GeneralPreferences& preferences()    { return KvUserPreferences::getInstance()->general(); }

    // The caption interrupts the upper line of the frame, `y` from the top.
    void addGroup (const juce::String& caption, int y, int height)    { groups.push_back ({ caption, y, height }); }

    // Shows the value now, and `update` of this panel stores what the user made of it.
    CheckButton& addSwitch (const juce::String& caption, bool& setting, int y);
    void updateSwitches();
    void setAllSwitches (bool on);

    bool arrowsGoRound = false;    // from the last check box to the first
    float captionHeight = 15;      // of the groups

private:
    void globalFocusChanged (juce::Component*) override;

    struct Group
    {
        juce::String caption;
        int y, height;
    };

    struct Switch
    {
        std::unique_ptr<CheckButton> box;
        bool& setting;
    };

    const int heightNeeded;
    std::vector<Group> groups;
    std::vector<Switch> switches;
};
