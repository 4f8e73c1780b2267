// What the user sees of his watch folders. Both are modal.
#pragma once

void showWatchFolders();                        // add, remove, move, make the default one
void showWebLinkDialog (bool hasDownloads);     // a scan found nothing: where there is more, and where it belongs
