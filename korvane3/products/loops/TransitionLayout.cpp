#include <korvane3/products/loops/TransitionLayout.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <korvane3/products/kit/SourceBlocks.h>
#include <korvane3/products/music/Noisewell.h>

using juce::String;

//---- The record

static void nameAfter (ProductTypes line, KvProductData& record)
{
    const auto name = ProductNames::getProductNameOnProductType (line);
    record.setProductProperties (line, name, name);
}

static std::unique_ptr<KvProductData> readSound (RecordReader& read)
{
    auto sound = std::make_unique<KvNoisewellProductData> (kNoisewell);
    nameAfter (kNoisewell, *sound);
    read.dropped (sound->parentId);
    read (sound->category1Id, sound->category1Name, sound->previewPathOnDisc, sound->itemId, sound->itemName, sound->songLength, sound->description);

    if (read.next<bool>())
    {
        read (sound->discId, sound->discNumber, sound->category2Id, sound->category2Name, sound->category3Id, sound->category3Name);
        read (sound->volumeName, sound->volumeVersion);
        sound->volumeDisplayName = sound->volumeName;
    }

    read.above (4, [&] { read (sound->itemType); });
    read.above (5, [&] { read (sound->sourceFileSize); });
    return sound;
}

std::optional<KvVideoProductData::SourceFile> TransitionLayout::readRecord (RecordReader& read, RecordInCategory& r, PairedSounds& sounds, ProductTypes line)
{
    int version = 0;
    read.above (2, [&] { read (version); });

    if (version != 0 && version != 1)
        return {};

    String unused;
    read (r.itemProductType);
    nameAfter (line, r);

    if (version == 1)
        read (unused, unused, r.volumeName, r.volumeDisplayName);
    else
        r.volumeName = r.volumeDisplayName = read.next<String>();

    read (r.volumeVersion, r.discId, r.discNumber);

    KvVideoProductData::SourceFile matte;
    read (r.parentId, r.categoryId, r.categoryName, r.previewPathOnDisc, r.itemId, r.itemName, r.description);
    read (r.resolutionCode, r.contentIndex, r.width, r.height, r.frames);
    read.truncated (r.originalFps);
    read.dropped (0);    // the frame that fills the screen
    read (matte.name, matte.folder);

    for (int i = read.count (4); --i >= 0;)
        sounds.offsetsForPal.push_back (read.next<int>());

    read.above (4, [&] { r.setItemType (read.next<String>()); });
    read.above (5, [&] { read (r.sourceFileSize, r.alphaType); });

    for (int i = read.count (1); --i >= 0;)
        sounds.add (readSound (read));

    read.above (4, [&] { r.setItemType (read.next<String>()); });
    read.above (5, [&] { read (r.sourceFileSize); });
    read.above (6, [&] { read (r.containerState, r.qffFileName, r.previewSuffix, r.sourceSuffix); });
    read.above (9, [&] { read (unused); });    // the line that it came from
    return matte;
}

//---- Its settings

static void readMedia (LineSettings&, SettingsReader& read)
{
    read.dropped (String());    // SD or HD

    read.inList ([&]
    {
        read.sources.ids = SourceBlocks::read (read, "SOURCES", read.listVersion > 5 ? 4 : 3);
        read.soundSources = SourceBlocks::read (read, "AUDIOSOURCES", read.count (1));
    });
}

static void readValues (LineSettings& s, SettingsReader& read)
{
    if (read.next<String>() != "MISC")
        return;

    const juce::ScopedValueSetter form (read.isList, read.next<int>() != 0 && read.isList);
    MiscBlock::timing (s, read);
    read.inList ([&] { read.dropped (0); });
    read (s.videoPreset);
    MiscBlock::sound (s, read);
    read.littleEndian (s.audioIndex);
    MiscBlock::canvas (s, read);

    read.above (5, [&]
    {
        for (int i = 0; i < 4; ++i)    // choices between the passes of a transition
            read.dropped (false);

        read.littleEndian (s.canvasBackground);
    });

    MiscBlock::output (s, read);
}

static const SettingsBlock oneSource { nullptr, readMedia }, values { nullptr, readValues };

const SettingsLayout TransitionLayout::settings { .tagNumber = kSlidewisps, .accepted = {},
                                                  .blocks = { oneSource, Blocks::composition, Blocks::layers, Blocks::soundLayersWithLook, values, Blocks::trackMatte } };
