#include <korvane3/products/type/LettrifyProductData.h>
#include <korvane3/catalog/install/TextureFolders.h>

using juce::String;

void LettrifyProductData::setItemID (const String& id)
{
    KvVideoProductData::setItemID (id);

    if (id.upToFirstOccurrenceOf ("_", false, false).containsIgnoreCase ("a"))
        alphaType = 1;
}

juce::File LettrifyProductData::getPreset() const
{
    const auto folder = presetFolderOf (volumeName);

    for (const auto* suffix : { ".tzfont", ".myfont" })
        if (const auto package = folder.getChildFile (juce::File::createLegalFileName (itemId) + suffix); package.existsAsFile())
            return package;

    return {};
}

void LettrifyProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    LineRecordOf::fillFromCatalog (category, row);
    presetPath = presetFolderOf (volumeName).getFullPathName() + juce::File::getSeparatorString();
    isFolder = row.flag ("hasChildItems");
    parentFolderId = row.parentFolder();

    if (itemName.equalsIgnoreCase ("Standard fonts"))
        itemName = "Standard Tz Fonts";

    for (const auto& file : row.additionalFiles())
        if (file.endsWithIgnoreCase (".phf"))
            PHFFileName = file;
        else if (file.endsWithIgnoreCase (".ttf") || file.endsWithIgnoreCase (".otf"))
            (TTFFileName.isEmpty() ? TTFFileName : SecondTTFFileName) = file;
}

template <typename Self, typename Archive>
void LettrifyProductData::fields (Self& record, Archive& archive)
{
    archive (record.PHFFileName, record.TTFFileName, record.parentFolderId, record.parentId, record.containerState);
    archive.above (9,  [&] { archive (record.SecondTTFFileName); });
    archive.above (14, [&] { archive (record.previewDiscId); });
}

template void LettrifyProductData::fields (const LettrifyProductData&, RecordWriter&);
template void LettrifyProductData::fields (LettrifyProductData&, RecordReader&);
