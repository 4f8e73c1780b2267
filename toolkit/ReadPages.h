// Pages that strangers write and the user only reads: nothing in them runs. For web views that are opened from then on.
#pragma once

#include <atomic>

inline std::atomic<bool> arePagesOnlyRead { false };
