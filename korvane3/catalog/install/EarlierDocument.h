// What the catalog knew of a disc before an install that can be paused. Its volume enters the catalog at once, and may be a stranger's that is
// called like one that the user has had. Message thread.
#pragma once

#include <toolkit/toolkit.h>

namespace EarlierDocument
{
    void keep (const juce::String& previewDiscId);         // before such an install
    void bringBack (const juce::String& previewDiscId);    // the user has given it up
}
