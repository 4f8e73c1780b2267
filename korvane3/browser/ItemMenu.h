// What the browser's views share when the user acts on an item: its menu, and the picture under the mouse while several are dragged.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

// Modal. Null: a folder. The view's name goes to the log.
void showItemMenu (const KvBatchItemDS*, int numSelected, const juce::String& viewName);

juce::ScaledImage makeDragImage (const KvBatchItemDS& first, int number);
