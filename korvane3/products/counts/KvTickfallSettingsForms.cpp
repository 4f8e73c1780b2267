// What the settings of a number sequence start with, and their stored forms.
#include <korvane3/products/counts/KvTickfallSettings.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <korvane3/products/kit/SourceBlocks.h>
#include <kit/ProductNumbers.h>

using juce::String;

// Shared by three of the kinds below and by the row without an element, so a change here reaches
// all of them.
static constexpr const char* hd = "1920 X 1080 NTSC (29.97)(1.0)";

// One canvas for each kind of item. The last row names no element, so its element is null and
// writePrefernceXml has to test for that before it compares tags.
static const SettingsRow defaults { .canvases = { { 1920, 1080, 29.97, 1.0, hd, "Tickfalls", "Tickfall_1", kAutoFitToCanvas },
                                                  { 1920, 1080, 29.97, 1.0, hd, "Revealers", "Revealer_1", kAutoFitToCanvas },
                                                  { 720, 486, 29.97, 0.9, "720 X 486 NTSC (29.97)(0.9)", "Wipes_SD", "WipeSD_1",
                                                    kAutoScaleToCanvas },
                                                  { 1920, 1080, 29.97, 1.0, hd, "Wipes_HD", "WipeHD_1", kAutoScaleToCanvas },
                                                  { 720, 486, 29.97, 0.9, hd } },
                                    .audioPreset = "DV Quality", .zoom = 25, .scaleType = kAutoFitToCanvas,
                                    .layers = KvTickfallSettings::numLayers,
                                    .sounds = KvTickfallSettings::numLayers };

static const SettingsLayout settingsLayout { .tagNumber = kKinetilesPro, .accepted = { kKinetilesPro }, .version = 2,
                                             .blocks = { KvTickfallSettings::kindAndMedia, Blocks::composition, Blocks::layers,
                                                         Blocks::soundLayers, Blocks::misc },
                                             .variantWord = "", .xml = { .sound = XmlForm::inside, .sourceOfSounds = "souceId" } };

KvTickfallSettings::KvTickfallSettings() : LineSettingsOf (defaults, settingsLayout)
{
    hasSoundEffect = true;
}

//---- Blocks

// The sources stand in an order of their own, whichever layers show them.
static constexpr TickfallValues::Clips orderOfSounds[] { TickfallValues::countClip, TickfallValues::revealerClip,
                                                         TickfallValues::wipeClip };

// The writer and the reader have to agree step by step. The kind is stored in every form, the
// sources only in a list. There the movies stand as revealer, wipe, count, but the sounds as
// count, revealer, wipe.
const SettingsBlock KvTickfallSettings::kindAndMedia
{
    [] (const LineSettings& settings, SettingsWriter& write)
    {
        const auto& s = static_cast<const KvTickfallSettings&> (settings);
        write (s.getKind());

        if (! write.isList)
            return;

        // Defaults have no sources, so -1 holds each place and the reader still finds three
        // entries.
        for (const auto clip : { revealerClip, wipeClip, countClip })
            SourceBlocks::write (write, "SOURCES", s.hasSources() ? s.movieOf (clip) : -1);

        // The number of sounds goes before them and the reader takes it with count (1). The movies
        // have no such number, since the reader asks for exactly numClips.
        write (numClips);

        for (const auto clip : orderOfSounds)
            SourceBlocks::write (write, "AUDIOSOURCES", s.hasSources() ? s.soundOf (clip) : -1);
    },
    [] (LineSettings& settings, SettingsReader& read)
    {
        auto& s = static_cast<KvTickfallSettings&> (settings);
        // Read even where it isn't used, because it has to be taken from the input before the next
        // block can be read.
        const auto kind = read.next<Kind>();

        if (! read.isList)
            return;

        // getKind() works from the variant, so from here on the main layer is that of the stored
        // kind.
        s.variant = KvTickfallProductData::nameOf (kind);
        const auto& movies = read.sources.ids = SourceBlocks::read (read, "SOURCES", numClips);
        const auto& sounds = read.soundSources = SourceBlocks::read (read, "AUDIOSOURCES", read.count (1));

        // Sounds are turned from stored order into that of Clips: the count's sound is read as
        // sounds[0] and goes to place 5, where soundOf (countClip) looks for it, 3 + 2. With any
        // other number of entries keptSources stays as it was, and a full read then fails unless
        // it already held six.
        if (movies.size() == numClips && sounds.size() == numClips)
            s.keptSources = { movies[0], movies[1], movies[2], sounds[1], sounds[2], sounds[0] };
    }
};

