// The picture of an item whose settings were changed.
#pragma once

class KvBatchItemDS;

void updateThumbnail (KvBatchItemDS&);    // draws it anew when it is out of date and can be drawn
