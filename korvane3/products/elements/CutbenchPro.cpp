/*
 * Lists, groups and previews the items of two bundle lines that share one facade class, which asks
 * for its own product type where they differ. A row in the tree picks a volume and an event, and
 * the page then asks for folders or items. Items come from the catalogue by category and may be
 * narrowed to one kind of content. The chosen volume, category and kind are held in the shared
 * data model, so the order in which the methods set the kind, list and clear it decides what is
 * shown. Some kinds are shown as items of another line, for which they are converted first.
 */
#include <korvane3/products/elements/CutbenchPro.h>
#include <korvane3/browser/grid/ThumbnailPack.h>
#include <korvane3/browser/tree/SectionAndLineRows.h>
#include <korvane3/catalog/install/InstalledPreviews.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/kit/BundleItems.h>
#include <korvane3/products/kit/FolderCell.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/web/WebLinks.h>
#include <widgetry/grid/CellGrid.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;

static const ProductLine::Registration cutbenchPro
{ {
    .type = kCutbenchPro, .facadeName = "Cutbench Pro", .create = newFacade<KvCbkProFacade>, .kind = ItemKind::bundle,
    .browse = { .holds = "Clips, pictures and sounds that go together", .dragImage = "cbk_icon_verysml_star", .treeLogo = "CBK_ToolBox" },
    .preview = { .ownAddress = true, .sound = true, .startsEmpty = true },
    .catalog = { .soundKey = "audio_file1", .hasStills = true },
    .store = { .layerPreviews = "CBKProLayerPreviews" }
} };

// Apart from names and pictures, this differs from the registration above in refersToItems and in
// the key of the layer previews.
static const ProductLine::Registration moodbench
{ {
    .type = kMoodbench, .facadeName = "Moodbench", .create = newFacade<KvCbkProFacade>, .kind = ItemKind::bundle,
    .browse = { .holds = "Clips, pictures and sounds for one mood", .dragImage = "cbk_icon_verysml_star", .treeLogo = "CBK_theme" },
    .preview = { .ownAddress = true, .sound = true, .startsEmpty = true },
    .catalog = { .refersToItems = true, .soundKey = "audio_file1", .hasStills = true },
    .store = { .layerPreviews = "CBKThemeLayerPreviews" }
} };

static KvDataModel& model()       { return *KvDataModel::getInstance(); }
static KvStateManager& state()    { return *KvStateManager::getInstance(); }

//---- Pictures

juce::Image KvCbkProBatchImages::findImage (const KvProductData& data) const
{
    const auto* item = dynamic_cast<const KvVideoProductData*> (&data);
    // A volume has one pack, named by its number: volume 12 gives 12.tpk. The folder is the same
    // for both lines.
    const auto pack = File (Utilities::getProductSpecificFolder())
                          .getChildFile ("Cutbench")
                          .getChildFile (String (KorvaneDB::getVolNumberOnVolume (data.volumeName)) + ".tpk");
    // contentIndex counts from 1 and the pictures from 0, so an item with contentIndex 5 gets
    // picture 4. A record that is no video record gets an empty image.
    return item != nullptr ? ThumbnailPack (pack).getImage (item->contentIndex - 1) : juce::Image();
}

std::vector<LineCell::Mark> KvCbkProThumbnailCell::getMarks() const
{
    const auto* element = dynamic_cast<const KvCbkProProductData*> (getRecord());
    std::vector<Mark> marks;

    if (element != nullptr && element->getContentLine() == kSlidewisps)
    {
        // The field holds either a frame or the marker -1. With -1 the wipe has the double mark,
        // with any other value, 0 included, the single one.
        const bool hasTwo = element->fullScreenFrame == KvCbkProProductData::doubleAlpha;
        marks.push_back (hasTwo ? Mark { "alpha_double_icon.png"_skin, "Double Alpha Wipe", {} }
                                : Mark { "alpha_single_icon.png"_skin, "Full Screen Wipe", {} });
    }

    // The last argument is true where no wipe mark was added above, so it must be worked out after
    // that block.
    addSwitches (marks, "Noisewell", marks.empty());
    return marks;
}

