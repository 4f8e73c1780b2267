// A group of settings on a wizard's page: rows in a frame, with a title and a mark that explains them.
#pragma once

#include <korvane3/remixer/SettingsTable.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class WizardPanel : public juce::Component
{
public:
    WizardPanel (const juce::String& title, const juce::String& explanation = {});

    virtual int getNeededHeight() const    { return top + table.getNeededHeight() + margin; }
    virtual void refresh() {}              // its page is shown
    void endEdit()                         { table.endEdit(); }

    void paint (juce::Graphics&) override;
    void resized() override;

protected:
    static constexpr int top = 20, margin = 10;

    SettingsTable table;

private:
    KvToolTipBtn explanationMark { "Explanation" };
};
