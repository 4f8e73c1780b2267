// The items of the bundles, and the settings that old lists hold of them.
#include <korvane3/browser/ItemLamp.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/elements/CutbenchPro.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <korvane3/products/transitions/Slidewisps.h>
#include <kit/ProductNumbers.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;
using juce::String;

// Fills the record of a bundle's item from a catalogue row and works out from its content code
// which line it belongs to. That line in turn decides where a preview is looked for and whether
// the sound switches are dimmed. The settings and the renderer are for items of the bundles
// themselves: the settings can be read, written and copied for Slidewisps, but rendering makes
// nothing. The columns named here are those that the record reads, its sound keys included, so a
// new column belongs in both places.
static const LineKeys catalogKeys
{
    { kCutbenchPro, kMoodbench },
    { "contentCategory", "subcontentCategory", "preview_suffix", "full_screen_frame", "res_dpi", "matteName", "audio_file1", "audio_file2",
      "audio1_offset_for_PAL", "audio2_offset_for_PAL" }
};

ProductTypes KvCbkProProductData::getContentLine() const
{
    static constexpr std::pair<const char*, ProductTypes> codes[]
    {
        { "Cbk", kCutbench }, { "Ktl", kKinetiles }, { "Slidewisps", kSlidewisps }, { "Quillora", kQuillora }, { "Nwx", kNoisewell }
    };

    // Case doesn't count, so "ktl" also gives kKinetiles. An empty or unknown code falls through
    // to kNoProductType.
    for (const auto& [code, line] : codes)
        if (contentCategory.equalsIgnoreCase (code))
            return line;

    return kNoProductType;
}

// The sounds of some content can be heard only beside a preview that is here.
std::vector<KvProductData::Switch> KvCbkProProductData::getSwitches (const String& column) const
{
    auto switches = RecordWithSounds::getSwitches (column);

    // The line of the content is asked, not the bundle, as the rule differs with what the item
    // holds.
    if (switches.empty() || ! ProductLine::of (getContentLine()).preview.soundNeedsMovie)
        return switches;

    const auto lamp = ItemLamp::of (*this, ItemLamp::inList);

    for (auto& shown : switches)
        shown.isDimmed = shown.isDimmed || (lamp != eActive && lamp != eAmber);

    return switches;
}

// The argument is ignored, and the type comes from fullScreenFrame, which must therefore be set
// before. Any other item keeps the type it has.
void KvCbkProProductData::setItemType (const String&)
{
    if (fullScreenFrame == doubleAlpha)
    {
        itemType = "Double Alpha Wipe";
        alphaType = 2;
    }
}

void KvCbkProProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    RecordWithSounds::fillFromCatalog (category, row);
    contentCategory = row.text ("contentCategory");
    subcontentCategory = row.text ("subcontentCategory");
    matteName = row.text ("matteName");
    suffix = row.text ("preview_suffix");
    resDpi = row.integer ("res_dpi");
    fullScreenFrame = row.integer ("full_screen_frame");
    // Has to stay after fullScreenFrame is read, or a double alpha wipe would not be recognised.
    setItemType ({});
}

void KvCbkProProductData::writeProductDataToFile (juce::OutputStream& out) const    { LineRecordOf::writeProductDataToFile (out); }

// A disc may be sold under both names.
String KvCbkProProductData::getDiscIDWithProductName() const
{
    const auto second = KorvaneDB::GetMultiProductLineVolume (discId);
    // For a volume A whose second volume is shown as B, this gives "A or Moodbench B" and then the
    // id of the disc.
    return second ? volumeName + " or Moodbench " + second->volumeDisplayName + " " + getDiscIDInDisplayFormat()
                  : RecordWithSounds::getDiscIDWithProductName();
}

String KvCbkProProductData::getPreviewFileName() const
{
    // With the id a1 and the suffix "_s.mp4" the name is a1_s.mp4, and without a suffix a1.mov.
    // Stills leave the name to the base class.
    return isStill() ? RecordWithSounds::getPreviewFileName() : getItemID() + (suffix.isNotEmpty() ? suffix : String (".mov"));
}

// Transitions may have previews that show them between two clips.
File KvCbkProProductData::getPreviewIn (const File& folder) const
{
    if (getContentLine() == kSlidewisps)
        if (const auto own = folder.getParentDirectory().getSiblingFile ("Browser").getChildFile (getPreviewFileName()); own.existsAsFile())
            return own;

    return RecordWithSounds::getPreviewIn (folder);
}

String KvCbkProProductData::getPreviewsPathInDisc() const
{
    // The category has its own folder on the disc, so category c and file a.mov give
    // c/32bit_Previews/a.mov below the preview path.
    return File::addTrailingSeparator (previewPathOnDisc) + categoryId + "/32bit_Previews/" + getPreviewFileName();
}

//---- Settings of items that old lists hold

static const SettingsRow defaults { .canvases = { { 720, 486, 29.97, 0.9, "720 X 486 NTSC (29.97)(0.9)" } }, .zoom = 50,
                                    .scaleType = kActualSize,
                                    .shrinksPal = true, .takesRate = false };
// The tag is the number of Cutbench, although the accepted products are the two bundles. Lists
// written with another tag would not match this layout.
static const SettingsLayout settingsLayout { .tagNumber = kCutbench, .accepted = { kCutbenchPro, kMoodbench }, .version = 3 };
static constexpr OutputLayout outputLayout {};

KvCbkProSettings::KvCbkProSettings() : LineSettingsOf (defaults, settingsLayout) {}
KvCbkProItemOutputSettings::KvCbkProItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

template <typename Settings, typename Archive>
static void misc (Settings& settings, Archive& archive)
{
    // Reading and writing both run through here, so the order of these calls is the order in the
    // file. The video preset is passed on for layouts above 1, so layout 1 has none.
    MiscBlock::timing (settings, archive);
    archive.aboveLayout (1, [&] { archive (settings.videoPreset); });
    MiscBlock::globalPreset (settings, archive, 2);
}

void KvCbkProSettings::writeMisc (SettingsWriter& write) const    { misc (*this, write); }
void KvCbkProSettings::readMisc (SettingsReader& read)            { misc (*this, read); }

std::unique_ptr<KvItemSettings> KvCbkProSettings::createCopyForCBK (ProductTypes line) const
{
    // Slidewisps alone gets a copy. For any other line the caller receives null and has to do
    // without these settings.
    return line == kSlidewisps ? KvSlidewispsSettings::makeFrom (*this) : nullptr;
}

std::unique_ptr<KvOutputSettings> KvCbkProItemOutputSettings::createCopyForCBK (ProductTypes line) const
{
    return line == kSlidewisps ? KvSlidewispsItemOutputSettings::makeFrom (*this) : nullptr;
}

bool KvCbkProRenderer::renderItem (KvBatchItemDS&)
{
    // The member is emptied before the call, so the same window can't be told to go on twice. The
    // window continues the queue, while the result says that nothing was made.
    if (auto* window = std::exchange (progressWindow, nullptr))
        window->continueRenderingProcess (true, {});

    return false;
}
