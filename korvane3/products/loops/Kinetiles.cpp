/*
 * Defines the Kinetiles line: its registration, its stored layouts, its records with sound and
 * track matte, and its settings. A record is filled from the catalog, from a package or from a
 * stored list, where older lists may hold it in the form of a transition. All three ways set
 * matteName, from which getTrackMatte later works out the source file and its folder. Settings and
 * output settings can also be turned into those of Slidewisps.
 */
#include <korvane3/products/loops/Kinetiles.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <korvane3/products/transitions/Slidewisps.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>

// These keys are written again further down, the sound keys in the catalog entry and "matteName"
// in fillFromCatalog. A renamed key must be changed in each place.
static const LineKeys catalogKeys { { kKinetiles }, { "matteName", "audio_file", "audio_offset_for_PAL" } };

// Volumes of counts belong to another line.
static bool isTransition (const CategoryInformation& category, const CatalogRow&)
{
    // Upper and lower case don't matter, and a volume without a type is listed.
    return ! category.volumeType.equalsIgnoreCase ("Tickfalls");
}

static const ProductLine::Registration line
{ {
    .type = kKinetiles, .facadeName = "Ktl", .create = newFacade<KvKtlFacade>,
    .browse = { .holds = "Animated elements to lay over a video",
                .cellWidth = 164, .cellHeight = 144, .dragImage = "ktl_icon_verysml_star", .treeLogo = "KTL",
                .wizard = { .item = "Open in Kinetiles Wizard..." } },
    .preview = { .link = &KvPathsManager::KTLPreviewsURL, .sound = true, .startsEmpty = true, .cellLoop = CellLoop::always,
                 .soundNeedsMovie = true },
    .catalog = { .soundKey = "audio_file", .palOffsetKey = "audio_offset_for_PAL",
                 .laterKeys = { "audio_file", "audio_offset_for_PAL" }, .isListed = isTransition },
    .settings = { .soundsInSomeVolumes = true },
    .logWord = "Ktl"
} };

static const SettingsRow defaults { .canvases = { { 720, 486, 29.97, 0.9, "Source Resolution" } }, .audioPreset = "DV Quality", .zoom = 50,
                                    .scaleType = kAutoFitToCanvas, .sounds = 1, .takesRate = false };
// The list version from which sounds are stored comes from the same constant here and in
// outputLayout, so settings and output change over at the same version. The layout's own version
// is counted separately: it is now 5, with sounds since 4.
static const SettingsLayout settingsLayout { .tagNumber = kKinetiles, .accepted = { kKinetiles }, .version = 5,
                                             .blocks = { Blocks::sources, Blocks::soundSources, Blocks::composition, Blocks::trackMatte,
                                                         Blocks::layers,
                                                         Blocks::soundLayers, Blocks::misc },
                                             .soundsSinceList = KvKtlProductData::lastListWithoutSounds, .soundsSinceLayout = 4,
                                             .xml = { .sound = XmlForm::inside, .audioIndex = true, .trackMatte = true,
                                                      .sourceOfSounds = "souceId" },
                                             .formerly = &TransitionLayout::settings };
static constexpr OutputLayout outputLayout { .soundsSinceList = KvKtlProductData::lastListWithoutSounds, .wasTransition = true };

//---- Record

void KvKtlProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    RecordWithSounds::fillFromCatalog (category, row);
    // The matte's name comes from the item's row, but its folder comes from the category, so items
    // of one category share the folder.
    matteName = row.text ("matteName");
    parentPeerId = category.parentPeerId;
}

void KvKtlProductData::takePackageSettings (const TzSettingsProductData& settings)
{
    RecordWithSounds::takePackageSettings (settings);

    // The name is put together from the part's id and its suffix: "M7" and "mov" give "M7.mov".
    // With several mattes the last one counts; without any, matteName stays as it was.
    for (const auto& part : settings.children)
        if (part.fType == TzSettingsProductData::matte)
            matteName = part.id + "." + part.srcSFX;
}

