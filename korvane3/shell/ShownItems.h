// The player and the items that the main window shows, whichever card and product line they belong to. Null: none.
#pragma once

#include <korvane3/browser/KvItemPreview.h>
#include <korvane3/preview/KvPlayer.h>

KvPlayer* getActivePlayer();
KvItemPreview* getItemsInView();          // of the browser card, also while the settings card is shown

void quietActivePlayer();                 // before something else takes the user's attention
