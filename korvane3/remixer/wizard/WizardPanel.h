// A group of settings on a wizard's page: rows in a frame, with a title and a mark that explains them.
#pragma once

#include <korvane3/remixer/SettingsTable.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class WizardPanel : public juce::Component
{
public:
    WizardPanel (const juce::String& title, const juce::String& explanation = {});

    virtual int getNeededHeight() const    { return top + (isFolded() ? SettingsTable::rowHeight + 1 : table.getNeededHeight()) + margin; }
    virtual void refresh() {}              // its page is shown, or a panel has changed the item
    void endEdit()                         { table.endEdit(); }

    std::function<void()> onChange = [] {};    // the user has changed the item here

    void paint (juce::Graphics&) override;
    void resized() override;

protected:
    static constexpr int top = 20, margin = 10;

    void foldBelowFirstRow();              // an arrow opens the others

    SettingsTable table;

private:
    bool isFolded() const                  { return arrow.isVisible() && ! arrow.getToggleState(); }

    KvImageToggleButton arrow { "Show Settings" };
    KvToolTipBtn explanationMark { "Explanation" };
};

// Plays the item that a wizard works on. All pages show the same player, so that a volume once set stays.
class WizardPlayer : public WizardPanel
{
public:
    WizardPlayer() : WizardPanel ("Preview") {}

    virtual void Shutdown() = 0;           // the page is left
};
