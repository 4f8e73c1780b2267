// Sound effects lie on discs of their own, and the drive is needed for the clips. So those that a render needs are copied before it
// starts, disc by disc; the copies go with the last object that has them.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

class SoundCopies
{
public:
    ~SoundCopies();

    // Asks for discs that are missing; an item whose disc is left out is rendered without its sound. False: the user cancelled.
    bool gather (const KvBatchItems&);

    const juce::StringArray& getNotices() const    { return notices; }    // of sounds that are left out though nobody was asked

    static juce::File getCopyOf (const KvProductData& sound);    // where renderers find it

private:
    struct Need;
    bool gather (Need&);
    bool mayTakeFrom (const juce::String& disc);

    std::set<juce::File> copies;
    std::map<juce::String, bool> discs;    // of which the user was asked
    juce::StringArray notices;
    bool skipsAll = false;
};
