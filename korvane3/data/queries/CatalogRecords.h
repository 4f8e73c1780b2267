// What the catalog's queries hand out: plain values, copied whole.
#pragma once

#include <kit/ProductTypes.h>

enum PlayOption : int     // how previews play
{
    kPreviewsInstalled = 1,
    kPreviewsOnDisc    = 2,
    kPreviewsOnWeb     = 3     // neither installed nor on a disc
};

enum InstallationType : int     // what of a volume is installed; the folders of the qualities differ by line
{
    kInstallWithSources   = 1,
    kInstallLow           = 2,
    kInstallSourceDisc    = 3,
    kInstallMedium        = 4,
    kInstallHigh          = 5,
    kInstallFull          = 6,
    kInstallPreviewFolder = 7    // one folder of a preview disc
};

// What the user has of a volume. "Installed" or owned are kVolumeOwned and kVolumeWithoutPreviews, "in use" all from 0 up. The
// last two occur only in lines whose items have layers.
enum VolumeState : int
{
    kVolumeDownloaded      = -2,    // a download takes the volume's place
    kVolumeSuperseded      = -1,    // by another version, or withdrawn
    kVolumeCatalogued      = 0,
    kVolumeOwned           = 1,
    kVolumeWithPreviews    = 2,     // not owned, but its layers can be seen
    kVolumeWithoutPreviews = 3      // owned, but its layers can't
};

// A content category with its volume and product. A query fills only the fields that it selects.
struct CategoryInformation
{
    int          contentIdentifier = 0;    // the content whose items this category holds
    int          productIdentifier = 0;
    juce::String parentId;                 // the folder of the sources
    juce::String discId;                   // the disc of the sources
    juce::String parentPeerId;
    int          discNumber = 0;
    juce::String category1Id, category1Name, category2Id, category2Name, category3Id, category3Name;
    juce::String sourceFileType;
    juce::String previewPathOnDisc;
    juce::String volumeName, volumeDisplayName, volumeType, version;
    int          volumeNumber = 0;
    juce::String previewPrefix;
    juce::String productDisplayName;
    juce::String catalogFolder;
    PlayOption   option {};
    juce::String volumePreviewDiscId;      // the volume's preview disc
    double       sourceSize = 0;           // megabytes; set only when the installer looks up source discs
    juce::String previewDiscId;            // the category's own preview disc
    int          previewDiscNumber = 0;
};

// A keyword hit, or a volume of fonts.
struct ContentInformation
{
    int          productIdentifier = 0, itemIdentifier = 0, volumeIdentifier = 0;
    juce::String volumeName, version;      // volumes of fonts only, as catalogFolder
    juce::String contentId;                // keyword hits only
    juce::String catalogFolder;
};

// A track of a multitrack song.
struct TrackInfo
{
    int               trackId = -1;
    juce::StringArray trackNames;         // the takes, in catalog order
    juce::String      defaultTrack;       // the take chosen at first
    std::vector<int>  links;              // numbers of the tracks that go with this one
    bool              state = true;       // the track is on
    std::vector<int>  markedPositions;    // takes that are rendered as "Blank", counted from 0
};

struct VolumeInfo
{
    juce::String volumeName;              // of a master disc its label
    juce::String volumeDisplayName;
    juce::String version;
    juce::String volumeType;
    int          volumeNumber = 0;
    juce::String masterLabelName;         // of the master disc that the preview disc belongs to
    juce::String masterDiscId;
    bool         startsLabelGroup = false;    // the first volume listed below its master label
    juce::String previewDiscId;
    juce::String productCategory;
    juce::String catalogFolder;
    int          productInfo = -99;       // install state
    int          productGroupId = 0;      // a mask; 8: master-disc collection
    bool         isDownloaded = false;
};

struct categoryDataJuceStr
{
    juce::String name, displayName;
};

// An entry of a folder view.
struct folderDataJuceStr
{
    juce::String name, displayName;
    int          number = 0;              // position, volume number or value of a folder set
    juce::String version;
    bool         isVolumeEntry = false;   // a folder or volume, not a folder set
    bool         isListed = false;        // the volume's preview disc is in the list that the caller checks against
};

// A volume as the installer sees it, from its catalog document, a package's description or the catalog. Sizes in megabytes.
struct ProductDetail
{
    juce::String previewDiscId;           // a package's name for template packages
    juce::String productName;
    juce::String volumeName;
    juce::String displayName;
    juce::String newProductName;
    juce::String version;
    bool         isSingleTemplate = false;
    bool         hasParts = false;
    juce::String catalogFolderName;
    bool         inCatalog = false;       // the user owns the volume
    bool         isNewProduct = false;    // the catalog doesn't know the volume yet
    int          layeredPreviewsInstallSize = 0;
    int          mergedPreviewsInstallSize = 0;
    juce::String baseVersion;             // the oldest program version that can use the volume
    bool         hasMasterDisc = false;   // a library, or part of one
    InstallationType installationType = kInstallLow;
    double       totalSourceSize = 0;
    double       totalPreviewSize = 0;
    double       totalTextureSize = 0;
    juce::String catalogFileFolder;
    juce::String masterPreviewDiscId;
    juce::String masterLabelName;
    int          discNumber = 0;
    int          groupId = 0;
    juce::String previewInstallDir;
    int          volumeNumber = -1;
    double       totalMediumSize = 0;
    double       totalHighSize = 0;
    bool         isDownloadableProduct = false;
    juce::String discRootPath;            // where the volume was found: a disc's root, or a package file
    bool         hasCategories = false;
    bool         selected = true;         // install this volume

    std::vector<ProductDetail> children;  // the volumes of a library, or the preview discs of a volume
};
