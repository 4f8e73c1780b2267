// What of a volume the user can have installed, line by line, and how much room each choice takes.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>

// In gigabytes.
struct InstallSizes
{
    double all = 0, previews = 0;                // sources too, or not
    double medium = 0, high = 0;                 // previews with sources up to that quality
    double textures = 0;                         // that match the fonts of the type line

    static InstallSizes of (const ProductDetail&);    // of a collection: of all its volumes
};

struct InstallChoice
{
    InstallationType type;
    double InstallSizes::* size;
    juce::String text;
};

struct InstallChoices
{
    std::vector<InstallChoice> choices;          // the first is chosen at first
    std::optional<InstallChoice> full;           // what most users want; the choices are for the others
    bool haveTextures = false;                   // which come with a full installation, or when the user wants them
    bool areVolumesChosen = false;               // one by one, on a page of their own
    bool keepExistingFiles = false;              // at first

    bool sizesDescribed = false;                 // discs tell them; otherwise the catalog does for volumes that it knows
    bool texturesNeedFull = false;               // the user can't choose them

    static InstallChoices of (ProductTypes);
    static std::vector<InstallChoice> usualQualities();    // low, medium and high resolution
    static InstallChoice fullInstallation();

    // Installs that ask: the others have a single way.
    static bool areOffered (const ProductDetail&);
};

double toGigabytes (double megabytes);
double sizeOfTextures (const ProductDetail& collection);    // on its disc, which come with any of its volumes. In megabytes
juce::String gigabytesText (double gigabytes, int decimals = 2);   // "1.25 GB"; what there is, is never "0.0 GB"
