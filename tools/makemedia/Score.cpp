/*
 * Turns a description's notes into stereo sound. Each child element is a part, and its tag names
 * the instrument: addPart walks the notes in beats, addNote spreads a note over both sides, and
 * addTone adds one partial as a fading sine. They add to what the buffer holds, so it has to be
 * cleared before. The private play gives the sound with its room and fade-out at raw loudness; the
 * public methods set the gain last, from the peak of the whole mix.
 */
#include <makemedia/Score.h>

using juce::String;
using juce::StringArray;

namespace
{
    struct Partial
    {
        float ratio, level;      // of the note's frequency and loudness
    };

    struct Instrument
    {
        const char* name;
        float attack;            // seconds until it is at its loudest
        float decay;             // seconds until a middle C has faded to a third; higher partials fade sooner
        float release;           // seconds that it rings on after its beats
        float width;             // how far its two voices are apart, in thousandths of the frequency
        std::vector<Partial> partials;
    };

    // Built at the first call and kept, so references to its entries stay valid. Ratios needn't be
    // whole: the bells' 2.756 and 5.404 lie between the harmonics, which sounds metallic, and 0.5
    // is an octave below the note.
    const std::vector<Instrument>& instruments()
    {
        static const std::vector<Instrument> all
        {
            { "bells", 0.002f, 1.5f, 3.0f, 0.8f, { { 1, 0.8f }, { 2, 0.35f }, { 2.756f, 0.25f }, { 5.404f, 0.1f }, { 0.5f, 0.25f } } },
            { "harp",  0.004f, 0.9f, 2.0f, 1.0f,
              { { 1, 0.8f }, { 2, 0.4f }, { 3, 0.2f }, { 4, 0.12f }, { 5, 0.07f }, { 6, 0.04f }, { 7, 0.02f } } },
            { "pad",   0.7f,   9.0f, 1.2f, 3.0f, { { 1, 0.5f }, { 2, 0.22f }, { 3, 0.12f }, { 4, 0.05f }, { 5, 0.03f } } },
            { "bass",  0.01f,  1.2f, 0.3f, 0.5f, { { 1, 0.9f }, { 2, 0.35f }, { 3, 0.12f } } }
        };

        return all;
    }

    const Instrument& instrument (const String& name)
    {
        for (auto& i : instruments())
            if (name == i.name)
                return i;

        throw std::runtime_error (("unknown instrument " + name).toStdString());
    }

    // Takes a letter, perhaps # or b, and one digit, and counts semitones from A4 = 440 Hz. C4 is
    // 9 below it: 440 * 2^(-9/12) = 261.6 Hz. Bb3 gives 440 * 2^(-1 + 1/12) = 233.1 Hz.
    double frequencyOf (const String& note)
    {
        // The spaces hold the places of the black keys, so the index is the number of semitones
        // above C: D is 2, E is 4, F is 5.
        const auto step = String ("C D EF G A B").indexOfChar (note[0]);
        const auto octave = note.getLastCharacter() - '0';

        if (step < 0 || note.length() > 3 || octave < 0 || octave > 9 || (note.length() == 3 && note[1] != '#' && note[1] != 'b'))
            throw std::runtime_error (("no note: " + note).toStdString());

        const auto shift = note.length() == 3 ? (note[1] == '#' ? 1 : -1) : 0;
        return 440.0 * std::pow (2.0, (octave - 4) + (step + shift - 9) / 12.0);
    }

    void addTone (float* out, int length, int held, const Instrument& instrument, Partial partial, double frequency, float volume)
    {
        // Partials above 17640 Hz are left out. Beyond half the sample rate, 22050 Hz, they would
        // fold back as false lower tones.
        if (frequency > Score::sampleRate * 0.4)
            return;

        // A turning pointer: its height is the sine, and each turn shortens it a little.
        const auto rate = (double) Score::sampleRate;
        // The factor for one sample. After "decay" seconds 262 Hz has sunk to 1/e, about 0.37; a
        // tone four times as high gets there in half the time.
        const auto fading = std::exp (-1.0 / (instrument.decay * rate) * std::sqrt (frequency / 262.0));
        const auto angle = juce::MathConstants<double>::twoPi * frequency / rate;
        const auto turnX = fading * std::cos (angle), turnY = fading * std::sin (angle);
        const auto attack = std::max (1.0f, instrument.attack * (float) rate), release = instrument.release * (float) rate;
        double x = partial.level * volume, y = 0;

        for (int i = 0; i < length; ++i)
        {
            const auto opening = std::min (1.0f, (float) i / attack), closing = i < held ? 1.0f : 1.0f - (float) (i - held) / release;

            if (closing <= 0)
                break;

            // The attack follows 3t^2 - 2t^3, which starts and ends level, and the release a
            // falling square. Halfway through they are at 0.5 and 0.25.
            out[i] += (float) y * opening * opening * (3 - 2 * opening) * closing * closing;
            const auto before = x;
            x = x * turnX - y * turnY;
            y = before * turnY + y * turnX;
        }
    }

