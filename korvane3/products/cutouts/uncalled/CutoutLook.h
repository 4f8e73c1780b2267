// Saves a cut-out's layers and their effects as a look, a package that suits any other picture.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

namespace CutoutLook
{
    // Has the user name and describe it first. The new package; none when he cancels or it fails, which he is told.
    juce::File SavePreset (KvBatchItemDS&);
}
