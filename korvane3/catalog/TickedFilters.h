// The filters that a user ticked in the tree of a product line, and the items that they leave. Ticks in one category are alternatives;
// an item must match each category that has some. Message thread.
#pragma once

#include <korvane3/catalog/FilterNode.h>
#include <korvane3/data/records/KvBatchItemDS.h>

class SqlStatement;

class CTAFilterData
{
public:
    explicit CTAFilterData (ProductTypes l) : line (l) {}

    // From the volumes that the user has; what was ticked and open stays so. False: there are no other filters than before.
    bool CreateFilterTree();
    // Null: the volumes have no filters.
    FilterTreeDataModel* GetFilterRootNode() const              { return tree != nullptr ? tree->GetFilterRootNode() : nullptr; }

    FilterTreeDataModel* GetFolderRootNode() const              { return tree != nullptr ? tree->GetFolderRootNode() : nullptr; }

    std::vector<int> GetSelectedFilterIds() const;              // "All" counts as each of those it stands for
    std::vector<std::vector<int>> PrepareFiltersList() const;   // the same by category
    std::vector<int> findNamed (const juce::String& filter) const;    // those and folders of that name, and all below them

    // Of all installed volumes. Without ticks: everything.
    std::unique_ptr<KvBatchItems> GetContentsForSelectedFilters (const juce::String& category = {}) const
    {
        return getListing (category)();
    }

    std::function<std::unique_ptr<KvBatchItems>()> getListing (const juce::String& category = {}) const;    // the same, for any thread

    // Those of them with a keyword, or below a filter of that name. In quotes only whole keywords count.
    std::unique_ptr<KvBatchItems> CTASearchWord (const juce::String& text) const;

    // The same for a statement about items of the line that ends in a condition.
    void addConditions (SqlStatement&, const juce::String& searchText = {}) const;

private:
    std::function<std::unique_ptr<KvBatchItems>()> list (const juce::String& searchText, const juce::String& category) const;

    const ProductTypes line;
    std::unique_ptr<FilterTreeDataModel> tree;
};
