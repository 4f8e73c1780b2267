#include <korvane3/products/backgrounds/SwoopetsHD.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <widgetry/skin/SkinImage.h>

static const SettingsRow defaults { .canvases = { { 1920, 1080, 29.97, 1.0, "1920 X 1080 NTSC (29.97)(1.0)" } }, .audioPreset = "DV Quality", .zoom = 25, .sounds = 1 };
static const SettingsLayout settingsLayout { .tagNumber = kSwoopetsHD, .accepted = { kSwoopetsHD },
                                             .blocks = { Blocks::sources, Blocks::soundSources, Blocks::composition, Blocks::layers, Blocks::soundLayers, Blocks::misc },
                                             .soundsSinceList = KvSwoopetsHDProductData::lastListWithoutSounds, .xml = { .sound = XmlForm::inside } };
static constexpr OutputLayout outputLayout { .soundsSinceList = KvSwoopetsHDProductData::lastListWithoutSounds };

KvSwoopetsHDSettings::KvSwoopetsHDSettings() : LineSettingsOf (defaults, settingsLayout) {}
KvSwoopetsHDItemOutputSettings::KvSwoopetsHDItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

void KvSwoopetsHDProductData::setItemID (const juce::String& id)
{
    itemId = id;
    alphaType = hasAlphaMark (id) ? 1 : alphaType;
}

std::span<const KvVideoProductData::Resolution> KvSwoopetsHDProductData::resolutions() const
{
    static constexpr Resolution known[] { { "hd", 1920, 1080, -1 } };    // others say their size
    return known;
}

template <typename Settings, typename Archive>
static void misc (Settings& settings, Archive& archive)
{
    MiscBlock::timing (settings, archive);
    MiscBlock::canvas (settings, archive);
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
