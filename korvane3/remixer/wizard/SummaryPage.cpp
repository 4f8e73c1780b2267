#include <korvane3/remixer/wizard/SummaryPage.h>
#include <widgetry/skin/SkinLookAndFeel.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;

SettingSummary::SettingSummary (const String& title, const String& question, const String& name) : WizardPanel (title),
    nameOfDefaults (name), asDefault (question)
{
    viewport.setViewedComponent (&rows, false);
    viewport.setScrollBarsShown (true, false);
    asDefault.setToggleState (true, juce::dontSendNotification);
    asDefault.getProperties().set (SkinLookAndFeel::captionHeight, 12.0f);    // as the name below it
    asDefault.onClick = [this]
    {
        juce::Logger::writeToLog ("\t Set these settings as default for'" + nameOfDefaults
                                  + (isDefault() ? " is selected " : " is deselected "));
    };
    addAndMakeVisible (viewport);
    addChildComponent (asDefault);
    asDefault.setVisible (question.isNotEmpty());
}

void SettingSummary::addRow (const String& caption, std::function<String()> value)
{
    auto& row = rows.add (caption, std::move (value));
    row.label.setTitle (caption);
    row.label.setFont (SkinSelector::getSkinInstance().getFont (12));
    row.label.setColour (juce::Label::backgroundColourId, juce::Colours::transparentBlack);
    row.label.setColour (juce::Label::outlineColourId, juce::Colours::transparentBlack);
    rows.addAndMakeVisible (row.label);
}

void SettingSummary::refresh()
{
    for (auto& row : rows.list)
        if (row.value != nullptr)
            row.label.setText (row.value(), juce::dontSendNotification);
}

void SettingSummary::resized()
{
    auto area = getBody();

    if (asDefault.isVisible())
        asDefault.setBounds (area.removeFromBottom (questionHeight).withTrimmedTop (4).withHeight (20));

    viewport.setBounds (area);

    const bool scrolls = rows.neededHeight > area.getHeight();
    rows.setSize (area.getWidth() - (scrolls ? viewport.getScrollBarThickness() : 0), rows.neededHeight);
}

//---- The rows

static constexpr int headingHeight = 18, rowHeight = 17;

SettingSummary::Row& SettingSummary::Rows::add (const String& caption, std::function<String()> value)
{
    constexpr int gap = 2;    // around a heading
    auto& row = list.emplace_back();
    row.caption = caption;
    row.value = std::move (value);
    row.y = neededHeight + (list.size() > 1 && row.value == nullptr ? gap : 0);
    neededHeight = row.y + (row.value == nullptr ? headingHeight + gap : rowHeight);
    return row;
}

void SettingSummary::Rows::resized()
{
    for (auto& row : list)
        row.label.setBounds (valuesLeft, row.y, getWidth() - valuesLeft, rowHeight);
}

void SettingSummary::Rows::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    constexpr int left = 10;
    g.setFont (skin.getFont (12));

    for (const auto& row : list)
    {
        const bool isHeading = row.value == nullptr;

        if (isHeading)
        {
            g.setColour (skin.getSlidewispsSummaryHeadingBgColour());
            g.fillRect (0, row.y, getWidth(), headingHeight);
        }

        g.setColour (isHeading ? skin.getSlidewispsSummaryHeadingTextColour() : skin.getBrowserNormalTextColour());
        g.drawText (row.caption, left, row.y, valuesLeft - left, isHeading ? headingHeight : rowHeight, juce::Justification::centredLeft);

        if (! isHeading)
            g.drawText (":", valuesLeft - 10, row.y, 10, rowHeight, juce::Justification::centredLeft);
    }
}

void SettingSummary::paint (juce::Graphics& g)
{
    WizardPanel::paint (g);

    if (! asDefault.isVisible())
        return;

    g.setColour (asDefault.findColour (juce::ToggleButton::textColourId));
    g.setFont (SkinSelector::getSkinInstance().getFont (12));
    g.drawText (nameOfDefaults, asDefault.getX() + 25, asDefault.getBottom() - 3, asDefault.getWidth() - 25, 16,
                juce::Justification::centredLeft);
}
