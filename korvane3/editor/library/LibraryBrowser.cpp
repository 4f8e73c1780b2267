/*
 * Shows the packages of one library as pages of thumbnails, below a tool bar and beside a filter
 * panel whose width can be dragged. show() stores the library, loads the panel from it and
 * refreshes. RefreshSettingsBrowser() gathers `packages` from the folders of the selected filters,
 * and showPage() passes them to the grid. Row numbers of the panel are indices into
 * `library.filters`, and grid indices are indices into `packages`; both hold only as long as those
 * lists stay as they were loaded.
 */
#include <korvane3/editor/library/LibraryBrowser.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <widgetry/grid/RUiThumbnailCell.h>
#include <widgetry/grid/ThumbnailViewDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;

namespace
{
    struct PresetCell : RUiThumbnailCell
    {
        // The name is read once here, since caption and tooltip may be asked for repeatedly.
        // Without the attribute the file name serves.
        explicit PresetCell (const File& shown)
            : package (shown),
              name (TextureImporter (shown).getInfo().getStringAttribute ("DisplayName", shown.getFileNameWithoutExtension())) {}

        // The wanted sizes are ignored; the package's one thumbnail is returned for them all.
        static std::vector<juce::Image> read (const File& file, const std::vector<int>&)
        {
            return { TextureImporter (file).GetThumbnailImageForTzX() };
        }

        ThumbnailPlace findThumbnail() override            { return { package, -2, read }; }    // not the key of its preview
        juce::String getCaption() const override           { return name; }
        juce::String getTooltip() override                 { return getCaption(); }
        bool canBeDragged() const override                 { return true; }
        void startDrag (juce::DragAndDropContainer& container) override    { container.startDragging (" K4 Browser Item Dropped", this); }

        const File package;
        const juce::String name;    // those of volumes have numbers for file names
    };
}

File K4SettingsBrowserController::getDragged (const juce::DragAndDropTarget::SourceDetails& drag)
{
    // Null for another kind of source or one already deleted, which then gives an empty File.
    const auto* cell = dynamic_cast<const PresetCell*> (drag.sourceComponent.get());
    return cell != nullptr ? cell->package : File();
}

K4SettingsBrowserController::K4SettingsBrowserController()
{
    for (auto* child : std::initializer_list<Component*> { &toolBar, &filterPanel, &grid, &pages, &bar })
        addAndMakeVisible (child);

    grid.background = SkinSelector::getSkinInstance().getBatchPanelBackgroundColour();

    bar.onNewPosition = [this] (int x)
    {
        // `x` counts from the bar's own left edge: with the bar at 131 and x at 20, 151 is stored.
        // The limits are applied in resized(), not here.
        filterWidth = bar.getX() + x;
        resized();
    };

    toolBar.onFilterPanelToggled = [this] { resized(); };
    // The mode is chosen in the tool bar but carried out by the panel, so it has to be passed on.
    toolBar.onModeChosen = [this] { filterPanel.SetMode (toolBar.GetMode()); };
    toolBar.onCustomize = [this] { customize(); };
    filterPanel.onChange = [this] { RefreshSettingsBrowser(); };
    pages.onPageChosen = [this] (int number) { showPage (number); };
    pages.onItemsPerPageChosen = [this] { showPage (1); };
    // The copy stays valid even if the callback causes `packages` to be replaced.
    grid.onChosen = [this] (int index, auto) { juce::NullCheckedInvocation::invoke (onChosen, File (packages[(size_t) index])); };
    grid.onMenu = [this] (int index) { grid.onChosen (index, RUiBrowserListBox::Choice::byClick); };    // a right click frames it as well
}

// As long as the program runs.
ThumbnailView& K4SettingsBrowserController::getView()
{
    // One view for each extension, regardless of case. try_emplace() leaves a stored view alone,
    // so the thumbnail size of a library is merely the starting value for its kind.
    static std::map<std::string, ThumbnailView> byKind;
    return byKind.try_emplace (library.extension.toLowerCase().toStdString(),
                               ThumbnailView { .size = library.thumbnailSize, .shownSize = library.thumbnailSize }).first->second;
}

std::vector<K4SettingsBrowserController::FilterData> K4SettingsBrowserController::getFilters()
{
    std::vector<FilterData> rows;

    // The id is the number of rows so far, which equals the index in `library.filters`;
    // RefreshSettingsBrowser() depends on that. A firstFilter of -1 matches no row, so none starts
    // selected.
    for (const auto& filter : library.filters)
        rows.push_back ({ .filterId = (int) rows.size(), .filterName = filter.name,
                          .isSelected = (int) rows.size() == library.firstFilter });

    return rows;
}

void K4SettingsBrowserController::show (const Library& shown)
{
    // The library comes first, because getFilters() and getView() read it. The panel is loaded
    // before the tool bar and the layout, which both ask it whether there are filters.
    library = shown;
    filterPanel.load (*this, false);
    toolBar.RefreshToolBar (this, filterPanel.GetMode(), filterPanel.hasFilters(), true);
    resized();
    RefreshSettingsBrowser();
}

