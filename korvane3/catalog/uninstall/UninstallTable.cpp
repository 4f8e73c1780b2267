/*
 * Shows the model's items in a sortable table, with a picture and details of the last one clicked
 * above it. The rows are pointers to the model's items, fetched anew and sorted whenever a
 * category opens or closes or the sort order changes. Ticks go straight into the model, so they
 * outlast any reordering. A click on a row or a box ends in showDetailsOf(), which loads the
 * picture and works out the place once; painting then merely uses what it stored.
 */
#include <korvane3/catalog/uninstall/UninstallTable.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <qffcodec/EntryStream.h>
#include <qffcodec/QFFileReader.h>
#include <platform/desktop/UsersLinks.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::Justification;
using juce::String;

// The text of an item starts at 35, to the right of its box, which spans 15 to 29. Category names
// start at 15.
static constexpr int panelTop = 47, panelHeight = 125, nameOfItem = 35;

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

        void resized() override    { box.setBounds (15, 2, 14, 15); }

        void paint (juce::Graphics& g) override
        {
            // The title of the box doubles as the store for the item's name, so the cell needs no
            // field for it.
            drawCellText (g, box.getTitle(), getLocalBounds().withTrimmedLeft (nameOfItem), isSelected);
        }

        juce::ToggleButton box;
        bool isSelected = false;
    };
}

KvUninstallComponent::KvUninstallComponent (KvUninstallListModel& installed, std::function<void()> onUninstall)
    : DialogContent ("Uninstall"), model (installed), uninstall (addButton ("Uninstall", 1)),
      cancel (addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey)))
{
    constexpr int flags = juce::TableHeaderComponent::defaultFlags & ~juce::TableHeaderComponent::draggable;
    auto& header = table.getHeader();
    header.addColumn ("Name", name, 170, 130, 300, flags);    // all together as wide as the table: none needs to scroll
    header.addColumn ("Content Type", contentType, 100, 100, 300, flags);
    header.addColumn (model.mode == kPlugIns ? "Location" : "Watch Folder Location", location, 150, 150, 300, flags);
    header.addColumn ("File Size", size, 90, 80, 300, flags);
    table.setHeaderHeight (20);
    table.setRowHeight (21);
    table.setMultipleSelectionEnabled (true);
    table.setColour (juce::ListBox::backgroundColourId, SkinSelector::getSkinInstance().getBrowserBackgroundColour());
    addAndMakeVisible (table);
    uninstall.onClick = std::move (onUninstall);
    // Until here resized() does no more than its base class, as the table and buttons aren't set
    // up yet. The call below makes up for any that came too early.
    isLaidOut = true;
    resized();
}

void KvUninstallComponent::resized()
{
    // The base class goes first, so that the positions given below are the ones that last.
    DialogContent::resized();

    if (! isLaidOut)
        return;

    constexpr int width = 87, height = 25;
    // The pair is centred and then moved 150 to the right. At a width of 600, Uninstall begins at
    // (600 - 174 - 10) / 2 + 150 = 358 and Cancel at 455.
    uninstall.setBounds ((getWidth() - 2 * width - 10) / 2 + 150, getHeight() - height - 40, width, height);
    cancel.setBounds (uninstall.getBounds().translated (width + 10, 0));
    // The top is 47 + 125 + 6 = 178, so the table ends at the window's height minus 104, three
    // pixels above the lower edge of the frame that paint() draws. The numbers in both places
    // belong together.
    table.setBounds (19, panelTop + panelHeight + 6, getWidth() - 43, getHeight() - 282);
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
    const auto isLess = [=] (const Item* a, const Item* b)
    {
        // Sizes are compared as bytes, because as text "2 MB" would come before "10 KB".
        return column == size ? a->bytes < b->bytes : textOf (*a, column).compareNatural (textOf (*b, column)) < 0;
    };

    // Starts from the model's order each time, which is also the order shown while no column is
    // chosen for sorting (column 0).
    rows = model.getRows();

    // Sorts each run of items between two categories by itself. With rows C1, b, a, C2, c the
    // first pass sorts b and a and stops at C2, the second handles c. Plug-ins have no category
    // rows and form a single run; closed categories give an empty one.
    for (auto end = rows.begin(); column != 0 && end != rows.end();)
    {
        const auto first = std::find_if_not (end, rows.end(), isCategory);
        end = std::find_if (first, rows.end(), isCategory);
        // Backwards swaps the arguments instead of reversing the result, so equal items keep the
        // model's order in both directions.
        std::stable_sort (first, end, [&] (auto* a, auto* b) { return isForwards ? isLess (a, b) : isLess (b, a); });
    }

    table.updateContent();
    table.repaint();
}

