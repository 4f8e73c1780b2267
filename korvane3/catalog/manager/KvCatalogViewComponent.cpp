/*
 * Lists the user's volumes in a table and gathers what he wants changed. Each row keeps the record
 * as it came beside the choice made since, and a click in one of two columns opens a menu that
 * alters only the choice. getJobs then turns the changed rows into jobs; no files are copied,
 * moved or installed here. Only the folder chosen last goes straight into the preferences, even if
 * the dialog is cancelled later.
 */
#include <korvane3/catalog/manager/KvCatalogViewComponent.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/ProgramFolders.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/PathText.h>

using juce::File;
using juce::String;

// The values serve as menu ids too, and the order here is that of the menu.
static constexpr std::pair<PlayOption, const char*> places[] { { kPreviewsInstalled, "Local Drive" }, { kPreviewsOnDisc, "Dvd" }, { kPreviewsOnWeb, "Internet" } };

static constexpr std::pair<InstallJobKind, const char*> actions[] { { kJobNothing, "Do Nothing" }, { kJobCopy, "Copy Files" }, { kJobMove, "Move Files" },
                                                                    { kJobInstall, "Install From Disc" }, { kJobAssignFolder, "Assign Folder" } };

template <typename Table, typename Value>
static String nameOf (const Table& table, Value value)
{
    // A value that the table lacks gives an empty text, so its cell stays blank.
    const auto* found = std::find_if (std::begin (table), std::end (table), [=] (auto& entry) { return entry.first == value; });
    return found != std::end (table) ? found->second : String();
}

KvCatalogViewComponent::KvCatalogViewComponent (const std::vector<MyProductData>& volumes) : DialogContent ("Catalog Manager")
{
    // The option is there twice: the one in the record stays, so that choosePlace can tell whether
    // the row differs from it.
    for (const auto& owned : volumes)
        rows.push_back ({ owned, owned.option });

    // Neither sortable nor draggable: the index of a table row is also its index in `rows`, which
    // clicks and painting rely on.
    constexpr int flags = juce::TableHeaderComponent::visible | juce::TableHeaderComponent::resizable;
    auto header = std::make_unique<TableHeader>();
    header->addColumn ("Product", product, 110, 110, -1, flags);
    header->addColumn ("Volume", volume, 150, 150, -1, flags);
    header->addColumn ("Version", version, 60, 60, -1, flags);
    header->addColumn ("Play From", playFrom, 90, 90, -1, flags);
    header->addColumn ("Action", action, 120, 110, -1, flags);
    header->addColumn ("Folder", folder, 130, 120, -1, flags);
    // Has to come before the move below, which leaves `header` empty.
    header->addListener (this);
    table.setHeader (std::move (header));
    table.setHeaderHeight (21);
    table.setRowHeight (22);
    table.setColour (juce::ListBox::backgroundColourId, SkinSelector::getSkinInstance().getBrowserBackgroundColour());
    addAndMakeVisible (table);
    addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
    addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
}

// The body runs before the members go, so the table still has its header here.
KvCatalogViewComponent::~KvCatalogViewComponent()    { table.getHeader().removeListener (this); }

std::vector<CatalogManagerData> KvCatalogViewComponent::getJobs() const
{
    std::vector<CatalogManagerData> jobs;

    for (const auto& row : rows)
        if (row.isChanged)
        {
            auto& job = jobs.emplace_back();
            // The whole record goes along, and only its option is replaced. A volume switched from
            // Local Drive to Internet gives a job of kJobNothing with the new option and an empty
            // path.
            job.productRecord = row.volume;
            job.productRecord.option = row.option;
            job.jobKind = row.job;
            job.installPath = row.newFolder.getFullPathName();
        }

    return jobs;
}

//---- Choices

void KvCatalogViewComponent::choosePlace (Row& row, PlayOption place)
{
    // Previews that are nowhere on this machine have to get there first.
    if (place == kPreviewsInstalled && ! File (row.volume.catalogFolder).isDirectory())
        return chooseAction (row, kJobInstall);

    // Drops an action chosen earlier, with its folder. After "Copy Files", choosing the recorded
    // place again makes the row unchanged, and getJobs passes over it.
    row.option = place;
    row.job = kJobNothing;
    row.newFolder = File();
    row.isChanged = place != row.volume.option;
}

