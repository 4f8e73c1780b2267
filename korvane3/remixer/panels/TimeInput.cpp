/*
 * Converts between frames at any rate and a time in minutes, seconds and thirtieths, both as
 * editable fields and as plain text. ticksOf does the conversion for showFrames and textOf, and
 * getFrames is its counterpart for what the user typed. Edits are limited, written back and then
 * passed on through onEdit.
 */
#include <korvane3/remixer/panels/TimeInput.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int ticksPerSecond = 30, fieldWidth = 26;

// The roundings of both ways belong together: what is shown and read again stays the same frame.
static constexpr double tolerance = 0.001;

static constexpr double longest = 1e8;    // a damaged file may claim any length

static int ticksOf (int frames, double fps)
{
    // The limit keeps the cast within an int. The added tolerance saves a quotient that comes out
    // just below a whole tick, such as 14.9999999 for frame 12 at 24 fps, from being cut to 14.
    return fps > tolerance ? (int) juce::jlimit (-longest, longest, (double) ticksPerSecond * frames / fps + tolerance) : 0;
}

TimeFields::TimeFields (const juce::String& name) : minutes (name + " minutes", "00"), seconds (name + " seconds", "00"),
    ticks (name + " ticks", "00")
{
    for (auto* field : { &minutes, &seconds, &ticks })
    {
        field->setInputRestriction (2, "0123456789");
        field->setEditable (true);
        field->setJustificationType (juce::Justification::centred);
        field->setFont (SkinSelector::getSkinInstance().getFont (12));
        field->setTitle (field->getName());
        field->setTooltip (meaningOf (*field));
        field->onTextChange = [this] { edited(); };
        addAndMakeVisible (*field);
    }
}

juce::String TimeFields::meaningOf (const KvMyLabel& field) const
{
    // Compares addresses, so it must be given one of the three members, not a copy.
    return &field == &minutes ? "Minutes" : &field == &seconds ? "Seconds" : "Thirtieths of a second";
}

void TimeFields::setHint (const juce::String& hint)
{
    setTooltip (hint);

    // Starts from meaningOf each time, so a second hint replaces the first instead of adding to
    // it.
    for (auto* field : { &minutes, &seconds, &ticks })
        field->setTooltip (meaningOf (*field) + "\n" + hint);
}

juce::String TimeFields::textOf (int frames, double fps)
{
    // Without a rate ticksOf gives 0 and the text is 00:00:00, whereas showFrames leaves its
    // fields alone.
    const auto time = ticksOf (frames, fps);
    return juce::String::formatted ("%02d:%02d:%02d", time / ticksPerSecond / 60, time / ticksPerSecond % 60, time % ticksPerSecond);
}

void TimeFields::showTicks (int time)
{
    const auto show = [] (KvMyLabel& field, int value)
    {
        field.setText (juce::String::formatted ("%02d", value), juce::dontSendNotification);
    };
    show (minutes, time / ticksPerSecond / 60);
    show (seconds, time / ticksPerSecond % 60);
    show (ticks, time % ticksPerSecond);
}

int TimeFields::getTicks() const
{
    const auto read = [] (const KvMyLabel& field, int limit) { return juce::jmin (field.getText().getIntValue(), limit); };
    return (read (minutes, 59) * 60 + read (seconds, 59)) * ticksPerSecond + read (ticks, ticksPerSecond - 1);
}

void TimeFields::edited()
{
    // Puts the limited values into the fields before onEdit, so that a listener finds the text and
    // getFrames in agreement.
    showTicks (getTicks());

    if (onEdit != nullptr)
        onEdit();
}

void TimeFields::showFrames (int frames, double fps)
{
    if (fps > tolerance)
        showTicks (ticksOf (frames, fps));
}

// Subtracting the tolerance keeps a product just above a whole frame from being rounded up to the
// next. At 29.97 fps frame 100 shows as 100 ticks, which give 99.9 and so 100 again.
int TimeFields::getFrames (double fps) const    { return (int) std::ceil (fps * getTicks() / ticksPerSecond - tolerance); }

void TimeFields::resized()
{
    auto area = getLocalBounds();

    for (auto* field : { &minutes, &seconds, &ticks })
    {
        field->setBounds (area.removeFromLeft (fieldWidth));
        area.removeFromLeft ((width - 3 * fieldWidth) / 2);
    }
}

void TimeFields::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getPopUpMenuTextColour().withMultipliedAlpha (isEnabled() ? 1.0f : 0.4f));
    g.setFont (SkinSelector::getSkinInstance().getFont (12));

    // Each colon starts at the right edge of its field, so resized must have placed the fields.
    for (auto* field : { &minutes, &seconds })
        g.drawText (":", field->getRight(), 0, (width - 3 * fieldWidth) / 2, getHeight() - 1, juce::Justification::centred);
}
