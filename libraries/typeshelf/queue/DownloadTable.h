// One of the download manager's lists as a table. What its columns show and what a click does is the description's business.
#pragma once

#include <netfetch/DQConnection.h>
#include <widgetry/lists/KvMyTableListBox.h>
#include <widgetry/skin/SkinImage.h>

class DownloadTable : public KvMyTableListBox, public juce::DragAndDropTarget, public juce::TableListBoxModel
{
public:
    using Item = FPBDownloadItem;

    struct Column
    {
        const char* title;
        int width;
        std::function<juce::String (const Item&)> text;
        std::function<std::optional<double> (const Item&)> progress;    // a bar behind the text
        int barWidth = 0;                                               // or before it
        int margin = 0;
    };

    // Items are handed out as copies: the list may be another before a menu or a dialog is closed.
    struct Description
    {
        const char* name;
        std::function<const char* (bool isEmpty)> hint;                 // the next step, in the room that is left
        std::function<DQConnection::List()> list;
        std::function<SkinImage (const Item&)> mark;                    // in the first column
        std::vector<Column> columns;
        std::function<void (Item)> onMark, onDelete, onMenu, onOpen;
        std::function<void (Item target, Item dragged)> onDropped;
        std::function<juce::String (const Item&)> tip;
    };

    static constexpr int markColumn = 100;    // the others are 200, 300 ...

    explicit DownloadTable (Description);

    void refresh();    // the selection stays with its item
    juce::String getText (int row, int columnId) const;

    int getNumRows() override    { return int (items.size()); }
    int getColumnAutoSizeWidth (int columnId) override;
    juce::String getCellTooltip (int row, int columnId) override;
    void resized() override      { TableListBox::resized(); }    // its columns keep their widths
    void paintOverChildren (juce::Graphics&) override;
    void paintRowBackground (juce::Graphics&, int row, int width, int height, bool isSelected) override;
    void paintCell (juce::Graphics&, int row, int columnId, int width, int height, bool isSelected) override;
    void cellClicked (int row, int columnId, const juce::MouseEvent&) override;
    void cellDoubleClicked (int row, int columnId, const juce::MouseEvent&) override;
    void deleteKeyPressed (int row) override;
    juce::var getDragSourceDescription (const juce::SparseSet<int>& rows) override;
    bool isInterestedInDragSource (const SourceDetails&) override;
    void itemDropped (const SourceDetails&) override;

private:
    const Item* itemAt (int row) const    { return juce::isPositiveAndBelow (row, items.size()) ? &items[std::size_t (row)] : nullptr; }
    int rowOf (const juce::String& url) const;
    const Column& columnOf (int columnId) const    { return description.columns[std::size_t (columnId / markColumn - 2)]; }
    void act (const std::function<void (Item)>&, int row) const;

    const Description description;
    DQConnection::List items;
};
