// A long batch list is written while the user goes on. Whatever would lose the list, or needs its file, waits for that first.
#pragma once

bool finishSavingBatchList();    // false: it couldn't be written. The user has been told, and the list is unsaved again. Message thread
