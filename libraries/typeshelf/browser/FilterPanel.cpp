/*
 * Lists filters as rows that scroll and adds up the chosen ones into one number for the service.
 * setFilters() rebuilds the rows, first the browser's own, then those on offer, and ends in
 * refresh(), which adapts them to the filter mode and the customer and lays them out. Normally the
 * user ticks rows and a button calls onApply; with extra filters in mode 2 a click on a row does
 * so at once and unticks the others. The owner must set the callbacks before the user can click.
 */
#include <typeshelf/browser/FilterPanel.h>
#include <typeshelf/CustomerSession.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;

// The height of the button strip is used by both resized() and paint(), so that the dividing line
// stays at its upper edge.
static constexpr int rowHeight = 24, buttonsHeight = 40;

// Where a click applies it at once there is nothing to tick, and the whole row is lit.
struct FilterBox : juce::ToggleButton
{
    void paintButton (juce::Graphics& g, bool isOver, bool isDown) override
    {
        if (isTicked)
            return ToggleButton::paintButton (g, isOver, isDown);

        auto& skin = SkinSelector::getSkinInstance();
        g.setFont (skin.getFont (13));
        g.setColour (isOver || getToggleState() ? skin.getSettingsHeadingSelectedTextColour() : findColour (textColourId));
        g.drawText (getButtonText(), getLocalBounds(), juce::Justification::centredLeft);
    }

    bool isTicked = true;
};

struct FilterPanel::Row : juce::Component
{
    void paint (juce::Graphics& g) override
    {
        if (isChosen() && ! box.isTicked)
            g.fillAll (SkinSelector::getSkinInstance().getPopUpMenuBackgroundHighlightColour());
    }

    // A box has no entry with the id 0.
    int getValue() const    { return ! members.isVisible() ? value : members.getSelectedId() == addsNothing ? 0 : members.getSelectedId(); }
    // A hidden row doesn't count, even if its box is still ticked, as when the customer is no
    // longer one who may see it.
    bool isChosen() const   { return isVisible() && box.getToggleState(); }

    void resized() override
    {
        auto area = getLocalBounds().reduced (8, 2);
        back.setBounds (area.withWidth (120));
        // Taking the box's part off `area` moves the members to its right: by 24 with a tick, by
        // nothing without one.
        box.setBounds (members.isVisible() ? area.removeFromLeft (box.isTicked ? 24 : 0) : area);
        members.setBounds (area.withWidth (juce::jmin (170, area.getWidth())));
    }

    // Stands in the box for a member whose value is 0; getValue() turns it back before it is added
    // up.
    static constexpr int addsNothing = std::numeric_limits<int>::min();
    FilterBox box;
    juce::ComboBox members;
    LinkButton back { {} };
    int value = 0;
    bool isExtra = false, isAdminType = false;
};

FilterPanel::FilterPanel (bool offersSuggestions)
{
    // The list is a member, so the viewport mustn't delete it.
    viewport.setViewedComponent (&list, false);
    viewport.setScrollBarsShown (true, false);
    addAndMakeVisible (viewport);
    addAndMakeVisible (filterButton);
    addChildComponent (suggestButton);
    suggestButton.setVisible (offersSuggestions);
    filterButton.onClick = [this] { onApply(); };
    suggestButton.onClick = [this] { onSuggest(); };
}

// Defined here because the header only declares Row, and deleting the rows needs the whole type.
FilterPanel::~FilterPanel() = default;

bool FilterPanel::appliesAtOnce() const    { return ! extraFilters.empty() && mode == 2; }

void FilterPanel::AddExtraFilter (const String& name, int key)
{
    extraFilters[key] = name;
    // Builds new rows, so ticks are lost. Passing the member itself is harmless: assigning a
    // vector to itself leaves it as it is.
    setFilters (filters);
}

void FilterPanel::ClearExtraFilter()
{
    extraFilters.clear();
    setFilters (filters);
}

FilterPanel::Row& FilterPanel::addRow (const String& name, int value, bool isExtra)
{
    auto& row = *rows.add (new Row());
    row.value = value;
    row.isExtra = isExtra;
    row.box.setButtonText (name);
    row.box.setName (name);
    // The row owns both controls, so the reference lives as long as they can call. Choosing a
    // member counts as a click on its row.
    row.box.onClick = row.members.onChange = [this, &row] { changed (row); };
    row.addAndMakeVisible (row.box);
    list.addChildComponent (row);
    return row;
}