// Writing and reading share this one function, so their order can't drift apart. The order of the
// calls is the stored format: a value moved here makes existing lists and files unreadable.
template <typename Settings, typename Archive>
static void misc (Settings& s, Archive& archive)
{
    auto &count = s.clips[s.countClip], &revealer = s.clips[s.revealerClip], &wipe = s.clips[s.wipeClip];
    MiscBlock::timing (s, archive);
    archive (s.videoPreset);

    if (archive.isList)
    {
        archive (s.inMove, s.outMove, s.startCount, s.endCount, s.productStartCount, s.productEndCount);
        // The count comes first here, unlike in Clips, and all lengths come before all rates.
        archive (count.frames, revealer.frames, wipe.frames, count.fps, revealer.fps, wipe.fps);
        archive (s.inIndex, s.outIndex, revealer.fullScreenFrame, wipe.fullScreenFrame, s.numberOffset, s.hasBase);
        MiscBlock::sound (s, archive);
        archive (s.sourceWidth, s.sourceHeight, s.useSourceResolution);
        archive.upTo (5, [&] { archive.dropped (String()); });
        MiscBlock::output (s, archive);
    }
    else
    {
        MiscBlock::sound (s, archive);
        // A file carries the moves but neither the numbers nor the lengths of clips, which belong
        // to the item it is applied to.
        archive (s.inMove, s.outMove, s.useSourceResolution);
        archive.above (5, [&] { archive (s.renderAlphaSeparately); });
        MiscBlock::globalPreset (s, archive, 1);
    }
}

// Here *this is const, so misc sees constant values; readMisc passes the same members as
// changeable ones.
void KvTickfallSettings::writeMisc (SettingsWriter& write) const    { misc (*this, write); }
void KvTickfallSettings::readMisc (SettingsReader& read)            { misc (*this, read); }

// False if the common part fails, or if a full read leaves the item without its six sources. The
// settings may have been changed by then, so a caller can't go on with them as if untouched.
bool KvTickfallSettings::readSettingsFromFile (juce::InputStream& in, String& message, bool full, ProductTypes line)
{
    if (! LineSettings::readSettingsFromFile (in, message, full, line) || (full && ! hasSources()))
        return false;

    // The layers of a list got their sources by place; those of a file have the timing of another item.
    AudioOptionChanged();
    // The moves and numbers just read decide where each layer starts and ends.
    ArrangeLayers();

    // Only a full read brings the scale along with the item it was made for; otherwise the layers
    // are scaled anew for this item.
    if (! full)
        ScaleLayers();

    return true;
}

//---- XML. The defaults of each kind have two elements more.

static constexpr const char* soundsOfCount[] { "inMove", "outMove", "tickfall" };

bool KvTickfallSettings::writePrefernceXml (juce::XmlElement& parent) const
{
    LineSettings::writePrefernceXml (parent);

    // The additional elements are written only under the element of one of the kinds. Any other
    // parent gets the common form alone.
    const auto isParent = [&] (const CanvasRow& canvas) { return canvas.element != nullptr && parent.hasTagName (canvas.element); };

    if (std::none_of (row.canvases.begin(), row.canvases.end(), isParent))
        return true;

    auto& sounds = *parent.createNewChildElement ("noisewellSettings");

    // A count writes three attributes: tickfall, inMove and outMove. A revealer or a wipe writes a
    // single one, noisewell, for its main layer.
    for (const auto where : { countLayer, inLayer, outLayer })
        if (isCount() || where == getMainLayer())
            sounds.setAttribute (isCount() ? soundsOfCount[where] : "noisewell", soundIsWanted[where] ? "true" : "false");

    // The moves are stored as plain numbers, so the order of both enums is part of the format.
    if (isCount())
    {
        auto& moves = *parent.createNewChildElement ("tickfallSettings");
        moves.setAttribute ("inMove", (int) inMove);
        moves.setAttribute ("outMove", (int) outMove);
    }

    return true;
}

bool KvTickfallSettings::readPrefernceXml (const juce::XmlElement& element, bool isItemSettings)
{
    const bool isRead = LineSettings::readPrefernceXml (element, isItemSettings);

    // Without the element the wishes stay as they are. With it, an attribute that is missing reads
    // as false and turns that sound off.
    if (const auto* sounds = element.getChildByName ("noisewellSettings"))
        for (const auto where : { countLayer, inLayer, outLayer })
            if (isCount() || where == getMainLayer())
                soundIsWanted[where] = sounds->getBoolAttribute (isCount() ? soundsOfCount[where] : "noisewell");

    if (const auto* moves = element.getChildByName ("tickfallSettings"))
    {
        // A number out of range is brought to the nearest end, so 7 becomes 2, and a missing
        // attribute reads as 0.
        inMove = (InMove) juce::jlimit (0, 2, moves->getIntAttribute ("inMove"));
        outMove = (OutMove) juce::jlimit (0, 2, moves->getIntAttribute ("outMove"));
    }

    // Comes after the moves are read, since they decide which layers are used and when.
    ArrangeLayers();
    return isRead;
}
