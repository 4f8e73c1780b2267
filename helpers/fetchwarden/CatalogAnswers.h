// What the updates manager asks of the catalog. Any thread; a query that fails has no rows.
#pragma once

#include <markuporders/ItemData.h>

namespace DMDbData
{
    juce::String ReadApplicationData();    // the installed version
    bool IsItemAvailableOnTzTraining (const juce::String& itemId, const juce::String& version);    // in that version or a newer one

    // False only when the disc's volume is in use, in that group, and has all its files.
    bool IsProductUpdateFound (const juce::String& discId, const std::vector<ItemData>& files, int groupId);
}
