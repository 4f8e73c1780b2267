// Which light an item has: whether its preview is on this machine, and for some also the original.
#pragma once

#include <widgetry/grid/Lamp.h>

class KvProductData;

namespace ItemLamp
{
    enum View { inGrid, inList };    // a list marks by amber also what was fetched from the web

    eLEDType of (const KvProductData&, View);    // looks for files
}
