/*
 * Renders a song from its packed or loose source into one mixed file or a folder of single tracks,
 * with the click track as an extra file on request. The settings are first fitted to the song,
 * then getParts turns them into a list of files and the tracks heard in each. One open mix serves
 * all parts in turn: its volumes are set for a part, and the result is converted before the next
 * part begins. The start and end of the mix are therefore set once, ahead of the loop, and hold
 * for every file.
 */
#include <korvane3/products/songs/SongRenderer.h>
#include <korvane3/data/queries/ItemQueries.h>
#include <korvane3/products/songs/SongRecord.h>
#include <korvane3/products/songs/SongTakes.h>
#include <kit/files/FreeFileNames.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;
using juce::String;

static constexpr auto clickEnding = "_00_Click";

namespace
{
    // A file to be written, and the takes that are heard in it.
    struct Part
    {
        String name;
        std::vector<int> tracks;
        bool isMix = false;
    };

    // The row must exist in the settings, and its take must be one of the song's, which fitTo sees
    // to. A row that is off gives no takes, even when all are asked for.
    std::vector<int> getTakes (const KvLayerhumProductData& song, const KvLayerhumSettings& settings, int row, bool all)
    {
        if (! settings.tracks[(size_t) row].isOn)
            return {};

        return all ? song.GetTrackIndexsForTrack (row) : std::vector<int> { settings.tracks[(size_t) row].take };
    }

    std::vector<Part> getParts (const KvLayerhumProductData& song, const KvLayerhumSettings& settings,
                                const KvLayerhumOutputSettings& output, const SongTakes& takes, const String& nameOfMix)
    {
        std::vector<Part> parts;
        Part mix { nameOfMix, {}, true };

        for (int row = 0; row < (int) std::min (song.tracks.size(), settings.tracks.size()); ++row)
            for (const int take : getTakes (song, settings, row, output.splitIntoTracks && settings.exportAllOptionalTracks))
                if (const auto name = song.getTakeName (take); name != "Blank")
                {
                    // The number is that of the row, from 1: the third row with the take "Bass"
                    // and the save name "Song" gives "Song_03_Bass". Alternate takes of one row
                    // share the number and differ in the name.
                    if (output.splitIntoTracks)
                        parts.push_back ({ output.saveName + String::formatted ("_%02d_", row + 1) + File::createLegalFileName (name),
                                           { takes.trackOf (take) } });

                    mix.tracks.push_back (takes.trackOf (take));
                }

        // With every row off there is no mix, but a click track may still be the only part. It
        // then takes the plain save name.
        const bool isMixed = ! output.splitIntoTracks && ! mix.tracks.empty();

        if (isMixed)
            parts.push_back (mix);

        // It is called after its mix: one of an earlier render may begin without the count-in.
        if (settings.exportClickTrack && song.srcSilenceOffset > 0 && takes.getClickTrack() >= 0)
            parts.push_back ({ (isMixed ? mix.name : output.saveName) + clickEnding, { takes.getClickTrack() } });

        return parts;
    }
}

