// The page that lists saved colour flip-flops with a picture of the chosen one. It changes nothing; both buttons close it. Nothing in the
// program calls this.
#pragma once

#include <korvane3/editor/library/LibraryBrowser.h>
#include <korvane3/editor/library/LibraryPreview.h>
#include <korvane3/editor/library/EffectPage.h>

class LYEditTzFontBrowseComp : public EffectPage
{
public:
    explicit LYEditTzFontBrowseComp (const juce::String& name);

    void RefreshComponent();
    void ResetBatchItemData() override    {}

    void resized() override;

private:
    bool Apply() override                 { return true; }
    void Cancel() override                {}
    bool keep() override                  { return false; }

    LYPreviewComponent preview { "PreviewComponent" };
    K4SettingsBrowserController browser;
    juce::StretchableLayoutManager rows;
    juce::StretchableLayoutResizerBar bar { &rows, 1, false };
};
