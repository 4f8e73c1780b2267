/*
 * Registers the line of training videos with the program and builds its branch of the product
 * tree: a row that scans for updates, the row of videos and the two filter boxes. The boxes write
 * into the facade's software and product strings, and getPlayItemList queries the catalog with the
 * same strings, so a new choice shows once the list is fetched again. Cells take their thumbnails
 * from the program's own folder. Opening an item, or clicking the mark over its picture, leads to
 * openTrainingPage and so to the web browser instead of a player.
 */
#include <korvane3/products/training/Training.h>
#include <korvane3/browser/ItemInfoDialog.h>
#include <korvane3/browser/SearchField.h>
#include <korvane3/browser/tree/SectionAndLineRows.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/downloads/DownloadListings.h>
#include <korvane3/downloads/ScanRow.h>
#include <korvane3/downloads/TrainingRecord.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/products/training/TrainingFilters.h>
#include <korvane3/products/training/TrainingUpdates.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <widgetry/dialogs/DialogTitles.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinImage.h>

using juce::String;

static const ProductLine::Registration line
{ {
    .type = kTzTraining, .facadeName = "TzTraining", .create = newFacade<TzTrainingFacade>,
    .browse = { .holds = "Tutorials", .cellWidth = 164, .cellHeight = 144, .treeLogo = "Tz_Training", .view = LineView::inPlace,
                .notSearched = true, .neverPlays = true, .canBeAdded = [] (const KvProductData&) { return false; } }
} };

// The item must hold a record of this line: the cast is to a reference, so any other record type
// throws std::bad_cast instead of giving null.
static const TzTrainingProductData& videoOf (const KvBatchItemDS& item)
{
    return dynamic_cast<const TzTrainingProductData&> (*item.productData);
}

namespace
{
    class TzTrainingThumbnailCell : public LineCell
    {
    public:
        using LineCell::LineCell;

    private:
        ThumbnailPlace findThumbnail() override
        {
            return { juce::File (Utilities::getProductSpecificFolder())
                         .getChildFile ("TzTraining")
                         .getChildFile (videoOf (*item).thumbnailImageName) };
        }

        std::vector<Mark> getMarks() const override
        {
            const auto& video = videoOf (*item);

            // Heading and lines are captured as copies, so the action doesn't depend on the record
            // still being there when the mark is clicked.
            const auto inform = [heading = video.heading, lines = video.getInfo()]
            {
                // Lives until the modal loop returns, so the lock lasts as long as the dialog is
                // open.
                const MenuBarLock lock;
                KvInfoDialog ("Korvane 3 - Info", heading, lines, true).runModalLoop();
            };

            // The last mark has an icon only while the mouse is over the picture, so what is
            // returned here changes with isMouseOverPicture, and mouseMove has to repaint when
            // that flag flips.
            return { { .icon = "info_icon.png"_skin, .tip = " Info...", .clicked = inform },
                     { .icon = "user_comment_icon.png"_skin, .tip = " User Comments and Ratings",
                       .clicked = [page = video.commentUrl] { openTrainingPage (page); } },
                     { .icon = isMouseOverPicture ? "icon_popup_over.png"_skin : SkinImage(),
                       .clicked = [page = video.trainingUrl] { openTrainingPage (page); }, .place = Mark::overPicture } };
        }

        // The caption neither plays nor opens anything.
        void mouseMove (const juce::MouseEvent& e) override
        {
            // std::exchange stores the new state and returns the old one, so the cell is repainted
            // only when the mouse crosses the picture's edge and not with each move.
            if (const bool isOver = getPictureBox().contains (e.getPosition()); std::exchange (isMouseOverPicture, isOver) != isOver)
                repaint();

            LineCell::mouseMove (e);
        }

        void mouseDoubleClick (const juce::MouseEvent& e) override
        {
            if (getPictureBox().contains (e.getPosition()))
                LineCell::mouseDoubleClick (e);
        }

        void pictureIsMissing() override {}    // no pack could bring it
        eLEDType getLamp() override            { return eNoLED; }
        void showMenu() override {}
        bool canBeDragged() const override     { return false; }
        bool isSelectedByClick() const override    { return false; }

        bool isMouseOverPicture = false;
    };
}

// Whoever chooses the line sees its videos.
void TzTrainingFacade::addTreeItems (KvProductTreeItem& lineRow)
{
    lineRow.addSubItem (TzScanItemComp::makeRow (*TzTrainingUpdates::getInstance()));
    // The filters come before anything is listed: they let go of values that no video has.
    auto filters = std::make_unique<TzTFilterItem> (software, product);
    LineFacade::addTreeItems (lineRow);
    // The scan row was added first and has index 0, so index 1 is the first row that
    // LineFacade::addTreeItems added. A row put in before it would make the filters select the
    // wrong one.
    auto& videos = *lineRow.getSubItem (1);

    // Set only after the filters' constructor has run, which therefore can't trigger it. The row
    // is captured by reference and has to exist as long as the boxes do.
    filters->onChange = [&videos]
    {
        KvGuiManager::getPanel<KvSearchComponent>().clearSearchText();
        videos.setSelected (true, true);
        videos.returnKeyPressed();
        KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);
    };

    lineRow.addSubItem (std::make_unique<ComponentRow> (std::move (filters), TzTFilterItem::height));

    if (lineRow.isSelected())
    {
        videos.setSelected (true, true);
        videos.returnKeyPressed();
    }
}

std::unique_ptr<KvBatchItems> TzTrainingFacade::getPlayItemList()
{
    // Both strings are the texts of the filter boxes, which TzTFilterItem keeps up to date through
    // references.
    return KorvaneDB::GetTzTrainingContents (software, product);
}

std::unique_ptr<juce::Component> TzTrainingFacade::newCell (KvBatchItemDS& item)
{
    return std::make_unique<TzTrainingThumbnailCell> (item);
}

std::unique_ptr<KvProductData> TzTrainingFacade::newRecord()                       { return std::make_unique<TzTrainingProductData>(); }

bool TzTrainingFacade::openItem (KvBatchItemDS& item)
{
    // An empty address is passed over, and a browser that fails to open is reported by
    // openTrainingPage itself, so the item counts as handled either way.
    openTrainingPage (videoOf (item).trainingUrl);
    return true;
}
