// The bytes of one container entry, in clear: a stream that begins and ends with the entry.
#pragma once

#include <qffcodec/QFFDescriptor.h>

class EntryStream : public juce::InputStream
{
public:
    explicit EntryStream (const QFFDescriptor&);

    // False when the file can't be read or doesn't hold the entry.
    bool openedOk() const                   { return source != nullptr; }

    juce::int64 getTotalLength() override   { return length; }
    juce::int64 getPosition() override      { return position; }
    bool setPosition (juce::int64) override;
    bool isExhausted() override             { return position >= length; }
    int read (void* dest, int maxBytes) override;

private:
    std::unique_ptr<juce::InputStream> source;
    juce::int64 begin = 0, length = 0, position = 0;
    std::vector<char> clearStart;           // of an entry that is stored enciphered
};