void K4SettingsBrowserController::RefreshSettingsBrowser()
{
    const auto find = [this] (const File& folder) { return PresetUtilities::findPackages (folder, library.extension, true); };
    const auto chosen = filterPanel.GetSelectedFilterIndex();
    // With no filter selected the library folder itself is searched; otherwise the list starts
    // empty and is filled below.
    packages = chosen.empty() ? find (library.folder) : std::vector<File>();

    // Several filters can be selected at once; their packages are appended in the order of the
    // returned rows.
    for (const int row : chosen)
    {
        const auto& filter = library.filters[(size_t) row];

        for (const auto& package : find (filter.folder))
            if (filter.only.isEmpty() || (filter.only.contains (package.getFileName(), true)
                                           && std::find (packages.begin(), packages.end(), package) == packages.end()))
                packages.push_back (package);
    }

    showPage (1);
}

void K4SettingsBrowserController::showPage (int number)
{
    const int count = (int) packages.size(), perPage = pages.getItemsPerPage();
    // The division rounds up: 41 packages at 20 per page make (41 + 19) / 20 = 3 pages. Zero items
    // per page stands for a single page of all.
    pages.UpdatePageComponent (perPage > 0 ? (count + perPage - 1) / perPage : 1, number);
    // Uses the page that the component reports, not the one asked for, so that the two agree. Page
    // 2 at 20 per page starts at item 20.
    grid.setPage (perPage > 0 ? juce::Range<int>::withStartAndLength ((pages.GetCurrentPageNumber() - 1) * perPage, perPage)
                              : RUiBrowserListBox::allItems);
    grid.setView (getView(), eNormal, false);

    // The cells of another size, above, are still those of the library before.
    grid.setItems (count, [shown = packages] (int index) { return std::make_unique<PresetCell> (shown[(size_t) index]); });
}

void K4SettingsBrowserController::showPackage (const File& package, bool choosesIt)
{
    // Changes firstFilter in this browser's own copy of the library, so that getFilters() marks
    // the matching row as selected. The last match wins; filters with names are skipped, as the
    // folder alone does not put a package on their list.
    for (int row = 0; row < (int) library.filters.size(); ++row)
        if (const auto& [name, folder, only] = library.filters[(size_t) row]; only.isEmpty()
             && (package.isAChildOf (folder) || package.isAChildOf (additionsTo (folder))))
            library.firstFilter = row;

    filterPanel.load (*this, filterPanel.GetMode() == K4FilterDataManager::kFilterMode);
    // Has to precede the refresh, whose new cells ask for their thumbnails again.
    ThumbnailLoader::getInstance()->forget (package);
    RefreshSettingsBrowser();

    if (const auto found = std::find (packages.begin(), packages.end(), package); found != packages.end())
    {
        const auto index = (int) (found - packages.begin());
        // Item 45 at 20 per page is on page 45 / 20 + 1 = 3. A package that is not in the list
        // leaves the first page showing.
        showPage (pages.getItemsPerPage() > 0 ? index / pages.getItemsPerPage() + 1 : 1);

        // Otherwise the page is turned to the package, but the selection is left as it is.
        if (choosesIt)
        {
            grid.selectItem (index);
            grid.choose (index, RUiBrowserListBox::Choice::byClick);
        }
    }
}

void K4SettingsBrowserController::customize()
{
    const SafePointer<Component> stillThere (this);

    // getView() is called again after the dialog, once it is certain that the browser still
    // exists. Without a returned view nothing changes.
    if (const auto view = RUiBrowserCustomizationDialog::show (getView(), false); view && stillThere != nullptr)
        grid.setView (getView() = *view, eNormal, false);
}

void K4SettingsBrowserController::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getBatchPanelBackgroundColour());
    g.setColour (skin.getLinesDrawnColour());
    g.drawRect (getLocalBounds());

    if (filterPanel.isVisible())
        g.fillRect (filterPanel.getRight(), filterPanel.getY(), 1, filterPanel.getHeight());
}

void K4SettingsBrowserController::resized()
{
    auto area = getLocalBounds().reduced (1);

    toolBar.setBounds (area.removeFromTop (K4ToolbarComponent::height));
    // Decided anew at each layout, since both the library and the button in the tool bar can
    // change it. The resizer bar follows the panel.
    filterPanel.setVisible (filterPanel.hasFilters() && toolBar.GetFilterButtonState());
    bar.setVisible (filterPanel.isVisible());

    if (filterPanel.isVisible())
    {
        // The inner maximum keeps the upper limit from falling below 60, as jlimit() needs ordered
        // limits. A stored width of 200 becomes 150 in a browser 300 wide, and 60 in one 100 wide.
        filterPanel.setBounds (area.removeFromLeft (juce::jlimit (60, std::max (60, getWidth() / 2), filterWidth)));
        bar.setBounds (area.removeFromLeft (4));
    }

    // Placed after the panel has taken its share, because the height of the page bar depends on
    // the width that is left.
    pages.setBounds (area.removeFromTop (pages.getHeightFor (area.getWidth())));
    grid.setBounds (area.reduced (2));
}
