/*
 * Shows a line's filters either as a list box over K4FilterDataManager or as the line's own tree,
 * and reports each change of choice through onChange. In category mode the list's selected row is
 * the choice and arrives in selectedRowsChanged(); in filter mode the choice is the ticks, changed
 * by tick() or the menu, and the selected row only marks the place of the keys. Category mode puts
 * one extra row on top, so list rows are turned into filter rows by subtracting rowsAbove().
 * load() has to come first, since it sets the owner that arrows are sent to.
 */
#include <korvane3/browser/library/FilterList.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/skin/StateImages.h>

K4FilterListBoxHolder::K4FilterListBoxHolder()
{
    list.setRowHeight (20);
    list.setColour (juce::ListBox::backgroundColourId, juce::Colours::transparentBlack);
    list.setColour (juce::ListBox::outlineColourId, juce::Colours::transparentBlack);
    list.addMouseListener (this, true);
    addAndMakeVisible (list);
}

K4FilterListBoxHolder::~K4FilterListBoxHolder()    { list.setModel (nullptr); }

void K4FilterListBoxHolder::load (K4BaseProductBrowserController& line, bool keepsChoice)
{
    // Read before SetFilterData() below replaces the filters. With ids 4 and 7 chosen and new rows
    // 7 and 9, 7 is chosen again and 4 is dropped.
    const auto chosen = keepsChoice ? filters.GetSelectedFilterIndex() : std::vector<int>();

    // A tree is made or given up only here; when the choice is kept, the same tree loads again and
    // can keep its own ticks.
    if (! keepsChoice)
        tree = line.newFilterTree();

    auto rows = tree == nullptr ? line.getFilters() : std::vector<K4FilterDataManager::FilterData>();

    for (auto& row : rows)
        row.isSelected = row.isSelected || std::find (chosen.begin(), chosen.end(), row.filterId) != chosen.end();

    filters.SetFilterData (std::move (rows));
    owner = &line;
    showAllName = line.GetShowAllBtnName();

    if (tree != nullptr)
    {
        addAndMakeVisible (*tree);
        // Without a callback during load(), a tree that reports at once can't set off a new
        // listing from here.
        tree->onChange = nullptr;
        tree->load();
        tree->onChange = [this] { changed(); };
    }

    list.setVisible (tree == nullptr);
    showSelection();
    // A tree just made has no bounds yet.
    resized();
}

void K4FilterListBoxHolder::SetMode (K4FilterDataManager::Mode mode)
{
    filters.SetMode (mode);

    // Rows 1 and 3 ticked in filter mode leave row 1 in category mode.
    if (isInCategoryMode())
        filters.DeSelectFilters (K4FilterDataManager::kKeepFirstSelected);

    // Without filters, row 0 reads as an empty normal filter and setting it has no effect. If the
    // first row is an arrow, nothing gets chosen.
    if (filters.IsAllFilterDeselected() && filters.GetFilterDataAtIndex (0).buttonType == K4FilterDataManager::FilterData::eNormalButton)
        filters.SetFilterSelectionStatus (0, true);

    showSelection();
    changed();
}

void K4FilterListBoxHolder::changed()
{
    if (onChange != nullptr)
        onChange();
}

// Boxes show by themselves what is ticked; the selected row is where the keys are.
void K4FilterListBoxHolder::showSelection()
{
    // The list has to know its new number of rows first, as it drops selected rows beyond the
    // number it knows.
    list.updateContent();
    list.repaint();

    if (! isInCategoryMode())
        return;

    const auto selected = filters.GetSelectedRowNumbers();
    juce::SparseSet<int> rows;
    // Filter row 2 is list row 3 here; with nothing chosen, row 0, the one for everything, is
    // marked. No notification is sent, or selectedRowsChanged() would report a change that nobody
    // made.
    rows.addRange (juce::Range<int>::withStartAndLength (selected.empty() ? 0 : selected.front() + rowsAbove(), 1));
    list.setSelectedRows (rows, juce::dontSendNotification);
}

void K4FilterListBoxHolder::selectedRowsChanged (int row)
{
    // Moving onto an arrow with the keys doesn't follow it; that takes a click or the return key.
    if (! isInCategoryMode() || row < 0 || isArrow (row))
        return;

    // Row 0 becomes -1, which clears the choice and selects nothing, and so stands for all items.
    filters.SelectFilterOnCatMode (row - rowsAbove());
    changed();
}

bool K4FilterListBoxHolder::isArrow (int row) const
{
    return filters.GetFilterDataAtIndex (row - rowsAbove()).buttonType != K4FilterDataManager::FilterData::eNormalButton;
}

bool K4FilterListBoxHolder::followArrow (int row)
{
    if (! isArrow (row))
        return false;

    // The click has already marked the arrow's row, so the mark goes back to the chosen filter
    // before the owner is told.
    showSelection();
    owner->arrowRowChosen (filters.GetFilterDataAtIndex (row - rowsAbove()).filterId);
    return true;
}

