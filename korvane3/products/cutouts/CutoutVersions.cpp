// The sizes and kinds in which a cut-out exists, and where each of them is: installed, on a disc or packed there.
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/products/cutouts/CutoutiaProductData.h>
#include <kit/ProductNumbers.h>
#include <kit/files/FileJobs.h>

using juce::File;
using juce::String;

static constexpr auto documentFolder = "PSD", vectorFolder = "Vectors";

// Lists don't keep those of the line's own items.
std::pair<String, int> CutoutiaProductData::getPreviewDisc() const
{
    if (isOfLibrary() && previewDiscId.isNotEmpty())
        return { previewDiscId, previewDiscNumber };

    return { previewDiscId.isNotEmpty() ? previewDiscId : KorvaneDB::getProdDetailOnVolume (volumeName, volumeVersion).previewDiscId,
             isOfLibrary() ? previewDiscNumber : 1 };
}

// The sizes of a library's picture, which old lists lack.
static std::pair<double, double> askForRatios (const CutoutiaProductData& picture)
{
    const auto row = NewKorvaneDB::GetContentsForItemId (picture.itemId, picture.discId);
    const auto sizeOf = [&] (const char* key)
    {
        return row[String (KorvaneDB::columnOfKey (picture.itemProductType, key))].getDoubleValue();
    };

    const double whole = std::max (picture.width, picture.height);

    if (whole <= 0)
        return {};

    return { std::max (sizeOf ("lowResx"), sizeOf ("lowResy")) / whole, std::max (sizeOf ("midResx"), sizeOf ("midResy")) / whole };
}

std::vector<CutoutiaProductData::Version> CutoutiaProductData::getSizes() const
{
    if (isNative())
    {
        const auto [preview, number] = getPreviewDisc();
        return { { "Low", 0.125, preview, number, zipFiles[0] }, { "Med", 0.25, preview, number, zipFiles[1] },
                 { "High", 0.5, discId, discNumber, zipFiles[2] }, { "Full", 1, fullDiscId, fullDiscNumber, zipFiles[3] } };
    }

    if (! isOfLibrary())
        return { { itemProductType == kAnimbench ? String (stillsFolder) : sourceInstallPath, 1, discId, discNumber } };

    const auto [preview, number] = getPreviewDisc();
    const auto [low, medium] = lowRatio > 0 ? std::pair<double, double> (lowRatio, mediumRatio) : askForRatios (*this);
    std::vector<Version> sizes;

    if (low > 0)
        sizes.push_back ({ "Low", low, preview, number, zipFiles[0] });

    if (medium > 0)
        sizes.push_back ({ "Med", medium, discId, discNumber, zipFiles[1] });

    sizes.push_back ({ "High", 1, highDiscId, highDiscNumber, zipFiles[2] });
    return sizes;
}

CutoutiaProductData::Version CutoutiaProductData::getVersion (RenderType what, double scale) const
{
    if (what == kCopyDocument)
        return { documentFolder, 1, fullDiscId, fullDiscNumber, isOfLibrary() ? zipFiles[3] : String(), what };

    if (what == kCopyVectors)
    {
        const auto [preview, number] = getPreviewDisc();
        return { vectorFolder, 1, preview, number, {}, what };
    }

    constexpr double rounding = 1.0e-6;    // ratios are kept with fewer digits
    const auto sizes = getSizes();
    const auto found = std::find_if (sizes.begin(), sizes.end(), [=] (auto& size) { return scale <= size.scale + rounding; });
    return found != sizes.end() ? *found : sizes.back();
}

CutoutiaProductData::Version CutoutiaProductData::getBestVersion (RenderType what, double scale) const
{
    const auto needed = getVersion (what, scale);

    if (what == kRenderPicture)
        for (const auto& size : getSizes())
            if (size.scale >= needed.scale && findInstalled (size) != File())
                return size;

    return needed;
}

