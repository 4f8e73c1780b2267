// What an item has that others don't get from it, by a file, as the defaults of its type or at once. The user is told, or he would count on
// them.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

enum class GivenBy { file, preset, defaults, wizard, copying };    // the wizard gives defaults, too. Nobody wants all to count alike

void tellWhatOnlyListsKeep (const KvBatchItemDS&, GivenBy);
