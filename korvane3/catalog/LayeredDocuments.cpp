#include <korvane3/catalog/LayeredDocuments.h>
#include <korvane3/catalog/FolderForFetched.h>
#include <korvane3/data/records/KvProductData.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <kit/files/ForeignFileNames.h>
#include <platform/desktop/Answers.h>

using juce::File;
using juce::String;

// Names of volumes and items come from catalogs, and must not lead out of the folder.
File LayeredDocuments::folderOf (ProductTypes line, const String& volumeName)
{
    const auto* folder = ProductLine::of (line).store.layerPreviews;

    if (folder == nullptr)
        return {};

    const auto ofLine = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (folder);
    const auto ofVolume = volumeName.fromFirstOccurrenceOf (":", false, false).trim();
    return ofVolume.isNotEmpty() ? ofLine.getChildFile (Utilities::asFileName (ofVolume)) : ofLine;
}

// The names of sources end in what tells their kind, such as "_L_RGB". Those of the editing bundles have nothing behind the name.
String LayeredDocuments::nameOf (const KvProductData& data)
{
    return kindOf (data.itemProductType) == ItemKind::bundle ? data.getItemID() : data.getItemID().dropLastCharacters (6);
}

File LayeredDocuments::of (const KvProductData& data)
{
    const auto folder = folderOf (kindOf (data.itemProductType) == ItemKind::bundle ? data.itemProductType : data.productType,
                                  data.volumeName);

    if (folder == File())
        return {};

    const auto file = folder.getChildFile (Utilities::asFileName (nameOf (data) + ".qdf"));
    const auto name = folder.getRelativePathFrom (File (Utilities::getDefaultKorvane3CatalogPath()));
    return file.exists() ? file : folderForFetched (name).getChildFile (file.getFileName());
}

bool doesQDFExist (const KvProductData& data)    { return desktop::isThere (LayeredDocuments::of (data)); }
