/*
 * Shows the packages of one library as pages of thumbnails, with an optional column of filters at
 * the left. show() stores the library and either selects its first filter or refreshes directly.
 * RefreshSettingsBrowser() then rebuilds `packages`, and showPage() hands that list to the grid.
 * Indices in the grid are indices into `packages`, so list and grid have to be renewed together.
 */
#include <korvane3/editor/library/K4SettingsBrowserController.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <widgetry/grid/RUiBrowserCustomizationDialog.h>
#include <widgetry/grid/RUiThumbnailCell.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;

namespace
{
    struct PresetCell : RUiThumbnailCell
    {
        explicit PresetCell (const File& shown) : package (shown) {}

        static juce::Image read (const File& file, int)    { return TextureImporter (file).GetThumbnailImageForTzX(); }

        ThumbnailPlace findThumbnail() override            { return { package, -2, read }; }    // not the key of its preview
        juce::String getCaption() const override           { return package.getFileNameWithoutExtension(); }
        juce::String getTooltip() override                 { return getCaption(); }
        bool canBeDragged() const override                 { return true; }
        void startDrag (juce::DragAndDropContainer& container) override    { container.startDragging (" K4 Browser Item Dropped", this); }

        const File package;
    };
}

File K4SettingsBrowserController::getDragged (const juce::DragAndDropTarget::SourceDetails& drag)
{
    // The cast gives null for a source of another type and for one that has been deleted
    // meanwhile; both end as an empty File.
    const auto* cell = dynamic_cast<const PresetCell*> (drag.sourceComponent.get());
    return cell != nullptr ? cell->package : File();
}

K4SettingsBrowserController::K4SettingsBrowserController()
{
    filterList.setRowHeight (20);
    filterList.setColour (juce::ListBox::backgroundColourId, {});
    addChildComponent (filterList);
    addChildComponent (showAllButton);
    addAndMakeVisible (grid);
    addAndMakeVisible (pages);

    showAllButton.useToggleLook = true;
    showAllButton.onClick = [this] { filterList.deselectAllRows(); };
    pages.onPageChosen = [this] (int number) { showPage (number); };
    // With another number of items per page the old page number would mean other items, so it
    // starts again at the first.
    pages.onItemsPerPageChosen = [this] { showPage (1); };
    grid.onMenu = [this] (int) { showMenu(); };
    // A copy is handed out, because the callback may lead to a refresh that replaces `packages`
    // while the argument is still in use.
    grid.onChosen = [this] (int index, auto) { juce::NullCheckedInvocation::invoke (onChosen, File (packages[(size_t) index])); };
}

// As long as the program runs.
ThumbnailView& K4SettingsBrowserController::getView()
{
    // Libraries with the same extension, whatever its case, share one view. The library's
    // thumbnail size counts only when the key is new; later calls return the stored view, and
    // references into a std::map survive insertions.
    static std::map<std::string, ThumbnailView> byKind;
    return byKind.try_emplace (library.extension.toLowerCase().toStdString(), ThumbnailView { .size = library.thumbnailSize, .shownSize = library.thumbnailSize }).first->second;
}

void K4SettingsBrowserController::show (const Library& shown)
{
    library = shown;
    filterList.setVisible (! library.filters.empty());
    showAllButton.setVisible (filterList.isVisible());
    filterList.updateContent();
    // A list box does not report the selection of a row that is selected already. Clearing it
    // first lets the same row number count as a change in the new library.
    filterList.deselectAllRows();
    resized();

    if (library.firstFilter >= 0)
        filterList.selectRow (library.firstFilter);
    else
        RefreshSettingsBrowser();
}

void K4SettingsBrowserController::RefreshSettingsBrowser()
{
    const int row = filterList.getSelectedRow();
    // Without a selected row the index is -1, and the whole library folder is searched.
    packages = PresetUtilities::findPackages (juce::isPositiveAndBelow (row, getNumRows()) ? library.filters[(size_t) row].folder : library.folder, library.extension, true);

    // A filter with names keeps just the packages whose file name is among them, ignoring case.
    if (juce::isPositiveAndBelow (row, getNumRows()) && ! library.filters[(size_t) row].only.isEmpty())
        std::erase_if (packages, [&] (auto& package) { return ! library.filters[(size_t) row].only.contains (package.getFileName(), true); });

    // Sent with a notification, this would act as a click and clear the filter selection.
    showAllButton.setToggleState (row < 0, juce::dontSendNotification);
    showPage (1);
}