void FilterPanel::setFilters (const std::vector<FilterStructure>& offered)
{
    filters = offered;
    rows.clear();

    for (auto& [key, name] : extraFilters)
        addRow (name, key, true);

    // Only the extra filters have rows so far, so without them there is no first one. Its box
    // stays hidden and unticked, and a link takes its place.
    if (auto* first = rows.getFirst())
    {
        first->box.setVisible (false);
        first->back.setButtonText (first->box.getName());
        first->back.onClick = [this] { onBack(); };
        first->addAndMakeVisible (first->back);
    }

    for (auto& filter : filters)
    {
        auto& row = addRow (filter.name, filter.value == 1 ? 0 : filter.value, false);    // 1 stands for all
        row.isAdminType = filter.isAdminType;

        if (filter.isAdminType)
            row.box.setColour (juce::ToggleButton::textColourId, juce::Colours::green);

        for (auto& member : filter.members)
        {
            const int id = member.value != 0 ? member.value : Row::addsNothing;

            // ComboBox wants ids that are unique and not 0, so of members with the same value only
            // the first named one is entered.
            if (member.name.isNotEmpty() && row.members.indexOfItemId (id) < 0)
                row.members.addItem (member.name, id);
        }

        // Without notification, or building the rows would call changed() and might apply a
        // filter.
        row.members.setSelectedItemIndex (0, juce::dontSendNotification);
        row.addChildComponent (row.members);
        row.members.setVisible (filter.isExclusive);
    }

    refresh();
}

void FilterPanel::refresh()
{
    const auto& customer = GeneralUtils::GetCustomerInstance();
    // Stores the new mode and compares the old one with it. This must come before the loop, where
    // appliesAtOnce() reads `mode`.
    const bool isOtherMode = std::exchange (mode, GeneralUtils::browsing().filterMode) != GeneralUtils::browsing().filterMode;

    for (auto* row : rows)
    {
        row->setVisible (! row->isAdminType || (customer && customer->AccountType()));
        row->box.isTicked = ! appliesAtOnce();
        // Called directly, because a change of isTicked moves the controls without changing the
        // row's size.
        row->resized();

        // Several ticks from the other mode would make no sense where one row at a time applies.
        if (isOtherMode && ! extraFilters.empty())
            row->box.setToggleState (false, juce::dontSendNotification);
    }

    filterButton.setVisible (! appliesAtOnce());
    resized();
    repaint();
}

void FilterPanel::changed (Row& row)
{
    if (! appliesAtOnce())
        return;

    for (auto* other : rows)
    {
        // The clicked row is set again, so a second click on it doesn't switch it off. The row
        // paints the highlight behind its box and therefore needs a repaint of its own.
        other->box.setToggleState (other == &row, juce::dontSendNotification);
        other->repaint();
    }

    onApply();
}

int FilterPanel::GetFilterOption() const
{
    // Unsigned, because a sum that overflows then wraps instead of being undefined. Rows worth 4
    // and 8 give 12; extra filters are left to isExtraChosen().
    unsigned sum = 0;

    for (auto* row : rows)
        sum += row->isChosen() && ! row->isExtra ? unsigned (row->getValue()) : 0;

    return int (sum);
}

bool FilterPanel::isExtraChosen (const String& name) const
{
    return std::ranges::any_of (rows, [&] (auto* row) { return row->isExtra && row->isChosen()
                                                         && row->box.getName().equalsIgnoreCase (name); });
}

void FilterPanel::resized()
{
    auto area = getLocalBounds();
    filterButton.setBounds (getWidth() / 2 - 44, getHeight() - 30, 87, 21);
    suggestButton.setBounds (getWidth() - 87, getHeight() - 71, 87, 21);
    area.removeFromBottom (suggestButton.isVisible() ? 71 : filterButton.isVisible() ? buttonsHeight : 0);
    viewport.setBounds (area);
    int y = 4;

    for (auto* row : rows)
    {
        row->setBounds (0, y, area.getWidth(), rowHeight);
        // A hidden row takes no height, so the next one moves up: two visible rows end at 4 + 24 +
        // 24 = 52, which becomes the height to scroll.
        y += row->isVisible() ? rowHeight : 0;
    }

    list.setSize (area.getWidth(), y);
}

void FilterPanel::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getColour (ground));

    if (! filterButton.isVisible())
        return;

    g.setColour (skin.getPrefTabComOuterLineColour());
    g.fillRect (0, getHeight() - buttonsHeight, getWidth(), 1);
    g.setColour (skin.getPrefTabComInnerLineColour());
    g.fillRect (0, getHeight() - buttonsHeight + 1, getWidth(), 1);
}
