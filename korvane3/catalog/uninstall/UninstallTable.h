// The table of installed packages, with the picture and the details of the row that was clicked last.
#pragma once

#include <korvane3/catalog/uninstall/UninstallList.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/lists/KvMyTableListBox.h>

// Fills a table from rows, plain pointers to items obtained from KvUninstallListModel, so the
// model has to outlive this component and the items must stay where they are. The component is the
// table's TableListBoxModel, which the table asks for the row count and the cells. A separate
// pointer, shown, keeps the item for the details apart from the order of rows.
class KvUninstallComponent : public DialogContent, juce::TableListBoxModel
{
public:
    KvUninstallComponent (KvUninstallListModel&, std::function<void()> onUninstall);

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    using Item = KvUninstallListModel::ItemInfo;
    // Numbered from 1 because JUCE's table header doesn't accept 0 as a column id.
    enum Column { name = 1, contentType, location, size };

    int getNumRows() override    { return (int) rows.size(); }
    void paintRowBackground (juce::Graphics&, int row, int width, int height, bool isSelected) override;
    void paintCell (juce::Graphics&, int row, int column, int width, int height, bool isSelected) override;
    juce::Component* refreshComponentForCell (int row, int column, bool isSelected, juce::Component* existing) override;
    void cellClicked (int row, int column, const juce::MouseEvent&) override;
    void sortOrderChanged (int column, bool isForwards) override;
    juce::String getCellTooltip (int row, int column) override;

    // Gives nullptr outside the table: with 3 rows, both -1 and 3 do.
    Item* itemAt (int row) const    { return juce::isPositiveAndBelow (row, (int) rows.size()) ? rows[(size_t) row] : nullptr; }
    static const juce::String& textOf (const Item&, int column);
    void updateRows();
    void showDetailsOf (const Item&);
    void paintDetails (juce::Graphics&, juce::Rectangle<int>) const;

    KvUninstallListModel& model;
    bool isLaidOut = false;    // once all parts are there
    KvImageButton &uninstall, &cancel;
    // Calls getRows() on model, so model has to stay declared above it.
    std::vector<Item*> rows = model.getRows();
    const Item* shown = nullptr;
    juce::String placeOfShown;
    juce::Image preview;
    KvMyTableListBox table { "List Box", this };
};
