/*
 * Lists installed items in a sortable table with tick boxes, under a panel with the picture and
 * details of the item last clicked or ticked. updateRows fetches item pointers from the model and
 * sorts them within their category; it has to run again after a change of sort order or of an
 * expanded flag. Ticks go straight to the model, while clicks and ticks both pass through
 * showDetailsOf, which sets shown and preview for the next paint. The uninstalling itself is left
 * to the callback given to the constructor.
 */
#include <korvane3/catalog/uninstall/KvUninstallComponent.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <qffcodec/EntryStream.h>
#include <qffcodec/QFFileReader.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::Justification;
using juce::String;

static constexpr int margin = 20, panelTop = 40, panelHeight = 125, nameOfItem = 37;

static void drawCellText (juce::Graphics& g, const String& text, juce::Rectangle<int> area, bool isSelected)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setFont (skin.getFont (13.0f));
    g.setColour (isSelected ? skin.getBrowserSelectedTextColour() : skin.getBrowserNormalTextColour());
    g.drawText (text, area.withTrimmedRight (3), Justification::centredLeft);
}

namespace
{
    // Only its box takes clicks: the rest of the cell belongs to the row.
    struct KvToggleComp : juce::Component
    {
        KvToggleComp()
        {
            setInterceptsMouseClicks (false, true);
            addAndMakeVisible (box);
        }

        // The box spans x 15 to 35 (37 - 17 = 20 wide), which leaves 2 pixels before the name at
        // 37.
        void resized() override    { box.setBounds (15, 3, nameOfItem - 17, getHeight() - 3); }
        // The name is kept as the box's title, not as its button text, so the button doesn't draw
        // it a second time in its own style.
        void paint (juce::Graphics& g) override    { drawCellText (g, box.getTitle(), getLocalBounds().withTrimmedLeft (nameOfItem), isSelected); }

        juce::ToggleButton box;
        bool isSelected = false;
    };
}

KvUninstallComponent::KvUninstallComponent (KvUninstallListModel& installed, std::function<void()> onUninstall) : DialogContent ("Uninstall"), model (installed)
{
    // Columns can be resized and sorted but not dragged. Their ids must not be 0, which the header
    // returns when no column is sorted.
    constexpr int flags = juce::TableHeaderComponent::defaultFlags & ~juce::TableHeaderComponent::draggable;
    auto& header = table.getHeader();
    header.addColumn ("Name", name, 180, 130, 300, flags);
    header.addColumn ("Content Type", contentType, 95, 90, 300, flags);
    header.addColumn (model.mode == kPlugIns ? "Location" : "Watch Folder Location", location, 165, 150, 300, flags);
    header.addColumn ("File Size", size, 75, 70, 300, flags);
    table.setHeaderHeight (20);
    table.setRowHeight (21);
    table.setMultipleSelectionEnabled (true);
    table.setColour (juce::ListBox::backgroundColourId, SkinSelector::getSkinInstance().getBrowserBackgroundColour());
    addAndMakeVisible (table);

    // The callback becomes the button's onClick, so it decides whether a click closes the window.
    addButton ("Uninstall", 1).onClick = std::move (onUninstall);
    addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
}

void KvUninstallComponent::resized()
{
    DialogContent::resized();
    table.setBounds (getLocalBounds().reduced (margin, 0).withTrimmedTop (panelTop + panelHeight + 10).withTrimmedBottom (buttonRow + 14));
}

//---- The table

const String& KvUninstallComponent::textOf (const Item& item, int column)
{
    return column == name ? item.name : column == contentType ? item.contentType : column == location ? item.location : item.size;
}

