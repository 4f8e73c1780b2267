// Plays a song whose tracks can be switched meanwhile. Message thread.
#pragma once

#include <korvane3/preview/PlayedMedia.h>
#include <korvane3/products/songs/SongFiles.h>
#include <korvane3/products/songs/SongRecord.h>
#include <korvane3/products/songs/SongTakes.h>

class LFLACPlayer : public PlayedMedia
{
public:
    // With the tracks that the item, a song, has chosen. Null: the file can't be played.
    static std::unique_ptr<LFLACPlayer> LoadFile (const juce::File&, KvBatchItemDS&);

    bool isOpen() const override                      { return output.isMovieOpen(); }
    void play() override                              { output.play(); }
    void stop() override                              { output.stop(); }
    void setPosition (double seconds) override        { output.setPosition (seconds); }
    double getPosition() const override               { return output.getPosition(); }
    double getDuration() const override               { return output.getMovieDuration(); }
    bool isLooping() const override                   { return output.isLooping(); }
    void setLooping (bool startsOver)                 { output.setLooping (startsOver); }
    void setVolume (float volume) override            { output.setMovieVolume (volume); }

    void EnableTake (int take, bool shouldBeHeard)    { mix->setVolume (takes.trackOf (take), shouldBeHeard ? 1.0f : 0.0f); }

    // The music begins behind the count-in, unless the user wants to hear it. The place in the music stays.
    void PlayClickTrack (bool);
    bool hasClickTrack() const                        { return takes.getClickTrack() >= 0; }

    std::span<const float> getWaveform (int take) const;    // of what can be heard, without the count-in where that is left out
    void showWaveform (int take, DrawTrack&, bool isBlank) const;

private:
    LFLACPlayer (std::shared_ptr<SongMix>, const KvLayerhumProductData&);

    std::shared_ptr<SongMix> mix;
    SongTakes takes;
    media::MoviePlayer output;
    OldWaveforms oldWaveforms;                              // of songs whose files have none; each row has one take
    bool playsClickTrack = false;
};
