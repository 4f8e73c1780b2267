/*
 * Holds what the user chose for a song and carries it between the song, other settings, XML
 * preferences and binary files. The list of tracks fits one song only, so fitTo has to bring it in
 * line with the rows whenever a song is applied or a list was read. The binary readers take values
 * strictly in the order of the writers, and the versions and the full flag decide which values are
 * present. In older files the normalise flag stands among the mix settings, so the mix reader
 * leaves it on the stream for the output reader, which must run after it.
 */
#include <korvane3/products/songs/SongSettings.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/products/kit/SettingsArchive.h>
#include <korvane3/products/songs/SongRecord.h>

using juce::String;

// Written by both writers below. The mix reader accepts this version alone, the output reader also
// 1.
static constexpr int blockVersion = 2;

//---- The mix

void KvLayerhumSettings::applyDefaultSettings (ProductTypes line)
{
    AudioLineSettings::applyDefaultSettings (line);
    exportAllOptionalTracks = exportClickTrack = false;
}

// With the list emptied, fitTo counts every row as new and takes its state and default take from
// the song.
void KvLayerhumSettings::applySettingsFromProductData (const KvProductData& song)
{
    tracks.clear();
    fitTo (song);
}

void KvLayerhumSettings::fitTo (const KvProductData& data)
{
    const auto* song = dynamic_cast<const KvLayerhumProductData*> (&data);

    if (song == nullptr)
        return;

    // Rows past this count are new and take their state from the song: with 3 known tracks and 5
    // rows, the last two do.
    const auto known = tracks.size();
    tracks.resize (song->tracks.size());
    hasOptionalTracks = false;

    for (size_t row = 0; row < tracks.size(); ++row)
    {
        const auto& names = song->tracks[row].trackNames;
        // Each row needs at least one take. Its takes are consecutive, so a position in the names
        // converts to a number: for takes 4 to 6, a stored take 0 with the second name becomes 4 +
        // 1 = 5. A name that the row lacks gives way to the default track, and if that is missing
        // too, to the first take.
        const auto takes = song->GetTrackIndexsForTrack ((int) row);
        auto& track = tracks[row];

        // The oldest lists have no takes.
        if (track.take < takes.front() || track.take > takes.back())
            track.take = takes.front()
                       + std::max (0, names.indexOf (names.contains (track.takeName) ? track.takeName : song->tracks[row].defaultTrack));

        // A number within the row wins over a stored name that disagrees, and the name is set to
        // match it.
        track.takeName = names[track.take - takes.front()];
        track.isOn = row < known ? track.isOn : song->tracks[row].state;
        hasOptionalTracks = hasOptionalTracks || names.size() > 1;
    }

    hasClickTrack = song->prevSilenceOffset > 0;
    exportAllOptionalTracks = exportAllOptionalTracks && hasOptionalTracks;
    exportClickTrack = exportClickTrack && hasClickTrack;
}

// The tracks aren't copied here, as their take numbers mean something in their own song only. The
// has flags stay as well: they tell what this song offers.
KvItemSettings& KvLayerhumSettings::operator= (const KvItemSettings& other)
{
    AudioSettingsOf::operator= (other);

    if (const auto* same = dynamic_cast<const KvLayerhumSettings*> (&other))
    {
        if (hasOptionalTracks && same->hasOptionalTracks)
            exportAllOptionalTracks = same->exportAllOptionalTracks;

        if (hasClickTrack && same->hasClickTrack)
            exportClickTrack = same->exportClickTrack;
    }

    return *this;
}

// The exchange returns the flag as it was and leaves it set if either side offers the choice. If
// only the earlier settings offered a click track, their choice comes over with the flag; if this
// one offered it already, its own choice stays.
void KvLayerhumSettings::keepWhatIsNotOffered (const KvItemSettings& before)
{
    const auto* same = dynamic_cast<const KvLayerhumSettings*> (&before);

    if (same != nullptr && ! std::exchange (hasOptionalTracks, hasOptionalTracks || same->hasOptionalTracks))
        exportAllOptionalTracks = same->exportAllOptionalTracks;

    if (same != nullptr && ! std::exchange (hasClickTrack, hasClickTrack || same->hasClickTrack))
        exportClickTrack = same->exportClickTrack;
}

