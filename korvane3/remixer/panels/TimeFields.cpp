/*
 * Shows a count of frames as three editable two-digit fields and turns them back into frames. Both
 * ways go through ticks of a thirtieth of a second: showFrames rounds down to ticks, getFrames
 * rounds up to frames. An edit is first limited and rewritten, then reported through onEdit.
 */
#include <korvane3/remixer/panels/TimeFields.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int ticksPerSecond = 30, fieldWidth = 26;

// The roundings of both ways belong together: what is shown and read again stays the same frame.
static constexpr double tolerance = 0.001;

static constexpr double longest = 1e8;    // a damaged file may claim any length

TimeFields::TimeFields (const juce::String& name) : minutes (name + " minutes", "00"), seconds (name + " seconds", "00"), ticks (name + " ticks", "00")
{
    for (auto* field : { &minutes, &seconds, &ticks })
    {
        field->setInputRestriction (2, "0123456789");
        field->setEditable (true);
        field->setJustificationType (juce::Justification::centred);
        field->setFont (SkinSelector::getSkinInstance().getFont (12));
        field->setTitle (field->getName());
        field->onTextChange = [this] { edited(); };
        addAndMakeVisible (*field);
    }
}

void TimeFields::showTicks (int time)
{
    // Sends no notification, or writing the text would call edited again.
    const auto show = [] (KvMyLabel& field, int value) { field.setText (juce::String::formatted ("%02d", value), juce::dontSendNotification); };
    show (minutes, time / ticksPerSecond / 60);
    show (seconds, time / ticksPerSecond % 60);
    show (ticks, time % ticksPerSecond);
}

int TimeFields::getTicks() const
{
    // Limits each field by itself, without carrying: 01:75:40 is read as 01:59:29, which is 3599
    // ticks.
    const auto read = [] (const KvMyLabel& field, int limit) { return juce::jmin (field.getText().getIntValue(), limit); };
    return (read (minutes, 59) * 60 + read (seconds, 59)) * ticksPerSecond + read (ticks, ticksPerSecond - 1);
}

void TimeFields::edited()
{
    showTicks (getTicks());

    if (onEdit != nullptr)
        onEdit();
}

void TimeFields::showFrames (int frames, double fps)
{
    if (fps > tolerance)
        showTicks ((int) juce::jlimit (-longest, longest, (double) ticksPerSecond * frames / fps + tolerance));
}

// At 25 fps frame 7 is 8.4 ticks, shown as 8; 25 * 8 / 30 is 6.67, and rounding up gives 7 again.
// A rate of 0 gives 0.
int TimeFields::getFrames (double fps) const    { return (int) std::ceil (fps * getTicks() / ticksPerSecond - tolerance); }

void TimeFields::resized()
{
    auto area = getLocalBounds();

    for (auto* field : { &minutes, &seconds, &ticks })
    {
        field->setBounds (area.removeFromLeft (fieldWidth));
        // The gap is (88 - 3 * 26) / 2 = 5 pixels, and paint draws its colons with the same
        // formula.
        area.removeFromLeft ((width - 3 * fieldWidth) / 2);
    }
}

void TimeFields::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getSettingsHeaderTextColour().withMultipliedAlpha (isEnabled() ? 1.0f : 0.4f));
    g.setFont (SkinSelector::getSkinInstance().getFont (12));

    for (auto* field : { &minutes, &seconds })
        g.drawText (":", field->getRight(), 0, (width - 3 * fieldWidth) / 2, getHeight() - 1, juce::Justification::centred);
}