// Only what may be transparent lies on a colour. Beside any other picture that is narrower the page is seen.
void KvCbkProThumbnailCell::paintBehind (juce::Graphics& g)
{
    // Without a record, or with one of another class, the line is kNoProductType and nothing is
    // painted.
    const auto* element = dynamic_cast<const KvCbkProProductData*> (getRecord());
    const auto line = element != nullptr ? element->getContentLine() : kNoProductType;

    if (line == kKinetiles || line == kQuillora)
        LineCell::paintBehind (g);
}

//---- Tree

enum Group : int { onMasterDiscs = 1, singles = 2, themes = 4 };

void KvCbkProFacade::addTreeItems (KvProductTreeItem& row)
{
    const auto tab = row.getTabInfo() != nullptr ? row.getTabInfo()->displayName : String();
    VolumeStyle style;
    // The product type is tested before the tab, so a Moodbench row is in themes whatever its tab
    // is called. For the other line an unknown or empty tab name ends in onMasterDiscs.
    style.group = getProductType() == kMoodbench ? themes
                : tab == "Cutbench" ? VolumeStyle::masterDiscs
                : tab == "Cutbench Pro - Singles" ? singles : onMasterDiscs;
    style.belowMasterDiscs = style.group == onMasterDiscs;
    style.category = style.group == VolumeStyle::masterDiscs ? "HD" : nullptr;
    style.iconLeft = { 71 };
    style.tabLeft = style.group == VolumeStyle::masterDiscs ? 0 : 9;
    // Measured from the tab, so the name moves with it: 0 + 22 = 22 for master discs and 9 + 22 =
    // 31 for the others.
    style.nameLeft = style.tabLeft + 22;
    style.rowHeight = getProductType() == kMoodbench ? 17 : 19;
    style.categoriesAreFolders = true;

    // Which way the page shows what is in a category, it says itself. With the keyboard one kind of content is looked through in all of
    // them.
    style.event = [this]
    {
        // Called for its effect alone, as the result is dropped, and before the model is read.
        getBrowserUI();
        const auto category = model().getActiveCategory(), kind = model().getSubContentCategoryName();
        // Both are needed: the option that sorts content into folders, and a category that is HD
        // or SD in any case of letters.
        const bool isGathered = state().getCategorizeContentOptionForCbkPro()
                             && (category.equalsIgnoreCase ("HD") || category.equalsIgnoreCase ("SD"));

        // Moving by keyboard from HD to SD while Quillora is shown lists the Quillora items of SD.
        // A click with the mouse goes on below and shows the folders of SD instead.
        if (isGathered && kind.isNotEmpty() && ! KvMyTreeViewItem::selectingByMouse)
            return listContent (kind);

        // This has to come after the test above, which needs the old kind. Left in the model, it
        // would go on narrowing what getPlayItemList returns.
        model().setSubContentCategoryName ({});
        return isGathered ? Event::folderChosen : Event::categoryChosen;
    };

    const auto below = style.group == VolumeStyle::masterDiscs ? RowsBelowVolume::none : RowsBelowVolume::categories;
    VolumeRow::addRows (row, getProductType(), below, style);
}

//---- What is listed

void KvCbkProFacade::setCellSettings (ListSettings& grid)
{
    const auto* items = model().getPlayItemsList();

    // With nothing listed, or with folders in view, the grid keeps the sizes it came with.
    if (constexpr int folders = 2; items == nullptr || items->isEmpty() || state().GetBrowserViewItem() == folders)
        return;

    // Anything but exactly "SD" gets the wide cell, also the empty category with which
    // getPlayItemList lists HD and SD together.
    grid.cellWidth = model().getActiveCategory() == "SD" ? 164 : 217;
    grid.cellHeight = 144;
}

