#include <korvane3/products/songs/SongDecoder.h>
#include <platform/WorkTime.h>
#include <platform/media/Decoders.h>
#include <platform/media/LocalFile.h>

using juce::int64;

// What a track says of its length is believed as far as its bytes can bear it out, and up to some hours.
static constexpr int64 longest = 1 << 29;

static int64 getCredibleLength (int64 samples, int64 bytes)
{
    constexpr int64 mostInAByte = 6000;    // silence, packed at best
    return juce::jlimit<int64> (0, std::min (longest, bytes * mostInAByte), samples);
}

namespace
{
    // To open a sound, a decoder reads its head and looks for its end, and for a block it reads little more. One that reads on and on has
    // met thousands of sounds one behind the other, for each of which the one for Ogg calls itself, or nothing but junk. Such a track has
    // ended.
    class TrackToDecode : public juce::InputStream
    {
    public:
        explicit TrackToDecode (std::unique_ptr<juce::InputStream> t) : track (std::move (t)) {}

        void allow (int bytes)      { left = left > 0 ? bytes : 0; }
        bool isMissing() const      { return hasFailed; }

        int read (void* to, int wanted) override
        {
            left -= std::min (left, wanted);
            const int got = left > 0 ? track->read (to, wanted) : 0;

            if (left > 0 && got == 0 && ! isExhausted())    // the drive is gone
            {
                hasFailed = true;
                left = 0;
            }

            // Each decoder has its own sign without which it would go on asking: this, and isExhausted.
            if (left == 0)
                errno = EIO;

            return got;
        }

        int64 getTotalLength() override             { return track->getTotalLength(); }
        int64 getPosition() override                { return track->getPosition(); }
        bool isExhausted() override                 { return left == 0 || track->isExhausted(); }
        bool setPosition (int64 position) override  { return track->setPosition (position); }

    private:
        const std::unique_ptr<juce::InputStream> track;
        int left = 1 << 20;
        bool hasFailed = false;
    };
}

struct SongDecoder::Wanted
{
    enum { description, sound, silence } what = description;
    Tracks tracks;
    int64 from = 0;
    int number = 0;
};

class SongDecoder::Here
{
public:
    Here (std::shared_ptr<juce::InputStream> file, bool isOldLayout)
    {
        LHMFileParser song;
        file->setPosition (0);

        if (! song.read (*file, isOldLayout))
            throw media::Error (media::Error::cannotOpen, "The song can't be read.");

        juce::FlacAudioFormat flac;
        juce::OggVorbisAudioFormat ogg;
        juce::AudioFormat& format = song.isOgg ? static_cast<juce::AudioFormat&> (ogg) : flac;

        for (size_t i = 0; i < song.tracks.size(); ++i)
        {
            auto stream = std::make_unique<TrackToDecode> (song.openTrack ((int) i, file));
            const auto bytes = stream->getTotalLength();
            const auto& reader = readers.emplace_back (format.createReaderFor (stream.release(), true));

            if (reader == nullptr)
                continue;

            // A track that doesn't tell its length has the song's.
            reader->lengthInSamples = getCredibleLength (reader->lengthInSamples > 0 ? reader->lengthInSamples : song.sampleCount, bytes);
            about.tracks.set (i);

            if (std::exchange (about.length, std::max (about.length, (int64) reader->lengthInSamples)) == 0)
                about.rate = reader->sampleRate;
        }
    }

