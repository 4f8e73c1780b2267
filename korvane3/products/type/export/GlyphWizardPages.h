// The pages of the wizard that exports glyphs: at the left pictures that lead to the others, in the middle the font, at the right what is
// chosen.
#pragma once

#include <korvane3/products/type/export/GlyphExport.h>
#include <korvane3/products/type/glyphs/GlyphPicker.h>
#include <korvane3/remixer/wizard/WizardPanel.h>
#include <kit/wizard/WzrdTab.h>

class WzrdDialogContent;

// The pictures at the left of each page, by which the user goes to another one.
class ButtonContentComponent : public juce::Component
{
public:
    ButtonContentComponent (WzrdDialogContent&, int page, bool isForLiveType);

    static int getWidthFor (bool isForLiveType)    { return isForLiveType ? 153 : 103; }
    void resized() override;

private:
    const bool isForLiveType;
    std::vector<std::unique_ptr<juce::Button>> buttons;
};

// What the pages show of the font: the picture of its package, or else a sample that is rendered meanwhile.
class SamplePicture : juce::Thread, juce::AsyncUpdater
{
public:
    explicit SamplePicture (const GlyphExport&);
    ~SamplePicture() override;

    juce::Image image;                     // message thread
    std::function<void()> onChange;

private:
    void run() override;
    void handleAsyncUpdate() override;

    std::unique_ptr<KvItemSettings> sample;
    std::atomic<bool> isCancelled { false };
    juce::Image rendered;
};

class ImageViewComp : public WizardPanel
{
public:
    explicit ImageViewComp (const SamplePicture&);
    void paint (juce::Graphics&) override;

private:
    const SamplePicture& sample;
};

struct GlyphPicker : WizardPanel
{
    explicit GlyphPicker (const QFontFace&);
    void resized() override;

    GlyphsMidContentComponent picker;
};

class GlyphWizardPage : public WzrdTab
{
public:
    GlyphWizardPage (const juce::String& nameForLog, const juce::String& title, std::unique_ptr<Component> atLeft,
                     std::unique_ptr<Component> inMiddle, std::unique_ptr<Component> atRight);

    juce::String getHeader() override              { return header; }
    juce::String getInfo() override                { return {}; }
    juce::String getNextButtonName() override      { return isLast ? "Export Now" : "Next"; }
    void willSelect() override;
    bool willDeSelect (bool) override;
    void resized() override;

    std::function<void()> onSelect, onLeave;
    int leftWidth = 0;
    bool isLast = false;

private:
    const juce::String name, header;
    const std::unique_ptr<Component> left, middle, right;
};

// The first page of an export for LiveType: a picture alone.
struct LiveTypeImageTab : WzrdTab
{
    juce::String getHeader() override              { return {}; }
    juce::String getInfo() override                { return {}; }
    void paint (juce::Graphics&) override;
};
