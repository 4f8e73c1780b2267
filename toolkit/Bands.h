// Shares work on rows (of pixels, mostly) among all cores, through one pool for the whole process.
#pragma once

#include <toolkit/toolkit.h>

// Calls `band` with pieces of 0..rows, at most `rowsPerBand` long, on several threads at once, and returns when all rows
// are done. Works from any thread and from within a band. What a band throws arrives here; the rest is then left out.
void inBands (long rows, long rowsPerBand, const std::function<void (long first, long end)>& band);
