/*
 * Turns the record of a transition clip and its paired sounds into the stored form and back, and
 * lists the blocks in which its settings are read. soundFields() and clipFields() hold the order
 * of the fields once and run with a reader or a writer, so a field moved there moves in both
 * directions. readRecord() and writeRecord() handle the version and names themselves, then call
 * clipFields() with callbacks that put the offsets and sounds at their places in the stream.
 */
#include <korvane3/products/loops/TransitionLayout.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/SourceBlocks.h>
#include <korvane3/products/music/Noisewell.h>
#include <kit/ProductNumbers.h>

using juce::String;

//---- The record

// A sound names its volume only when that isn't the clip's.
template <typename Sound, typename Archive, typename Flag>
static void soundFields (Sound& s, Archive& archive, Flag& hasOwnVolume)
{
    archive (s.parentId, s.category1Id, s.category1Name, s.previewPathOnDisc, s.itemId, s.itemName, s.songLength, s.description,
             hasOwnVolume);

    if (hasOwnVolume)
        archive (s.discId, s.discNumber, s.category2Id, s.category2Name, s.category3Id, s.category3Name, s.volumeName, s.volumeVersion);

    archive.above (4, [&] { archive (s.itemType); });
    archive.above (5, [&] { archive (s.sourceFileSize); });
}

// `offsets` and `sounds` store their lists.
template <typename Record, typename Archive, typename Values, typename Offsets, typename Sounds>
static void clipFields (Record& r, Archive& archive, Values& values, Offsets offsets, Sounds sounds)
{
    // Stored twice, before and after the sounds, and so is the file size. Both places have to
    // stay, or everything behind them is read from the wrong position.
    const auto type = [&] { archive.above (4, [&] { archive.through (r, &KvProductData::setItemType, r.itemType); }); };

    archive (r.volumeVersion, r.discId, r.discNumber);
    archive (r.parentId, r.categoryId, r.categoryName, r.previewPathOnDisc, r.itemId, r.itemName, r.description);
    archive (r.resolutionCode, r.contentIndex, r.width, r.height, r.frames);
    archive.truncated (r.originalFps);
    archive (values.fullScreenFrame, values.matte.name, values.matte.folder);
    offsets();
    type();
    archive.above (5, [&] { archive (r.sourceFileSize, r.alphaType); });
    sounds();
    type();
    archive.above (5, [&] { archive (r.sourceFileSize); });
    archive.above (6, [&] { archive (r.containerState, r.qffFileName, r.previewSuffix, r.sourceSuffix); });
    archive.above (9, [&] { archive (values.originLineCode); });

    // The kind decides whether a path is in the stream at all, so itemProductType must be settled
    // before clipFields() runs.
    if (kindOf (r.itemProductType) == ItemKind::project)
        archive (r.sourceInstallPath);
}

static void nameAfter (ProductTypes line, KvProductData& record)
{
    const auto name = ProductNames::getProductNameOnProductType (line);
    record.setProductProperties (line, name, name);
}

static void placeBeside (const KvProductData& clip, KvProductData& sound)
{
    // From here on the sound's own path methods go by the clip's line, for instance when they
    // choose its source folder.
    sound.itemProductType = clip.itemProductType;
    sound.setVolumeProperties (clip.volumeName, clip.volumeDisplayName, clip.volumeVersion);
    sound.discId = clip.discId;
    sound.discNumber = clip.discNumber;
    sound.containerState = clip.containerState;
    sound.qffFileName = clip.qffFileName;
}