std::span<const KvVideoProductData::Resolution> KvKtlProductData::resolutions() const
{
    // The table is static because the span only points to it; a local array would be gone when the
    // function returns.
    static constexpr Resolution known[] { { "ntsc", 720, 486, 1 }, { "pal", 720, 576, 2 } };
    return known;
}

bool KvKtlProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes type, int recordVersion)
{
    // Only a record stored as Slidewisps, in a list no newer than lastList, has the old form of a
    // transition. All others are read by the base class, and always as Kinetiles, even if their
    // stored type is Slidewisps.
    if (type != kSlidewisps || RecordInput::versionOf (in) > TransitionLayout::lastList)
        return RecordWithSounds::readProductDataFromFile (in, kKinetiles, recordVersion);

    RecordReader read (in);
    // Without a result both names are emptied, so nothing is left from an earlier record, and
    // false is returned.
    const auto matte = TransitionLayout::readRecord (read, *this, sounds, kKinetiles);
    matteName = matte ? matte->name : juce::String();
    parentPeerId = matte ? matte->folder : juce::String();
    return matte.has_value();
}

int KvKtlProductData::GetPasteOtionFor (const KvProductData& other) const
{
    // The condition before the question mark is taken as a whole: 1 needs a Kinetiles record on
    // the other side and a Kinetiles item or a bundle on this one. Everything else gives 0.
    return other.productType == kKinetiles && (itemProductType == kKinetiles || kindOf (itemProductType) == ItemKind::bundle) ? 1 : 0;
}

// Volumes of frames keep their previews in the folders of the sources.
juce::File KvKtlProductData::getPreviewIn (const juce::File& folder) const
{
    // The folder of the source goes first, and the base class's place is used only if the file
    // isn't there. Its result isn't checked here.
    const auto inFolder = folder.getChildFile (parentId).getChildFile (getPreviewFileName());
    return inFolder.existsAsFile() ? inFolder : RecordWithSounds::getPreviewIn (folder);
}

std::optional<KvVideoProductData::SourceFile> KvKtlProductData::getTrackMatte() const
{
    if (matteName.isEmpty())
        return {};

    // Bundles come first because their matte lies in parentId, while the items below have theirs
    // in parentPeerId.
    if (kindOf (itemProductType) == ItemKind::bundle)
        return SourceFile { parentId, matteName };

    // An item from a container is settled without asking the database. Of the others only those in
    // volumes of the type "Frames" have a matte; for any other type the result is empty even
    // though there is a name.
    if (isFromContainer() || KorvaneDB::getKTLVolumeType (volumeName, volumeVersion).equalsIgnoreCase ("Frames"))
        return SourceFile { parentPeerId, matteName };

    return {};
}

//---- Settings

KvKtlSettings::KvKtlSettings() : LineSettingsOf (defaults, settingsLayout)
{
    // Set in the body, after the base class has applied the defaults, so that these two values
    // hold for new settings.
    renderTrackMatte = useSourceResolution = true;
}

// Writing and reading go through the same function, so the two can't differ in which fields they
// handle.
void KvKtlSettings::writeMisc (SettingsWriter& write) const    { MiscBlock::element (*this, write); }
void KvKtlSettings::readMisc (SettingsReader& read)            { MiscBlock::element (*this, read); }

// The layout of transitions doesn't say whether there is a sound.
void KvKtlSettings::wasReadFromList (const KvProductData& data)    { hasSoundEffect = hasSoundEffect || data.getNumberOfSounds() > 0; }

std::unique_ptr<KvItemSettings> KvKtlSettings::createCopyForCBK (ProductTypes line) const
{
    // Slidewisps is the one line that a copy can be made for; callers must expect null for the
    // others.
    return line == kSlidewisps ? KvSlidewispsSettings::makeFrom (*this) : nullptr;
}

KvKtlItemOutputSettings::KvKtlItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

std::unique_ptr<KvOutputSettings> KvKtlItemOutputSettings::createCopyForCBK (ProductTypes line) const
{
    // Follows the same rule as the settings above, so that for a given line both copies are
    // attempted or neither is.
    return line == kSlidewisps ? KvSlidewispsItemOutputSettings::makeFrom (*this) : nullptr;
}
