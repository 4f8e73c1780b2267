// Installation jobs, as the application hands them to the catalog install thread.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>

// A volume in the catalog's volume table. Sizes in megabytes.
struct MyProductData
{
    int          productIdentifier = 0;
    juce::String productName, productDisplayName;
    juce::String volumeName, volumeDisplayName, volumeType, version;
    PlayOption   option {};
    juce::String catalogFolder;           // the thread stores here where the volume was installed
    juce::String previewDiscId;           // the disc or preview folder that the job reads from
    juce::String libraryDiscId, libraryVolumeName;    // of the library that the volume belongs to
    bool         startsLabelGroup = false;    // the first volume listed of its library
    bool         isDownloaded = false;    // catalogFolder is the package
    int          volumeNumber = 0;
    InstallationType installationType {};
    int          productGroupId = 0;      // a mask; 8: master-disc collection
    int          discNumber = 0;
    juce::String relativeFolder;          // below the disc or the install root
    double       totalPreviewSize = 0, totalSourceSize = 0;
};

enum InstallJobKind : int
{
    kJobNothing            = 1,
    kJobCopy               = 2,
    kJobMove               = 3,
    kJobInstall            = 4,
    kJobAssignFolder       = 5,
    kJobRemove             = 6,           // everything below the install path
    kJobInstallWithCatalog = 7,           // the volume's catalog document first
    kJobImportCatalog      = 8,
    kJobCatalogOnly        = 9            // previews play from the disc or the web
};

struct CatalogManagerData
{
    MyProductData productRecord;
    juce::String  installPath;            // root folder
    InstallJobKind jobKind {};            // the thread drops a job without one
    bool          completed = false;      // set by the thread
    bool          downloadable = false;
    juce::String  packageFile;            // the downloaded package, or the root folder that files are copied from
};

struct MigrateCatalogInfo
{
    int          migrateOption = 0;
    juce::String path;                    // of the older catalog
};