// Fresh settings fitted to the song are the yardstick. The comparison covers the switch, the take
// number and the take name of each row; null means that nothing differs.
const char* KvLayerhumSettings::getOwnChoice (const KvProductData& song, bool) const
{
    KvLayerhumSettings asItCame;
    asItCame.fitTo (song);
    return tracks == asItCame.tracks ? nullptr : "which tracks and takes are heard";
}

// What is stored has at least seven, whatever the song has.
std::vector<bool> KvLayerhumSettings::getEnabledEntries() const
{
    // Entries past the last track stay true: 4 tracks give 7 entries with the last three on, 9
    // tracks give 9.
    std::vector<bool> entries (std::max<size_t> (7, tracks.size()), true);
    std::transform (tracks.begin(), tracks.end(), entries.begin(), [] (const Track& track) { return track.isOn; });
    return entries;
}

bool KvLayerhumSettings::writePrefernceXml (juce::XmlElement& parent) const
{
    AudioLineSettings::writePrefernceXml (parent);
    // The base class has just appended its element as the last child, so this has to follow its
    // call directly.
    auto& element = *parent.getChildElement (parent.getNumChildElements() - 1);
    const auto entries = getEnabledEntries();
    element.setAttribute ("numOfTracks", (int) entries.size());

    for (int number = 0; const bool isOn : entries)
        element.createNewChildElement ("Track" + String (++number))->addTextElement (isOn ? "1" : "0");

    element.setAttribute ("exportAllOptionalTracks", exportAllOptionalTracks ? 1 : 0);
    element.setAttribute ("exportClickTrack", exportClickTrack ? 1 : 0);
    return true;
}

// From other settings a song takes only what both have a choice of.
void KvLayerhumSettings::readOwnPreferences (const juce::XmlElement& element)
{
    exportAllOptionalTracks = element.getBoolAttribute ("exportAllOptionalTracks");
    exportClickTrack = element.getBoolAttribute ("exportClickTrack");
    // An option that is on counts as offered, because operator= passes a choice on only when both
    // sides have the flag.
    hasOptionalTracks = hasOptionalTracks || exportAllOptionalTracks;
    hasClickTrack = hasClickTrack || exportClickTrack;
}

bool KvLayerhumSettings::writeSettingsToFile (juce::OutputStream& out, bool full, const KvProductData*) const
{
    RecordWriter write (out);
    write (String ("SETV"), KvDataModel::GetCurrentVideoSettingsFileVersion(), blockVersion, sampleRate, bitDepth, numOfChannels,
           renderMode);

    if (full)
    {
        // The switches are padded to seven but the takes below are not, so each list carries its
        // own count.
        const auto entries = getEnabledEntries();
        write ((int) entries.size());

        for (const bool isOn : entries)
            write (isOn);

        write ((int) tracks.size());

        for (const auto& track : tracks)
            write (track.takeName, track.take);
    }

    write (hasOptionalTracks, exportAllOptionalTracks, hasClickTrack, exportClickTrack, globalAudioSettingsPreset);
    return true;
}

bool KvLayerhumSettings::readSettingsFromFile (juce::InputStream& in, String&, bool full, ProductTypes)
{
    SettingsReader read (in, full, 0);
    const auto tag = read.next<String>();

    if (tag != "SETV" && tag != "SETT")
        return false;

    // Only "SETV" is followed by a file version. After "SETT" the block version comes at once, and
    // 0 marks the older layout.
    const int fileVersion = tag == "SETV" ? read.next<int>() : 0;

    if (read.next<int>() != blockVersion)
        return false;

    read (sampleRate, bitDepth, numOfChannels, renderMode);

    const auto normalise = fileVersion == 0 || read.listVersion <= 7 ? std::optional (read.next<bool>()) : std::nullopt;

    // Stored even when there is none, so that a value from an item read earlier on the same stream
    // doesn't reach the next output settings.
    if (auto* input = dynamic_cast<RecordInput*> (&in))
        input->normalise = normalise;

    if (full || fileVersion <= 0)
    {
        const auto number = (size_t) read.count (1);

        if (full)
            tracks.resize (number);

        // Each switch is read before the index is tested, which keeps the stream in step when
        // there are more switches than tracks. A full read may leave 7 tracks for a song of 4 rows
        // until fitTo cuts them.
        for (size_t i = 0; i < number; ++i)
            if (const bool isOn = read.next<bool>(); i < tracks.size())
                tracks[i].isOn = isOn;
    }

    if (full && read.listVersion > 5)
        for (size_t i = 0, number = (size_t) read.count (5); i < number; ++i)
        {
            Track track;
            read (track.takeName, track.take);

            if (i < tracks.size())
                tracks[i] = { tracks[i].isOn, track.take, track.takeName };
        }

    if (read.listVersion > 7 || fileVersion > 0)
    {
        // References to the members, so that the loop writes straight into both pairs.
        struct { bool &offered, &chosen; } options[] { { hasOptionalTracks, exportAllOptionalTracks },
                                                       { hasClickTrack, exportClickTrack } };

        for (auto& option : options)
        {
            const bool offered = read.next<bool>(), chosen = read.next<bool>();
            option.offered = full ? offered : option.offered;    // another song's file doesn't change what this one has
            // A file that has the click track on leaves it off in a song without one.
            option.chosen = option.offered && chosen;
        }
    }

    // A settings file from before the preset was stored clears it, while an older list leaves the
    // present value.
    if (full ? read.listVersion > 12 : fileVersion > 1)
        read (globalAudioSettingsPreset);
    else if (! full)
        globalAudioSettingsPreset = {};

    return true;
}