void K4SettingsBrowserController::showPage (int number)
{
    const int count = (int) packages.size(), perPage = pages.getItemsPerPage();
    // Rounds up: 45 packages at 20 per page give (45 + 19) / 20 = 3 pages. Zero per page means one
    // page with everything.
    pages.UpdatePageComponent (perPage > 0 ? (count + perPage - 1) / perPage : 1, number);
    // The number is read back from the page component, so that both show the same page. Page 3 at
    // 20 per page starts at item 40.
    grid.setPage (perPage > 0 ? juce::Range<int>::withStartAndLength ((pages.GetCurrentPageNumber() - 1) * perPage, perPage) : RUiBrowserListBox::allItems);
    grid.setView (getView(), eNormal, false);
    grid.setItems (count, [this] (int index) { return std::make_unique<PresetCell> (packages[(size_t) index]); });
}

void K4SettingsBrowserController::showPackage (const File& package)
{
    // Filters with names are passed over, since lying in their folder does not prove that the
    // package is listed. If several folders match, the last row wins.
    for (int row = 0; row < getNumRows(); ++row)
        if (library.filters[(size_t) row].only.isEmpty() && package.isAChildOf (library.filters[(size_t) row].folder))
            filterList.selectRow (row);

    ThumbnailLoader::getInstance()->forget (package);
    // Needed even if the row was selected before: the list was read before the package arrived.
    RefreshSettingsBrowser();

    if (const auto found = std::find (packages.begin(), packages.end(), package); found != packages.end())
    {
        const auto index = (int) (found - packages.begin());
        showPage (pages.getItemsPerPage() > 0 ? index / pages.getItemsPerPage() + 1 : 1);
        grid.selectItem (index);
        grid.choose (index, RUiBrowserListBox::Choice::byClick);
    }
}

void K4SettingsBrowserController::showMenu()
{
    juce::PopupMenu menu;
    menu.addItem ("Customize", [this, stillThere = SafePointer (this)]
    {
        // Checked twice: the component may go while the menu is open, and again while the dialog
        // is. The new view is written through the reference, so it holds for later visits to this
        // kind as well.
        if (const auto view = stillThere != nullptr ? RUiBrowserCustomizationDialog::show (getView(), false) : std::nullopt; view && stillThere != nullptr)
            grid.setView (getView() = *view, eNormal, false);
    });
    menu.showMenuAsync ({});
}

void K4SettingsBrowserController::paintListBoxItem (int row, juce::Graphics& g, int width, int height, bool isSelected)
{
    // A list box also paints rows below its last entry.
    if (row >= getNumRows())
        return;

    auto& skin = SkinSelector::getSkinInstance();

    if (isSelected)
        g.fillAll (skin.getProductBackgroundTextColour());

    g.setFont (skin.getFont (12));
    g.setColour (isSelected ? skin.getProductCategorySelectedTextColour() : skin.getProductCategoryNormalTextColour());
    g.drawText (library.filters[(size_t) row].name, 8, 0, width - 10, height, juce::Justification::centredLeft);
}

void K4SettingsBrowserController::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getBatchPanelBackgroundColour());
    g.setColour (skin.getLinesDrawnColour());
    g.drawRect (getLocalBounds());

    if (filterList.isVisible())
        g.fillRect (filterList.getRight(), 0, 1, pages.getY());
}

void K4SettingsBrowserController::resized()
{
    auto area = getLocalBounds().reduced (1);

    // Taken off before the filter column, so that the page bar runs below both columns.
    pages.setBounds (area.removeFromBottom (pages.getHeightFor (area.getWidth())));

    if (filterList.isVisible())
    {
        // A third of the width, at most 130: 300 pixels give 100, 600 give 130.
        auto column = area.removeFromLeft (std::min (130, getWidth() / 3));
        showAllButton.setBounds (column.removeFromTop (KvImageButton::usualHeight + 8).reduced (4));
        filterList.setBounds (column);
    }

    grid.setBounds (area.reduced (2));
}
