// Strangers write the pages that web views show, and the user only reads them: nothing in them runs. Tests let scripts run, to try what else
// keeps them from doing harm.
#pragma once

#include <atomic>

inline std::atomic<bool> arePagesOnlyRead { true };    // those of web views that are opened from then on
