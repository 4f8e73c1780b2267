// The wizards of the movie lines: canvas, sound, output, and the batch list that takes the item.
#pragma once

#include <toolkit/toolkit.h>

enum outputFormat : int;
class KvBatchItemDS;
class SettingSummary;

void runSwoopetsWizard (KvBatchItemDS&);      // of backgrounds, loops and elements

// Of sliding transitions. Layer 0 is the transition, 1 shows its matte, 2 and 3 the pictures that it leads between.
void runSlidewispsWizard (KvBatchItemDS&);

//---- Pieces for other wizards of movies

void dropImpossibleOutput (KvBatchItemDS&);   // a wizard starts with the item's settings: they may become the defaults again
juce::String getStringForOutputFormat (outputFormat);
void addPictureRows (SettingSummary&, const KvBatchItemDS&, const char* captionOfFields);
void addSoundRows (SettingSummary&, const KvBatchItemDS&, const char* captionOfTrack, bool namesFormatOfEmbeddedSound);
