#include <korvane3/products/projects/Quickdeck.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/cutouts/CutoutiaProductData.h>
#include <korvane3/products/kit/ItemIcons.h>
#include <korvane3/products/projects/ProjectNames.h>
#include <korvane3/products/projects/ProjectWizard.h>
#include <korvane3/products/transitions/KvSlidewispsProductData.h>
#include <korvane3/remixer/export/QuickExport.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;
using juce::XmlElement;

static ProductLine projectsFor (ProductTypes type, const char* name)
{
    return { .type = type,
             .facadeName = name,
             .create = newFacade<QuickdeckFacade>,
             .kind = ItemKind::project,
             .browse = { .holds = "Projects for other programs", .cellWidth = 164,
                         .cellHeight = 144,
                         .dragImage = "Quickdeck/qdeck_drag_icon",
                         .treeLogo = "P&T",
                         .view = LineView::thumbnails,
                         .libraryBrowser = true,
                         .showsSearchResults = true,
                         .search = QuickdeckFacade::search,
                         .thumbnails = ThumbnailView { 213, 5, true, 213, false },
                         .canBeAdded = [] (const KvProductData&)
                         { return K4BrowserController::GetInstance()->GetCurrentTabIndex() != QuickdeckProductData::fonts; } },
             .install = { .fixedPlace = true } };
}

// These come in packages, made for one application.
static ProductLine templatesFor (ProductTypes type, const char* name, InstallTraits install = {})
{
    auto line = projectsFor (type, name);
    install.fixedPlace = true;
    line.install = install;
    line.catalog.form = CatalogTraits::Form::packages;
    line.settings.hasDocuments = true;
    return line;
}

static const ProductLine::Registration lines[]
{
    ProductLine::Registration { projectsFor (kQuickdeck, "Quickdeck") },
    ProductLine::Registration { templatesFor (kQuickdeckAE, "Quickdeck for AE") },
    ProductLine::Registration { templatesFor (kQuickdeckMotion, "Quickdeck for Motion", { .toApplication = true }) },
    ProductLine::Registration { templatesFor (kQuickdeckVegas, "Quickdeck for Sony Vegas Pro", { .movieHeaders = true }) },
    ProductLine::Registration { templatesFor (kQuickdeckPremiere, "Quickdeck for Adobe Premiere Pro") }
};

using Item = QuickdeckProductData;
static const Item* itemOf (const KvBatchItemDS& item)    { return dynamic_cast<const Item*> (item.productData.get()); }

//---- Cell

ThumbnailPlace QuickdeckCell::findThumbnail()
{
    const auto* shown = itemOf (*item);
    const auto picture = shown != nullptr && ! isWayOut() ? shown->getThumbnail() : File();
    return picture.existsAsFile() ? ThumbnailPlace { picture } : ThumbnailPlace();
}

String QuickdeckCell::getCaption() const    { return isWayOut() ? String() : item->productData->getItemName(); }

eLEDType QuickdeckCell::getLamp()
{
    const auto* shown = itemOf (*item);
    return shown != nullptr && shown->isInstalled && shown->getSource().existsAsFile() ? eAmber : eNoLED;
}

static void openFont (const Item& font)
{
    const auto file = font.GetSourceFolderPath().getChildFile ("Fonts").getChildFile (font.setName);

    if (file.hasFileExtension ("ttf;otf;ttc") && file.existsAsFile() && ! file.isSymbolicLink())
        desktop::openDocument (file);
}