void KvUninstallComponent::sortOrderChanged (int, bool)
{
    // The table remembers a selection by row number, which would point to another item after
    // sorting. The item in the details is looked up again below; if there is none, or its category
    // is closed, nothing is selected.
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
        g.drawImageAt (item->expanded ? "arrow_down.png"_skin : "arrow_normal.png"_skin, 5, item->expanded ? 8 : 7);

    // JUCE doesn't call this for cells that have a component, so in the name column only
    // categories are drawn here. The names of items come from KvToggleComp.
    drawCellText (g, textOf (*item, column), juce::Rectangle<int> (width, height).withTrimmedLeft (column == name ? 15 : 3), isSelected);
}

String KvUninstallComponent::getCellTooltip (int row, int column)
{
    const auto* item = itemAt (row);

    if (item == nullptr || item->isCategory)
        return {};

    // Packages of templates are called like their disc.
    return column == name     ? KorvaneDB::getVolumeAndVerForPreviewDiscID (item->name.upToLastOccurrenceOf (".", false, false)).name
         : column == location ? item->location : String();
}

// JUCE hands over a cell's old component and expects it back, or a replacement, or null once it
// has been deleted. The unique_ptr covers all of these: an early return deletes the old one. The
// cast holds because no other type is created here.
juce::Component* KvUninstallComponent::refreshComponentForCell (int row, int column, bool isSelected, juce::Component* existing)
{
    std::unique_ptr<KvToggleComp> cell (static_cast<KvToggleComp*> (existing));
    auto* item = itemAt (row);

    if (column != name || item == nullptr || item->isCategory)
        return nullptr;

    if (cell == nullptr)
        cell = std::make_unique<KvToggleComp>();

    cell->isSelected = isSelected;
    cell->repaint();
    cell->box.setTitle (item->name);
    // Without a notification, as the box may still carry the handler of the item it showed before,
    // and that one would be ticked.
    cell->box.setToggleState (item->ticked, juce::dontSendNotification);
    // Set anew each time, since a component can be reused for another row. It captures the item
    // and not the row number, which sorting would make wrong.
    cell->box.onClick = [this, item, &box = cell->box]
    {
        model.tick (*item, box.getToggleState());
        showDetailsOf (*item);
    };
    return cell.release();
}

