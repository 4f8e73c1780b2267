/*
 * Works out where an item's layered document lies: in a folder of its line, in one for its volume
 * below that, under a name made from the item's id. A document that is already in the catalog is
 * preferred. Otherwise the path leads to a folder meant for writing, where the document would be
 * put.
 */
#include <korvane3/catalog/LayeredDocuments.h>
#include <korvane3/data/records/KvProductData.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <kit/files/ForeignFileNames.h>
#include <kit/files/WritableFolder.h>
#include <platform/desktop/Answers.h>

using juce::File;
using juce::String;

// Names of volumes and items come from catalogs, and must not lead out of the folder.
static String pathOfFolder (ProductTypes line, const String& volumeName)
{
    const auto* folder = ProductLine::of (line).store.layerPreviews;
    // Only what follows the first colon counts: "Line: Volume 3" gives "Volume 3". Without a colon
    // this is empty, and the line's own folder is used.
    const auto ofVolume = volumeName.fromFirstOccurrenceOf (":", false, false).trim();

    if (folder == nullptr || ofVolume.isEmpty())
        return folder;

    // The unshortened name is kept only where a folder of that name already exists, so that its
    // documents are still found.
    const auto name = Utilities::asFileName (ofVolume), plain = ForeignName::withoutOrder (name);
    const auto ofEarlierVersion = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (folder).getChildFile (name);
    return folder + ("/" + (plain != name && ofEarlierVersion.exists() ? name : plain));
}

File LayeredDocuments::folderOf (ProductTypes line, const String& volumeName)
{
    const auto path = pathOfFolder (line, volumeName);
    return path.isNotEmpty() ? writableFolder (path) : File();
}

// The names of sources end in what tells their kind, such as "_L_RGB". Those of the editing bundles have nothing behind the name.
String LayeredDocuments::nameOf (const String& itemId)    { return itemId.dropLastCharacters (6); }

String LayeredDocuments::nameOf (const KvProductData& data)
{
    return kindOf (data.itemProductType) == ItemKind::bundle ? data.getItemID() : nameOf (data.getItemID());
}

File LayeredDocuments::of (const KvProductData& data)
{
    const auto path = pathOfFolder (kindOf (data.itemProductType) == ItemKind::bundle ? data.itemProductType : data.productType,
                                    data.volumeName);

    if (path.isEmpty())
        return {};

    // Outside the bundles six characters are dropped first: "AB12_L_RGB" leads to "AB12.qdf".
    const auto name = Utilities::asFileName (nameOf (data) + ".qdf");
    const auto inCatalog = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (path).getChildFile (name);
    return inCatalog.exists() ? inCatalog : writableFolder (path).getChildFile (name);
}

bool doesQDFExist (const KvProductData& data)    { return desktop::isThere (LayeredDocuments::of (data)); }