// One that is sold under both names is catalogued under the other.
std::unique_ptr<KvBatchItems> KvCbkProFacade::listVolume (const String& volume, const String& version, const juce::StringArray& categories)
{
    const auto line = ProductNames::getProductTypeOnProductName (KorvaneDB::getProdDetailOnVolume (volume, version).category);
    auto items = std::make_unique<KvBatchItems>();

    for (const auto& category : categories)
    {
        // Asked for one category at a time, so the items follow the order of the argument: HD
        // first from getPlayItemList, SD first from getItemsOfFolder.
        auto listed = KorvaneDB::getContents (line, volume, version, { category });

        // The new list takes over the items. Null is left behind in the old one, which would
        // otherwise delete them when it goes at the end of this round.
        for (auto*& item : *listed)
            items->add (std::exchange (item, nullptr));
    }

    UpdatePreviewInstallPathOnVolume (volume, version, *items);
    return items;
}

// Each category has a folder of its own for its previews.
void KvCbkProFacade::UpdatePreviewInstallPathOnVolume (const String& volume, const String& version, KvBatchItems& items)
{
    // The general search runs first, and the loop below then checks the items again with the
    // folder of their own category.
    LineFacadeOf::UpdatePreviewInstallPathOnVolume (volume, version, items);
    std::map<String, std::pair<String, PlayOption>> places;

    for (auto* item : items)
        if (item->productData != nullptr && ! item->productData->isFromContainer())
        {
            // The first item of a category makes the entry and the others find it, so a hundred
            // items in two categories need two lookups of the folder. Until the lookup has run,
            // the entry says that the previews are on the web.
            const auto [place, isNew] = places.try_emplace (item->productData->getCategoryID(), String(), kPreviewsOnWeb);
            auto& [folder, option] = place->second;

            if (isNew)
                item->productData->getPreviewsInstallPath (folder, option);

            Utilities::doesContentsExists (*item, folder, option);
        }
}

std::unique_ptr<KvBatchItems> KvCbkProFacade::getPlayItemList()
{
    const auto volume = model().getActiveVolume(), version = model().getActiveVolumeVersion(), category = model().getActiveCategory();
    model().setActualProductType (getProductType());

    // A missing category is accepted on a master disc alone. Callers must be ready for null here,
    // which is not the same as an empty list.
    if (volume.isEmpty() || version.isEmpty() || (category.isEmpty() && ! KvCbkProBrowserUI::isOnMasterDisc()))
        return {};

    auto items = listVolume (volume, version, category.isNotEmpty() ? juce::StringArray (category) : juce::StringArray ("HD", "SD"));

    // The kind narrows the list only while the option is on. The loop runs backwards because
    // removing an item moves the later ones down. The cast is to a reference and throws for a
    // record of another class, so the list must hold bundle records alone.
    if (const auto shown = model().getSubContentCategoryName(); shown.isNotEmpty() && state().getCategorizeContentOptionForCbkPro())
        for (int i = items->size(); --i >= 0;)
            if (! dynamic_cast<const KvCbkProProductData&> (*(*items)[i]->productData).subcontentCategory.equalsIgnoreCase (shown))
                items->remove (i);

    return items;
}

static std::vector<folderDataJuceStr> listVolumesOfMasterDisc()
{
    const auto discs = KorvaneDB::GetMasterDiscVolumesOnProductGroupId (model().getActiveVolume(), VolumeStyle::masterDiscs);
    // isMyProduct changes the list that it is given, so it gets a copy. The full list is still
    // needed when all products are shown.
    auto owned = discs;
    MyProductsDB::isMyProduct (owned);
    std::vector<folderDataJuceStr> folders;

    // When all products are shown, the last field tells the owned volumes from the others.
    // Otherwise the list was narrowed to owned ones beforehand.
    for (const auto& volume : KorvaneDB::GetVolumeInfoOnPreviewDiscIds (KvUserPreferences::getInstance()->general().showAllProducts
                                                                            ? discs : owned))
        folders.push_back ({ volume.volumeName, volume.volumeDisplayName, volume.volumeNumber, volume.version, true,
                             owned.contains (volume.previewDiscId) });

    return folders;
}

