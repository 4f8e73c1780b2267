#include <korvane3/data/records/RecordStream.h>

int RecordReader::count (int smallest)
{
    const auto stored = next<int>();
    const auto room = in.getNumBytesRemaining() / std::max (1, smallest);
    return (int) juce::jlimit<juce::int64> (0, room, stored);
}

void RecordReader::read (juce::String& text)    { text = in.readString(); }

double RecordReader::usable (double number)    { return std::isnan (number) ? 0 : std::clamp (number, -1e9, 1e9); }
