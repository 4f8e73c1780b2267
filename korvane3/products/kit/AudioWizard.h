// The wizard of the lines that sell sound: how a song is converted, where it goes, and the batch list that takes it.
#pragma once

class KvBatchItemDS;

void runAudioWizard (KvBatchItemDS&);
