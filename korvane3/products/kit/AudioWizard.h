// The wizard of the lines that sell sound: how a song is converted, where it goes, and the batch list that takes it.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;

void runAudioWizard (KvBatchItemDS&);

// A choice between two that a line adds to the first page and to the summary.
struct SoundChoice
{
    juce::String caption, off, on;
    bool& isOn;                             // in the item's settings
};

void runAudioWizardWith (KvBatchItemDS&, const std::vector<SoundChoice>&);