std::vector<LineCell::Mark> QuickdeckCell::getMarks() const
{
    const auto* shown = itemOf (*item);

    if (shown == nullptr || isWayOut() || isFolder())
        return FolderCell::getMarks();

    auto* facade = dynamic_cast<QuickdeckFacade*> (KvFacadeFactory::getInstance()->getFacadeByType (shown->productType));
    const auto kind = shown->getTab();
    ItemIcons icons { .plugIns = shown->plugIns };

    if (kind == Item::fonts)
    {
        icons.hasPopUp = true;
        icons.clicked = [font = *shown] (auto) { openFont (font); };
        return icons.getMarks();
    }

    if (kind == Item::textures)
    {
        icons.hasQuickExport = true;
        icons.clicked = [shownItem = item] (auto) { QuickExport::show (*shownItem); };
        return icons.getMarks();
    }

    icons.animationType = kind != Item::elements ? 0 : (shown->appType & HostBits::transition) != 0 ? 10 : 1;
    icons.applications = kind == Item::templates && facade != nullptr ? facade->getBrowserController()->getShownApplications (*shown) : 0;
    icons.track = shown->getSoundChoice();
    icons.menuOf = [shownItem = item, kind] (ItemIcons::Icon icon)
    {
        if (icon == ItemIcons::trackOne || icon == ItemIcons::trackTwo)
            return MenuTable();

        const int host = icon == ItemIcons::afterEffects ? HostBits::afterEffects
                       : icon == ItemIcons::motion ? HostBits::motion
                       : icon == ItemIcons::vegas ? HostBits::vegas
                       : icon == ItemIcons::premiere ? HostBits::premiere : HostBits::transition;
        return kind == Item::elements ? KvQuickdeckBrowserController::AnimationButtonClicked (*shownItem, icon == ItemIcons::slidewisps)
                                      : KvQuickdeckBrowserController::IconButtonClicked (*shownItem, host);
    };
    icons.clicked = [data = item->productData.get()] (ItemIcons::Icon icon)
    {
        if (icon == ItemIcons::trackOne || icon == ItemIcons::trackTwo)
            data->setSoundChoice (icon == ItemIcons::trackTwo ? 2 : 1);
    };
    return icons.getMarks();
}

//---- Facade

std::unique_ptr<KvBatchItems> QuickdeckFacade::search (const String& text)
{
    auto* facade = dynamic_cast<QuickdeckFacade*> (KvDataModel::getInstance()->getCurrentFacade());
    return facade != nullptr ? facade->controller.search (text) : nullptr;
}

bool QuickdeckFacade::openItem (KvBatchItemDS& item)    { return item.productData != nullptr && controller.openFolder (item); }

bool QuickdeckFacade::needsItemPlayer (const KvBatchItemDS& item)
{
    const auto* shown = itemOf (item);
    return shown != nullptr && shown->isShownByPicture();
}

PreviewFiles QuickdeckFacade::previewFiles (KvBatchItemDS& item, const String&)
{
    const auto* shown = itemOf (item);
    const auto file = shown != nullptr ? shown->GetSourceFolderPath().getChildFile (shown->getPreviewFileName()) : juce::File();

    if (shown == nullptr || (shown->isShownByPicture() && ! file.existsAsFile()))    // not every package brings pictures of these
        return {};

    return { file.getFullPathName(), shown->GetSelectedAudioPreviewFilePath().getFullPathName() };
}

// The preview shows a template as one application renders it.
static int chooseApplication (int bits)
{
    using namespace HostBits;
    return (bits & anyAfterEffects) != 0 ? afterEffects : (bits & anyMotion) != 0 ? motion
         : bits & premiere ? premiere : bits & vegas ? vegas : bits & transition;
}

void QuickdeckFacade::UpdatePreviewInstallPathOnVolume (const String&, const String&, KvBatchItems& items)
{
    for (auto* item : items)
        if (auto* shown = dynamic_cast<Item*> (item->productData.get()))
        {
            shown->selectedApp = chooseApplication (shown->appType);
            shown->option = kPreviewsInstalled;
            shown->catalogFolder = previewFiles (*item, {}).movieFile;
        }
}

std::unique_ptr<KvBatchItemDS> QuickdeckFacade::forBatchList (std::unique_ptr<KvBatchItemDS> item)
{
    auto* shown = dynamic_cast<Item*> (item->productData.get());

    if (shown == nullptr)
        return {};

    if (shown->getTab() == Item::templates)
    {
        juce::MessageManager::callAsync ([copy = std::shared_ptr<KvBatchItemDS> (std::move (item))]
        {
            KvQuickdeckBrowserController::collect (*copy, HostBits::afterEffects);
        });

        return {};
    }

    if (shown->getTab() != Item::elements)
        return convert (*item, kCutoutia);

    if ((shown->appType & HostBits::transition) != 0)
        return convert (*item, kSlidewisps);

    shown->productType = kAnimbench;    // which renders it
    return item;
}

