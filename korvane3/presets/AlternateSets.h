// In a look several layers that follow each other can be alternatives, of which one is shown. The composition has them as ordinary
// layers; this says which belong together.
#pragma once

#include <motionstage/scene/Composition.h>

struct AlternateLayerSetInfo
{
    juce::String groupName;
    int groupId = -1;
    int layerIndex = 0;                     // of the first one
    int numOfAlternates = 0;
    int activeLayerPos = 0;                 // counted from the first one
};

// Copies of the layers that were combined.
struct AlternateLayerGroupInfo
{
    AlternateLayerGroupInfo (const std::vector<Layer*>&, const juce::String& name, int id);
    AlternateLayerGroupInfo (const AlternateLayerGroupInfo&);
    AlternateLayerGroupInfo& operator= (const AlternateLayerGroupInfo&);

    juce::OwnedArray<Layer> layers;
    juce::String groupName;
    int groupId;
};

struct AlternateSets
{
    std::vector<AlternateLayerSetInfo> alternateSets;
    std::vector<AlternateLayerGroupInfo> alternateGroups;

    // Of the set that begins at the layer; 0 or empty when none does.
    int GetNumOfAlternateLayerFor (int layerIndex) const    { return setAt (layerIndex).numOfAlternates; }
    int GetActiveLayerPosFor (int layerIndex) const         { return setAt (layerIndex).activeLayerPos; }
    int GetGroupIdFor (int layerIndex) const                { return setAt (layerIndex).groupId; }
    juce::String GetGroupNameFor (int layerIndex) const     { return setAt (layerIndex).groupName; }

    void RemoveAlternateSetFor (int layerIndex);

    // After layers came, went or moved. A set stays as long as what is left of it stands together.
    void followLayers (const std::vector<Layer*>& before, const std::vector<Layer*>& after);

    int AddGroup (const std::vector<Layer*>&, const juce::String& name);          // its id, from 1
    const juce::OwnedArray<Layer>* GetGroupWithId (int) const;

    // The element "AlternateInfo". Groups are written, but not read; sets that don't lie within the layers are dropped.
    std::unique_ptr<juce::XmlElement> GetXml (const Composition&) const;
    void LoadFromXml (const juce::XmlElement*, int numberOfLayers);

private:
    AlternateLayerSetInfo setAt (int layerIndex) const;
};
