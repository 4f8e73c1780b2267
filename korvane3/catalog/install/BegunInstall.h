// What the install of a volume makes: its folder, and files among those of its line. When the program is killed in the middle, the next
// start removes them, unless the volume counts as installed by then: a part of the previews must not be taken for the whole.
#pragma once

#include <platform/desktop/BegunJob.h>

class BegunInstall
{
public:
    explicit BegunInstall (const juce::String& previewDiscId);

    void makes (const std::set<juce::File>& files);    // folders too. Those that are there already stay in any case
    void undo() const                                  { undo (all); }

    static void settle();    // while the program starts

private:
    static bool undo (const juce::StringArray& note);    // false: something can't be removed

    juce::StringArray all;    // the disc, then what is made
    std::deque<desktop::BegunJob> jobs;
};
