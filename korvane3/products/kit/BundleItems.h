// The editing bundles show their pictures and sounds on the pages of the lines that these belong to. There an entry ".." leads back.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

class KvFacade;

namespace BundleItems
{
    std::unique_ptr<KvBatchItemDS> makeWayBack (KvFacade& line, ProductTypes bundle);
    bool goBack (const KvBatchItemDS&);    // false: the item isn't such an entry
    juce::Image getDragImage();            // invalid: no bundle is in view
}
