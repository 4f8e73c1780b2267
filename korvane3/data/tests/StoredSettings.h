// What "Save Settings..." writes, without its dialog.
#pragma once

#include <korvane3/data/records/SettingsFormat.h>

namespace test
{
    inline bool writeSettingsFile (const KvBatchItemDS& item, const juce::File& file)
    {
        // The block is built in memory first, so a failed writeSettings leaves the file as it was.
        juce::MemoryOutputStream settings;
        return writeSettings (settings, item, file) && file.replaceWithData (settings.getData(), settings.getDataSize());
    }
}
