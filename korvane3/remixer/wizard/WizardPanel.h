// A group of settings on a wizard's page: rows in a frame, with a title and a mark that explains them.
#pragma once

#include <korvane3/remixer/SettingsTable.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class WizardPanel : public juce::Component
{
public:
    WizardPanel (const juce::String& title, const juce::String& explanation = {});

    virtual int getNeededHeight() const;
    virtual int getGapAbove() const        { return 10; }    // to the panel before it
    virtual void refresh() {}              // its page is shown, or a panel has changed the item
    void endEdit()                         { table.endEdit(); }

    std::function<void()> onChange = [] {};    // the user has changed the item here

    void paint (juce::Graphics&) override;
    void resized() override;

protected:
    static constexpr int top = 22, bottom = 12, margin = 10, noteHeight = 34;

    void foldBelowFirstRow();              // an arrow, which stands in place of its caption, opens the others
    void addToggle (juce::Button&, int indent = 0);          // below the rows; its text stands beside it
    void setNote (const juce::String& text)    { note = text; }    // two lines below everything, for words that need them
    void setControlsLeft (int x)           { table.setCaptionWidth (x - margin - 5); }    // of the panel; by default 104

    virtual void paintBody (juce::Graphics&);
    juce::Rectangle<int> getBody() const   { return getLocalBounds().reduced (margin, 0).withTrimmedTop (19).withTrimmedBottom (margin); }

    SettingsTable table;

private:
    bool isFolded() const                  { return arrow.isVisible() && ! arrow.getToggleState(); }

    struct Toggle { juce::Button& button; int indent; };

    std::vector<Toggle> toggles;
    juce::String note;
    KvImageToggleButton arrow { "Show Settings" };
    KvToolTipBtn explanationMark { "Explanation" };
};

// Plays the item that a wizard works on. All pages show the same player, so that a volume once set stays.
class WizardPlayer : public WizardPanel
{
public:
    WizardPlayer() : WizardPanel ("Preview") {}

    virtual void Shutdown() = 0;           // the page is left

protected:
    void paintBody (juce::Graphics&) override;
};