void KvUninstallComponent::cellClicked (int row, int, const juce::MouseEvent&)
{
    if (auto* item = itemAt (row))
    {
        // Flipped for ordinary items too, where it has no effect: getRows() looks at it only in
        // categories.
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

    // The first name is the one used below. For these plug-ins PNG entries move to the front, so
    // "a.jpg", "b.png" yields "b.png"; without a PNG the order stays as it was.
    if (file.hasFileExtension ("tzplugin") && ! KorvaneDB::IsTzDVolume (file.getFileName()))
        std::stable_partition (names.begin(), names.end(), [] (const String& entry) { return entry.endsWithIgnoreCase (".png"); });

    const auto place = names.empty() ? std::nullopt : package.Describe (names.front(), QFFContentType::thumbnail);

    if (! place)
        return {};

    EntryStream stream (*place);
    return stream.openedOk() ? media::loadForeignPicture (stream) : juce::Image();
}

static juce::Image pictureOf (const File& file)
{
    // A project is a folder, so it has no package to read here and gets its picture from the
    // "Thumbnails" folder below.
    auto picture = file.existsAsFile() ? pictureInPackage (file) : juce::Image();

    // JPEGs get their turn only if no PNG was found or the first one could not be loaded. Just the
    // first file of each kind is tried.
    for (auto* pattern : { "*.png", "*.jpg" })
        if (const auto files = file.getChildFile ("Thumbnails").findChildFiles (File::findFiles, true, pattern, File::FollowSymlinks::no);
            ! picture.isValid() && ! files.isEmpty())
            picture = media::loadForeignPicture (files[0]);

    return picture.isValid() ? picture : juce::Image ("dummy_thumbnail.png"_skin);
}

void KvUninstallComponent::showDetailsOf (const Item& item)
{
    shown = &item;
    // A location that is no absolute path, such as the "---" of a category, is shown as it stands.
    placeOfShown = juce::File::isAbsolutePath (item.location) ? desktop::usersLinks::tellPlace (juce::File (item.location)) : item.location;
    preview = item.isCategory ? juce::Image() : pictureOf (item.getFile());
    repaint();
}

// Needs an item in shown; paint() returns before the call when there is none.
void KvUninstallComponent::paintDetails (juce::Graphics& g, juce::Rectangle<int> area) const
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto line = [&] (const String& text) { g.drawText (text, area.removeFromTop (20), Justification::centredLeft); };
    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (17.0f));
    line (shown->name);
    area.removeFromTop (10);
    g.setFont (skin.getFont (13.0f));

    if (shown->isCategory)
        return line (String (shown->children.size()) + " Items");

    if (model.mode != kPlugIns)
    {
        line ("Location Installed : " + placeOfShown);
        line ("File Size : " + shown->size);
        return;
    }

    g.setFont (skin.getFont (12.0f));

    for (const auto& [caption, value] : { std::pair ("Version:", shown->version), { "Location installed:", placeOfShown },
                                          { "File size:", shown->size } })
    {
        // The value is drawn before its caption because line() cuts the top 20 pixels off the
        // area, and the value would land one line too low.
        g.drawText (value, area.withTrimmedLeft (150).withHeight (20), Justification::centredLeft);
        line (caption);
    }
}

void KvUninstallComponent::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (15.0f));
    g.drawText ("Choose items to uninstall", 15, 2, getWidth() - 30, 20, Justification::centredLeft);

    const int width = getWidth(), height = getHeight(), third = width / 3;

    // Draws every line twice, one pixel apart and in two colours, which gives the frame and its
    // dividers an outer and an inner edge.
    for (int i = 0; i < 2; ++i)
    {
        g.setColour (i == 0 ? skin.getPrefTabComOuterLineColour() : skin.getPrefTabComInnerLineColour());
        g.drawRect (19 + i, 40 + i, width - 43, height - 141);
        g.fillRect (19, height - 85 + i, width - 43, 1);
        g.fillRect (third - 18 + i, 41, 1, panelTop + panelHeight - 35);
    }

    // At a width of 600 a third is 200: the picture spans 26 to 177, the divider stands at 182 and
    // 183, and the details span 189 to 570.
    const juce::Rectangle<int> picture (26, panelTop, third - 49, panelHeight);
    const juce::Rectangle<int> details (third - 11, panelTop, width - third - 19, panelHeight);
    g.setColour (skin.getPopUpMenuBackgroundColour());
    g.fillRect (picture);
    g.fillRect (details);

    if (shown == nullptr)
        return;

    // JUCE draws images with the opacity of the current colour, so a translucent menu background
    // would make the picture pale.
    g.setOpacity (1);
    g.drawImage (preview, picture.reduced (8).toFloat(), juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    paintDetails (g, details.reduced (11, 10));
}
