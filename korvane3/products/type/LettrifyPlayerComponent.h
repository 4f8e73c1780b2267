// The preview of a text in the settings card: the canvas on which it is typed, selected and moved, and how it is looked at.
#pragma once

#include <korvane3/frame/KvPlayer.h>
#include <korvane3/frame/KvSettingsUI.h>
#include <korvane3/products/type/LYLayerHolderModel.h>
#include <korvane3/remixer/KvSettingsNotifier.h>
#include <korvane3/remixer/tools/KvRemixerBottomToolBar.h>

class LettrifyPlayerComponent : public KvPlayer, public KvSettingsTarget, public KvSettingsNotifier, CgTextEditorListener,
                                MessageBroadcaster<ToolBarMessage>::Listener, juce::AsyncUpdater
{
public:
    LettrifyPlayerComponent();
    ~LettrifyPlayerComponent() override;

    bool setItem (KvBatchItemDS*) override;                         // null: lets go of it
    bool playItem (KvBatchItemDS* item) override                    { return setItem (item); }
    void unloadMovie() override                                     { setItem (nullptr); }

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;
    void globalMenuEvents (int playerCommand, const Invocation&) override;

    void resized() override;

private:
    //---- What the user does on the canvas
    void textEditorTextChanged (CgTextEditor&) override;
    void BoundingBoxChanged (CgTextEditor&) override                { edited(); }
    void cursorPositionChanged (CgTextEditor&) override             { notifyTarget (SettingsMessage::layerChosenOnCanvas); }
    void FontSizeChanged (CgTextEditor&) override                   { formatted(); }
    void FontSpacingChanged (CgTextEditor&) override                { formatted(); }
    void TextAlignmentChanged (CgTextEditor&) override              { formatted(); }
    void PanStateChanged (CgTextEditor&) override                   { showTools(); }
    void DoZoomIn (CgTextEditor&) override                          { zoomStep (true); }
    void DoZoomOut (CgTextEditor&) override                         { zoomStep (false); }
    void undoOrRedo (bool redoes);
    void edited();
    void formatted();                                               // by keys: the panel shows it

    void changeListenerCallback (const ToolBarMessage&) override;
    void handleAsyncUpdate() override;                              // letters are drawn anew once, however many values have changed
    void showTools();
    void showProblem();
    void setBackground();
    void applyZoom();
    void setZoom (double percent);
    void zoomStep (bool larger);
    void fitCanvas();                                               // again in the middle

    KvBatchItemDS* item = nullptr;
    LettrifySettings* text = nullptr;                               // the item's
    KvRemixerBottomToolBar toolBar { kBgOptionsCustom };
    juce::String refusedLetters;                                    // of what was typed or pasted last
    juce::Label problem { "Problem" };
    LYLayerHolderModel* model = nullptr;                            // while there is an item
};

class LettrifyPreview : public KvPreviewComponent
{
public:
    LettrifyPreview()                                               { addAndMakeVisible (player); }

    void setActiveItem (KvBatchItemDS* item) override               { player.setItem (item); }
    LettrifyPlayerComponent* getPlayer() override                   { return &player; }
    void RenderingProcessStarted() override                         { player.setItem (nullptr); }
    void resized() override                                         { player.setBounds (getLocalBounds().withTrimmedBottom (2)); }

private:
    LettrifyPlayerComponent player;
};