    template <typename GetRoom>
    Description answer (const Wanted& wanted, const GetRoom& getRoom)
    {
        if (wanted.what == Wanted::silence)
            return { .tracks = findSilent (wanted.tracks) };

        if (wanted.what == Wanted::sound)
        {
            auto* room = getRoom (wanted.tracks.count() * 2 * (size_t) wanted.number);

            for (size_t i = 0; i < readers.size(); ++i)
                if (wanted.tracks[i])
                {
                    float* const sides[] { room, room + wanted.number };
                    juce::AudioBuffer<float> sound (sides, 2, wanted.number);
                    read (i, sound, wanted.from);
                    room += 2 * wanted.number;
                }
        }

        return about;
    }

private:
    void read (size_t track, juce::AudioBuffer<float>& sound, int64 from)
    {
        constexpr int most = 8 << 20;    // where the reader jumps, it tries several places
        auto& reader = *readers[track];
        auto& file = static_cast<TrackToDecode&> (*reader.input);
        sound.clear();
        file.allow (most);
        reader.read (&sound, 0, sound.getNumSamples(), from, true, true);

        if (file.isMissing())
            throw media::Error (media::Error::failed, "The song can't be read any more.");
    }

    // Silence is decoded thousands of times as fast as it plays, unless a file is made to take long.
    Tracks findSilent (Tracks tracks)
    {
        constexpr int block = 1 << 14;
        constexpr float quietest = 0.0002f;
        juce::AudioBuffer<float> sound (2, block);
        const auto end = desktop::secondsOfWork() + secondsToListen;
        const juce::ScopeGuard taken { [&] { secondsToListen = std::max (0.0, end - desktop::secondsOfWork()); } };

        for (size_t i = 0; i < readers.size(); ++i)
            for (int64 at = 0; tracks[i] && at < readers[i]->lengthInSamples && desktop::secondsOfWork() < end; at += block)
            {
                read (i, sound, at);
                tracks[i] = sound.getMagnitude (0, block) <= quietest;
            }

        return tracks;
    }

    std::vector<std::unique_ptr<juce::AudioFormatReader>> readers;    // null: it can't be decoded
    Description about;
    double secondsToListen = 2;    // of work, for whether tracks are silent
};

template <bool isOldLayout>
void SongDecoder::decodeFor (const media::ReadingProcess::Program& program)
{
    Here song (program.getFile(), isOldLayout);
    program.serve<Wanted> ([&] (const Wanted& wanted)
    {
        return song.answer (wanted, [&] (size_t number) { return reinterpret_cast<float*> (program.getRoom (number * sizeof (float))); });
    });
}

//---- In the program

SongDecoder::SongDecoder (const LHMFileParser& song, bool old) : isOldLayout (old), file (media::LocalFile::open (song.file))
{
    open();
    about = ask ({});

    for (size_t i = song.tracks.size(); i < about.tracks.size(); ++i)    // whatever the song has made of its reader
        about.tracks.reset (i);

    if (about.length < 0 || about.length > longest || ! (about.rate >= 0 && about.rate < std::numeric_limits<int>::max()))
        throw media::Error (media::Error::cannotOpen, "The song can't be read.");
}

SongDecoder::~SongDecoder() = default;

void SongDecoder::open()
{
    if (file == nullptr)
        throw media::Error (media::Error::cannotOpen, "The song can't be read.");

    process = media::ReadingProcess::begin (isOldLayout ? decodeFor<true> : decodeFor<false>, *file);

    if (process == nullptr)
        here = std::make_unique<Here> (std::move (file), isOldLayout);
}

SongDecoder::Description SongDecoder::ask (const Wanted& wanted)
{
    return reopening.goOn (process, [this] { open(); }, [&] { return askOnce (wanted); });
}

SongDecoder::Description SongDecoder::askOnce (const Wanted& wanted)
{
    return here == nullptr ? process->ask<Description> (wanted) : here->answer (wanted, [this] (size_t number)
    {
        sound.resize (number);
        return sound.data();
    });
}

const float* SongDecoder::read (const Tracks& tracks, int64 from, int number)
{
    ask ({ .what = Wanted::sound, .tracks = tracks, .from = from, .number = number });
    return here != nullptr ? sound.data()
                           : reinterpret_cast<const float*> (process->getRoom (tracks.count() * 2 * (size_t) number * sizeof (float)));
}

bool SongDecoder::isSilent (int track)
{
    const auto one = Tracks().set ((size_t) track) & about.tracks;
    return one.none() || ask ({ .what = Wanted::silence, .tracks = one }).tracks == one;
}
