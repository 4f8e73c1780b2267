#include <korvane3/data/records/RecordStream.h>
#include <korvane3/data/records/KvBatchItemDS.h>

RecordInput::RecordInput (juce::InputStream& file, int version)
    : BufferedInputStream (file, 1 << 16), listVersion (version), length (file.getTotalLength())
{
}

int RecordInput::versionOf (juce::InputStream& stream)
{
    const auto* input = dynamic_cast<const RecordInput*> (&stream);
    return input != nullptr ? input->listVersion : KvBatchItemDS::GetBatchListVersion();
}

int RecordReader::count (int smallest)
{
    const auto stored = next<int>();
    const auto room = in.getNumBytesRemaining() / std::max (1, smallest);
    return (int) juce::jlimit<juce::int64> (0, room, stored);
}

void RecordReader::read (juce::String& text)    { text = in.readString(); }

double RecordReader::usable (double number)    { return std::isnan (number) ? 0 : std::clamp (number, -1e9, 1e9); }
