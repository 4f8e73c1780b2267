/*
 * Shows presets as thumbnails and lets the user walk through their folders. The lists from the top
 * to the open folder form a stack: show() starts it anew, open() filters a list and pushes it, and
 * the cell for the way back pops it. showLast() follows each push or pop, so that an index from
 * the grid fits getItems(). Presets are reported through onChosen, while folders are dealt with
 * here.
 */
#include <korvane3/products/type/tabs/PresetGrid.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/products/type/FontLists.h>
#include <korvane3/products/type/LettrifyThumbnails.h>

namespace
{
    // The cast is unchecked: the items must carry LettrifyProductData.
    const LettrifyProductData& recordOf (const KvBatchItemDS* item)    { return static_cast<const LettrifyProductData&> (*item->productData); }

    // Without what belongs to the browser card
    struct Cell : LettrifyThumbnailCell
    {
        // The base is initialised before the member, so it reads the item before the pointer is
        // moved away.
        Cell (std::shared_ptr<KvBatchItems> items, int index) : LettrifyThumbnailCell (*(*items)[index]), list (std::move (items)) {}

        std::vector<Mark> getMarks() const override    { return {}; }
        eLEDType getLamp() override                    { return eNoLED; }
        void showMenu() override {}
        bool canBeDragged() const override             { return false; }

        const std::shared_ptr<KvBatchItems> list;      // a cell may outlast its turn
    };
}

PresetGrid::PresetGrid()
{
    grid.setView ({ .size = 114, .shownSize = 114, .gap = 3 }, eSD);
    grid.onChosen = [this] (int index, auto how) { chosen (index, how); };
    addAndMakeVisible (grid);
}

void PresetGrid::show (std::unique_ptr<KvBatchItems> items)
{
    // With the stack empty, open() adds no way back to the top list.
    lists.clear();
    open (std::move (items));
}

void PresetGrid::open (std::unique_ptr<KvBatchItems> items)
{
    static const juce::StringArray others { FontLists::openTypeFonts, gFontLayoutFolderName, gFontTextureFolderName };

    // Runs backwards, because removing an item shifts those after it. Folders are judged by their
    // id, other records by whether they are TrueType fonts.
    for (int i = items->size(); --i >= 0;)
        if (const auto& record = recordOf ((*items)[i]); record.isFolder ? others.contains (record.itemId) : record.isTrueTypeFont())
            items->remove (i);

    // Added after the filter and at index 0, where chosen() expects it.
    if (! lists.empty())
    {
        auto& back = *(items->insert (0, new KvBatchItemDS())->productData = std::make_unique<LettrifyProductData>());
        back.itemId = back.itemName = LettrifyProductData::wayBack;
    }

    lists.push_back (std::move (items));
    showLast();
}

void PresetGrid::showLast()
{
    grid.setItems (getItems().size(), [items = lists.back()] (int index) { return std::make_unique<Cell> (items, index); });
}

void PresetGrid::select (const LettrifyProductData& wanted)
{
    // Id and volume must both match, and the first match wins. Without one the selection stays as
    // it is.
    for (int i = 0; i < getItems().size(); ++i)
        if (const auto& record = recordOf (getItems()[i]); record.itemId == wanted.itemId && record.volumeName == wanted.volumeName)
            return grid.selectItem (i);
}

void PresetGrid::chosen (int index, RUiBrowserListBox::Choice how)
{
    using enum RUiBrowserListBox::Choice;
    // A copy, since a receiver of onChosen may call show(), which drops the list that holds the
    // record.
    const auto record = recordOf (getItems()[index]);
    // At the top level index 0 is an ordinary item.
    const bool isWayBack = lists.size() > 1 && index == 0;

    if (! isWayBack && ! record.isFolder)
        return juce::NullCheckedInvocation::invoke (onChosen, record, how == byDoubleClick || how == byReturnKey);

    // A single click on a folder or on the way back goes no further than the grid's own selection.
    if (how != byDoubleClick && how != byReturnKey)
        return;

    if (! isWayBack)
        return open (FontLists::GetChildItems (record));

    lists.pop_back();
    showLast();
}
