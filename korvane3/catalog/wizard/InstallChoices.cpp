#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/data/queries/DiscQueries.h>

using juce::String;

double toGigabytes (double megabytes)    { return megabytes / 1024; }

String gigabytesText (double gigabytes)
{
    return gigabytes < 0.1 ? String ((int) std::ceil (gigabytes * 1024)) + " MB" : String (gigabytes, gigabytes < 10 ? 2 : 1) + " GB";
}

static ProductTypes lineOf (const ProductDetail& detail)    { return ProductNames::getProductTypeOnProductName (detail.productName); }

static void add (InstallSizes& sizes, const ProductDetail& volume)
{
    const auto line = lineOf (volume);
    double parts = 0;

    for (const auto& part : volume.children)
        parts += toGigabytes (part.totalPreviewSize);

    const bool areTextures = InstallChoices::of (line).haveTextures;
    const double previews = toGigabytes (volume.totalPreviewSize) + (areTextures ? 0 : parts), sources = toGigabytes (volume.totalSourceSize);

    // The catalog knows the discs of its volumes; a new one brings the sums along.
    const auto sourcesUpTo = [&] (InstallationType quality, double described)
    {
        const bool isDescribed = volume.isNewProduct || line == kUmbralets;
        return toGigabytes (isDescribed ? described : KorvaneDB::GetTotalSourceSize (quality, volume.volumeName, volume.version, line));
    };

    sizes.previews += previews;
    sizes.all += previews + sources;
    sizes.medium += previews + sourcesUpTo (kInstallMedium, volume.totalMediumSize);
    sizes.high += previews + (line == kUmbralets ? sources : sourcesUpTo (kInstallHigh, volume.totalMediumSize + volume.totalHighSize));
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

    const double shared = toGigabytes (detail.totalTextureSize);    // comes with any of them
    sizes.all += shared;
    sizes.previews += shared;
    return sizes;
}

InstallChoices InstallChoices::of (ProductTypes line)
{
    using Sizes = InstallSizes;
    const auto needsDiscs = "Preview Content Only - Requires " + ProductNames::getProductNameOnProductType (line) + " DVDs when rendering to high resolutions";
    const InstallChoice low { kInstallLow, &Sizes::previews, "Install only Low Resolution Files" };
    const InstallChoice medium { kInstallMedium, &Sizes::medium, "Install only Medium and Low Resolution Files" };
    const InstallChoice high { kInstallHigh, &Sizes::high, "Install Low, Medium, High Resolution Files" };

    const InstallChoice full { kInstallFull, &Sizes::all, "Full Installation" };

    switch (line)
    {
        case kCutoutia:
            return { { { kInstallLow,    &Sizes::previews, "Basic Installation - Only Low Resolution files will be installed." },
                       { kInstallMedium, &Sizes::medium,   "Compact Installation - Low and Medium Resolution files will be installed." },
                       { kInstallHigh,   &Sizes::high,     "Standard Installation - Low, Medium and High Resolution files will be installed." },
                       { kInstallFull,   &Sizes::all,      "Full Installation - Low, Medium, High and Full Resolution files will be installed." } } };
        case kShapebench:
            return { { { kInstallLow,    &Sizes::previews, "Install all Vectors and Low Resolution Graphics" },
                       { kInstallMedium, &Sizes::medium,   "Install all Vectors, Medium and Low Resolution Graphics" },
                       { kInstallHigh,   &Sizes::high,     "Install all Vectors, High, Medium and Low Resolution Graphics" } }, full };
        case kTextures:
            return { { low, medium, high }, InstallChoice { kInstallHigh, &Sizes::high, full.text }, true };

        case kQuilloraCollections:
            return { { low, medium, high, { kInstallFull, &Sizes::all, "Install Layered Photoshop files and full Resolution matching graphics and previews" } }, full, true };

        case kUmbralets:
            return { { low, medium, { kInstallFull, &Sizes::high, high.text } }, full };

        case kTunecrate:
            return { { { kInstallLow,         &Sizes::previews, "Preview Content Only - Requires DVDs when rendering" },
                       { kInstallWithSources, &Sizes::all,      "Source and Preview Content - Recommended" } } };
        case kAnimbench:
            return { .choices = { { kInstallWithSources, &Sizes::all,      "Full Installation - Recommended" },
                                  { kInstallLow,         &Sizes::previews, "Preview Content Only" } }, .keepExistingFiles = true };
        default:
            return { .choices = { { kInstallWithSources, &Sizes::all,      "Source and Preview Content - Recommended" },
                                  { kInstallLow,         &Sizes::previews, needsDiscs } }, .areVolumesChosen = true };
    }
}

bool InstallChoices::areOffered (const ProductDetail& detail)
{
    switch (lineOf (detail))
    {
        case kAnimbench:            return detail.volumeNumber > 1;
        case kSlidewisps:           return detail.isDownloadableProduct;
        case kCutoutia:
        case kGrainbench:
        case kTunecrate:
        case kShapebench:
        case kTextures:
        case kQuilloraCollections:
        case kUmbralets:            return true;
        default:                    return detail.hasMasterDisc && detail.children.size() > 1;
    }
}
