/*
 * Plays a song as one mix of its tracks: the mix is opened from the file, gets the volumes of the
 * chosen takes and goes to the output as a wave stream. Switching a take only changes a volume in
 * that shared mix, while the count-in changes the length of the sound and needs the output closed
 * and loaded again.
 */
#include <korvane3/products/songs/SongChoice.h>
#include <korvane3/products/songs/SongPlayer.h>
#include <korvane3/products/songs/TrackDownloads.h>

LFLACPlayer::LFLACPlayer (std::shared_ptr<SongMix> song, const KvLayerhumProductData& data) : mix (std::move (song)),
    takes (*mix, data, data.isOldSong())
{
    output.setLooping (false);
    mix->setStart (mix->song.clickOffset);

    if (data.isOldSong())
        oldWaveforms = readOldWaveforms (data);
}

std::unique_ptr<LFLACPlayer> LFLACPlayer::LoadFile (const juce::File& file, KvBatchItemDS& item)
{
    auto& song = dynamic_cast<KvLayerhumProductData&> (*item.productData);
    auto mix = SongMix::open (file, song.isOldSong());

    if (mix == nullptr)
        return {};

    // A record may come without tracks. Their names are then read from the file before SongChoice
    // and the player's takes look at the record.
    if (song.tracks.empty())
        SongTakes::readNames (*mix, song);

    std::unique_ptr<LFLACPlayer> player (new LFLACPlayer (std::move (mix), song));
    const SongChoice choice (item);

    for (int row = 0; row < choice.getNumRows(); ++row)
        if (choice.isOn (row))
            player->EnableTake (choice.getTake (row), true);

    // What the web gives away has a track that says so.
    if (file == LayeredPreviews::getFile (song) && player->takes.isFirstUnlisted())
        player->mix->setVolume (0, 1);

    return player->output.loadSound (SongMix::asWave (player->mix, true)) ? std::move (player) : nullptr;
}

// The length of the sound changes, so it is opened anew.
void LFLACPlayer::PlayClickTrack (bool on)
{
    if (! hasClickTrack() || std::exchange (playsClickTrack, on) == on)
        return;

    // The place is read before the output closes. With a clickOffset of 88200 at 44100 Hz the
    // count-in lasts 2 s, so 10 s becomes 12 s when it is switched on and 10 s again when it is
    // switched off.
    const auto countIn = (double) mix->song.clickOffset / mix->getSampleRate(), position = getPosition();
    const bool isPlaying = output.isPlaying();
    output.closeMovie();
    mix->setStart (on ? 0 : mix->song.clickOffset);
    mix->setVolume (takes.getClickTrack(), on ? 1.0f : 0.0f);
    output.loadSound (SongMix::asWave (mix, true));
    setPosition (on ? position + countIn : std::max (0.0, position - countIn));

    if (isPlaying)
        play();
}

void LFLACPlayer::showWaveform (int take, DrawTrack& strip, bool isBlank) const
{
    if (juce::isPositiveAndBelow (take - 1, (int) oldWaveforms.size()))
        strip.setDataSamples (oldWaveforms[(size_t) take - 1], isBlank);
    else
        strip.setDataSamples (getWaveform (take), isBlank);
}

std::span<const float> LFLACPlayer::getWaveform (int take) const
{
    const int track = takes.trackOf (take);

    if (! juce::isPositiveAndBelow (track, mix->getNumTracks()))
        return {};

    const std::span<const float> points (mix->song.tracks[(size_t) track].waveform);
    const auto whole = mix->song.sampleCount;
    // The points span the whole file, so the share of the count-in is cut off: of 1000 points,
    // with a clickOffset of 50000 in 1000000 samples, the first 50 go.
    return playsClickTrack || whole <= 0
               ? points : points.subspan ((size_t) ((double) points.size() * (double) mix->song.clickOffset / (double) whole));
}