bool TransitionLayout::readRecord (RecordReader& read, RecordInCategory& r, PairedSounds& sounds, ProductTypes line, Values& values)
{
    int version = 0;
    // Lists up to version 2 have no such number, so it stays 0 and the older form with a single
    // volume name is read below.
    read.above (2, [&] { read (version); });

    if (version != 0 && version != 1)
        return false;

    read (r.itemProductType);
    nameAfter (kSlidewisps, r);

    if (version == 1)
        read (r.productName, r.productDisplayName, r.volumeName, r.volumeDisplayName);
    else
        r.volumeName = r.volumeDisplayName = read.next<String>();

    // Comes after the stored names, so that for another line they give way to the names of that
    // line.
    if (line != kSlidewisps)
        nameAfter (line, r);

    // Filled in only after clipFields(), since the clip's containerState and qffFileName stand
    // behind the sounds in the stream and aren't known while the sounds are read.
    std::vector<KvProductData*> besideClip;

    clipFields (r, read, values, [&]
    {
        for (int i = read.count (4); --i >= 0;)
            sounds.offsetsForPal.push_back (read.next<int>());
    }, [&]
    {
        for (int i = read.count (1); --i >= 0;)
        {
            auto sound = std::make_unique<KvNoisewellProductData> (kNoisewell);
            bool hasOwnVolume = false;
            nameAfter (kNoisewell, *sound);
            soundFields (*sound, read, hasOwnVolume);
            sound->volumeDisplayName = sound->volumeName;

            // The bare pointer stays good after the move below: that hands over ownership but
            // leaves the object where it is.
            if (! hasOwnVolume)
                besideClip.push_back (sound.get());

            sounds.add (std::move (sound));
        }
    });

    for (auto* sound : besideClip)
        placeBeside (r, *sound);

    return true;
}

std::optional<KvVideoProductData::SourceFile> TransitionLayout::readRecord (RecordReader& read, RecordInCategory& r, PairedSounds& sounds,
                                                                            ProductTypes line)
{
    Values values;
    return readRecord (read, r, sounds, line, values) ? std::optional (values.matte) : std::nullopt;
}

void TransitionLayout::writeRecord (RecordWriter& write, const RecordInCategory& r, const PairedSounds& sounds, const Values& values)
{
    constexpr int version = 1;
    // Other kinds of sounds aren't stored. Counting `known` rather than `sounds` keeps the number
    // equal to that of the records that follow.
    std::vector<const KvNoisewellProductData*> known;

    for (int i = 0; i < sounds.size(); ++i)
        if (const auto* sound = dynamic_cast<const KvNoisewellProductData*> (sounds.get (i)))
            known.push_back (sound);

    write (kSlidewisps, version, r.itemProductType, r.productName, r.productDisplayName, r.volumeName, r.volumeDisplayName);

    clipFields (r, write, values, [&]
    {
        write ((int) sounds.offsetsForPal.size());

        for (const int offset : sounds.offsetsForPal)
            write (offset);
    }, [&]
    {
        write ((int) known.size());

        for (const auto* sound : known)
        {
            // Of the volume, only the name is compared. A sound from a container counts as lying
            // beside its clip, whatever its volume, and gets the clip's volume when read.
            const bool hasOwnVolume = ! sound->isFromContainer() && sound->volumeName != r.volumeName;
            soundFields (*sound, write, hasOwnVolume);
        }
    });
}

//---- Its settings

void TransitionLayout::readMedia (SettingsReader& read)
{
    read.inList ([&]
    {
        // A list of version 5 gives three layers, one of version 6 four.
        read.sources.ids = SourceBlocks::read (read, "SOURCES", read.listVersion > lastListOfThreeLayers ? 4 : 3);
        read.soundSources = SourceBlocks::read (read, "AUDIOSOURCES", read.count (1));
    });
}

static void readMediaOfElement (LineSettings&, SettingsReader& read)
{
    read.dropped (String());    // SD or HD
    TransitionLayout::readMedia (read);
}

static void readValuesOfElement (LineSettings& s, SettingsReader& read)
{
    if (read.next<String>() != "MISC")
        return;

    // The number is read in either case, as it stands before the `&&`. It can switch isList off
    // but not on, and the old value comes back on return.
    const juce::ScopedValueSetter form (read.isList, read.next<int>() != 0 && read.isList);
    TransitionLayout::Passes passes;
    int fullScreenFrame = 0;
    TransitionLayout::misc (s, read, fullScreenFrame, passes);
}

static const SettingsBlock oneSource { nullptr, readMediaOfElement }, values { nullptr, readValuesOfElement };

const SettingsLayout TransitionLayout::settings { .tagNumber = kSlidewisps, .accepted = {},
                                                  .blocks = { oneSource, Blocks::composition, Blocks::layers, Blocks::soundLayersWithLook,
                                                              values, Blocks::trackMatte } };
