// The catalog's data of one item. Listings fill it, batch lists store it; players, renderers and cells read it. Each product
// line derives its own class. Fields are read and written directly; operations exist where a line has its own rule.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>
#include <korvane3/data/queries/CatalogRow.h>

class KvBatchItemDS;
class RecordReader;
class TzDownloadProductData;
struct TzSettingsProductData;

class KvProductData
{
public:
    explicit KvProductData (ProductTypes line = kNoProductType);
    KvProductData (const KvProductData&) = default;
    virtual ~KvProductData() = default;

    virtual std::unique_ptr<KvProductData> createCopy() const = 0;

    // Takes over what both records know; a line's record takes nothing from another line's.
    virtual KvProductData& operator= (const KvProductData&);

    ProductTypes productType = kNoProductType;    // the type under which the item sits in a list
    juce::String productName;                     // key of catalog queries, and in prompts for discs
    juce::String productDisplayName;
    juce::String volumeName, volumeDisplayName, volumeVersion;
    int          volumeNumber = 0;
    juce::String itemId;                          // base name of source and preview files
    juce::String itemName;                        // of a multitrack song: volume, ":", song
    int          itemIdentifier = 0;              // the catalog's number
    juce::String itemType;                        // the catalog's content type
    juce::String description;
    juce::String songLength;                      // its form is the line's
    juce::String duration;
    juce::String thumbnailDirectory;              // preview folder on the disc, as the catalog gives it
    juce::String keywords;                        // separated by commas
    int          sourceFileSize = 0;
    juce::String discId, previewDiscId;
    int          discNumber = 0, previewDiscNumber = 0;
    juce::String previewPathOnDisc;               // ends in a separator
    juce::String catalogFolder;                   // folder of the installed previews; in listings the item's preview file
    PlayOption   option = kPreviewsOnWeb;
    juce::String sourceInstallPath;
    juce::String presetPath;                      // folder of a preset's package; ends in a separator
    juce::String previewSuffix, sourceSuffix;     // of the volume's files, or of the entries in a downloaded package
    juce::String qffFileName;                     // the downloaded container that the item comes from
    ProductTypes itemProductType;                 // the line that the record was made for, or converted from
    int          containerState = 0;              // 0 catalog content, 1 or 2 content of a downloaded container
    bool         isDownloadedContent = false;     // the item's volume is downloaded
    int          alphaType = 0;                   // 0 none given, 1 single, 2 double alpha
    int          previewType = 0;                 // bits: 1 animation, 2 project, 4 vector, 8 extras or static texture
    int          statusInfo = 0;                  // the line's: speeds of previews, origin of a preset
    bool         detailsLoaded = true;            // false for a search hit until the search thread has filled it
    bool         previewAvailable = true;         // rows without are drawn dimmed
    std::optional<juce::Colour> previewColour;    // behind the thumbnail; none: the skin's

    // In a list of folders the item may stand for one, or for the one that is open.
    bool         isFolder = false, isOpenedSet = false;
    int          filterId = 0, itemCount = 0;     // where filters are the folders: which one, and how many items it has

    void setProductProperties (ProductTypes type, juce::String name, juce::String displayName);
    void setVolumeProperties (juce::String name, juce::String displayName, juce::String version);

    virtual void setItemID (const juce::String& id)        { itemId = id; }
    virtual void setItemType (const juce::String& type)    { itemType = type; }
    virtual juce::String getItemID() const                 { return itemId; }
    virtual juce::String getItemName() const               { return itemName; }
    virtual juce::String getFileNameText() const           { return getItemID(); }    // what Info calls the file
    virtual bool hasStoredPicture() const;                 // in batch lists. Most sounds have none
    virtual juce::String getItemDescription() const        { return description; }
    virtual juce::String getCategoryID() const             { return {}; }
    virtual juce::String getCategoryName() const           { return {}; }

    virtual juce::String getSongLengthInDisplayFormat() const    { return songLength; }
    virtual juce::String getSongLengthForComparison() const      { return songLength; }
    virtual juce::String getDiscIDInDisplayFormat() const;
    virtual juce::String getDiscIDWithProductName() const;       // for prompts that ask for a disc

    // What a list shows under this column title. A line answers for the attributes of its own.
    virtual juce::String getAttributeText (const juce::String& columnTitle) const;