void KvCatalogViewComponent::chooseAction (Row& row, InstallJobKind job)
{
    if (job == kJobNothing)
        return choosePlace (row, row.volume.option);

    auto& preferences = KvUserPreferences::getInstance()->general();
    // A reference to the preference itself, so that the assignment below stores the choice.
    // Assigning has a folder of its own; copying, moving and installing share the other.
    auto& lastFolder = job == kJobAssignFolder ? preferences.catalogSourcePath : preferences.catalogTargetPath;
    const auto chosen = Utilities::chooseFolder (nameOf (actions, job) + ": " + row.volume.volumeName,
                                                 File (File::isAbsolutePath (lastFolder) ? lastFolder : Utilities::getDefaultKorvane3CatalogPath()));

    // Cancelled: the row keeps its earlier choice, and the preference its folder.
    if (chosen == File())
        return;

    lastFolder = chosen.getFullPathName();
    // Each of these actions ends with previews on a local drive. The row counts as changed even if
    // they were there before, as with a copy.
    row.option = kPreviewsInstalled;
    row.job = job;
    row.newFolder = chosen;
    row.isChanged = true;
}

void KvCatalogViewComponent::cellClicked (int index, int column, const juce::MouseEvent& e)
{
    if (column != playFrom && column != action)
        return;

    auto& row = rows[(size_t) index];
    const bool hasFiles = File (row.volume.catalogFolder).isDirectory();
    const bool isTemplate = ProductLine::named (row.volume.productName).kind == ItemKind::project;
    juce::PopupMenu menu;

    // A template can't play from a disc, so that entry is greyed out.
    if (column == playFrom)
        for (const auto& [place, name] : places)
            menu.addItem (place, name, place != kPreviewsOnDisc || ! isTemplate, place == row.option);
    else
        for (const auto& [job, name] : actions)
        {
            // Copying and moving start from the recorded folder, so it must exist and the row must
            // be set to the local drive. For a volume on Internet both are greyed out, while
            // installing and assigning stay open.
            const bool needsFiles = job == kJobCopy || job == kJobMove;
            menu.addItem (job, name, ! needsFiles || (row.option == kPreviewsInstalled && hasFiles), job == row.job);
        }

    const auto cell = table.localAreaToGlobal (table.getCellPosition (column, index, true));
    // Waits until the menu closes, and gives 0 if nothing was chosen.
    const int answer = menu.showMenu (juce::PopupMenu::Options().withTargetComponent (e.eventComponent).withTargetScreenArea (cell).withMinimumWidth (cell.getWidth()));

    if (answer == 0)
        return;

    if (column == playFrom)
        choosePlace (row, (PlayOption) answer);
    else
        chooseAction (row, (InstallJobKind) answer);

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
        // A folder just chosen goes before the recorded one, which shows only while the row plays
        // from the local drive.
        case folder:      return row.newFolder != File() ? row.newFolder.getFullPathName() : row.option == kPreviewsInstalled ? row.volume.catalogFolder : String();
        default:          return {};
    }
}

int KvCatalogViewComponent::getColumnAutoSizeWidth (int column)
{
    const auto font = SkinSelector::getSkinInstance().getFont (13.0f);
    int widest = 0;

    for (const auto& row : rows)
        widest = juce::jmax (widest, font.getStringWidth (textOf (row, column)));

    // Room for what paintCell takes off: 6 at either side and 9 for the arrow make 21, which
    // leaves 5 to spare.
    return widest + 26;
}

// The table in turn asks its model, through getColumnAutoSizeWidth, how wide the column should be.
void KvCatalogViewComponent::ResizeToFit (juce::TableHeaderComponent*, int column)    { table.autoSizeColumn (column); }

void KvCatalogViewComponent::paintRowBackground (juce::Graphics& g, int, int width, int height, bool isSelected)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (isSelected ? skin.getBrowserBackgroundHighlightColour() : skin.getBrowserBackgroundColour());
    g.setColour (skin.getCatalogMgrInnerLineColour());
    // The line lies inside the row: at a height of 22 it is drawn at y = 21.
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
        // Cuts the arrow's strip off the area, so the text below can't run into it. A column of 90
        // has 78 after the margins, and 69 for the text.
        const auto arrow = area.removeFromRight (9).withSizeKeepingCentre (7, 4).toFloat();
        juce::Path path;
        path.addTriangle (arrow.getTopLeft(), arrow.getTopRight(), { arrow.getCentreX(), arrow.getBottom() });
        g.fillPath (path);
    }

    // Shortens by the font set above and the width that is left, so both must be settled by now.
    g.drawText (shortenPath (textOf (row, column), g.getCurrentFont(), area.getWidth()), area, juce::Justification::centredLeft);
}

void KvCatalogViewComponent::resized()
{
    DialogContent::resized();
    // The buttons keep their strip at the bottom, and the table gets the rest: in a dialog 600
    // wide it is 560 wide.
    table.setBounds (getLocalBounds().withTrimmedBottom (buttonRow + 10).reduced (20, 0).withTrimmedTop (14));
}
