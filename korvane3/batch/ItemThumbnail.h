// The picture of an item whose settings were changed.
#pragma once

class KvBatchItemDS;

// Draws it anew when it is out of date and can be drawn. False: something of it takes longer than the window waits, and can come later.
bool updateThumbnail (KvBatchItemDS&, int patienceMs = 3000);

// Whether the settings give it another shape than its own, or effects.
bool isShownOtherwise (const KvBatchItemDS&);