    // What the information about an item tells, line by line.
    struct InfoLine
    {
        juce::String label, value;
        bool isLong = false;                                     // several rows
    };
    virtual std::vector<InfoLine> getInfo() const;
    static InfoLine describeKeywords (const juce::String& separatedByCommas);

    // Sounds that play with the item. The choice is the number of one, or `noSound`; 0 when there is nothing to choose.
    static constexpr int noSound = 3;
    virtual int getNumberOfSounds() const    { return 0; }
    virtual KvProductData* getSound (int index) const    { return nullptr; }    // the item's own. The line of sound effects made it
    virtual juce::String getSourceOnDisc() const         { return getItemID() + ".wav"; }    // of a sound effect: below its disc's root
    virtual bool hasSoundsOnOwnDisc() const              { return false; }    // below the item's own root, so that no copies are needed
    virtual int getSoundChoice() const       { return containerState != 0 ? 0 : noSound; }
    virtual void setSoundChoice (int) {}

    // What the user switches in a list's row, by the column's title: under "Noisewell" the sounds, elsewhere what the line has, such
    // as the speeds of its previews. Icons are the skin's.
    struct Switch
    {
        const char* icon;
        juce::String tip;
        bool isDimmed = false;
    };
    virtual std::vector<Switch> getSwitches (const juce::String& columnTitle) const;
    virtual bool useSwitch (const juce::String& columnTitle, int index);         // false: nothing changed
    virtual juce::String GetAudioVolumeName() const        { return {}; }        // that has the sounds

    // Where the previews lie and how they play. Without a row in the catalog both stay as they were.
    virtual void getPreviewsInstallPath (juce::String& path, PlayOption&) const;
    // The preview's path below that folder.
    virtual juce::String getPreviewFileName() const        { return getItemID() + ".mov"; }
    virtual juce::String getPreviewNameOnWeb() const       { return getPreviewFileName(); }     // behind the line's link
    // The speed of the preview that is chosen, as the player names it. Empty: there is only one.
    virtual juce::String getPreviewSpeed() const           { return {}; }
    virtual juce::String getPreviewsPathInDisc() const     { return previewPathOnDisc; }
    virtual const char* getUsualPreviewSuffix() const      { return ".mov"; }    // where the volume names none
    juce::String getPreviewSuffix() const;                                       // the volume's. Listings ask once for all their items

    virtual bool isValidPath (const juce::String& root) const    { return false; }    // the item's sources exist below it
    virtual bool isValidBatchItem()                              { return true; }     // after reading: the content is still known
    virtual bool canRenderInChildThread() const                  { return true; }     // false: on the message thread

    // What may be pasted onto an item with the other record: 0 nothing, 1 and 2 are the line's.
    virtual int GetPasteOtionFor (const KvProductData& other) const    { return 0; }

    // The record of a batch list. The reader starts after the product type, by which the list finds the line.
    virtual void writeProductDataToFile (juce::OutputStream&) const {}
    virtual bool readProductDataFromFile (juce::InputStream&, ProductTypes, int recordVersion)    { return false; }

    // An item of the catalog, without its keywords. A line takes its own keys besides the common ones.
    virtual void fillFromCatalog (const CategoryInformation&, const CatalogRow&);

    // An item of a downloaded package, from its settings document and from its entry in the list of downloads. A line takes what it
    // needs besides the common values. Nothing in the program calls the first: findPackageSettings reads the document for all items.
    void ReadProductDataFromSettingsXml (const juce::String& xml, const juce::String& id);
    virtual void takePackageSettings (const TzSettingsProductData&);
    virtual void CopyFromTzDProductData (const TzDownloadProductData&) {}

    // The line that renders the item: of a downloaded one the line that it was made for.
    virtual ProductTypes getOwnLine() const    { return productType; }

    // In old batch lists: the code of the line whose item is kept in the layout of this one; empty for the line's own.
    virtual juce::String getOriginLineCode() const    { return {}; }

    // Unpacks a source that lies on a disc in an archive; empty when there was none to unpack.
    virtual juce::String GetTempUnzipFileLoc (const juce::String& folder, InstallationType, KvBatchItemDS&)    { return {}; }

    bool isFromContainer() const    { return containerState == 1 || containerState == 2; }

protected:
    // Whether the catalog still has the item's content. A volume of another name that holds its disc takes the place of one that
    // is gone.
    bool findVolume();

    // The start of a stored record behind its type. Returns the record's version; version 0 has no names and takes the type's.
    int readProductNames (RecordReader&, ProductTypes);
};