static String describeDisc (const String& volume, int number)
{
    return volume + (number > 0 ? " Disc " + String (number) : String (" Install Disc"));
}

String CutoutiaProductData::getDiscOf (const Version& version) const    { return describeDisc (volumeName, version.discNumber); }

String CutoutiaProductData::getDiscIDWithProductName() const
{
    return describeDisc (volumeName, wanted ? wanted->discNumber : discNumber);
}

String CutoutiaProductData::describe (const Version& version, const char* notInstalled) const
{
    return String ((int) (width * version.scale)) + " x " + String ((int) (height * version.scale)) + " px "
            + (findInstalled (version).existsAsFile() ? "(Available)" : notInstalled);
}

//---- Files

// What the file may be called, the likeliest first. Some volumes name their cut-outs where others have their ids.
static juce::StringArray namesOf (const CutoutiaProductData& item, const CutoutiaProductData::Version& version)
{
    const auto& id = item.itemId;

    if (version.what != kRenderPicture)
        return { id + (version.what == kCopyDocument ? ".psd" : ".ai") };

    if (item.isNative())
        return { id + "_" + version.folder + ".tzcta", item.itemName + "_" + version.folder + ".tzcta" };

    if (id.containsChar ('.'))
        return { id };

    juce::StringArray names { id + "." + item.extension, id + ".png", id + ".jpg", id + ".psd" };
    names.removeString (id + ".");
    return names;
}

File CutoutiaProductData::findIn (const File& folder, const Version& version) const
{
    for (const auto& name : namesOf (*this, version))
        if (const auto file = findBrought (folder, name); file.existsAsFile())
            return file;

    return {};
}

// Some volumes keep their documents among the whole pictures.
static juce::StringArray foldersOf (const CutoutiaProductData::Version& version)
{
    return version.what == kCopyDocument ? juce::StringArray { version.folder, "Full" } : juce::StringArray { version.folder };
}

File CutoutiaProductData::findInstalled (const Version& version) const
{
    String previews;
    auto previewOption = kPreviewsOnWeb;
    getPreviewsInstallPath (previews, previewOption);

    if (File::isAbsolutePath (previews))
        for (const auto& folder : foldersOf (version))
            if (const auto file = findIn (findBelow (File (previews), folder), version); file != File())
                return file;

    return {};
}

File CutoutiaProductData::find (const Version& version)
{
    if (const auto installed = findInstalled (version); installed != File())
        return installed;

    const auto disc = findDiscFor (*this, version.discId);

    for (const auto& folder : foldersOf (version))
        if (const auto file = findIn (disc != File() ? findBelow (disc, folder) : File(), version); file != File())
            return file;

    const auto archive = disc != File() && version.archive.isNotEmpty() ? findBelow (disc, version.folder + "/" + version.archive) : File();

    if (! archive.existsAsFile())
        return {};

    unpacked = makeFolderForNow();

    for (const auto& name : namesOf (*this, version))
        if (const File file (Utilities::UnZipTempFileLoc (archive.getFullPathName(), name, {}, false,
                                                          unpacked->getFullPathName())); file.existsAsFile())
            return file;

    return {};
}

File CutoutiaProductData::getSourceFile (const String& root) const
{
    return File::isAbsolutePath (root) ? findIn (File (root), wanted ? *wanted : getVersion (kRenderPicture, 1)) : File();
}

RenderType CutoutiaProductData::findOriginal() const
{
    static constexpr RenderType originals[] { kRenderPicture, kCopyVectors, kCopyDocument };
    constexpr auto column = "field8";    // in every line whose items become cut-outs
    const int kind = kindOfOriginal != unknown ? kindOfOriginal : NewKorvaneDB::GetContentsForItemId (itemId, discId)[column].getIntValue();
    return juce::isPositiveAndBelow (kind, (int) std::size (originals)) ? originals[kind] : kRenderPicture;
}
