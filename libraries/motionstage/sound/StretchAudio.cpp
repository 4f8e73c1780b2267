#include <motionstage/sound/StretchAudio.h>

StretchAudio::StretchAudio (Source s, int sampleRate, int c, double ratio)
    : source (std::move (s)), channels (c), half (std::max (1, juce::roundToInt (sampleRate * 0.005))),
      search (juce::roundToInt (sampleRate * 0.03125)), step (half / ratio)
{
    for (int i = 0; i < half; ++i)
        rise.push_back (0.5f - 0.5f * std::cos (juce::MathConstants<float>::pi * (float) i / (float) half));

    restart();
}

void StretchAudio::restart()
{
    sound.clear();
    falling.clear();
    ready.clear();
    soundStart = lastPiece = 0;
    wantedPiece = 0;
    used = 0;
}

void StretchAudio::read (float* samples, int frames)
{
    for (auto left = (size_t) (frames * channels); left > 0;)
    {
        if (used == ready.size())
            addPiece();

        const auto count = std::min (left, ready.size() - used);
        samples = std::copy_n (ready.data() + used, count, samples);
        used += count;
        left -= count;
    }
}

// The second half of the last piece fades into the first half of the next one.
void StretchAudio::addPiece()
{
    if (falling.empty())
        falling.assign (soundAt (0), soundAt (0) + half * channels);

    const auto natural = lastPiece + half;
    wantedPiece += step;
    const auto wanted = std::max<int64_t> (half, (int64_t) wantedPiece);

    // Silence needn't fit anything. In it the place is set right, so that what follows begins on time.
    if (isSilent (natural - half, natural))
        lastPiece = isSilent (std::min (natural, wanted) - half, std::max (natural, wanted)) ? wanted : natural;
    else
        // A piece before a silence should also end on time, so it is looked for nearby.
        lastPiece = findPiece (natural, wanted, isSilent (natural + half, natural + 2 * half) ? search / 2 : search);

    const auto* middle = soundAt (lastPiece);
    const auto* before = middle - half * channels;
    ready.resize (falling.size());
    used = 0;

    for (int i = 0, n = 0; i < half; ++i)
        for (int c = 0; c < channels; ++c, ++n)
            ready[(size_t) n] = falling[(size_t) n] + rise[(size_t) i] * (before[n] - falling[(size_t) n]);

    falling.assign (middle, middle + half * channels);
}

bool StretchAudio::isSilent (int64_t from, int64_t to)
{
    constexpr float loudest = 0.001f;       // 60 dB below full scale
    soundAt (to);
    const auto* start = soundAt (from);
    return std::all_of (start, start + (to - from) * channels, [] (float sample) { return std::abs (sample) < loudest; });
}

// The piece that goes on from here, while it is near enough to the wanted place; else the one around that which is most like it.
int64_t StretchAudio::findPiece (int64_t natural, int64_t wanted, int reach)
{
    if (std::abs (natural - wanted) <= reach)
        return natural;

    const auto first = std::max<int64_t> (half, wanted - reach), last = wanted + reach;

    // All that is compared must be there at once.
    const auto from = std::min (natural, first);
    soundAt (std::max (natural, last));
    const auto* start = soundAt (from);
    const auto at = [&] (int64_t frame) { return start + (frame - from) * channels; };

    auto best = first;
    auto most = std::numeric_limits<float>::lowest();

    for (auto piece = first; piece <= last; ++piece)
        if (const auto found = likeness (at (natural), at (piece)); found > most)
        {
            most = found;
            best = piece;
        }

    return best;
}

float StretchAudio::likeness (const float* one, const float* other) const
{
    // Eight sums side by side, so that they are made in vectors.
    constexpr int lanes = 8;
    float products[lanes] {}, energies[lanes] {};
    const int reach = half * channels;

    for (int i = -reach; i + lanes <= reach; i += lanes)
        for (int lane = 0; lane < lanes; ++lane)
        {
            products[lane] += one[i + lane] * other[i + lane];
            energies[lane] += other[i + lane] * other[i + lane];
        }

    const auto energy = std::accumulate (energies, energies + lanes, 0.0f);
    return energy > 0 ? std::accumulate (products, products + lanes, 0.0f) / std::sqrt (energy) : 0;
}

const float* StretchAudio::soundAt (int64_t frame)
{
    // Nothing before what the next search can reach is needed again.
    const auto unused = std::min (std::min (lastPiece, (int64_t) wantedPiece - search) - half - soundStart,
                                  (int64_t) sound.size() / channels);

    if (unused > search)
    {
        sound.erase (sound.begin(), sound.begin() + unused * channels);
        soundStart += unused;
    }

    const auto frames = (int64_t) sound.size() / channels;

    if (const auto missing = frame + half + 1 - soundStart - frames; missing > 0)
    {
        sound.resize ((size_t) ((frames + missing) * channels));
        source (sound.data() + frames * channels, (int) missing);
    }

    return sound.data() + (frame - soundStart) * channels;
}
