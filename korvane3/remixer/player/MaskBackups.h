// The masks of all layers as they were when the user began to edit them, so that the edits can be given up.
#pragma once

#include <korvane3/data/records/LayerUserData.h>
#include <motionstage/scene/Composition.h>

class MaskBackups
{
public:
    ~MaskBackups()                      { clear(); }

    void take (const Composition&);     // and again whenever the batch list is saved, until they are cleared
    void restore (Composition&);        // the layers' own masks are then to be made anew from the models
    void clear();

private:
    std::map<juce::Uuid, std::vector<RemixerModelUI>> models;    // by layer
    bool isTaken = false;
};
