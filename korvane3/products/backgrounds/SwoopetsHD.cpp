/*
 * Registers the Swoopets HD line and defines its settings, its record and its preview placeholder.
 * Unlike plain Swoopets it has sound, which came with a later version of the stored lists:
 * lastListWithoutSounds marks the border. The two layouts and misc() all use that constant, so
 * that the parts of a list agree on whether sounds are in it.
 */
#include <korvane3/products/backgrounds/SwoopetsHD.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>
#include <widgetry/skin/SkinImage.h>

// The same two keys are spelled out again in the registration below, and a change of name has to
// reach both.
static const LineKeys catalogKeys { { kSwoopetsHD }, { "audio_file", "audio_offset_for_PAL" } };

static const ProductLine::Registration line
{ {
    .type = kSwoopetsHD, .facadeName = "SwoopetsHD", .create = newFacade<KvSwoopetsHDFacade>,
    .browse = { .holds = "Animated backgrounds",
                .cellWidth = 217, .cellHeight = 144, .dragImage = "sqHd_icon_verysml_star", .treeLogo = "SQHD",
                .wizard = { .item = "Open in Swoopets HD Wizard...", .command = "Swoopets HD Wizard...", .commandNumber = 62,
                            .kindOfItem = "a background" } },
    .preview = { .link = &KvPathsManager::SwoopetsHDPreviewsURL, .sound = true, .cellLoop = CellLoop::always,
                 .soundNeedsMovie = true },
    .catalog = { .soundKey = "audio_file", .palOffsetKey = "audio_offset_for_PAL",
                 .laterKeys = { "audio_file", "audio_offset_for_PAL" } },
    .settings = { .soundsInSomeVolumes = true },
    .logWord = "SwoopetsHD", .logWordOfFailures = "SQHD"
} };

static const SettingsRow defaults { .canvases = { { 1920, 1080, 29.97, 1.0, "1920 X 1080 NTSC (29.97)(1.0)" } },
                                    .audioPreset = "DV Quality", .zoom = 25, .sounds = 1, .crossDissolveEditable = true };
// Sound has blocks of its own here, beside those of sources and layers.
static const SettingsLayout settingsLayout { .tagNumber = kSwoopetsHD, .accepted = { kSwoopetsHD },
                                             .blocks = { Blocks::sources, Blocks::soundSources, Blocks::composition, Blocks::layers,
                                                         Blocks::soundLayers, Blocks::misc },
                                             .soundsSinceList = KvSwoopetsHDProductData::lastListWithoutSounds,
                                             .xml = { .sound = XmlForm::inside } };
static constexpr OutputLayout outputLayout { .soundsSinceList = KvSwoopetsHDProductData::lastListWithoutSounds };

KvSwoopetsHDSettings::KvSwoopetsHDSettings() : LineSettingsOf (defaults, settingsLayout) {}
KvSwoopetsHDItemOutputSettings::KvSwoopetsHDItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

void KvSwoopetsHDProductData::setItemID (const juce::String& id)
{
    itemId = id;
    // As with plain Swoopets, an ID without the mark leaves alphaType as it was.
    alphaType = hasAlphaMark (id) ? 1 : alphaType;
}

std::span<const KvVideoProductData::Resolution> KvSwoopetsHDProductData::resolutions() const
{
    // Static because the span returned only points to the array, which has to outlive the call.
    static constexpr Resolution known[] { { "hd", 1920, 1080, -1 } };    // others say their size
    return known;
}

// Serves writing and reading alike, so both go through the fields in one order. Changing the order
// here changes the stored form. Settings is const when writing.
template <typename Settings, typename Archive>
static void misc (Settings& settings, Archive& archive)
{
    MiscBlock::timing (settings, archive);
    MiscBlock::canvas (settings, archive);
    // Lists up to this version hold no sound values, so these fields are passed over for them and
    // the output values follow the canvas directly.
    archive.above (KvSwoopetsHDProductData::lastListWithoutSounds, [&]
    {
        MiscBlock::sound (settings, archive);
        archive (settings.hasSoundEffect);
    });
    MiscBlock::output (settings, archive);
}

void KvSwoopetsHDSettings::writeMisc (SettingsWriter& write) const    { misc (*this, write); }
void KvSwoopetsHDSettings::readMisc (SettingsReader& read)            { misc (*this, read); }

juce::Image KvSwoopetsHDPreviewCell::getPlaceholder() const    { return "dummy_thumbnail_hd.png"_skin; }
