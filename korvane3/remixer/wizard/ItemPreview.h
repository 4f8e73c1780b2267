// Plays the composition of a wizard's item with the program's preview renderer, and follows what the panels change.
#pragma once

#include <korvane3/preview/PlayerLookAndFeel.h>
#include <korvane3/preview/PlayerSliders.h>
#include <korvane3/preview/canvas/SharedPreview.h>
#include <korvane3/remixer/wizard/WizardPanel.h>
#include <widgetry/buttons/MenuButton.h>

class KvBatchItemDS;
class KvProductData;
class KvVideoItemSettings;

class PreviewComponent : public WizardPlayer, PlayerHolder, RenderProgress
{
public:
    // What can be seen behind the item.
    struct Background
    {
        const char* name;
        int mode;                                  // as the line keeps it in `canvasBackground`
        bool isChequered = false;
        std::function<void (Composition&)> apply;  // shows or hides the layers that it is made of. May be empty
    };

    // Several backgrounds have a menu. Two sounds can be switched here.
    PreviewComponent (const KvBatchItemDS&, std::vector<Background>, int firstMode, bool switchesSounds = false);
    ~PreviewComponent() override;

    bool IsPlaying() const                         { return renderer != nullptr && renderer->isPlaying(); }
    int getNeededHeight() const override           { return 287; }
    void refresh() override;
    void Shutdown() override;

    bool keyPressed (const juce::KeyPress&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;

private:
    void AddOpenGLComponent() override;
    void RemoveOpenGLComponent() override;
    void RenderingStatus (int nextFrame, float) override    { timeSlider.setValue (nextFrame, juce::dontSendNotification); }

    void RepaintCanvas() override                           { if (! IsPlaying()) showFrame(); }

    void showFrame();
    void PlayVideo();
    void PauseVideo();
    void SetVolume();
    void chooseBackground();
    void setBackground (int mode);

    const juce::Rectangle<int> pictureArea { 35, 32, 330, 187 };
    KvVideoItemSettings& video;
    const KvProductData& record;
    const std::vector<Background> backgrounds;
    PreviewRenderer* renderer = nullptr;           // lent

    PlayerLookAndFeel look;
    PlayerSlider timeSlider { "BrowserMovie" };
    VolumeSlider volumeSlider;
    KvImageToggleButton playButton { "Play" }, volumeButton { "VolButton" };
    MenuButton chooseButton { "Choose", {} };
    KvImageToggleButton soundButtons[2] { KvImageToggleButton { "NWXB 1" }, KvImageToggleButton { "NWXB 2" } };
};

juce::String getPreviewNotice (const KvVideoItemSettings&);    // why the item can't be seen; empty: it can