std::vector<folderDataJuceStr> KvCbkProFacade::getFolderSetList (bool areVolumes)
{
    model().setActualProductType (getProductType());
    // This must be done before getPlayItemList runs below. With a kind still set, the list would
    // hold that kind alone and give a single folder.
    model().setSubContentCategoryName ({});
    // The cast is not checked. It holds because CutbenchPro names KvCbkProBrowserUI as its page.
    static_cast<KvCbkProBrowserUI&> (*getBrowserUI()).setShowsVolumes (areVolumes);

    if (areVolumes)
        return listVolumesOfMasterDisc();

    const auto items = getPlayItemList();
    std::vector<folderDataJuceStr> folders;

    if (items == nullptr || ! state().getCategorizeContentOptionForCbkPro())
        return folders;

    std::set<String> known;

    for (const auto* item : *items)
    {
        const auto& element = dynamic_cast<const KvCbkProProductData&> (*item->productData);

        // Names that differ only in case share a folder, so "Quillora" and "QUILLORA" give one.
        // The first item found lends it its spelling and its contentIndex, which newFolderCell
        // uses to find the picture.
        if (known.insert (element.subcontentCategory.toUpperCase()).second)
            folders.push_back ({ element.subcontentCategory, element.subcontentCategory, element.contentIndex, element.volumeVersion });
    }

    return folders;
}

// A folder shows the first picture that is in it.
std::unique_ptr<juce::Component> KvCbkProFacade::newFolderCell (const folderDataJuceStr& folder)
{
    auto record = std::make_unique<KvCbkProProductData> (getProductType());
    const auto volume = folder.isVolumeEntry ? folder.name : model().getActiveVolume();
    record->setVolumeProperties (volume, volume, folder.version);
    record->volumeNumber = folder.isVolumeEntry ? folder.number : KorvaneDB::getVolNumberOnVolume (volume);

    // The record takes the line under which the volume is catalogued, provided that this is a
    // bundle. With any other line itemProductType stays as it was.
    if (const auto line = ProductNames::getProductTypeOnProductName (KorvaneDB::getProdDetailOnVolume (volume, folder.version).category);
        kindOf (line) == ItemKind::bundle)
        record->itemProductType = line;

    // A volume shows picture 0. In a folder of content, number is the contentIndex of its first
    // item, so 5 gives picture 4. The pack must be asked for here, before the record is moved away
    // on the next line.
    const ThumbnailPlace picture { record->getThumbnailPack(), folder.isVolumeEntry ? 0 : folder.number - 1 };
    return std::make_unique<FolderSetCell> (std::move (record), folder, picture);
}

void KvCbkProFacade::openFolder (const folderDataJuceStr& folder)
{
    if (! folder.isVolumeEntry)
        return openContent (folder.name);

    const auto& collection = model().getChoice();
    model().clearIndex();
    // The group and category of the collection carry over to the volume. They are read while the
    // argument is built, so before choose replaces the current choice.
    model().choose ({ .volume = folder.name,
                      .version = folder.version,
                      .volumeNumber = folder.number,
                      .group = collection.group,
                      .category = collection.category });
    KvEventHandler::getInstance()->handleEvent (Event::folderChosen);
}

std::unique_ptr<KvBatchItems> KvCbkProFacade::getItemsOfFolder (const folderDataJuceStr& folder)
{
    // A volume is taken whole, in both categories and with every kind of content.
    if (folder.isVolumeEntry)
        return listVolume (folder.name, folder.version, { "SD", "HD" });

    // getPlayItemList has no parameter for the kind and reads it from the model, so it is set for
    // this one call. Afterwards it is empty, whatever it was before.
    model().setSubContentCategoryName (folder.name);
    auto items = getPlayItemList();
    model().setSubContentCategoryName ({});
    return items;
}

void KvCbkProFacade::openContent (const String& subcontentCategory)
{
    // listContent fills the model first and returns the event, so that whoever handles the event
    // finds the new list in place.
    KvEventHandler::getInstance()->handleEvent (listContent (subcontentCategory));
}