void K4FilterListBoxHolder::tick (int row)
{
    // In category mode the selection has already done the work. In filter mode no row stands
    // above, so row is the filter's own number; the check stops a return key without a row.
    if (isInCategoryMode() || ! juce::isPositiveAndBelow (row, filters.GetNumberOfFilters()))
        return;

    filters.SetFilterSelectionStatus (row, ! filters.GetFilterDataAtIndex (row).isSelected);
    list.repaintRow (row);
    changed();
}

void K4FilterListBoxHolder::listBoxItemClicked (int row, const juce::MouseEvent& e)
{
    if (e.mods.isPopupMenu() && ! isInCategoryMode())
        showMenu();
    else if (! followArrow (row))
        tick (row);
}

void K4FilterListBoxHolder::showMenu()
{
    juce::PopupMenu menu;
    const auto offer = [&] (const juce::String& name, bool isOffered, auto action)
    {
        // An entry that would change nothing is left out. The action is copied, since it runs
        // after showMenu() has returned.
        if (isOffered)
            menu.addItem (name, [this, action] { action(); list.repaint(); changed(); });
    };

    offer ("Select All",       ! filters.IsAllFilterSelected(),   [this] { filters.SelectAllFilters(); });
    offer ("Select None",      ! filters.IsAllFilterDeselected(), [this] { filters.DeSelectFilters (K4FilterDataManager::kDeselectAll); });
    offer ("Invert Selection", true,                              [this] { filters.InvertSelectionOfFilters(); });
    menu.showMenuAsync (juce::PopupMenu::Options().withDeletionCheck (*this));
}

//---- Look

void K4FilterListBoxHolder::resized()
{
    list.setBounds (getLocalBounds());

    if (tree != nullptr)
        tree->setBounds (getLocalBounds());
}

void K4FilterListBoxHolder::paint (juce::Graphics& g)    { g.fillAll (SkinSelector::getSkinInstance().getProductPanelBackgroundColour()); }

void K4FilterListBoxHolder::paintOverChildren (juce::Graphics& g)
{
    // At a height of 400 the hint takes 340 to 374. With rows 20 high it shows for up to 16 of
    // them (320); 17 reach 340 and hide it.
    const auto place = getLocalBounds().removeFromBottom (60).withHeight (34).reduced (6, 0);

    if (tree == nullptr && ! isInCategoryMode() && isMouseOver (true) && getNumRows() * list.getRowHeight() < place.getY())
    {
        g.setColour (juce::Colours::red);
        g.setFont (SkinSelector::getSkinInstance().getFont (13));
        g.drawFittedText ("Right Click to change the Selection", place, juce::Justification::centred, 2, 1.0f);
    }
}

void K4FilterListBoxHolder::paintListBoxItem (int row, juce::Graphics& g, int width, int height, bool isSelected)
{
    const auto& skin = SkinSelector::getSkinInstance();
    const bool isForAll = row < rowsAbove();
    // For the row that shows everything this is an empty filter, so the arrow and box code below
    // needs no case for it; its name comes from showAllName.
    const auto filter = filters.GetFilterDataAtIndex (row - rowsAbove());
    juce::Rectangle<int> place (0, 0, width, height);

    if (isSelected)
    {
        // The full colour marks the choice, the faint one merely the row of the keys.
        g.setColour (skin.getPopUpMenuBackgroundHighlightColour().withMultipliedAlpha (isInCategoryMode() ? 1.0f : 0.4f));
        g.fillRect (place.withTrimmedBottom (1));
    }

    if (isForAll)
    {
        g.setColour (skin.getBrowserBarLinesColour());
        g.fillRect (place.removeFromBottom (1));
    }

    place.removeFromLeft (10);

    if (isArrow (row))
    {
        const bool leadsBack = filter.buttonType == K4FilterDataManager::FilterData::eBackArrowButton;
        const juce::Image arrow = leadsBack ? "arrow_back.png"_skin : "arrow_frwrd.png"_skin;
        // An arrow back stands before the text and one forward at the right edge; either way its
        // room is taken from the text.
        const auto room = leadsBack ? place.removeFromLeft (arrow.getWidth() + 6) : place.removeFromRight (arrow.getWidth() + 7);
        g.setOpacity (1);
        g.drawImageAt (arrow, room.getX(), (height - arrow.getHeight()) / 2);
    }
    else if (! isInCategoryMode())
    {
        const auto images = GetImageOnID (ImageID::kCheckBoxImage);
        const juce::Image box = filter.isSelected ? images.on : images.off;
        g.setOpacity (1);
        g.drawImageAt (box, place.getX(), (height - box.getHeight()) / 2);
        place.removeFromLeft (box.getWidth() + 6);
    }

    g.setFont (skin.getFont (13));
    g.setColour (filter.isSelected || (isSelected && isInCategoryMode()) ? juce::Colours::white : skin.getLabelTextColour());
    g.drawText (isForAll ? showAllName : filter.getLabel(), place, juce::Justification::centredLeft);
}
