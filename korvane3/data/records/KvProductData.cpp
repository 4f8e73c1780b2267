/*
 * Fills the description of an item from a catalog category and its row, from a package's settings
 * or from a stored record, and turns it into the texts and switches that are shown for it. The
 * info lines build on the column texts and on a keyword query, which looks the item up by product
 * name, volume name, version and item ID, so these have to be set before. The sound choice is
 * shared: getSwitches shows it and useSwitch changes it.
 */
#include <korvane3/data/records/KvProductData.h>
#include <korvane3/data/queries/ItemQueries.h>
#include <korvane3/data/records/RecordStream.h>
#include <korvane3/data/records/TzSettingsProductData.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>

KvProductData::KvProductData (ProductTypes line) : itemProductType (line)
{
}

KvProductData& KvProductData::operator= (const KvProductData&) = default;

void KvProductData::setProductProperties (ProductTypes type, juce::String name, juce::String displayName)
{
    productType = type;
    productName = std::move (name);
    productDisplayName = std::move (displayName);
}

void KvProductData::setVolumeProperties (juce::String name, juce::String displayName, juce::String version)
{
    volumeName = std::move (name);
    volumeDisplayName = std::move (displayName);
    volumeVersion = std::move (version);
}

juce::String KvProductData::getDiscIDInDisplayFormat() const    { return "Disc " + juce::String (discNumber); }
juce::String KvProductData::getDiscIDWithProductName() const    { return volumeName + " " + getDiscIDInDisplayFormat(); }

void KvProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    // What the whole category has in common, volume and discs, comes from the category; the row
    // adds what belongs to the single item.
    setVolumeProperties (category.volumeName, category.volumeDisplayName, category.version);
    volumeNumber = category.volumeNumber;
    discId = category.discId;
    discNumber = category.discNumber;
    previewDiscId = category.previewDiscId;
    previewDiscNumber = category.previewDiscNumber;
    // The category has one path for both, so thumbnails are looked for where the previews lie.
    previewPathOnDisc = thumbnailDirectory = category.previewPathOnDisc;

    itemIdentifier = row.integer ("itemIdentifier");
    setItemID (row.text ("id"));
    itemName = row.text ("name");
    description = row.repeatedText ("description");
    setItemType (row.repeatedText ("contentType"));
    songLength = row.repeatedText ("song_length");
    sourceFileSize = row.integer ("sourceFileSize");
    detailsLoaded = true;
}

void KvProductData::ReadProductDataFromSettingsXml (const juce::String& xml, const juce::String& id)
{
    // When nothing is loaded for this ID, the fields keep their values.
    if (const auto settings = Utilities::LoadProductDataFromSettingsXml (xml, id))
        takePackageSettings (*settings);
}

void KvProductData::takePackageSettings (const TzSettingsProductData& settings)
{
    // The ID is replaced as well, by the one that the package's settings give.
    setItemID (settings.id);
    setItemType (settings.iType);
    songLength = settings.dur;
    previewSuffix = settings.preSFX;
    sourceSuffix = settings.srcSFX;
}

juce::String KvProductData::getAttributeText (const juce::String& column) const
{
    // An item without a name still gets a text: its description here, its ID under "Song Name". A
    // column that isn't listed gives an empty string.
    if (column == "Description")     return getItemName().isNotEmpty() ? getItemName() : description;
    if (column == "Song Name")       return getItemName().isNotEmpty() ? getItemName() : getItemID();
    if (column == "Content Type")    return productName;
    if (column == "Name")            return getItemName();
    if (column == "Class" || column == "Volume")     return volumeName;
    if (column == "Category")        return getCategoryName();
    if (column == "Duration" || column == "Time")    return getSongLengthInDisplayFormat();
    if (column == "File Name")       return getItemID();
    if (column == "Disc ID")         return getDiscIDInDisplayFormat();
    if (column == "Keywords")        return keywords;

    return {};
}

// Some lists have blanks behind their commas, and a comma at the end.
KvProductData::InfoLine KvProductData::describeKeywords (const juce::String& separatedByCommas)
{
    // The text "rain , wind,," becomes "rain, wind": the tokens are trimmed, the empty ones
    // dropped, and the rest joined with one kind of separator.
    auto words = juce::StringArray::fromTokens (separatedByCommas, ",", {});
    words.trim();
    words.removeEmptyStrings();
    return { "Keywords", words.joinIntoString (", "), true };
}