std::unique_ptr<KvBatchItemDS> QuickdeckFacade::convert (const KvBatchItemDS& item, ProductTypes wanted)
{
    const auto* from = itemOf (item);

    if (from != nullptr && from->getTab() == Item::textures && wanted == kCutoutia)
    {
        auto picture = std::make_unique<CutoutiaProductData> (*from);
        picture->sourceInstallPath = from->getSourceFolderName();
        auto cutout = std::make_unique<KvBatchItemDS>();
        cutout->productData = std::move (picture);
        return cutout;
    }

    if (from == nullptr || wanted != kSlidewisps)
        return {};

    const auto line = ProductNames::getProductNameOnProductType (from->productType);
    auto clip = std::make_unique<KvSlidewispsProductData> (kSlidewisps);
    clip->setProductProperties (kSlidewisps, line, line);
    clip->setVolumeProperties (from->volumeName, from->volumeDisplayName, from->volumeVersion);
    clip->itemProductType = from->productType;

    for (int i = 0; i < from->getNumberOfSounds(); ++i)
        if (const auto* sound = from->getSound (i))
            clip->sounds.add (sound->createCopy());

    clip->itemId = from->itemId;
    clip->itemName = from->itemName;
    clip->description = from->description;
    clip->itemIdentifier = from->itemIdentifier;
    clip->frames = from->frames;
    clip->originalFps = from->originalFps;
    clip->width = from->width;
    clip->height = from->height;
    clip->contentIndex = from->contentIndex;
    clip->resolutionCode = 3;
    clip->fullScreenFrame = from->fullScreenFrame;
    clip->matte.name = from->matteName;
    clip->sourceFileSize = from->sourceFileSize;
    clip->previewDiscId = from->qffFileName.upToLastOccurrenceOf (".", false, true);
    clip->sourceInstallPath = from->getSourceFolderName();
    clip->catalogFolder = from->GetSourceFolderPath().getFullPathName();
    clip->discId = from->discId;
    clip->discNumber = from->discNumber;
    clip->itemType = from->alphaType == 2 ? "Double Alpha Wipe" : from->itemType;

    auto converted = std::make_unique<KvBatchItemDS>();
    converted->productData = std::move (clip);
    return converted;
}

// Only elements are stored as items of this line.
std::unique_ptr<KvBatchItemDS> QuickdeckFacade::getBatchFromFile (juce::InputStream& in, ProductTypes type)
{
    auto item = TogetherFacade::getBatchFromFile (in, type);

    if (auto* element = item != nullptr ? dynamic_cast<Item*> (item->productData.get()) : nullptr)
    {
        if (element->getTab() != Item::elements || (element->appType & HostBits::transition) != 0)
            return {};

        const auto line = ProductNames::getProductNameOnProductType (type);
        element->setProductProperties (kAnimbench, line, line);
        element->itemProductType = type;
    }

    return item;
}

//---- Drags

// What the program of a host needs to take a template that is dropped on it.
static XmlElement describeDrag (const Item& item)
{
    const auto folder = item.GetSourceFolderPath();
    XmlElement root ("QDKXML");
    const auto add = [&] (const char* tag, std::initializer_list<std::pair<const char*, String>> attributes)
    {
        auto* element = root.createNewChildElement (tag);

        for (const auto& [name, value] : attributes)
            element->setAttribute (name, value);

        return element;
    };

    add ("XMLPath", { { "path", folder.getChildFile (item.setName + "/" + item.setName + " Sources").getFullPathName() } });
    add ("PreviewInstalPath", { { "path", folder.getFullPathName() } });
    add ("SetName", { { "name", item.setName } });
    add ("SegmentName", { { "name", item.itemId }, { "type", (item.appType == 64 || item.appType == 65) ? "Slidewisp" : "Segment" },
                          { "displayName", item.itemName } });

    auto* resolutions = add ("Resolution", {});
    TzProject package;
    package.LoadProject (folder.getChildFile ("TzProject.xml"), item.itemId);

    for (auto project = package.projects.rbegin(); project != package.projects.rend(); ++project)
        resolutions->createNewChildElement ("Res")->setAttribute ("Value", getSrcResfromFileName (project->name, ResolutionForm::inLists));

    add ("ThumbPath", { { "path", item.getThumbnail().getFullPathName() } });
    add ("SegPreviewPath", { { "path", folder.getChildFile (item.getPreviewFileName()).getFullPathName() } });
    return root;
}

juce::StringArray QuickdeckFacade::getFilesToDrag (const KvBatchItemDS& dragged)
{
    const auto* item = itemOf (dragged);

    if (getProductType() != kQuickdeckAE || item == nullptr || ! item->volumeName.startsWith ("Cutmarks"))
        return {};

    const auto file = File (Utilities::getSkinSpecificFolder()).getChildFile ("QDK/QDKFile.xml");
    return file.getParentDirectory().createDirectory() && describeDrag (*item).writeTo (file)
               ? juce::StringArray (file.getFullPathName()) : juce::StringArray();
}
