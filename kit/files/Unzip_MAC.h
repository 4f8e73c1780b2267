// Unpacks one ZIP archive after another on a worker's thread, while another thread reads the progress and may cancel.
#pragma once

#include <toolkit/toolkit.h>

class Unzip_MAC
{
public:
    enum Status : int { unpacked = 0, failed = 2 };    // cancelled ones too: the archive is needed again

    // `progress` runs from 0 to 1 and is 0 again at the end.
    Status startUnZipping (const juce::File& archive, const juce::File& destination, bool keepExisting, std::atomic<double>& progress);
    void cancelUnZip()    { cancelled = true; }

private:
    std::atomic<bool> cancelled { false };
};