std::vector<KvProductData::InfoLine> KvProductData::getInfo() const
{
    const auto disc = getDiscIDInDisplayFormat();
    // This compares with the text that getDiscIDInDisplayFormat builds, so disc number 0 reads
    // "Install Disc". Whoever changes that wording has to change it here too.
    const InfoLine discLine { "Disc ID", disc.equalsIgnoreCase ("Disc 0") ? "Install Disc" : disc };
    const auto keywordsLine = describeKeywords (KorvaneDB::getKeywordsOnContentId (productName, volumeName, volumeVersion, getItemID()));

    // Clips whose previews come at several speeds
    if (const auto speed = getPreviewSpeed(); speed.isNotEmpty())
    {
        // Where there is a switch for the matte, its state takes the place of the class in the
        // second line pair.
        const auto matte = getSwitches ("Matte");
        return { { "Name", getAttributeText ("Song Name") }, { "Speed", speed },
                 matte.empty() ? InfoLine { "Class", volumeName } : InfoLine { "Matte", matte.front().isDimmed ? "Disabled" : "Enabled" },
                 { "Original Frame Rate", getAttributeText ("Original Frame rate") }, { "Duration", getSongLengthInDisplayFormat() },
                 { "Resolution", getAttributeText ("Source Resolution") }, discLine, { "Content Type", itemType }, keywordsLine };
    }

    // For all other items the first line falls back from the name to the description, and lines of
    // sound call the length "Time".
    return { { "Name", getAttributeText ("Description") }, { "Class", volumeName }, { "Category", getCategoryName() },
             { ProductLine::of (productType).isSound() ? "Time" : "Duration", getSongLengthInDisplayFormat() },
             { "File Name", getFileNameText() }, discLine, keywordsLine };
}

// An item of a sound line has a stored picture only when its container state isn't 0.
bool KvProductData::hasStoredPicture() const    { return ! ProductLine::of (productType).isSound() || containerState != 0; }

//---- Sounds that play with the item

std::vector<KvProductData::Switch> KvProductData::getSwitches (const juce::String& column) const
{
    const int sounds = getNumberOfSounds(), choice = getSoundChoice();

    // A choice of 0 shows no switch at all, even when there are sounds.
    if (column != "Noisewell" || sounds == 0 || choice == 0)
        return {};

    // Only a single sound can be missing, when its volume is one of the three named here and isn't
    // installed. With two sounds isMissing is false and the tip stays empty.
    const auto& state = *KvStateManager::getInstance();
    const auto volume = GetAudioVolumeName();
    const bool isMissing = sounds == 1    // two lie beside their clip
                            && ((volume == "Noisewell II" && ! state.nwxTwoInstalled)
                                 || (volume == "Noisewell III" && ! state.nwxThreeInstalled)
                                 || (volume == "Noisewell IV" && ! state.nwxFourInstalled));
    const auto tip = isMissing ? "You need " + volume + " Installed to Preview Audio for this animation" : juce::String();

    if (sounds == 1)
        return { { choice == 1 ? "but_track_on.png" : "but_track_off.png", tip, isMissing } };

    // At most one of the two is on: choice 2 gives the first its "off" picture and the second its
    // "on" picture.
    return { { choice == 1 ? "but_track1_on.png" : "but_track1_off.png", tip, isMissing },
             { choice == 2 ? "but_track2_on.png" : "but_track2_off.png", tip, isMissing } };
}

bool KvProductData::useSwitch (const juce::String& column, int index)
{
    // False means that nothing was changed, for another column or for an index without a sound.
    if (column != "Noisewell" || ! juce::isPositiveAndBelow (index, getNumberOfSounds()))
        return false;

    // Indices start at 0 and choices at 1. With choice 1, index 0 switches the sound off, while
    // index 1 changes to choice 2.
    setSoundChoice (getSoundChoice() == index + 1 ? noSound : index + 1);
    return true;
}

int KvProductData::readProductNames (RecordReader& reader, ProductTypes type)
{
    // Stays 0 when the record is too old to have a version of its own.
    int recordVersion = 0;
    reader.above (2, [&] { reader (recordVersion); });

    // The names that belong to the type are set first, and only a record of version 1 replaces
    // them with stored ones. The type remains the one passed in.
    const auto ofType = ProductNames::getProductNameOnProductType (type);
    setProductProperties (type, ofType, ofType);

    if (recordVersion == 1)
        reader (productName, productDisplayName);

    // The caller gets the version, as the reader has already moved past it.
    return recordVersion;
}
