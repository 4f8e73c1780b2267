/*
 * Finds out what mounted discs, a downloaded folder or a package offer for install, and describes
 * it as ProductDetail. A disc or folder that the catalog database knows, and whose own document
 * doesn't contradict it, is described mainly from the database; otherwise the document alone has
 * to tell, and its product line must be a known one. An empty result with isTold set means that
 * the user has already seen a dialog about it. The functions here only describe: nothing is
 * installed by them.
 */
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/UnsupportedProduct.h>
#include <korvane3/catalog/install/InstallableDiscs.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/KnownEditions.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

// The picture that a disc brings along for programs that are older than its line.
static void showUnsupportedProduct (const File& disc, const String& product)
{
    juce::Image picture;

    // The first picture that loads wins: .jpg is tried only if there is no .png or it can't be
    // read. With neither, the dialog gets an invalid image.
    for (auto* extension : { ".png", ".jpg" })
        if (const auto file = findBelow (disc, "Korvane/" + product + "_ver" + extension); ! picture.isValid() && file.existsAsFile())
            picture = media::loadForeignPicture (file);

    // For product "A" on disc "D1" this shows "A, D1"; without a product only "D1".
    K3ProdNotSuppWizardDialog (picture, (product.isNotEmpty() ? product + ", " : String()) + Utilities::getDiscId (disc)).ShowDialog();
}

//---- What a disc, or a folder like one, holds

// In whatever version: the user is asked before one takes the place of another.
static bool isOwned (const ProductDetail& volume)    { return MyProductsDB::getMyProduct (volume.volumeName).has_value(); }

// Works without a readable document too: then version and sizes are those of the catalog.
static ProductDetail describeKnown (const String& discId, const File& document)
{
    const auto onDisc = describeVolume (document);
    // The version must be settled before the queries below, which look up by it. If the catalog
    // gives "1.0" and the document says "1.1", then "1.1" is used only if the catalog has a row
    // for this disc, name and version.
    auto [name, version] = KorvaneDB::getVolumeAndVerForPreviewDiscID (discId);

    // Any download can have told of a later version since.
    if (onDisc && KorvaneDB::exists ("SELECT 1 FROM All_Products_Table WHERE previewDiscId = ? AND volumeName = ? AND version = ?", discId,
                                     name, onDisc->version))
        version = onDisc->version;

    auto volume = CreateProductDetailData (name, version);
    volume.previewDiscId = discId;    // he may have a volume of this name and version from another disc
    volume.masterLabelName = KorvaneDB::GetMasterLableName (discId);
    volume.masterPreviewDiscId = KorvaneDB::GetMasterDiscIdOnVolume (discId);
    volume.children.clear();
    KorvaneDB::GetPreviewDiscInfo (KorvaneDB::integerOf ("SELECT volumeIdentifier FROM All_Products_Table WHERE previewDiscId = ? AND "
                                                         "volumeName = ? AND version = ?", discId, name, version), volume);
    const auto sizes = KorvaneDB::GetRequiredInstallSizeImg (name, version);
    volume.displayName = KorvaneDB::getProductNameForIdentifier (KorvaneDB::getProductIdentifierForName (volume.productName)).displayName;
    volume.layeredPreviewsInstallSize = sizes.layered;
    volume.mergedPreviewsInstallSize = sizes.merged;
    volume.catalogFileFolder = document.getParentDirectory().getFullPathName();

    // Only the document on the disc tells these; if it can't be read, they stay as the catalog
    // calls above left them.
    if (onDisc)
    {
        volume.totalMediumSize = onDisc->totalMediumSize;
        volume.newProductName = onDisc->newProductName;
        volume.isDownloadableProduct = onDisc->isDownloadableProduct;
        volume.hasCategories = onDisc->hasCategories;
    }

    return volume;
}

// The catalog knows a collection by its volumes; what it is made of stands on its disc.
static std::optional<ProductDetail> describeCollection (const String& discId, const File& document)
{
    auto collection = describeVolume (document);

    if (! collection || ! KorvaneDB::isKnownLine (collection->productName))
        return {};

    const auto known = KorvaneDB::GetVolumePreviewIdsOnMasterDiscId (discId).previewDiscIds;
    collection->previewDiscId = discId;
    collection->hasMasterDisc = true;
    collection->isNewProduct = false;

    // One owned volume is enough to mark the collection as owned, and this is decided before the
    // test for wholeness. With two volumes, of which one is owned but not whole, neither volume
    // ends up marked, but the collection does.
    for (auto& volume : collection->children)
    {
        volume.isNewProduct = ! known.contains (volume.previewDiscId, true);
        volume.inCatalog = isOwned (volume);
        collection->inCatalog = collection->inCatalog || volume.inCatalog;

        // By what the user has: a disc can say anything.
        const auto owned = MyProductsDB::getMyProduct (volume.volumeName);
        // Within the loop this name hides the list of disc ids above. It is the category of the
        // version that the user owns, and empty if he owns none.
        const auto known = owned ? KorvaneDB::getProdDetailOnVolume (volume.volumeName, owned->version).category : String();

        // Lines without such a test go by ownership alone. For a volume that isn't owned the test
        // isn't called.
        if (const auto isWhole = ProductLine::named (known).install.isWhole; isWhole != nullptr)
            volume.inCatalog = volume.inCatalog && isWhole (volume.volumeName);
    }

    return collection;
}

// Sets isTold only to true and never back, so that a caller can use one flag for several discs. A
// collection is read a second time from the same document, by describeCollection().
static std::optional<ProductDetail> describeNew (const File& disc, const File& document, bool& isTold)
{
    auto volume = describeVolume (document);

    if (volume && KorvaneDB::isKnownLine (volume->productName))
        return volume->hasMasterDisc ? describeCollection (Utilities::getDiscId (disc), document) : volume;

    isTold = true;
    showUnsupportedProduct (disc, volume ? volume->productName : String());
    return {};
}

