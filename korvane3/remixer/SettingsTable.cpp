#include <korvane3/remixer/SettingsTable.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

class SettingsTable::Heading : public juce::Button
{
public:
    explicit Heading (const juce::String& title) : Button (title)
    {
        setClickingTogglesState (true);
        setToggleState (true, juce::dontSendNotification);
        setMouseClickGrabsKeyboardFocus (false);
    }

    void paintButton (juce::Graphics& g, bool isOver, bool) override
    {
        const auto arrow = getToggleState() ? "arrow_down.png"_skin.get() : "arrow_normal.png"_skin.get();
        g.fillAll (theSkin().getEffectsMainHeadingBgColour().brighter (isOver ? 0.1f : 0.0f));
        g.setOpacity (1);
        g.drawImageAt (arrow, 7 - arrow.getWidth() / 2, (getHeight() - arrow.getHeight()) / 2);
        g.setColour (theSkin().getEffectsSelectionTextColour());
        g.setFont (theSkin().getFont (12));
        g.drawText (getName(), getLocalBounds().withTrimmedLeft (textStart), juce::Justification::centredLeft);
    }

    static constexpr int textStart = 15;
    bool isShown = true;
};

SettingsTable::SettingsTable() = default;
SettingsTable::~SettingsTable() = default;

SettingsTable::Heading& SettingsTable::addHeading (const juce::String& title)
{
    auto& heading = *headings.emplace_back (std::make_unique<Heading> (title));
    lines.push_back ({ &heading, nullptr });
    lastHeading = &heading;
    addAndMakeVisible (heading);
    heading.onClick = [this]
    {
        resized();

        if (onHeightChange != nullptr)
            onHeightChange();
    };
    return heading;
}

SettingsTable::Row& SettingsTable::addRow (const juce::String& caption, std::vector<Control> controls)
{
    auto& row = *rows.emplace_back (std::make_unique<Row> (Row { caption, std::move (controls), lastHeading }));
    lines.push_back ({ nullptr, &row });

    for (auto& control : row.controls)
    {
        addAndMakeVisible (control.component);

        if (control.component.getTitle().isEmpty())
            control.component.setTitle (caption);
    }

    return row;
}

void SettingsTable::clear()
{
    lines.clear();
    rows.clear();
    headings.clear();
    lastHeading = nullptr;
}

void SettingsTable::setShown (Row& row, bool shown)
{
    row.isShown = shown;
    resized();
}

void SettingsTable::setShown (Heading& heading, bool shown)
{
    heading.isShown = shown;
    resized();
}

void SettingsTable::setCaption (Row& row, const juce::String& caption)
{
    row.caption = caption;
    repaint();
}

bool SettingsTable::isOpen (const Heading& heading) const    { return ! heading.isShown || heading.getToggleState(); }

void SettingsTable::setOpen (Heading& heading, bool open)
{
    heading.setToggleState (open, juce::dontSendNotification);
    resized();
}

bool SettingsTable::isVisible (const Line& line) const
{
    return line.heading != nullptr ? line.heading->isShown : line.row->isShown && (line.row->heading == nullptr || isOpen (*line.row->heading));
}

void SettingsTable::endEdit()
{
    auto* focused = getCurrentlyFocusedComponent();

    if (auto* field = focused != nullptr && isParentOf (focused) ? focused->findParentComponentOfClass<juce::Label>() : nullptr)
        field->hideEditor (false);
}

int SettingsTable::getNeededHeight() const
{
    return rowHeight * (int) std::count_if (lines.begin(), lines.end(), [this] (auto& line) { return isVisible (line); });
}

void SettingsTable::resized()
{
    int y = 0;

    for (const auto& line : lines)
    {
        const bool visible = isVisible (line);
        juce::Rectangle<int> area (0, y, getWidth(), rowHeight);

        if (line.heading != nullptr)
        {
            line.heading->setVisible (visible);
            line.heading->setBounds (area.withTrimmedBottom (1));
        }
        else
        {
            constexpr int gap = 5;
            const auto& controls = line.row->controls;
            int left = getWidth() - getMiddle() - gap * ((int) controls.size() + 1);

            for (auto& control : controls)
                left -= control.width;

            area.setLeft (getMiddle());

            for (auto& control : controls)
            {
                const auto width = control.width > 0 ? control.width : juce::jmax (0, left);
                control.component.setVisible (visible);
                area.removeFromLeft (gap);
                control.component.setBounds (area.removeFromLeft (width).withSizeKeepingCentre (width, controlHeight));
            }
        }

        if (visible)
            y += rowHeight;
    }

    repaint();
}

void SettingsTable::paint (juce::Graphics& g)
{
    g.setFont (theSkin().getFont (12));
    int y = 0;

    for (const auto& line : lines)
    {
        if (! isVisible (line))
            continue;

        if (line.row != nullptr)
        {
            const int left = line.row->heading != nullptr && line.row->heading->isShown ? Heading::textStart : indent;
            g.setColour (theSkin().getSettingsHeaderTextColour());
            g.drawText (line.row->caption, left, y, getMiddle() - left - 3, rowHeight - 1, juce::Justification::centredLeft);
            g.setColour (theSkin().getLinesDrawnColour());
            g.fillRect (getMiddle(), y, 1, rowHeight);
        }

        y += rowHeight;
        g.setColour (theSkin().getLinesDrawnColour());
        g.fillRect (0, y - 1, getWidth(), 1);
    }
}
