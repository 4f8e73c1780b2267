// A window doesn't wait for a file that takes long to open. It hears when that has come, and opens the layers anew that show it.
#pragma once

#include <platform/media/InTime.h>

bool isOfSource (const media::LateMedia&, int sourceId);    // its own file, its matte's, or one in the composition that it shows
