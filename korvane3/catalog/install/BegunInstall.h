// What the install of a volume makes: its folder, and files among those of its line. When the program is killed in the middle, the next
// start removes them, unless the volume counts as installed by then: a part of the previews must not be taken for the whole.
#pragma once

#include <korvane3/catalog/install/MadeForVolume.h>
#include <platform/desktop/BegunJob.h>

class BegunInstall
{
public:
    BegunInstall (const juce::String& previewDiscId, MadeForVolume&, MadeForAllVolumes&);
    ~BegunInstall();
    JUCE_DECLARE_NON_COPYABLE (BegunInstall)

    void makes (const std::set<juce::File>& files);    // folders too. Those that are there already stay in any case
    void undo();

    // The first that the program keeps of the volume. It has to be there before the volume is the user's: a kill could leave it without.
    void keepDocument (const juce::File& document, const juce::File& filters);
    bool hasKeptDocument() const;

    static void settle();    // while the program starts

private:
    static bool undo (const juce::StringArray& note, MadeForVolume&, MadeForAllVolumes&);    // false: something can't be removed

    MadeForVolume& made;
    MadeForAllVolumes& madeForAll;
    juce::StringArray all;    // the disc, then what is made
    std::deque<desktop::BegunJob> jobs;
    const juce::Time begun = juce::Time::getCurrentTime();
};
