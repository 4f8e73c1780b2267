// The wizard of a song: as for other sounds, with the choice between the mix and a file for each track.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

void runLayerhumWizard (KvBatchItemDS&);
