// Opens cut-outs in the user's editor for them, all in one of their sizes. What isn't installed comes from its disc: one disc after the
// other, which the user puts in or skips.
#pragma once

#include <korvane3/products/cutouts/CutoutiaProductData.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

class CutoutiaExternalEditorThread : public KvThread
{
public:
    // The size is one of `getSizes`, by its place.
    CutoutiaExternalEditorThread (const std::vector<CutoutiaProductData>&, size_t size, const juce::File& editor,
                                  TzThreadWithProgressWindow&);

    // Message thread: behind a progress window. The first time the user is asked for his editor.
    static void open (const std::vector<CutoutiaProductData>&, size_t size);

    const juce::StringArray& getLeftOut() const    { return leftOut; }    // why, for each

    void run() override;
    void skipToNext() override;                                          // the disc that is missing

private:
    struct Job
    {
        CutoutiaProductData item;
        CutoutiaProductData::Version version;
        juce::String disc;                                               // empty: it is installed
    };

    void open (Job&);
    void jobDone();

    std::vector<Job> jobs;                                               // by disc, those that need none first
    size_t position = 0;
    juce::StringArray leftOut;
    const juce::File editor;
    TzThreadWithProgressWindow& window;
};
