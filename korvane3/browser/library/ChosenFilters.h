// The filters of a volume, and which of them the user chose. In the category mode one is chosen at a time, in the filter mode any
// number. Rows count from 0; a row that doesn't exist has the answers of an empty filter and can't be changed.
#pragma once

#include <toolkit/toolkit.h>

class K4FilterDataManager
{
public:
    enum Mode : int { kFilterMode = 1, kCategoryMode = 2 };
    enum DeselectType : int { kDeselectAll = 1, kKeepFirstSelected = 2 };

    struct FilterData
    {
        int          filterId = -1;
        juce::String filterName;               // "3^?Water": the number only gives the order
        bool         isSelected = false;
        // An arrow leads elsewhere, of which the line is told.
        enum ButtonType { eNormalButton, eFwdArrowButton, eBackArrowButton } buttonType = eNormalButton;

        juce::String getLabel() const;
    };

    void SetMode (Mode m)                                    { mode = m; }
    Mode GetMode() const                                     { return mode; }

    void SetFilterData (std::vector<FilterData> newFilters)  { filters = std::move (newFilters); }
    int GetNumberOfFilters() const                           { return (int) filters.size(); }
    FilterData GetFilterDataAtIndex (int row) const;

    void SetFilterSelectionStatus (int row, bool isSelected);
    void SelectFilterOnCatMode (int row);                    // and no other
    void SelectAllFilters();
    void InvertSelectionOfFilters();
    std::optional<int> DeSelectFilters (DeselectType);       // the row that stays selected

    bool IsAllFilterSelected() const;                        // both are true without filters
    bool IsAllFilterDeselected() const                       { return GetSelectedRowNumbers().empty(); }
    std::vector<int> GetSelectedRowNumbers() const;
    std::vector<int> GetSelectedFilterIndex() const;         // the ids

private:
    std::vector<FilterData> filters;
    Mode mode = kCategoryMode;
};
