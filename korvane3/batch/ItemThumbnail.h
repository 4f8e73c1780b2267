// The picture of an item whose settings were changed.
#pragma once

class KvBatchItemDS;

void updateThumbnail (KvBatchItemDS&);    // draws it anew when it is out of date and can be drawn

// Whether the settings give it another shape than its own, or effects.
bool isShownOtherwise (const KvBatchItemDS&);
