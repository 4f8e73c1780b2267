// What the steps of an install tell the user: texts and bars while they run, a question when they can't go on, and a notice at the
// end. The install thread writes; the progress window shows it.
#pragma once

#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

class InstallReport
{
public:
    void setWindow (TzThreadWithProgressWindow* newWindow)    { window = newWindow; }    // null: nobody looks

    // The sizes of the jobs decide what part of the upper bar each has. `done` is what an earlier run had installed of them all.
    void setSizes (std::vector<double> ofJobs, double done = 0);
    void setRange (juce::Range<double> newRange)    { range = newRange; }    // of that bar, when other runs have the rest
    void begin();
    void beginJob (std::size_t job, bool isCounted = true);
    void beginStep (double end);              // of the job, as a fraction of it: the bar only grows
    void fail();                              // the run counts as incomplete
    void setProgress (double fractionOfStep);

    void say (const juce::String& aboutAll, const juce::String& aboutThisJob);
    void say (const juce::String& aboutThisJob);
    void tellStep (const juce::String&);      // at the right of the lower bar

    void show (const juce::Image& poster)     { if (window != nullptr) window->SetLeftImage (poster); }

    // The user can insert the disc and try again.
    void askFor (const juce::String& prompt);

    void tellAfterwards (const juce::String& reason);    // why it failed. Only the first one counts
    void tellLeftOut (const juce::File&);
    void tellKept (const juce::File&, const juce::String& holder);    // in the place of one of the volume's. No holder: the user's own
    void tellNotRenewed (const juce::File&);                          // it came with another pack of the volume
    void remark (const juce::String& text);   // what he should know as well
    juce::String getNotice() const;

private:
    TzThreadWithProgressWindow* window = nullptr;
    std::vector<double> sizes;
    double doneBefore = 0, total = 0, ofEarlierJobs = 0;
    juce::Range<double> range { 0, 1 }, step { 0, 1 };
    std::size_t current = 0;
    juce::String reason;
    std::set<juce::String> leftOut, kept, ofOthers, notRenewed;    // a disc may have very many
    juce::StringArray remarks;
};
