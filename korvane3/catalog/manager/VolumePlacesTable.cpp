#include <korvane3/catalog/manager/VolumePlacesTable.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/ProgramFolders.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/PathText.h>

using juce::File;
using juce::String;

static constexpr std::pair<PlayOption, const char*> places[]
{
    { kPreviewsInstalled, "Local Drive" }, { kPreviewsOnDisc, "Dvd" }, { kPreviewsOnWeb, "Internet" }
};

static constexpr std::pair<InstallJobKind, const char*> actions[]
{
    { kJobNothing, "Do Nothing" }, { kJobCopy, "Copy Files" }, { kJobMove, "Move Files" }, { kJobInstall, "Install From Disc" },
    { kJobAssignFolder, "Assign Folder" }
};

template <typename Table, typename Value>
static String nameOf (const Table& table, Value value)
{
    const auto* found = std::find_if (std::begin (table), std::end (table), [=] (auto& entry) { return entry.first == value; });
    return found != std::end (table) ? found->second : String();
}

namespace
{
    // Its menu hides columns, and fits them to their texts.
    struct Heading : TableHeader
    {
        explicit Heading (juce::TableListBox& owner) : table (owner) {}

        void addMenuItems (juce::PopupMenu& menu, int column) override
        {
            if (getColumnName (column).isNotEmpty())
                menu.addItem (fitThis, "Auto Size Column");

            menu.addItem (fitAll, "Auto Size All Columns");
            menu.addSeparator();
            TableHeader::addMenuItems (menu, column);
        }

        void reactToMenuItem (int item, int column) override
        {
            if (item == fitThis)
                table.autoSizeColumn (column);
            else if (item == fitAll)
                table.autoSizeAllColumns();
            else
                TableHeader::reactToMenuItem (item, column);
        }

        enum { fitThis = 0x7000, fitAll };
        juce::TableListBox& table;
    };
}

KvCatalogViewComponent::KvCatalogViewComponent (const std::vector<MyProductData>& volumes) : DialogContent ("Catalog Manager")
{
    for (const auto& owned : volumes)
        rows.push_back ({ owned, owned.option });

    constexpr int shown = juce::TableHeaderComponent::visible;
    constexpr int flags = shown | juce::TableHeaderComponent::resizable | juce::TableHeaderComponent::appearsOnColumnMenu;
    auto header = std::make_unique<Heading> (table);
    header->addColumn ({}, margin, 20, 20, 20, shown);
    header->addColumn ("Product", product, 110, 110, -1, flags);
    header->addColumn ("Volume", volume, 150, 150, -1, flags);
    header->addColumn ("Version", version, 60, 60, -1, flags);
    header->addColumn ("Play From", playFrom, 90, 90, -1, flags);
    header->addColumn ("Action", action, 110, 110, -1, flags);
    header->addColumn ("Folder", folder, 120, 120, -1, flags);
    header->addListener (this);
    table.setHeader (std::move (header));
    table.setHeaderHeight (21);
    table.setRowHeight (22);
    table.setColour (juce::ListBox::backgroundColourId, SkinSelector::getSkinInstance().getBrowserBackgroundColour());
    addAndMakeVisible (table);
    addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
    addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
}

KvCatalogViewComponent::~KvCatalogViewComponent()    { table.getHeader().removeListener (this); }

std::vector<CatalogManagerData> KvCatalogViewComponent::getJobs() const
{
    std::vector<CatalogManagerData> jobs;

    for (const auto& row : rows)
        if (row.isChanged)
        {
            auto& job = jobs.emplace_back();
            job.productRecord = row.volume;
            job.productRecord.option = row.option;
            job.jobKind = row.job;
            job.installPath = row.newFolder.getFullPathName();
        }

    return jobs;
}

//---- Choices

// The wizard of its installation has a field for it.
static bool asksForFolder (const MyProductData& volume)
{
    return ProductLine::named (volume.productName).kind == ItemKind::project
            || InstallChoices::areOffered (CreateProductDetailData (volume.volumeName, volume.version));
}

void KvCatalogViewComponent::choosePlace (Row& row, PlayOption place)
{
    row.option = place;
    row.job = kJobNothing;
    row.newFolder = File();
    row.isChanged = place != row.volume.option;
}

static void choose (auto& row, InstallJobKind job, const File& newFolder)
{
    row.option = kPreviewsInstalled;
    row.job = job;
    row.newFolder = newFolder;
    row.isChanged = true;
}

void KvCatalogViewComponent::chooseAction (Row& row, InstallJobKind job)
{
    if (job == kJobNothing)
        return row.option == kPreviewsInstalled ? choosePlace (row, row.volume.option) : void();

    if (job == kJobInstall && asksForFolder (row.volume))
        return choose (row, job, {});

    auto& preferences = KvUserPreferences::getInstance()->general();
    auto& lastFolder = job == kJobAssignFolder ? preferences.catalogSourcePath : preferences.catalogTargetPath;
    const auto chosen = Utilities::chooseFolder (nameOf (actions, job) + ": " + row.volume.volumeName,
                                                 File (File::isAbsolutePath (lastFolder) ? lastFolder
                                                                                         : Utilities::getDefaultKorvane3CatalogPath()));

    if (chosen == File())
        return;

    lastFolder = chosen.getFullPathName();
    choose (row, job, chosen);
}