// The order of the tests matters: a package comes before the catalog, the disc's own word before
// what the catalog says of its id, and the check of the edition last, when product and volume are
// known to be there.
static std::optional<ProductDetail> describeDisc (const File& disc, bool& isTold)
{
    const auto id = Utilities::getDiscId (disc);

    // Such a disc is described by its package alone; neither its document nor its id in the
    // catalog is looked at.
    if (disc.getNumberOfChildFiles (File::findFiles, "*.tzproject") > 0)
        return KvAutomaticInstall::GetQuickdeck (disc.getChildFile (id + ".tzproject"));

    const auto document = findCatalogDocument (disc, id);
    const auto product = KorvaneDB::isPreviewDiscExists (id);
    const auto [volume, version] = KorvaneDB::getVolumeAndVerForPreviewDiscID (id);

    const bool isPack = product && ProductLine::named (*product).install.growsByPacks;

    // The catalog may know it as a collection's, but any other volume can say that. The disc itself tells what it is.
    if (! product || volume.isEmpty() || isToldOtherwise (id, document, isPack))
        return document != File() ? describeNew (disc, document, isTold) : std::nullopt;

    const auto line = ProductNames::getProductTypeOnProductName (*product);
    const auto mark = KnownEditions::getMark (line, version);
    // A mark is a file in the root of the disc that the first edition lacks. An empty mark must be
    // ruled out first: getChildFile() would then give the folder itself, which is no file, and the
    // disc would count as a first edition.
    const bool isFirstEdition = mark.isNotEmpty() && ! disc.getChildFile (mark).existsAsFile();

    if (! isFirstEdition && ! KnownEditions::isUnsupported (line, volume, version, id))
        return describeKnown (id, document);

    isTold = true;
    Utilities::showErrorMessageDialog (TzDialogNotification, *product + " " + volume + " version " + (isFirstEdition ? "1 " : version)
                                                             + " is not supported in Korvane 3.");
    return {};
}

//---- The operations

std::vector<ProductDetail> KvAutomaticInstall::installFromDisc (bool* isTold)
{
    bool told = false;
    std::vector<ProductDetail> found;
    auto discs = Utilities::getMountedDiscs();
    // Makes the order of the products depend on the paths, not on the order in which the system
    // lists the drives.
    discs.sort();

    // Of two discs of one name the install would take the first one's files.
    discs.removeIf ([] (const File& disc) { return Utilities::findDvdRoot (Utilities::getDiscId (disc)) != disc; });

    // Collections have got their mark from describeCollection(), and projects keep what their
    // package gave; for the others the user's volumes are asked here.
    for (const auto& disc : discs)
        if (auto product = describeDisc (disc, told))
        {
            // A disc that the catalog doesn't know may have a volume of the same name.
            if (! product->hasMasterDisc && ProductLine::named (product->productName).kind != ItemKind::project)
                product->inCatalog = isOwned (*product);

            found.push_back (std::move (*product));
        }

    if (isTold != nullptr)
        *isTold = told;

    return found;
}

// A volume may come in several packs, of which each brings a category.
static bool isPackKnown (const String& discId, const File& document)
{
    const auto text = xml::openForeign (document);
    const auto root = text != nullptr ? text->getDocumentElement() : nullptr;
    const juce::XmlElement* element = root.get();

    // Goes down one level per tag. Once a tag is missing the pointer stays null, and the category
    // below becomes empty. The element lies within `root`, which must live until the attribute is
    // read.
    for (auto* tag : { "volume", "disc", "parent", "category" })
        element = element != nullptr ? xml::child (*element, tag) : nullptr;

    const auto category = element != nullptr ? xml::attribute (*element, "id") : String();
    // With a category, the catalog must know that very one for this disc: a new pack of a known
    // volume counts as unknown. Without one, it is enough that the disc's id leads to a volume
    // name.
    return category.isNotEmpty() ? hasCategory (discId, category)
                                 : KorvaneDB::getVolumeAndVerForPreviewDiscID (discId).name.isNotEmpty();
}

// The folder must be named after the disc id, as its document is looked for under that name: for
// "D1" it is Korvane3/D1.xml. If there is none, isTold isn't written, so the caller has to give it
// a value beforehand.
std::optional<ProductDetail> KvAutomaticInstall::InstallFromDownldCnts (const File& folder, bool* isTold)
{
    bool told = false;
    const auto id = folder.getFileName();
    const auto document = findBelow (folder, "Korvane3/" + id + ".xml");

    if (document == File())
        return {};

    const bool isKnown = isPackKnown (id, document) && ! isToldOtherwise (id, document, true);
    auto product = isKnown ? describeKnown (id, document) : describeNew (folder, document, told);

    if (isTold != nullptr)
        *isTold = told;

    if (product)
    {
        product->isDownloadableProduct = true;
        product->discRootPath = folder.getFullPathName();

        if (findBelow (folder, "Korvane3/Source").isDirectory())    // there is no disc to fetch them from later
            product->installationType = kInstallWithSources;

        product->inCatalog = isOwned (*product);
    }

    return product;
}

// Empty if the package can't be described or its line is unknown. Unlike describeNew() it shows no
// dialog, so the caller can't take an empty result as told.
std::optional<ProductDetail> KvAutomaticInstall::GetQuickdeck (const File& package)
{
    auto product = describePackage (package);
    return product && KorvaneDB::isKnownLine (product->productName) ? product : std::nullopt;
}
