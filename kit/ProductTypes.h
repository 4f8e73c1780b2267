// The product lines: number, display name and folder name. Stored files, the catalog and the web services use them, so
// none may change.
#pragma once

#include <toolkit/toolkit.h>

enum ProductTypes : int
{
    kNoProductType       = 0,
    kNoisewell           = 1,
    kLayerhum            = 2,
    kStrumvault          = 3,
    kSwoopets            = 4,
    kSwoopetsHD          = 5,
    kQuillora            = 6,
    kSlidewisps          = 7,
    kCutbench            = 8,
    kClipvault           = 9,
    kKinetiles           = 10,
    kKinetilesPro        = 11,
    kInkforms            = 12,
    kSnapreel            = 13,
    kCutbenchPro         = 14,
    kMyLists             = 15,
    kPsalmhum            = 18,
    kTzDownloads         = 19,
    kTzTraining          = 20,
    kMoodbench           = 22,
    kLayerbench          = 23,
    kTzFonts             = 24,
    kChapelvine          = 25,
    kClipvaultHD         = 26,
    kPlugIns             = 27,
    kCutoutia            = 28,
    kAnimbench           = 29,
    kGrainbench          = 30,
    kMattehall           = 31,
    kQuickdeck           = 32,
    kTunecrate           = 33,
    kShapebench          = 34,
    kTextures            = 35,
    kQuilloraCollections = 36,
    kQuickdeckAE         = 37,
    kQuickdeckMotion     = 38,
    kUmbralets           = 40,
    kQuickdeckVegas      = 41,
    kQuickdeckPremiere   = 42,
    kLivewalls           = 43
};

struct ProductNames
{
    // The catalog's product category and the product id in catalog XML; empty for a value without a line.
    static juce::String getProductNameOnProductType (ProductTypes);

    // kNoProductType when no line has exactly this display name.
    static ProductTypes getProductTypeOnProductName (const juce::String& displayName);

    // Names the line's folder below Utilities::getProductSpecificFolder() and in a skin; empty for an unknown name.
    static juce::String getProductSpecificFolderNameOnProduct (const juce::String& displayName);

    static const std::vector<ProductTypes>& all();    // every line, by number
};

bool isAudioLine (ProductTypes);            // plays sound only
bool isMultitrackSongLine (ProductTypes);
bool isTemplateLine (ProductTypes);         // projects for host applications
bool isLayeredImageLine (ProductTypes);
bool isProEditingLine (ProductTypes);
