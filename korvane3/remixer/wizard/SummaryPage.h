// What the user chose on the pages of a wizard, row by row, and whether later items start with it.
#pragma once

#include <korvane3/remixer/wizard/WizardPanel.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/text/KvMyLabel.h>

class SettingSummary : public WizardPanel
{
public:
    // The question stands beside its box, above the name of those whose defaults the settings become. Without one there is no box.
    SettingSummary (const juce::String& title, const juce::String& question = {}, const juce::String& name = {});

    void setCaptionWidth (int width)        { rows.valuesLeft = width; }
    void addHeading (const juce::String& title)    { rows.add (title, {}); }
    void addRow (const juce::String& caption, std::function<juce::String()> value);
    bool isDefault() const                  { return asDefault.isVisible() && asDefault.getToggleState(); }

    int getNeededHeight() const override    { return 287; }      // more rows scroll
    void refresh() override;
    void resized() override;
    void paint (juce::Graphics&) override;

private:
    static constexpr int questionHeight = 40;

    struct Row
    {
        juce::String caption;
        std::function<juce::String()> value;                     // empty: the row is a heading
        KvMyLabel label { {}, {} };
        int y = 0;
    };

    struct Rows : Component
    {
        Row& add (const juce::String& caption, std::function<juce::String()> value);
        void resized() override;
        void paint (juce::Graphics&) override;

        std::list<Row> list;
        int valuesLeft = 100, neededHeight = 0;
    };

    const juce::String nameOfDefaults;
    Rows rows;
    juce::Viewport viewport;
    CheckButton asDefault;
};