bool KvLayerhumRenderer::renderSound (KvBatchItemDS& item, const KvAudioItemSettings& itemSettings)
{
    constexpr float normalPeak = 0.8f;
    auto* song = dynamic_cast<KvLayerhumProductData*> (item.productData.get());
    const auto* given = dynamic_cast<const KvLayerhumSettings*> (&itemSettings);
    const auto* output = dynamic_cast<const KvLayerhumOutputSettings*> (item.outputSettings.get());

    if (song == nullptr || given == nullptr || output == nullptr)
        return fail (renderingFailed);

    const auto name = song->getItemID() + ".lhm";
    // Declared ahead of the mix, so the temporary file is deleted only after the mix that was
    // opened from it is released.
    const juce::TemporaryFile unpacked (".lhm");

    if (song->isFromContainer() && ! unpackSource (name, unpacked.getFile(), true))
        return false;

    const auto file = song->isFromContainer() ? unpacked.getFile() : findSource (name);
    const auto mix = SongMix::open (file, song->isOldSong());

    if (mix == nullptr)
        return fail (file.getFullPathName() + " is corrupted. Rendering failed");

    auto settings = *given;

    // The names have to be there before fitTo, which cuts the settings to the song's number of
    // rows: with none, nothing would be left to render.
    if (song->tracks.empty())
        SongTakes::readNames (*mix, *song);

    // This also switches off the click track and the alternate takes if the song doesn't offer
    // them, so the tests below can rely on the flags.
    settings.fitTo (*song);
    credits = juce::StringArray (song->artist, song->composer, song->description, song->lyricist, song->publisher).joinIntoString ("#");

    if (const int corrected = KorvaneDB::getTotalSamplesFromErrorTable (song->getItemID()))
        mix->setEnd (corrected);

    // Without an exported click the count-in is skipped. The start is held within the mix: an
    // offset of 90000 in a mix of 60000 samples gives 60000. With a click file the count-in stays
    // in all parts, which keeps them in step.
    if (! settings.exportClickTrack && mix->song.hasClickTrack)
        mix->setStart ((juce::int64) juce::jlimit (0.0, (double) mix->getLength(), song->srcSilenceOffset));

    const auto place = File (output->saveLocation).getChildFile (output->saveName);
    const auto extension = getExtension (*output);
    juce::StringArray endings { extension };

    if (settings.exportClickTrack)    // it has the number of its mix
        endings.add (clickEnding + extension);

    const File mixed (Utilities::getFreeNameFor (endings, place.getFullPathName()) + extension);
    const auto parts = getParts (*song, settings, *output, SongTakes (*mix, *song, true), mixed.getFileNameWithoutExtension());

    if (parts.empty())
        return fail ("All tracks of " + song->getItemName() + " are switched off.");

    // The files are made in the place that growing gives, while outputPath below names the one in
    // the final folder.
    const auto folder = output->splitIntoTracks ? File (getUniqueOutputFolderName (place.getFullPathName())) : place.getParentDirectory();
    const auto written = output->splitIntoTracks ? growing.startOf (folder) : growing.startOf (place).getParentDirectory();

    if (! written.createDirectory())
        return fail (cannotWrite);

    std::vector<File> targets;

    for (size_t i = 0; i < parts.size(); ++i)
    {
        // The volumes of the part before are still set, and its tracks would be heard in this one
        // too.
        mix->setVolumeOfAll (0);

        for (const int track : parts[i].tracks)
            mix->setVolume (track, 1);

        // The peak is measured at volume 1 and then brought to 0.8: a peak of 1.6 gives the volume
        // 0.5, one of 0.4 gives 2. A silent mix is left alone, as it would divide by zero. Single
        // tracks and the click keep volume 1.
        if (output->shouldBeNormalized && parts[i].isMix)
            if (const auto peak = mix->getPeak ([this] { return thread == nullptr || ! thread->threadShouldExit(); }); peak > 0)
                for (const int track : parts[i].tracks)
                    mix->setVolume (track, normalPeak / peak);

        const auto target = parts[i].isMix ? written.getChildFile (mixed.getFileName())    // a long name is shortened once
                                           : File (getUniqueOutputFilename (written.getChildFile (parts[i].name).getFullPathName(),
                                                                            getExtension (*output)));
        const auto share = 1.0 / (double) parts.size();
        targets.push_back (target);

        if (i == 0)
            outputPath = folder.getChildFile (target.getFileName()).getFullPathName();

        media::SoundReader sound (SongMix::asWave (mix), true);

        // Each part fills an equal stretch of the progress: the third of four runs from 0.5 to
        // 0.75.
        if (! convert (sound, target, settings, 0, juce::Range<double>::withStartAndLength ((double) i * share, share)))
            return false;

        // Known only after the conversion has read the mix through.
        if (mix->hasGap())
            return fail (file.getFullPathName() + " can't be read to its end. Rendering failed");
    }

    // The user may have taken the folder away with the first ones.
    return std::all_of (targets.begin(), targets.end(), [] (auto& file) { return file.existsAsFile(); }) || fail (cannotWrite);
}
