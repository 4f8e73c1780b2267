// A window doesn't wait for a file that takes long to open. It hears when that has come, and opens the layers anew that show it.
#pragma once

#include <platform/media/InTime.h>

bool isOfSource (const media::LateMedia&, int sourceId);    // the source's own file, or its matte's
