// Every reader of files from outside, for the fuzzer. A new reader joins the table in Readers.cpp.
#pragma once

#include <toolkit/toolkit.h>

using Bytes = std::string;

struct Reader
{
    const char* name;

    // Takes any bytes, and goes on to use what it has read as the program would. The whole program is running, with the demo volumes;
    // the folder is empty. False: they were refused.
    bool (*read) (const Bytes&, const juce::File& folder);

    // Small sound inputs from which the fuzzer sets out.
    std::vector<Bytes> (*samples) (const juce::File& folder);

    // For inputs of several parts, which would fall apart under any change. `changeBytes` does what the fuzzer would do.
    Bytes (*change) (const Bytes&, unsigned seed, const std::function<Bytes (const Bytes&)>& changeBytes) = nullptr;
};

std::span<const Reader> getReaders();
