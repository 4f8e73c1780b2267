/*
 * Keeps the choice as a flag in each filter and works out the selected rows and ids from these
 * flags on every call, so there is no second list to keep in step. Access by row checks the range
 * first, so a caller may pass -1. Changes to the whole list flag arrows too;
 * GetSelectedFilterIndex() is where they are left out.
 */
#include <korvane3/browser/library/ChosenFilters.h>

juce::String K4FilterDataManager::FilterData::getLabel() const
{
    static const juce::String separator ("^?");
    // "3^?Water" gives the order "3" and the label "Water". A name without the separator comes
    // back whole here, and like "x^?Water", whose number isn't above 0, it is shown unchanged.
    const auto order = filterName.upToFirstOccurrenceOf (separator, false, false);
    return order != filterName && order.getIntValue() > 0 ? filterName.fromLastOccurrenceOf (separator, false, false) : filterName;
}

K4FilterDataManager::FilterData K4FilterDataManager::GetFilterDataAtIndex (int row) const
{
    return juce::isPositiveAndBelow (row, GetNumberOfFilters()) ? filters[(size_t) row] : FilterData();
}

void K4FilterDataManager::SetFilterSelectionStatus (int row, bool isSelected)
{
    if (juce::isPositiveAndBelow (row, GetNumberOfFilters()))
        filters[(size_t) row].isSelected = isSelected;
}

void K4FilterDataManager::SelectFilterOnCatMode (int row)
{
    // This comes first even for a row that doesn't exist, which then leaves nothing chosen.
    DeSelectFilters (kDeselectAll);
    SetFilterSelectionStatus (row, true);
}

void K4FilterDataManager::SelectAllFilters()
{
    for (auto& filter : filters)
        filter.isSelected = true;
}

void K4FilterDataManager::InvertSelectionOfFilters()
{
    for (auto& filter : filters)
        filter.isSelected = ! filter.isSelected;
}

std::optional<int> K4FilterDataManager::DeSelectFilters (DeselectType type)
{
    const auto selected = GetSelectedRowNumbers();
    const auto kept = type == kKeepFirstSelected && ! selected.empty() ? std::optional (selected.front()) : std::nullopt;

    // With rows 2, 4 and 5 selected, kKeepFirstSelected leaves 2. An empty kept equals no row, so
    // kDeselectAll clears them all.
    for (const int row : selected)
        filters[(size_t) row].isSelected = row == kept;

    return kept;
}

bool K4FilterDataManager::IsAllFilterSelected() const    { return (int) GetSelectedRowNumbers().size() == GetNumberOfFilters(); }

std::vector<int> K4FilterDataManager::GetSelectedRowNumbers() const
{
    std::vector<int> rows;

    for (int row = 0; row < GetNumberOfFilters(); ++row)
        if (filters[(size_t) row].isSelected)
            rows.push_back (row);

    return rows;
}

std::vector<int> K4FilterDataManager::GetSelectedFilterIndex() const
{
    std::vector<int> ids;

    for (const auto& filter : filters)
        if (filter.isSelected && filter.buttonType == FilterData::eNormalButton)
            ids.push_back (filter.filterId);

    return ids;
}