//---- The files

KvOutputSettings& KvLayerhumOutputSettings::operator= (const KvOutputSettings& other)
{
    KvAudioOutputSettings::operator= (other);

    if (const auto* same = dynamic_cast<const KvLayerhumOutputSettings*> (&other))
    {
        splitIntoTracks = same->splitIntoTracks;
        shouldBeNormalized = same->shouldBeNormalized;
    }

    return *this;
}

// The caller must pass output settings of a song, as the cast doesn't check it.
void KvLayerhumOutputSettings::restoreOwnValues (const KvOutputSettings& before)
{
    shouldBeNormalized = static_cast<const KvLayerhumOutputSettings&> (before).shouldBeNormalized;
}

void KvLayerhumOutputSettings::applyDefaultOutputSettings()
{
    AudioLineOutputSettings::applyDefaultOutputSettings();
    splitIntoTracks = shouldBeNormalized = false;
}

bool KvLayerhumOutputSettings::writeOutputSettingsToFile (juce::OutputStream& out, bool) const
{
    RecordWriter write (out);
    write (blockVersion, saveLocation, saveName, outputFormat, splitIntoTracks, shouldBeNormalized);
    return true;
}

bool KvLayerhumOutputSettings::readOutputSettingsFromFile (juce::InputStream& in, bool full, ProductTypes)
{
    SettingsReader read (in, full, 0);

    if (const int version = read.next<int>(); version != 1 && version != blockVersion)
        return false;

    // The folder comes first in the stream. The defaults are set before the choice is made, so
    // that the default location is what the stored folder is weighed against, and they must not
    // run after any value is stored.
    const auto folder = read.next<String>();
    applyDefaultOutputSettings();
    saveLocation = chooseStoredFolder (in, folder, saveLocation);
    const auto name = read.next<String>();

    // The name is read in any case, since the format and the flags come behind it.
    if (full)
        saveName = name;

    read (outputFormat, splitIntoTracks);

    // If the mix reader found the flag in its own block, this block doesn't hold it, and reading
    // one here would eat into what follows.
    if (const auto* input = dynamic_cast<const RecordInput*> (&in); input != nullptr && input->normalise)
        shouldBeNormalized = *input->normalise;
    else
        read (shouldBeNormalized);

    return true;
}

bool KvLayerhumOutputSettings::writePrefernceOutputXml (juce::XmlElement& parent) const
{
    AudioLineOutputSettings::writePrefernceOutputXml (parent);
    auto* element = parent.getChildElement (parent.getNumChildElements() - 1);
    element->setAttribute ("shouldSplitIntoTracks", splitIntoTracks);
    element->setAttribute ("shouldNormalize", shouldBeNormalized);
    return true;
}

bool KvLayerhumOutputSettings::readPrefernceOutputXml (const juce::XmlElement& parent)
{
    AudioLineOutputSettings::readPrefernceOutputXml (parent);

    // Without an element for these settings, both flags stay as they are.
    if (const auto* element = findElement (parent))
    {
        splitIntoTracks = element->getBoolAttribute ("shouldSplitIntoTracks");
        shouldBeNormalized = element->getBoolAttribute ("shouldNormalize");
    }

    return true;
}
