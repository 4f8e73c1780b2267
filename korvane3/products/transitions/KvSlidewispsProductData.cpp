/*
 * Fills a transition's record from a catalog row, from package settings or from a stream, and
 * works out where its previews, its matte and its sounds lie. Most paths depend on
 * itemProductType, which tells whether the record belongs to the line itself, to a bundle or to a
 * project. The matte matters only for double alpha items, so setItemType has to have run before
 * getTrackMatte gives a useful answer.
 */
#include <korvane3/products/transitions/KvSlidewispsProductData.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProductNumbers.h>

using juce::File;
using juce::String;

// The names must match those read in fillFromCatalog and those in soundKeys.
static const LineKeys catalogKeys
{
    { kSlidewisps },
    { "full_screen_frame", "matteName", "audio_file1", "audio_file2", "audio1_offset_for_PAL", "audio2_offset_for_PAL" }
};

void KvSlidewispsProductData::setItemType (const String& kind)
{
    itemType = kind;
    // isDoubleAlpha() reads itemType, so the type has to be assigned first.
    alphaType = isDoubleAlpha() ? 2 : 1;
}

String KvSlidewispsProductData::getVariant() const
{
    constexpr int hd = 3;
    // An explicit category wins over the resolution: "SD" with code 3 stays "SD", while a category
    // that is neither "HD" nor "SD" becomes "HD" with code 3. That is the code of "hd" in
    // resolutions().
    return categoryId.equalsIgnoreCase ("HD") || (! categoryId.equalsIgnoreCase ("SD") && resolutionCode == hd) ? "HD" : "SD";
}

int KvSlidewispsProductData::GetPasteOtionFor (const KvProductData& other) const
{
    // The other record has to be of this line, and this one has to come from the line itself or
    // from a bundle. Items of a project therefore give 0.
    return other.productType == kSlidewisps && (itemProductType == kSlidewisps || kindOf (itemProductType) == ItemKind::bundle) ? 1 : 0;
}

std::span<const KvVideoProductData::Resolution> KvSlidewispsProductData::resolutions() const
{
    static constexpr Resolution known[] { { "ntsc", -1, -1, 1 }, { "pal", -1, -1, 2 }, { "hd", -1, -1, 3 } };    // each says its size
    return known;
}

//---- Its files

File KvSlidewispsProductData::findPreview (const File& folder, const String& name) const
{
    // A project's previews carry a suffix before the extension: "Wipe.mov" is looked for as
    // "Wipe_prx.mov" below sourceInstallPath.
    if (kindOf (itemProductType) == ItemKind::project)
        return folder.getChildFile (sourceInstallPath).getChildFile (name.upToLastOccurrenceOf (".", false, false) + "_prx"
                                                                     + name.fromLastOccurrenceOf (".", true, false));

    // Containers and bundles keep their files directly in the folder, other items in a subfolder
    // named after the category.
    return (isFromContainer() || kindOf (itemProductType) == ItemKind::bundle
                ? folder : folder.getChildFile (categoryId)).getChildFile (name);
}

File KvSlidewispsProductData::getPreviewOfMatteIn (const File& folder) const
{
    const auto file = getTrackMatte();
    // getTrackMatte leaves the names of container items as they are, so a missing extension is
    // added here. Without a matte the result is an empty File.
    return file ? findPreview (folder, file->name.endsWith (".mov") ? file->name : file->name + ".mov") : File();
}

File KvSlidewispsProductData::getPreviewOfSoundIn (const File& folder, int index) const
{
    const auto* sound = getSound (index);

    // With the ID "S1", a project has "Previews/S1_Preview.ogg" and a bundle "S1.ogg". A missing
    // sound or any other kind of item gives an empty File.
    if (sound != nullptr && kindOf (itemProductType) == ItemKind::project)
        return folder.getChildFile ("Previews").getChildFile (sound->getItemID() + "_Preview.ogg");

    return sound != nullptr && kindOf (itemProductType) == ItemKind::bundle ? folder.getChildFile (sound->getItemID() + ".ogg") : File();
}

std::optional<KvVideoProductData::SourceFile> KvSlidewispsProductData::getTrackMatte() const
{
    if (! isDoubleAlpha())
        return {};

    // Without a stored name the matte is named after the item, so "W5" has "W5_Matte.mov".
    if (matte.name.isEmpty())
        return SourceFile { parentId, getItemID() + "_Matte.mov" };

    return SourceFile { parentId, isFromContainer() || matte.name.endsWithIgnoreCase (".mov") ? matte.name : matte.name + ".mov" };
}

//---- Where values come from

void KvSlidewispsProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    RecordWithSounds::fillFromCatalog (category, row);
    fullScreenFrame = row.integer ("full_screen_frame");
    matte.name = row.text ("matteName");
}

void KvSlidewispsProductData::takePackageSettings (const TzSettingsProductData& settings)
{
    RecordWithSounds::takePackageSettings (settings);
    fullScreenFrame = settings.fsf.getIntValue();

    // Joins ID and extension, "M1" and "mov" to "M1.mov". Without a matte part the earlier name
    // stays, and with several the last one counts.
    for (const auto& part : settings.children)
        if (part.fType == TzSettingsProductData::matte)
            matte.name = part.id + "." + part.srcSFX;
}

void KvSlidewispsProductData::CopyFromTzDProductData (const TzDownloadProductData& download)    { categoryId = download.getCategoryID(); }

void KvSlidewispsProductData::writeProductDataToFile (juce::OutputStream& out) const
{
    RecordWriter write (out);
    TransitionLayout::writeRecord (write, *this, sounds, *this);
}

bool KvSlidewispsProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes, int)
{
    RecordReader read (in);
    // Reading passes the same record, sounds and values as writing does, and the two have to stay
    // in step for stored lists to load.
    return TransitionLayout::readRecord (read, *this, sounds, kSlidewisps, *this);
}