Event::Id KvCbkProFacade::listContent (const String& subcontentCategory)
{
    // Two kinds are shown as items of their own line, and their names must match to the letter.
    // Any other name gives kNoProductType.
    const auto line = subcontentCategory == "Quillora" ? kQuillora : subcontentCategory == "Noisewell" ? kNoisewell : kNoProductType;
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (line);
    model().setSubContentCategoryName (subcontentCategory);
    model().clearIndex();

    // Without a facade for the line, the items stay on this page. The kind set above then narrows
    // them when getPlayItemList is next called.
    if (facade == nullptr)
        return Event::categoryChosen;

    const auto items = getPlayItemList();
    auto shown = std::make_unique<KvBatchItems>();
    // The way back to the bundle comes first, so the list has an entry even if no item can be
    // converted.
    shown->add (BundleItems::makeWayBack (*facade, getProductType()).release());

    for (const auto* item : *items)
        if (auto converted = convert (*item, line))
        {
            // A converted item is a new one that carries just the record, so its files are looked
            // for again and the search in listVolume is not relied on.
            Utilities::doesContentsExists (*converted);
            shown->add (converted.release());
        }

    if (auto* inView = getItemsInView())    // it points to items that go now
        inView->clearBrowser();

    constexpr int listsItems = 1;
    state().SetBrowserViewItem (listsItems);
    model().setFolderItemsList ({});
    model().setCurrentViewedProduct (line);
    // This replaces the former list, so the view must have been cleared by now.
    model().setPlayItemsList (std::move (shown));
    return Event::showItemsAnew;
}

//---- Previews

// The sounds of a clip lie beside it.
PreviewFiles KvCbkProFacade::previewFilesOnDisc (KvBatchItemDS& item, const String& root)
{
    auto files = LineFacadeOf::previewFilesOnDisc (item, root);

    // The choice counts from 1 and the sounds from 0, so choice 2 asks for sound 1. With a movie
    // at clips/a.mov and a sound with the id b, the file is clips/b.ogg. If there is no sound, the
    // audio file stays as the base class set it.
    if (const auto* sound = item.productData->getSound (item.productData->getSoundChoice() - 1))
        files.audioFile = File (files.movieFile).getSiblingFile (sound->getItemID() + ".ogg").getFullPathName();

    return files;
}

String KvCbkProFacade::previewAddress (KvBatchItemDS& item)
{
    const auto* element = dynamic_cast<const KvCbkProProductData*> (item.productData.get());

    if (element == nullptr)
        return {};

    const auto& links = *KvPathsManager::getInstance();
    const bool isTheme = getProductType() == kMoodbench, isSecond = element->getSoundChoice() == 2;
    constexpr int lastVolumeInQuickTime = 204;
    // Volume 204 still gets .mov and volume 205 gets .mp4. For Moodbench the number doesn't matter
    // and the ending is .mov.
    const auto movie = element->getItemID() + (isTheme || element->volumeNumber <= lastVolumeInQuickTime ? ".mov" : ".mp4");

    // An empty link gives an empty address. Otherwise a bare file name would be returned as if it
    // were one.
    const auto of = [] (const String& link, const String& file) { return link.isNotEmpty() ? link + file : String(); };

    switch (element->getContentLine())
    {
        case kQuillora:     return of (isTheme ? links.MOODBENCHQDPreviewsURL : links.CBKProQDPreviewsURL, element->getItemID() + ".jpg");
        // A wipe has separate links for its two sounds. Choice 2 takes the second link, any other
        // choice the first.
        case kSlidewisps:   return of (isSecond ? (isTheme ? links.MOODBENCHNWX2PreviewsURL : links.CBKProNWX2PreviewsURL)
                                                : (isTheme ? links.MOODBENCHNWX1PreviewsURL : links.CBKProNWX1PreviewsURL), movie);
        default:            return of (isTheme ? links.MOODBENCHPreviewsURL : links.CBKProPreviewsURL, movie);
    }
}
