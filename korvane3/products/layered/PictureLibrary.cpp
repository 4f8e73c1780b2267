/*
 * Keeps a library of pictures that come in three flat qualities and sometimes a layered one,
 * sorted into folders. A record is filled from a catalog row or a batch list, and its cell, menu
 * and dragged files are all derived from getVersions(). Before rendering, sourceRoot() picks one
 * quality and stores it in the record as rendered; getSourceFile() and getDiscIDWithProductName()
 * then answer for that one. Files are looked for in the installation first and on the disc after
 * that.
 */
#include <korvane3/products/layered/PictureLibrary.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/products/kit/FileMenuEntries.h>
#include <korvane3/products/kit/ItemIcons.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::String;

static const char* const wayBack = "..";

static const LibraryPictureData* pictureOf (const KvBatchItemDS& item)    { return dynamic_cast<const LibraryPictureData*> (item.productData.get()); }

//---- Record

void LibraryPictureData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    // The base class fills the shared fields first; those below replace some of them, so the order
    // can't be turned round.
    KvQuilloraProductData::fillFromCatalog (category, row);
    parentId.clear();                      // the qualities are the folders
    folderName = row.text ("versionName");
    seamlessLevel = row.integer ("seamlesslevel");
    alphaType = row.integer ("alphaType");
    extension = row.text ("extn");

    // Must come before low is filled, which copies this disc.
    if (previewDiscId.isEmpty())
        previewDiscId = category.volumePreviewDiscId;

    // Low lies on the disc of the previews and medium on that of the sources. High and layered
    // have disc columns of their own and share the full size of the picture.
    low = { row.text ("LowZipFileName"), previewDiscId, previewDiscNumber, { row.integer ("lowResx"), row.integer ("lowResy") } };
    medium = { row.text ("MedZipFileName"), discId, discNumber, { row.integer ("midResx"), row.integer ("midResy") } };
    high = { row.text ("HighZipFileName"), row.text ("HighDiscID"), row.integer ("HighDiscNum"), { width, height } };
    layered = { row.text ("PSDZipFileName"), row.text ("PSDDiscID"), row.integer ("PSDDiscNum"), { width, height } };

    option = category.option;
    // Despite its name this holds the path of the preview file itself, which findThumbnail() opens
    // as it is.
    catalogFolder = category.catalogFolder + "/" + getPreviewFileName();
}

// A batch list has the discs of the smaller qualities as those of previews and sources, and no sizes.
bool LibraryPictureData::readProductDataFromFile (juce::InputStream& in, ProductTypes type, int version)
{
    // The base class has to read the discs before they can be copied to the qualities.
    const bool isRead = KvQuilloraProductData::readProductDataFromFile (in, type, version);
    low.discId = previewDiscId;
    low.discNumber = previewDiscNumber;
    medium.discId = discId;
    medium.discNumber = discNumber;
    return isRead;
}

std::vector<LibraryPictureData::Version> LibraryPictureData::getVersions() const
{
    const auto name = "/" + itemId + "." + extension;
    // Keep them from small to large: chooseVersion() takes the first that fits, getFilesToDrag()
    // the last installed one, and getExportMenu() turns them round.
    return { { "Low" + name, low }, { "Med" + name, medium }, { "High" + name, high } };
}

File LibraryPictureData::getInstalled (const Version& version) const
{
    String folder;
    auto option = kPreviewsOnWeb;
    getPreviewsInstallPath (folder, option);
    // This is where the file would be, so callers still have to test that it exists. Without an
    // absolute folder it is an empty File.
    return File::isAbsolutePath (folder) ? File (folder).getChildFile (version.path) : File();
}

File LibraryPictureData::findOnDisc (const Version& version) const
{
    const auto disc = Utilities::findDvdRoot (version.quality.discId);
    return disc != File() ? findBelow (disc, version.path) : File();
}

String LibraryPictureData::getDiscOf (const Version& version) const
{
    const int number = version.quality.discNumber;
    // Number 2 gives "Textures : Disc 2" for a volume called Textures; zero or less gives
    // "Textures : Install Disc".
    return volumeName + " : " + (number > 0 ? "Disc " + String (number) : "Install Disc");
}

File LibraryPictureData::getSourceFile (const String& root) const
{
    // The root from sourceRoot() already ends in the folder of the quality, so of "High/ab.jpg"
    // just "ab.jpg" is added. Until a quality has been chosen there is no file.
    return rendered && File::isAbsolutePath (root) ? File (root).getChildFile (rendered->path.fromLastOccurrenceOf ("/", false, false)) : File();
}

