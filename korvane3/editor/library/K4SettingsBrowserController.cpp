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

        const File package;
    };
}

K4SettingsBrowserController::K4SettingsBrowserController()
{
    filterList.setRowHeight (20);
    filterList.setColour (juce::ListBox::backgroundColourId, {});
    addChildComponent (filterList);
    addAndMakeVisible (grid);
    grid.onMenu = [this] (int) { showMenu(); };
    grid.onChosen = [this] (int index, auto) { juce::NullCheckedInvocation::invoke (onChosen, File (packages[(size_t) index])); };
}

// As long as the program runs.
ThumbnailView& K4SettingsBrowserController::getView()
{
    static std::map<std::string, ThumbnailView> byKind;
    return byKind.try_emplace (library.extension.toLowerCase().toStdString(), ThumbnailView { .size = library.thumbnailSize, .shownSize = library.thumbnailSize }).first->second;
}

void K4SettingsBrowserController::show (const Library& shown)
{
    library = shown;
    filterList.setVisible (! library.filters.empty());
    filterList.updateContent();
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
    packages = PresetUtilities::findPackages (juce::isPositiveAndBelow (row, getNumRows()) ? library.filters[(size_t) row].folder : library.folder, library.extension, true);
    grid.setView (getView(), eNormal, false);
    grid.setItems ((int) packages.size(), [this] (int index) { return std::make_unique<PresetCell> (packages[(size_t) index]); });
}

void K4SettingsBrowserController::showPackage (const File& package)
{
    for (int row = 0; row < getNumRows(); ++row)
        if (package.isAChildOf (library.filters[(size_t) row].folder))
            filterList.selectRow (row);

    ThumbnailLoader::getInstance()->forget (package);
    RefreshSettingsBrowser();

    if (const auto found = std::find (packages.begin(), packages.end(), package); found != packages.end())
    {
        const auto index = (int) (found - packages.begin());
        grid.selectItem (index);
        grid.choose (index, RUiBrowserListBox::Choice::byClick);
    }
}

void K4SettingsBrowserController::showMenu()
{
    juce::PopupMenu menu;
    menu.addItem ("Customize", [this, stillThere = SafePointer (this)]
    {
        if (const auto view = stillThere != nullptr ? RUiBrowserCustomizationDialog::show (getView(), false) : std::nullopt; view && stillThere != nullptr)
            grid.setView (getView() = *view, eNormal, false);
    });
    menu.showMenuAsync ({});
}

void K4SettingsBrowserController::paintListBoxItem (int row, juce::Graphics& g, int width, int height, bool isSelected)
{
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
        g.fillRect (filterList.getRight(), 0, 1, getHeight());
}

void K4SettingsBrowserController::resized()
{
    auto area = getLocalBounds().reduced (1);

    if (filterList.isVisible())
        filterList.setBounds (area.removeFromLeft (std::min (130, getWidth() / 3)));

    grid.setBounds (area.reduced (2));
}
