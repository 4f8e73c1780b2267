// Between the fuzzer's bytes and files. What is packed or has a checksum is fuzzed from within, or no change would get past it.
#pragma once

#include <fuzz/Readers.h>
#include <qffcodec/ContainerLayout.h>

juce::File asFile (const Bytes&, const juce::File&);
Bytes bytesOf (const juce::File&);
Bytes bytesOf (const juce::MemoryOutputStream&);

Bytes deflated (const Bytes&);
Bytes inflated (const Bytes&);

struct ContainerEntry
{
    const char* name;
    QFFContentType type;
    Bytes bytes;
};

juce::File asContainer (const std::vector<ContainerEntry>&, const juce::File&);
Bytes documentIn (const juce::File& container, const char* name);

std::vector<Bytes> fixtures (const char* folderInProject, const char* pattern);
juce::Array<juce::File> demoFiles (const char* pattern);
Bytes smallPicture (juce::ImageFileFormat&&);
