// The preview of a text in the settings card: the canvas on which it is typed, selected and moved, and how it is looked at.
#pragma once

#include <korvane3/preview/KvPlayer.h>
#include <korvane3/products/type/LettrifySettings.h>
#include <korvane3/remixer/KvSettingsNotifier.h>
#include <korvane3/remixer/KvSettingsUI.h>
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
    void textEditorTextChanged (CgTextEditor&) override             { edited(); }
    void BoundingBoxChanged (CgTextEditor&) override                { edited(); }
    void cursorPositionChanged (CgTextEditor&) override             { notifyTarget (SettingsMessage::layerChosenOnCanvas); }
    void FontSizeChanged (CgTextEditor&) override                   { edited(); }
    void FontSpacingChanged (CgTextEditor&) override                { edited(); }
    void TextAlignmentChanged (CgTextEditor&) override              { edited(); }
    void PanStateChanged (CgTextEditor&) override                   { showTools(); }
    void DoZoomIn (CgTextEditor&) override                          { zoomBy (1.25); }
    void DoZoomOut (CgTextEditor&) override                         { zoomBy (0.8); }
    void edited();

    void changeListenerCallback (const ToolBarMessage&) override;
    void handleAsyncUpdate() override;                              // letters are drawn anew once, however many values have changed
    void showTools();
    void setBackground();
    void applyZoom();
    void zoomBy (double factor);

    KvBatchItemDS* item = nullptr;
    LettrifySettings* text = nullptr;                               // the item's
    KvRemixerBottomToolBar toolBar { kBgOptionsCheckerAndColour };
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
