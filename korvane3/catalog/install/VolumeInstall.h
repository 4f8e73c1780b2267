// Installs one volume from its disc, or from a folder that is laid out like one: previews go to the catalog folder, thumbnails to the
// folder of the product line, and the volume becomes the user's. A volume that the catalog doesn't know enters it then, and not before:
// an install that fails or is cancelled leaves the catalog as it was.
#pragma once

#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/BegunInstall.h>
#include <korvane3/catalog/install/DiscCopy.h>
#include <korvane3/data/queries/InstallRecords.h>
#include <korvane3/data/state/ProductLine.h>

struct InstallOptions
{
    bool keepExistingFiles = false;
    bool goesOn = false;                        // with what it had copied when the user interrupted it
    int  previewsType = 0;                      // of multitrack songs: 0 merged, 1 layered
    bool isFirstOfLine = true;                  // what all volumes of a disc share is copied once
    std::function<bool()> keepsPartialInstall;  // when the user stops it: what was copied serves a later install
};

class VolumeInstall
{
public:
    VolumeInstall (CatalogManagerData&, InstallReport&, const InstallOptions&);

    ProcedureStatus run();
    bool isLocationLost() const    { return locationLost; }
    bool isRefused() const         { return refused; }    // its names belong to another volume, or its place to something else

    const juce::String& getDoubtedDisc() const    { return doubtedDisc; }    // a drive of the user's is called so, and he has to be asked

    // For what only volumes of one line bring
    const MyProductData& getVolume() const      { return volume; }
    const juce::File& getDisc() const           { return disc; }
    const juce::File& getPreviews() const       { return previews; }    // on the disc
    bool isOfCollection() const                 { return isOnLibraryDisc; }
    bool isFirstOfLine() const                  { return options.isFirstOfLine; }
    InstallReport& getReport() const            { return report; }

private:
    bool isPart() const    { return volume.installationType == kInstallSourceDisc || volume.installationType == kInstallPreviewFolder; }
    bool isOfCutbench() const    { return (volume.productGroupId & 8) != 0; }
    bool findDisc();
    juce::File findPreviews() const;
    juce::File findPictures() const;
    void askForDisc() const;

    bool isInCatalog() const;
    bool wouldHideOwned() const;
    void findDocuments();
    ProcedureStatus readCatalog();
    ProcedureStatus store();
    ProcedureStatus storeBeforeCopying();
    ProcedureStatus makeOwned();
    void keepCatalogDocument();

    // A downloaded volume can come in several packs, of which each brings a category.
    bool isDownloadedPack() const    { return job.downloadable; }
    void addPack (const juce::File& keptDocument) const;
    enum PackOfItem { earlierPack, bothPacks, thisPack };
    using ItemsOfPacks = std::map<juce::String, PackOfItem>;    // in small letters. None: all are of this one
    ItemsOfPacks findItemsOfPacks() const;
    static std::optional<PackOfItem> findPackOf (const juce::File&, const ItemsOfPacks&);    // none: it is of no item
    std::function<bool (const juce::File&)> findFilesOfOtherPacks() const;
    void makeWayForOwnItems();

    ProcedureStatus installPart();
    ProcedureStatus installVolume();
    ProcedureStatus importOnly();
    ProcedureStatus copy (const std::vector<DiscCopy::Folder>&, const juce::File& place);
    juce::File placeOf (const juce::File& picture) const;
    ProcedureStatus copyThumbnails (bool replaceExisting);
    void moveUnpackedThumbnails (const juce::File& installed);
    void noteAsNew (const std::set<juce::File>&);
    bool makeWayBesideEdition (const juce::File& written, const juce::File& target);
    bool isKeptWhenStopped() const;
    void keep();
    void undo();
    ProcedureStatus extractLayerPreviews();

    CatalogManagerData& job;
    MyProductData& volume;
    InstallReport& report;
    const InstallOptions& options;
    const ProductLine& line;

    juce::String doubtedDisc;
    juce::File disc, previews, catalogDocument, filterDocument;
    bool isOnLibraryDisc = false, isNew = false, hasLayers = false, locationLost = false, takesPlaceOfOther = false, refused = false;
    CatalogImport catalog;
    MadeForVolume made;
    const std::unique_ptr<MadeForAllVolumes> madeForAll = std::make_unique<MadeForAllVolumes>();
    std::optional<BegunInstall> begun;          // while the volume's files arrive
    FilesOfOthers others { made };
    std::set<juce::File> pictures;              // thumbnails and layers that have come
};