String LibraryPictureData::getDiscIDWithProductName() const
{
    return rendered ? getDiscOf (*rendered) : KvQuilloraProductData::getDiscIDWithProductName();
}

String LibraryPictureData::getAttributeText (const String& column) const
{
    // In a list a folder shows its name under Description and leaves the other columns empty.
    if (isFolder)
        return column == "Description" ? folderName : String();

    return KvQuilloraProductData::getAttributeText (column);
}

//---- Pictures and cell

juce::Image LibraryPictureImages::findImage (const KvProductData& picture) const
{
    String folder;
    auto option = kPreviewsOnWeb;
    picture.getPreviewsInstallPath (folder, option);
    return File::isAbsolutePath (folder) ? juce::ImageFileFormat::loadFrom (File (folder).getChildFile (picture.getPreviewFileName())) : juce::Image();
}

ThumbnailPlace LibraryPictureCell::findThumbnail()
{
    const auto& picture = *item->productData;
    return File::isAbsolutePath (picture.catalogFolder) ? ThumbnailPlace { File (picture.catalogFolder) } : ThumbnailPlace();
}

String LibraryPictureCell::getCaption() const    { return isFolder() ? String() : KvQuilloraThumbnailCell::getCaption(); }

// Drawings and textures may be transparent.
void LibraryPictureCell::paintBehind (juce::Graphics& g)
{
    if (const auto* picture = pictureOf (*item); picture != nullptr && ! picture->isFolder && picture->productType != kQuilloraCollections)
    {
        g.setColour (juce::Colour (0xff4b4b4b));
        g.fillRect (getPictureBox());
    }
    else
    {
        KvQuilloraThumbnailCell::paintBehind (g);
    }
}

void LibraryPictureCell::paintInFront (juce::Graphics& g)
{
    KvQuilloraThumbnailCell::paintInFront (g);

    if (isFolder())
    {
        g.setColour (juce::Colours::white);
        g.setFont (SkinSelector::getSkinInstance().getFont (13));
        // The name takes a strip at the bottom, a third as high as the whole box: in a box of 120
        // by 90 it is 104 wide and 30 high.
        g.drawText (pictureOf (*item)->folderName, getPictureBox().reduced (8, 4).removeFromBottom (getPictureBox().getHeight() / 3), juce::Justification::centred);
    }
}

std::vector<LineCell::Mark> LibraryPictureCell::getMarks() const
{
    if (isFolder() || isWayOut())
        return FolderCell::getMarks();

    const auto* picture = pictureOf (*item);

    if (picture == nullptr)
        return {};

    // The menu is built when it is asked for, so it shows what is installed at that moment. The
    // function holds a bare pointer to the record, so the marks must not outlive the item's data.
    return ItemIcons { .hasQuickExport = true, .seam = picture->seamlessLevel, .menuOf = [picture] (auto) { return picture->getExportMenu(); } }.getMarks();
}

//---- Browser

static PictureLibraryFacade* facadeOf (ProductTypes line)
{
    // Null if the line has no facade or one of another kind.
    return dynamic_cast<PictureLibraryFacade*> (KvFacadeFactory::getInstance()->getFacadeByType (line));
}

std::unique_ptr<KvBatchItems> PictureLibraryFacade::getFolderItems (const KvBatchItemDS& item)
{
    const auto* picture = pictureOf (item);
    return picture != nullptr && picture->isFolder ? controller.listFolder (picture->folderName) : nullptr;
}

std::unique_ptr<KvBatchItems> PictureLibraryFacade::search (const String& text)
{
    // The search goes to the facade of the product being viewed, which need not be this object.
    auto* facade = facadeOf (KvDataModel::getInstance()->getCurrentViewedProduct());
    return facade != nullptr ? facade->controller.getFilterData().CTASearchWord (text) : nullptr;
}

bool PictureLibraryFacade::openItem (KvBatchItemDS& item)
{
    const auto* picture = pictureOf (item);

    // False leaves an ordinary picture to the caller; folders and the way back are dealt with
    // here.
    if (picture == nullptr || ! (picture->isFolder || picture->itemId == wayBack))
        return false;

    // The name is copied first, because the record that holds it goes away during the call. The
    // way back passes an empty name.
    controller.openFolder (picture->isFolder ? String (picture->folderName) : String());    // the item is gone after it
    return true;
}

