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

    void setCaptionWidth (int width)        { table.setCaptionWidth (width); }
    void addHeading (const juce::String&);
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
        std::function<juce::String()> value;
        KvMyLabel label { {}, {} };
    };

    const juce::String nameOfDefaults;
    std::list<Row> rows;
    juce::Viewport viewport;
    CheckButton asDefault;
};
