// The player and the items that the main window shows, whichever card and product line they belong to. Null: none.
#pragma once

#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/frame/KvPlayer.h>

KvPlayer* getActivePlayer();
KvItemPreview* getItemsInView();          // in the browser
SelectableItems* getItemsWithFocus();     // in the list that the user works in: the browser unless another one has the keyboard

// Songs go on while the user does something else, unless all are to pause.
void quietActivePlayer();                 // before something else takes his attention
void pauseActiveMovie();                  // a window opens in front of it
void pauseActivePlayer();                 // songs, too