MenuTable LibraryPictureData::getExportMenu() const
{
    using namespace MenuEntries;
    std::vector<ItemFile> files;

    for (const auto& version : getVersions())
    {
        const auto size = version.quality.size;
        const auto installed = getInstalled (version);

        // Qualities of unknown size are left out. Inserting at the front lists High, Med, Low.
        // Each entry owns a copy of the record, so it can still search after the cell is gone, and
        // it goes to the disc only if the installed file is missing.
        if (! size.isOrigin())
            files.insert (files.begin(), { .find = [picture = *this, version, installed] { return installed.existsAsFile() ? installed : picture.findOnDisc (version); },
                                           .disc = productName + " " + getDiscOf (version),
                                           .label = String (size.x) + " x " + String (size.y) + " px " + (installed.existsAsFile() ? "(Available)" : "(Not Installed)"),
                                           .isInstalled = installed.existsAsFile() });
    }

    return { addToBatch ("Add to Batch"), reveal ("Reveal In Finder", files), editors ("Send to External Editor ", kGraphicsEditors, files) };
}

// In each quality the file has the same name, so the best one goes.
juce::StringArray PictureLibraryFacade::getFilesToDrag (const KvBatchItemDS& item)
{
    const auto* picture = pictureOf (item);
    juce::StringArray files;

    // Each installed quality replaces the one before, so at most one file is left: with Low and
    // High installed, High is dragged. Products other than textures give no files.
    if (getProductType() == kTextures && picture != nullptr && ! picture->isFolder)
        for (const auto& version : picture->getVersions())
            if (const auto file = picture->getInstalled (version); file.existsAsFile())
                files = { file.getFullPathName() };

    return files;
}

//---- Sources

std::vector<SourceQuality> PictureLibraryFacade::sourceQualities() const
{
    // Medium names no disc columns; its disc is the record's own discId, as in fillFromCatalog().
    return { { kInstallMedium, "Med" }, { kInstallHigh, "High", "HighDiscID", "HighDiscNum" }, { kInstallFull, "PSD", "PSDDiscID", "PSDDiscNum" } };
}

// The smallest quality that fills the canvas. Without known sizes it is the best.
static LibraryPictureData::Version chooseVersion (const LibraryPictureData& picture, const Composition& canvas)
{
    const auto versions = picture.getVersions();
    // Width and height must both suffice. For a canvas of 1920 x 1080, sizes of 640 x 480, 1920 x
    // 1200 and 4000 x 3000 give the middle one. Sizes of zero fail the test for a real canvas,
    // which leaves the last, High.
    const auto found = std::find_if (versions.begin(), versions.end(), [&] (auto& version)
                                     { return version.quality.size.x >= canvas.width && version.quality.size.y >= canvas.height; });
    return found != versions.end() ? *found : versions.back();
}

std::optional<String> PictureLibraryFacade::sourceRoot (KvBatchItemDS& item)
{
    auto* picture = dynamic_cast<LibraryPictureData*> (item.productData.get());
    const auto* settings = dynamic_cast<const KvQuilloraSettings*> (item.itemSettings.get());

    // No value means that this function chose nothing and left the record unchanged.
    if (picture == nullptr || settings == nullptr || picture->isFromContainer())
        return {};

    // Without a layered disc in the catalog a wish for the layered document falls back to a flat
    // quality, for which the settings need a composition.
    const bool isLayered = settings->copyPSD && picture->layered.discId.isNotEmpty();
    picture->rendered = isLayered ? picture->getLayered() : chooseVersion (*picture, *settings->composition);
    // The mere presence of a document makes KvQuilloraRenderer::isDrawn() choose copying, so an
    // empty one is enough. It has to be cleared for a flat quality, or an earlier choice would
    // linger.
    picture->document = isLayered ? std::optional (KorvaneDB::LayeredSource()) : std::nullopt;

    const auto here = picture->getInstalled (*picture->rendered);
    // The folder of the file is returned, for example "/Library/High" for "/Library/High/ab.jpg".
    // If the file is found nowhere this is an empty string, and getSourceFile() then gives an
    // empty File.
    return (here.existsAsFile() ? here : picture->findOnDisc (*picture->rendered)).getParentDirectory().getFullPathName();
}
