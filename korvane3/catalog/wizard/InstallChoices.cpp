/*
 * Works out the disk space each way to install needs, and which ways there are. InstallSizes::of()
 * sums the volumes through add(), turning the megabytes of the records into gigabytes, and a
 * choice picks its sum by a pointer to member. InstallChoices::of() takes the choices of the
 * product line if it has its own, else a pair with or without sources.
 */
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/state/ProductLine.h>

using juce::String;

double toGigabytes (double megabytes)    { return megabytes / 1024; }

String gigabytesText (double gigabytes, int decimals)
{
    // Lifts a tiny size to the smallest one that shows: 0.004 with one decimal becomes 0.1 GB,
    // while zero or less gives 0.
    return String (gigabytes > 0 ? std::max (gigabytes, std::pow (10.0, -decimals)) : 0.0, decimals) + " GB";
}

double sizeOfTextures (const ProductDetail& collection)
{
    double bytes = 0;

    // Without a folder the sum stays 0. Subfolders of Textures are not entered.
    if (const juce::File disc (collection.catalogFileFolder); disc != juce::File())
        for (const auto& entry : juce::RangedDirectoryIterator (disc.getChildFile ("Textures"), false))
            bytes += double (entry.getFileSize());

    return bytes / (1 << 20);
}

static ProductTypes lineOf (const ProductDetail& detail)    { return ProductNames::getProductTypeOnProductName (detail.productName); }

static void add (InstallSizes& sizes, const ProductDetail& volume)
{
    const auto line = lineOf (volume);
    double parts = 0;

    for (const auto& part : volume.children)
        parts += toGigabytes (part.totalPreviewSize);

    const auto choices = InstallChoices::of (line);
    const bool areTextures = choices.haveTextures;
    // The children's previews count as textures for some lines and as previews for others. With 1
    // GB of its own and 2 GB in parts, a volume has 1 GB of previews and 2 GB of textures, or else
    // 3 GB of previews.
    const double previews = toGigabytes (volume.totalPreviewSize) + (areTextures ? 0 : parts),
        sources = toGigabytes (volume.totalSourceSize);

    // The catalog knows the discs of its volumes; a new one brings the sums along.
    const auto sourcesUpTo = [&] (InstallationType quality, double described)
    {
        const bool isDescribed = volume.isNewProduct || choices.sizesDescribed;
        return toGigabytes (isDescribed ? described : KorvaneDB::GetTotalSourceSize (quality, volume.volumeName, volume.version, line));
    };

    sizes.previews += previews;
    sizes.all += previews + sources;
    sizes.medium += previews + sourcesUpTo (kInstallMedium, volume.totalMediumSize);
    // High quality includes the medium files, so the described sizes of both are added.
    sizes.high += previews + (choices.sizesDescribed ? sources : sourcesUpTo (kInstallHigh, volume.totalMediumSize + volume.totalHighSize));
    sizes.textures += areTextures ? parts : 0;
}

InstallSizes InstallSizes::of (const ProductDetail& detail)
{
    InstallSizes sizes;

    if (! detail.hasMasterDisc)
    {
        add (sizes, detail);
        return sizes;
    }

    for (const auto& volume : detail.children)
        add (sizes, volume);

    // Added once for the collection, not per volume, and not to medium or high.
    const double shared = toGigabytes (sizeOfTextures (detail));
    sizes.all += shared;
    sizes.previews += shared;
    return sizes;
}

std::vector<InstallChoice> InstallChoices::usualQualities()
{
    return { { kInstallLow,    &InstallSizes::previews, "Install only Low Resolution Files" },
             { kInstallMedium, &InstallSizes::medium,   "Install only Medium and Low Resolution Files" },
             { kInstallHigh,   &InstallSizes::high,     "Install Low, Medium, High Resolution Files" } };
}

InstallChoice InstallChoices::fullInstallation()    { return { kInstallFull, &InstallSizes::all, "Full Installation" }; }

InstallChoices InstallChoices::of (ProductTypes type)
{
    if (const auto choicesOfLine = ProductLine::of (type).install.choices; choicesOfLine != nullptr)
        return choicesOfLine();

    const auto needsDiscs = "Preview Content Only - Requires " + ProductNames::getProductNameOnProductType (type)
                          + " DVDs when rendering to high resolutions";
    return { .choices = { { kInstallWithSources, &InstallSizes::all,      "Source and Preview Content - Recommended" },
                          { kInstallLow,         &InstallSizes::previews, needsDiscs } }, .areVolumesChosen = true };
}

bool InstallChoices::areOffered (const ProductDetail& detail)
{
    const auto& install = ProductLine::of (lineOf (detail)).install;

    // With wizardFrom at 1 the volume number doesn't matter; at 3, volume 2 is turned down and
    // volume 3 accepted. Zero leaves it to the test below.
    if (install.wizardFrom > 0)
        return install.wizardFrom == 1 || detail.volumeNumber >= install.wizardFrom;

    return install.growsByPacks ? detail.isDownloadableProduct : detail.hasMasterDisc && detail.children.size() > 1;
}
