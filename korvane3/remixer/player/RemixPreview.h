// The live preview of the item that is edited. It shows the layers on a canvas, on which they are moved and their masks are drawn, or
// plays the item's work area. What the panels of the settings card change is seen at once, and they hear what is changed here.
#pragma once

#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/frame/KvPlayer.h>
#include <korvane3/preview/PlayerLookAndFeel.h>
#include <korvane3/preview/PlayerSliders.h>
#include <korvane3/preview/canvas/SharedPreview.h>
#include <korvane3/remixer/PanelMessages.h>
#include <korvane3/remixer/player/LoopedLayers.h>
#include <korvane3/remixer/player/MaskBackups.h>
#include <korvane3/remixer/player/PlayerReadout.h>
#include <korvane3/remixer/player/uncalled/LayerOptions.h>
#include <korvane3/remixer/tools/TimelineBar.h>
#include <korvane3/remixer/tools/UndoToolBar.h>
#include <korvane3/remixer/tools/ZoomToolBar.h>
#include <widgetry/dialogs/MenuBarLock.h>

class KvVideoItemSettings;
class TransformationPanel;

class KvVideoPlayerComponent : public KvPlayer, public KvSettingsNotifier, public KvSettingsTarget, public StepsShown, PlayerHolder,
                               RenderProgress,
                               MessageBroadcaster<TCanvasMsg>::Listener, MessageBroadcaster<ToolBarMessage>::Listener,
                               juce::Timer, juce::AsyncUpdater
{
public:
    KvVideoPlayerComponent();
    ~KvVideoPlayerComponent() override;

    bool setItem (KvBatchItemDS*) override;                         // null: lets go of it. False: it has no composition
    bool playItem (KvBatchItemDS* item) override                    { return setItem (item); }

    bool isMoviePlaying() override                                  { return playButton.getToggleState(); }
    bool isMoviePaused() override                                   { return ! isMoviePlaying(); }
    void startPlaying() override                                    { Play(); }
    void pausePlaying() override                                    { Pause(); }
    void stopPlaying() override                                     { Pause(); }

    virtual void Play();
    virtual void Pause();
    void RenderingProcessStarted();                                 // gives back the memory of the preview, and the item

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;
    void globalMenuEvents (int playerCommand, const Invocation&) override;
    void noteSaved() override;

    bool isWithinStep() const override;
    juce::Uuid getNudgedLayer() const override;
    void showSteps (bool canUndo, bool canRedo) override            { topToolBar.enableUndoRedo (canUndo, canRedo); }

    //---- Panels for the layer that is chosen on the canvas. Nothing in the program calls these.

    using MakeLayerOptions = std::function<std::unique_ptr<LayerOptions>()>;
    void SetModel (MakeLayerOptions);                               // of who edits the item's layers; null: nobody does
    void ShowTransformationPanel (bool);                            // the options

    // One that stands elsewhere: each shows what the other changed. Null: none; it must go before the panel does.
    void attachTransformationPanel (TransformationPanel*);

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;              // anywhere in the program: it ends the playing

protected:
    virtual bool showsCanvas() const;                               // the item's layers can be seen and edited
    virtual juce::Rectangle<int> getCanvasArea() const;
    // Shows that frame with the layers as they are now. For the first one some clips show another, at which they are at rest.
    virtual void updateTransformationCanvas (int frame);
    void setElementMode (bool);                                     // the canvas instead of rendered frames
    virtual void setMaskMode (bool on, bool notify);
    virtual void SendUpdateThumbnail() {}                           // the item looks different now
    void changeListenerCallback (const TCanvasMsg&) override;
    void changeListenerCallback (const ToolBarMessage&) override;
    virtual void setBackground (CurrentCanvasBgType);
    void disableVolumeSlider();
    void keepPlace();

    // The zoom at which the content has a margin all round.
    static double fitToVieport (int width, int height, int contentWidth, int contentHeight);

    KvBatchItemDS* currentItem = nullptr;
    KvVideoItemSettings* videoSettings = nullptr;
    bool showsStill = false;                                        // also while a render has its item
    int initialLayerIndex = 0;                                      // which the canvas selects first
    PreviewRenderer* previewRenderer = nullptr;                     // both lent
    TransformationCanvas* transformCanvas = nullptr;
    KvRemixerTopToolBar topToolBar { true, true, true };
    KvRemixerBottomToolBar bottomToolBar { kBgOptionsCheckerAndColour };

private:
    //---- The renderer and the canvas that all players share

    void AddOpenGLComponent() override;
    void RemoveOpenGLComponent() override;
    void loadComposition();
    void applyResolution();
    void applyVolume();

    //---- Frames

    bool isLoaded() const                                           { return videoSettings != nullptr && previewRenderer != nullptr; }

    bool isPreviewMissing() const
    {
        return videoSettings != nullptr && ! KvVideoPlayerComponent::showsCanvas();
    }

    bool canPlay() const;
    int  getLastFrame() const;
    void showFrame (int frame);
    void renderFrame (int frame);
    void showTimes();
    void takeLength();                                              // of the item, with its work area
    void timelineMoved();
    void workAreaMoved();
    void RenderingStatus (int nextFrame, float framesPerSecond) override;
    void RenderingAudioStatus (int percent) override;
    void KeptFramesForgotten() override                             { timelineBar.repaint(); }
    void RepaintCanvas() override                                   { triggerAsyncUpdate(); }
    void handleAsyncUpdate() override;                              // the canvas follows once, however many values have changed
    void compositionChanged();
    void markEdited();
    void UpdateTransformationPanel();                               // another layer is chosen
    void UpdateTransformationToPanel();                             // it was moved

    //---- Tools

    void topToolUsed (const juce::String& tool);
    void setTool (RemixerModelUI::TransformationMode);
    void setZoom (double factor);                                   // the user's; from now on it doesn't fit by itself
    void fitToWindow();
    void applyZoom();
    static void openShownLayers (const Composition&);    // those that were hidden weren't opened with the others
    void chooseBackground (CurrentCanvasBgType);
    void swapBackground();
    void spaceKey (bool isDown);
    void timerCallback() override;

    bool elementMode = true;
    MakeLayerOptions makeLayerOptions;
    std::unique_ptr<LayerOptions> layerOptions;                     // once it was shown
    TransformationPanel* attachedTransformationPanel = nullptr;

    struct PanelTarget : KvSettingsTarget
    {
        explicit PanelTarget (KvVideoPlayerComponent& p) : player (p) {}
        void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;
        KvVideoPlayerComponent& player;
    };

    PanelTarget fromPanel { *this };

    // For the item that comes back after a render, with other settings, or when its layers can be edited again.
    struct KeptPlace
    {
        const KvBatchItemDS* item;
        int frame, selectedLayer;
    };

    std::optional<KeptPlace> keptPlace;
    juce::Uuid nudgedLayer = juce::Uuid::null();                    // by an arrow key, after so many changes of the list
    unsigned changesByNudge = 0;
    std::unique_ptr<LoopedLayers> loopedLayers;                     // these two while it plays
    std::unique_ptr<MenuBarLock> menuBarLock;
    MaskBackups maskBackups;                                        // while masks are edited
    bool spaceIsHeld = false;
    std::optional<bool> panModeBeforeSpace;                         // while the space key moves the picture

    PlayerLookAndFeel look;
    KvImageToggleButton remixerTabButton { "RemixerTabButton" }, maskModeTabButton { "MaskModeTabButton" };
    KvImageToggleButton playButton { "PlayButton" }, muteButton { "VolButton" };
    TimelineBar timelineBar { true };
    VolumeSlider volumeSlider;
    PlayerReadout nameReadout { "Name :" }, playingReadout { "Playing :" }, totalReadout { "Total    :" };
    PlayerReadout frameReadout { "Frame No :", true }, rateReadout { {}, true }, audioReadout { "Processing Audio :", true };
};

// Minutes, seconds and thirtieths of a second.
juce::String getFrameTime (int frame, double framesPerSecond);
