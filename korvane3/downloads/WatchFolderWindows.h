// What the user sees of his watch folders. Both are modal.
#pragma once

#include <toolkit/toolkit.h>

juce::File chooseWatchFolder();                 // none: he has given up, or can't have that one, and knows why
void showWatchFolders();                        // add, remove, move, make the default one
void showWebLinkDialog (bool hasDownloads);     // a scan found nothing: where there is more, and where it belongs
