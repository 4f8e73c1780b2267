// The folders of photo cut-outs, which are filters: opened level by level, each shown by one of its pictures. Of a folder only what the
// ticked filters and a search leave is listed, and folders without any of it aren't. Message thread.
#pragma once

#include <korvane3/catalog/TickedFilters.h>

class CutoutFolders
{
public:
    explicit CutoutFolders (const CTAFilterData& f) : filters (f) {}    // which outlives this

    bool open (int folder);                          // below the one that is open; false: it isn't there
    bool goUp();                                     // false: only from the pictures of a level to its folders
    void goToTop()                                   { openFolder.reset(); itemsTogether = false; }
    bool isAtTop() const                             { return ! openFolder; }

    // Where folders have none below them, their pictures can be shown together instead.
    bool isDeepestLevel() const;
    bool showsItemsTogether() const                  { return itemsTogether; }
    void showItemsTogether (bool shown)              { itemsTogether = shown; }

    // Of the volume and category in view. Hits of a search have no details yet: SearchThread brings them.
    std::unique_ptr<KvBatchItems> PopulateFolderData (const juce::String& searchText = {}) const    { return getListing (searchText)(); }
    std::function<std::unique_ptr<KvBatchItems>()> getListing (const juce::String& searchText = {}) const;    // the same, for any thread

private:
    FilterTreeDataModel* getOpenFolder() const;      // null: the volume has none

    const CTAFilterData& filters;
    std::optional<int> openFolder;                   // none: the top
    bool itemsTogether = false;
};
