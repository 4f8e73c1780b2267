// Facts about the machine and its session.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    bool hasDisplay();    // false: no window can be opened
}
