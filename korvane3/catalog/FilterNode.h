// A filter of a product line, with the filters below it. A line's tree has a root without a name, and below it "Filter";
// where filters are the line's folders as well, those stand below "Folders", and the others below "Filters".
#pragma once

#include <kit/ProductTypes.h>

struct FilterTreeDataModel
{
    int          filterId = 0;
    juce::String filterName, displayName;
    bool         isUnique = false;        // each item has one filter only of those below
    bool         isSelected = false, isOpen = false;
    bool         isEnabled = true;        // a line may switch a category off, for one of its tabs

    FilterTreeDataModel* parent = nullptr;
    std::vector<std::unique_ptr<FilterTreeDataModel>> children;

    // Of the filters that these volumes have; null: they have none.
    static std::unique_ptr<FilterTreeDataModel> CreateFilterTree (ProductTypes, const juce::StringArray& volumes);

    const juce::String& GetDisplayName() const    { return displayName.isNotEmpty() ? displayName : filterName; }
    int  GetLevel() const                         { return parent != nullptr ? parent->GetLevel() + 1 : 0; }
    bool isLeaf() const                           { return children.empty(); }
    // This filter stands for all its siblings, and before them.
    bool isForAll() const                         { return GetDisplayName().equalsIgnoreCase ("All"); }
    bool GetEnableState() const;                  // false also when a ticked "All" includes it
    void SetEnableState (bool b)                  { isEnabled = b; }

    FilterTreeDataModel* GetFolderRootNode() const;
    FilterTreeDataModel* GetFilterRootNode() const;
    FilterTreeDataModel* GetFilterPointer (int id);   // this one or one below; null: it isn't there

    // This one and all below it, in the order of the rows.
    template <typename Function>
    void visit (Function&& function)
    {
        function (*this);

        for (auto& child : children)
            child->visit (function);
    }
};