// Items stay below their category.
void KvUninstallComponent::updateRows()
{
    const int column = table.getHeader().getSortColumnId();
    const bool isForwards = table.getHeader().isSortedForwards();
    const auto isCategory = [] (const Item* item) { return item->isCategory; };
    // Sizes are compared in bytes, as their texts would put "2 MB" before "900 KB". Other columns
    // use natural order, with "Item 2" before "Item 10".
    const auto isLess = [=] (const Item* a, const Item* b) { return column == size ? a->bytes < b->bytes : textOf (*a, column).compareNatural (textOf (*b, column)) < 0; };
    rows = model.getRows();

    // Each pass sorts one category. With rows A, a2, a1, B, b1 the first pass skips A, sorts a2
    // and a1 and stops at B; the second skips B and sorts b1. Neighbouring categories without
    // items are skipped together. Column 0 means unsorted and keeps the model's order.
    for (auto end = rows.begin(); column != 0 && end != rows.end();)
    {
        const auto first = std::find_if_not (end, rows.end(), isCategory);
        end = std::find_if (first, rows.end(), isCategory);
        // Backwards swaps the arguments instead of negating the result: a negated "less" would be
        // true for equal items, which std::stable_sort doesn't allow.
        std::stable_sort (first, end, [&] (auto* a, auto* b) { return isForwards ? isLess (a, b) : isLess (b, a); });
    }

    table.updateContent();
    // updateContent alone may leave old text on screen when the number of rows hasn't changed.
    table.repaint();
}

void KvUninstallComponent::sortOrderChanged (int, bool)
{
    // The table remembers its selection by row number, which would point to other items after
    // sorting. The shown item is looked up again below; if it isn't among the rows, nothing is
    // selected.
    table.deselectAllRows();
    updateRows();

    if (const auto row = std::find (rows.begin(), rows.end(), shown); row != rows.end())
        table.selectRow (int (row - rows.begin()));
}

void KvUninstallComponent::paintRowBackground (juce::Graphics& g, int, int width, int height, bool isSelected)
{
    if (! isSelected)
        return;

    g.setColour (SkinSelector::getSkinInstance().getBrowserBackgroundHighlightColour());
    g.fillRect (0, 1, width, height - 1);
}

void KvUninstallComponent::paintCell (juce::Graphics& g, int row, int column, int width, int height, bool isSelected)
{
    const auto* item = itemAt (row);

    if (item == nullptr)
        return;

    if (column == name && item->isCategory)
        g.drawImageAt (item->expanded ? "arrow_down.png"_skin : "arrow_normal.png"_skin, 6, item->expanded ? 9 : 7);

    // JUCE calls paintCell only for cells without a component of their own, so the names of items
    // come from KvToggleComp::paint. In the name column this draws categories, with 18 pixels left
    // for the arrow.
    drawCellText (g, textOf (*item, column), juce::Rectangle<int> (width, height).withTrimmedLeft (column == name ? 18 : 6), isSelected);
}

String KvUninstallComponent::getCellTooltip (int row, int column)
{
    const auto* item = itemAt (row);
    return item != nullptr && ! item->isCategory && column == location ? item->location : String();
}

juce::Component* KvUninstallComponent::refreshComponentForCell (int row, int column, bool isSelected, juce::Component* existing)
{
    // JUCE hands over the old component, which must be returned or deleted; the unique_ptr deletes
    // it on the early return. The cast holds because this method creates no other type.
    std::unique_ptr<KvToggleComp> cell (static_cast<KvToggleComp*> (existing));
    auto* item = itemAt (row);

    if (column != name || item == nullptr || item->isCategory)
        return nullptr;

    if (cell == nullptr)
        cell = std::make_unique<KvToggleComp>();

    // A cell is reused for other items after scrolling or sorting, so its whole state is set anew,
    // including the item that onClick captures.
    cell->isSelected = isSelected;
    cell->repaint();
    cell->box.setTitle (item->name);
    // A notification would run onClick, which may still hold the cell's previous item and would
    // tick that one.
    cell->box.setToggleState (item->ticked, juce::dontSendNotification);
    cell->box.onClick = [this, item, &box = cell->box]
    {
        model.tick (*item, box.getToggleState());
        // The box swallows the click, so cellClicked doesn't run and the details have to be shown
        // from here.
        showDetailsOf (*item);
    };
    return cell.release();
}

