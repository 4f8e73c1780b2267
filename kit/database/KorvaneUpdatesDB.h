// The installed version of each application bundle.
#pragma once

#include <toolkit/toolkit.h>

namespace KorvaneUpdatesDB
{
    struct itemData
    {
        juce::String number, name, version;
        juce::int64  size = 0;    // of an update; the table doesn't hold it
        int          type = 0;    // 2: updated from the web
    };

    std::vector<itemData> GetItemDetailsFromDb();
    void UpdateDB (const juce::String& number, const juce::String& version);
}
