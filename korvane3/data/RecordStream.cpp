/*
 * Limits a stored count to what the remaining bytes can hold: with 40 bytes left and a smallest
 * size of 8, 1000 becomes 5, and a negative count 0.
 */
#include <korvane3/data/RecordStream.h>

int RecordReader::count (int smallest)
{
    const auto stored = next<int>();
    const auto room = in.getNumBytesRemaining() / std::max (1, smallest);
    return (int) juce::jlimit<juce::int64> (0, room, stored);
}