int KvCatalogViewComponent::ask (juce::PopupMenu& menu, int row, int column)
{
    const auto cell = table.localAreaToGlobal (table.getCellPosition (column, row, true));
    const auto options = juce::PopupMenu::Options().withTargetComponent (table);
    return menu.showMenu (options.withTargetScreenArea (cell).withMinimumWidth (cell.getWidth()));
}

static bool hasFiles (const MyProductData& volume)    { return File (volume.catalogFolder).isDirectory(); }

void KvCatalogViewComponent::showPlaces (int index)
{
    auto& row = rows[(size_t) index];
    const bool isTemplate = ProductLine::named (row.volume.productName).kind == ItemKind::project;
    juce::PopupMenu menu;

    for (const auto& [place, name] : places)
        menu.addItem (place, name, place != kPreviewsOnDisc || ! isTemplate, place == row.option);

    const int answer = ask (menu, index, playFrom);

    // Previews that are nowhere on this machine have to get there first.
    if (answer == kPreviewsInstalled && ! hasFiles (row.volume))
    {
        const auto former = MadeForVolume::findHidden (row.volume.previewDiscId);
        former.isDirectory() ? choose (row, kJobAssignFolder, former) : showActions (index, true);    // its drive may be gone for good
    }
    else if (answer != 0)
        choosePlace (row, (PlayOption) answer);
}

void KvCatalogViewComponent::showActions (int index, bool onlyThoseThatBringFiles)
{
    auto& row = rows[(size_t) index];
    juce::PopupMenu menu;

    for (const auto& [job, name] : actions)
    {
        const bool bringsFiles = job == kJobInstall || job == kJobAssignFolder;
        const bool isPossible = job == kJobNothing || (row.option == kPreviewsInstalled && (bringsFiles || hasFiles (row.volume)));

        if (! onlyThoseThatBringFiles)
            menu.addItem (job, name, isPossible, job == row.job);
        else if (bringsFiles)
            menu.addItem (job, name);
    }

    if (const int answer = ask (menu, index, action); answer != 0)
        chooseAction (row, (InstallJobKind) answer);
}

void KvCatalogViewComponent::cellClicked (int index, int column, const juce::MouseEvent&)
{
    if (column == playFrom)
        showPlaces (index);
    else if (column == action)
        showActions (index);

    table.repaint();
}

//---- Looks

String KvCatalogViewComponent::textOf (const Row& row, int column)
{
    switch (column)
    {
        case product:     return row.volume.productDisplayName;
        case volume:      return row.volume.volumeName;
        case version:     return row.volume.version;
        case playFrom:    return nameOf (places, row.option);
        case action:      return nameOf (actions, row.job);
        default:          break;
    }

    if (column != folder)
        return {};

    return row.newFolder != File() ? row.newFolder.getFullPathName()
         : row.option == kPreviewsInstalled ? row.volume.catalogFolder : String();
}

int KvCatalogViewComponent::getColumnAutoSizeWidth (int column)
{
    const auto font = SkinSelector::getSkinInstance().getFont (13.0f);
    int widest = 0;

    for (const auto& row : rows)
        widest = juce::jmax (widest, font.getStringWidth (textOf (row, column)));

    return widest + 26;
}

void KvCatalogViewComponent::ResizeToFit (juce::TableHeaderComponent*, int column)    { table.autoSizeColumn (column); }

void KvCatalogViewComponent::paintRowBackground (juce::Graphics& g, int, int width, int height, bool isSelected)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (isSelected ? skin.getBrowserBackgroundHighlightColour() : skin.getBrowserBackgroundColour());
    g.setColour (skin.getCatalogMgrInnerLineColour());
    g.fillRect (0, height - 1, width, 1);
}

void KvCatalogViewComponent::paintCell (juce::Graphics& g, int index, int column, int width, int height, bool isSelected)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto& row = rows[(size_t) index];
    g.setColour (isSelected || row.isChanged ? skin.getBrowserSelectedTextColour() : skin.getBrowserNormalTextColour());
    g.setFont (skin.getFont (13.0f, row.isChanged ? juce::Font::bold : juce::Font::plain));
    auto area = juce::Rectangle<int> (width, height).reduced (6, 0);

    if (column == playFrom || column == action)    // these open a menu
    {
        const auto arrow = area.removeFromRight (9).withSizeKeepingCentre (7, 4).toFloat();
        juce::Path path;
        path.addTriangle (arrow.getTopLeft(), arrow.getTopRight(), { arrow.getCentreX(), arrow.getBottom() });
        g.fillPath (path);
    }

    g.drawText (shortenPath (textOf (row, column), g.getCurrentFont(), area.getWidth()), area, juce::Justification::centredLeft);
}

void KvCatalogViewComponent::resized()
{
    DialogContent::resized();
    table.setBounds (getLocalBounds().withTrimmedBottom (buttonRow + 10).reduced (20, 0).withTrimmedTop (14));
}