void KvUninstallComponent::cellClicked (int row, int, const juce::MouseEvent&)
{
    if (auto* item = itemAt (row))
    {
        item->expanded = ! item->expanded;
        updateRows();
        showDetailsOf (*item);
    }
}

//---- Picture and details

static juce::Image pictureInPackage (const File& file)
{
    QFFileReader package;
    auto names = package.LoadFile (file.getFullPathName()) ? package.GetThumbNailNames() : std::vector<String>();

    // Moves PNG entries to the front without changing their order otherwise, so front() is the
    // first PNG, or the first entry if there is none.
    if (file.hasFileExtension ("tzplugin") && ! KorvaneDB::IsTzDVolume (file.getFileName()))
        std::stable_partition (names.begin(), names.end(), [] (const String& entry) { return entry.endsWithIgnoreCase (".png"); });

    const auto place = names.empty() ? std::nullopt : package.Describe (names.front(), QFFContentType::thumbnail);

    if (! place)
        return {};

    EntryStream stream (*place);
    return stream.openedOk() ? juce::ImageFileFormat::loadFrom (stream) : juce::Image();
}

static juce::Image pictureOf (const File& file)
{
    auto picture = file.existsAsFile() ? pictureInPackage (file) : juce::Image();

    // Reached with no picture when the item is a folder or its package has none. JPGs are used
    // only if no PNG could be loaded.
    for (auto* pattern : { "*.png", "*.jpg" })
        if (const auto files = file.getChildFile ("Thumbnails").findChildFiles (File::findFiles, true, pattern); ! picture.isValid() && ! files.isEmpty())
            picture = juce::ImageFileFormat::loadFrom (files[0]);

    return picture.isValid() ? picture : juce::Image ("dummy_thumbnail.png"_skin);
}

void KvUninstallComponent::showDetailsOf (const Item& item)
{
    shown = &item;
    // Loaded once here, as reading a package on every repaint would be slow. A category gets an
    // empty image, which JUCE doesn't draw.
    preview = item.isCategory ? juce::Image() : pictureOf (item.getFile());
    repaint();
}

void KvUninstallComponent::paintDetails (juce::Graphics& g, juce::Rectangle<int> area) const
{
    auto& skin = SkinSelector::getSkinInstance();
    // Each call cuts 20 pixels off the top of area. A plug-in takes 20 + 10 + 3 * 20 = 90 of the
    // 101 pixels that paint leaves (125 - 2 * 12). The caller must make sure that shown isn't
    // null.
    const auto line = [&] (const String& text) { g.drawText (text, area.removeFromTop (20), Justification::centredLeft); };
    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (17.0f));
    line (shown->name);
    area.removeFromTop (10);
    g.setFont (skin.getFont (13.0f));

    if (shown->isCategory)
        return line (String (shown->children.size()) + " Items");

    if (model.mode == kPlugIns)
        line ("Version: " + shown->version);

    line ((model.mode == kPlugIns ? "Location installed: " : "Location Installed : ") + shown->location);
    line ((model.mode == kPlugIns ? "File size: " : "File Size : ") + shown->size);
}

void KvUninstallComponent::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (15.0f));
    g.drawText ("Choose items to uninstall", margin, 10, getWidth() - 2 * margin, 22, Justification::centredLeft);

    auto details = juce::Rectangle<int> (margin, panelTop, getWidth() - 2 * margin, panelHeight);
    // At a width of 570 the panel has 530 pixels: 160 for the picture, 10 for the gap and 360 for
    // the details.
    const auto picture = details.removeFromLeft (getWidth() / 3 - 30);
    details.removeFromLeft (10);
    g.setColour (skin.getPopUpMenuBackgroundColour());
    g.fillRect (picture);
    g.fillRect (details);

    if (shown == nullptr)
        return;

    // JUCE draws images with the opacity of the current colour, so that of the background colour
    // would otherwise carry over.
    g.setOpacity (1);
    g.drawImage (preview, picture.reduced (8).toFloat(), juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    paintDetails (g, details.reduced (14, 12));
}
