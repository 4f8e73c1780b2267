#include <korvane3/data/records/RecordStream.h>

int RecordReader::count (int smallest)
{
    const auto stored = next<int>();
    const auto room = in.getNumBytesRemaining() / std::max (1, smallest);
    return (int) juce::jlimit<juce::int64> (0, room, stored);
}

void RecordReader::read (juce::String& text)
{
    std::string bytes;

    while (const auto byte = in.readByte())
        bytes += byte;

    // The toolkit trusts what it takes for UTF-8 and runs past the end of damaged text.
    if (juce::CharPointer_UTF8::isValidString (bytes.c_str(), (int) bytes.size()))
    {
        text = juce::String::fromUTF8 (bytes.c_str(), (int) bytes.size());
        return;
    }

    text = {};

    for (const auto byte : bytes)
        text += (juce::juce_wchar) (uint8_t) byte;
}