    void addNote (juce::AudioBuffer<float>& music, int start, int held, const Instrument& instrument, double frequency, float volume,
                  float place)
    {
        // Up to the end of the music, not of the note, so that the release can ring on. A note
        // that would start after the end is skipped.
        const auto length = music.getNumSamples() - start;
        // The squares of both add up to 1, so a note keeps its strength wherever it stands from -1
        // (left) to 1 (right). In the middle each side gets 0.707.
        const float sides[] = { std::sqrt (0.5f - 0.5f * place), std::sqrt (0.5f + 0.5f * place) };

        if (length > 0)
            for (int side = 0; side < 2; ++side)
                for (auto& partial : instrument.partials)
                    addTone (music.getWritePointer (side, start), length, held, instrument, partial,
                             frequency * partial.ratio * (1 + (side == 0 ? -0.0005 : 0.0005) * instrument.width), volume * sides[side]);
    }

    void addPart (juce::AudioBuffer<float>& music, const juce::XmlElement& part, double beat)
    {
        const auto& player = instrument (part.getTagName());
        const auto volume = (float) part.getDoubleAttribute ("volume", 1) * 0.25f, place = (float) part.getDoubleAttribute ("place", 0);
        // In samples, but not rounded: cut off at each note, the fractions would add up to a drift
        // between the parts.
        auto position = part.getDoubleAttribute ("start", 0) * beat;
        int number = 0;

        auto notes = StringArray::fromTokens (part.getStringAttribute ("notes"), true);
        notes.removeEmptyStrings();

        for (auto& token : notes)
        {
            const auto beats = token.contains (":") ? token.fromFirstOccurrenceOf (":", false, false).getDoubleValue() : 1.0;

            const auto chord = StringArray::fromTokens (token.upToFirstOccurrenceOf (":", false, false), "+", "");
            // Every second token is a little softer and stands on the other side of the part's
            // place; pauses count too. The root keeps a chord about as strong as a single note:
            // each of three notes gets 0.577 of it.
            const auto loudness = volume * (number % 2 == 0 ? 1.0f : 0.85f) / std::sqrt ((float) chord.size());

            for (auto& note : chord)
                if (note != "-")
                    addNote (music, (int) position, (int) (beats * beat), player, frequencyOf (note), loudness,
                             place + (number % 2 == 0 ? -0.15f : 0.15f));

            position += beats * beat;
            ++number;
        }
    }
}

Score::Score (const juce::XmlElement& d) : description (d) {}

juce::AudioBuffer<float> Score::play (const std::vector<const juce::XmlElement*>& parts) const
{
    const auto length = (int) (description.getDoubleAttribute ("seconds", 6) * sampleRate);
    juce::AudioBuffer<float> music (2, length);
    music.clear();

    for (auto* part : parts)
        addPart (music, *part, getBeat());

    juce::Reverb room;
    room.setSampleRate (sampleRate);
    const auto wet = (float) description.getDoubleAttribute ("room", 0.25);
    room.setParameters ({ 0.75f, 0.4f, wet, 1.0f, 1.0f, 0.0f });
    room.processStereo (music.getWritePointer (0), music.getWritePointer (1), length);
    music.applyGainRamp (length - length / 8, length / 8, 1, 0);
    return music;
}

static float gainOf (const juce::AudioBuffer<float>& music)
{
    // Brings the highest peak to 0.8. The lower bound avoids a division by zero for silence and
    // limits the gain to 80.
    return 0.8f / std::max (0.01f, music.getMagnitude (0, music.getNumSamples()));
}

juce::AudioBuffer<float> Score::play() const
{
    std::vector<const juce::XmlElement*> parts;

    for (auto* part : description.getChildIterator())
        parts.push_back (part);

    auto music = play (parts);
    music.applyGain (gainOf (music));
    return music;
}

int Score::getCountIn() const    { return (int) (description.getIntAttribute ("countin") * getBeat()); }

std::vector<Score::Track> Score::playTracks() const
{
    const int countIn = getCountIn();
    std::vector<Track> tracks;
    juce::AudioBuffer<float> whole;

    for (auto* part : description.getChildIterator())
    {
        const auto music = play (std::vector<const juce::XmlElement*> { part });
        auto& track = tracks.emplace_back();
        track.name = part->getStringAttribute ("title", part->getTagName());
        track.sound.setSize (2, countIn + music.getNumSamples());
        track.sound.clear();

        // The first track is still silent here, so the sum gets its size and starts from zero.
        if (whole.getNumSamples() == 0)
            whole.makeCopyOf (track.sound);

        for (int side = 0; side < 2; ++side)
        {
            track.sound.copyFrom (side, countIn, music, side, 0, music.getNumSamples());
            whole.addFrom (side, 0, track.sound, side, 0, track.sound.getNumSamples());
        }
    }

    // One gain for all, from their sum: a gain for each would make a quiet part as loud as the
    // leading one.
    for (auto& track : tracks)
        track.sound.applyGain (gainOf (whole));

    if (countIn > 0)
    {
        Track click { "Click", juce::AudioBuffer<float> (2, whole.getNumSamples()) };
        click.sound.clear();

        // Beats are counted from the start of the count-in and go on through the music, every
        // fourth an octave higher. The gain is applied already, so the click keeps its own
        // loudness.
        for (int beat = 0; beat * getBeat() < click.sound.getNumSamples(); ++beat)
            addNote (click.sound, (int) (beat * getBeat()), sampleRate / 50, instrument ("bass"), beat % 4 == 0 ? 1760 : 880, 0.3f, 0);

        tracks.push_back (std::move (click));
    }

    return tracks;
}
