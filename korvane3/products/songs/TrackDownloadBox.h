// The box in place of a song's tracks while these aren't here: it asks where they should come from, and then shows their download.
#pragma once

#include <widgetry/buttons/CheckButton.h>
#include <widgetry/buttons/KvImageButton.h>

class LayerDownloadController : public juce::Component, juce::Timer
{
public:
    static constexpr int usualWidth = 420, usualHeight = 178;

    // As the preferences keep it.
    enum Option : int { downloadThisSong = 12001, playFromDisc = 12003, installFromDisc = 12004 };

    struct Offer
    {
        bool canDownload = false, canInstall = false;
        bool namesFirstVolume = false;                       // that can be installed: the line's earlier discs have no layered previews
    };

    LayerDownloadController();

    void showChoice (const Offer&);
    void showDownload();
    bool showsDownload() const                               { return cancel.isVisible(); }

    std::function<void (Option)> onNext;
    std::function<void()> onCancel;
    std::function<double()> getProgress;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void showPage (bool ofDownload);
    void timerCallback() override                            { progress = getProgress(); }

    static constexpr Option options[] { downloadThisSong, playFromDisc, installFromDisc };

    CheckButton choices[std::size (options)];
    size_t wanted = 0;                                       // by the user; it may not be on offer for this song
    KvImageButton next { "Next" }, cancel { "Cancel" };
    double progress = 0;
    juce::ProgressBar bar { progress };
};
