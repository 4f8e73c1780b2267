/*
 * Lists what was chosen, each row with a function that refresh() calls for the current text, so
 * rows never hold stale copies. The table scrolls in a viewport above an optional box that asks
 * whether the settings become defaults.
 */
#include <korvane3/remixer/wizard/SettingSummary.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;

SettingSummary::SettingSummary (const String& title, const String& question, const String& name) : WizardPanel (title),
    nameOfDefaults (name), asDefault (question)
{
    table.onHeightChange = [this] { resized(); };
    // False: the viewport must not delete the table, which is a member of the panel.
    viewport.setViewedComponent (&table, false);
    viewport.setScrollBarsShown (true, false);
    // Ticked from the start. Without a question the box is hidden, and isDefault() is then false
    // in spite of the tick.
    asDefault.setToggleState (true, juce::dontSendNotification);
    asDefault.onClick = [this]
    {
        juce::Logger::writeToLog ("\t Set these settings as default for'" + nameOfDefaults
                                  + (isDefault() ? " is selected " : " is deselected "));
    };
    addAndMakeVisible (viewport);
    addChildComponent (asDefault);
    asDefault.setVisible (question.isNotEmpty());
}

void SettingSummary::addHeading (const String& title)    { table.setOpen (table.addHeading (title), true); }

void SettingSummary::addRow (const String& caption, std::function<String()> value)
{
    // A list keeps its elements in place, so labels already in the table stay valid as rows are
    // added.
    auto& row = rows.emplace_back();
    row.value = std::move (value);
    row.label.setFont (SkinSelector::getSkinInstance().getFont (12));
    row.label.setColour (juce::Label::backgroundColourId, juce::Colours::transparentBlack);
    row.label.setColour (juce::Label::outlineColourId, juce::Colours::transparentBlack);
    table.addRow (caption, { row.label });
}

void SettingSummary::refresh()
{
    for (auto& [value, label] : rows)
        label.setText (value(), juce::dontSendNotification);
}

void SettingSummary::resized()
{
    auto area = getLocalBounds().reduced (margin, 0).withTrimmedTop (top).withTrimmedBottom (margin);

    // Of the 40 pixels the box takes 4 to 24; paint() writes the name from 21 to 37.
    if (asDefault.isVisible())
        asDefault.setBounds (area.removeFromBottom (questionHeight).withTrimmedTop (4).withHeight (20));

    viewport.setBounds (area);

    // The table gives up the scroll bar's width only when its rows are higher than the view.
    const bool scrolls = table.getNeededHeight() > area.getHeight();
    table.setSize (area.getWidth() - (scrolls ? viewport.getScrollBarThickness() : 0), table.getNeededHeight());
}

void SettingSummary::paint (juce::Graphics& g)
{
    WizardPanel::paint (g);

    if (! asDefault.isVisible())
        return;

    g.setColour (asDefault.findColour (juce::ToggleButton::textColourId));
    g.setFont (SkinSelector::getSkinInstance().getFont (12));
    g.drawText (nameOfDefaults, asDefault.getX() + 24, asDefault.getBottom() - 3, asDefault.getWidth() - 24, 16,
                juce::Justification::centredLeft);
}
