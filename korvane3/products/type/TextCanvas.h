// The preview of a text in the settings card: the canvas on which it is typed, selected and moved, the tools that format it, and how
// it is looked at.
#pragma once

#include <korvane3/frame/KvPlayer.h>
#include <korvane3/frame/KvSettingsUI.h>
#include <korvane3/products/type/TriedLayout.h>
#include <korvane3/products/type/WholeTextEdits.h>
#include <korvane3/products/type/format/TextFormatting.h>
#include <korvane3/products/type/format/TextToolBar.h>
#include <korvane3/remixer/PanelMessages.h>
#include <korvane3/remixer/tools/ZoomToolBar.h>
#include <platform/media/InTime.h>
#include <widgetry/text/TypedText.h>

class LettrifyPlayerComponent : public KvPlayer, public KvSettingsTarget, public KvSettingsNotifier, public TypedText::Relay,
                                public juce::FocusChangeListener, CgTextEditorListener, LYLayerHolderModel::Listener,
                                MessageBroadcaster<ToolBarMessage>::Listener, MessageBroadcaster<media::LateMedia>::Listener,
                                juce::AsyncUpdater, juce::Timer
{
public:
    LettrifyPlayerComponent();
    ~LettrifyPlayerComponent() override;

    bool setItem (KvBatchItemDS*) override;                         // null: lets go of it
    bool playItem (KvBatchItemDS* item) override                    { return setItem (item); }
    void unloadMovie() override                                     { setItem (nullptr); }

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;
    void globalMenuEvents (int playerCommand, const Invocation&) override;
    void endAdvancedFormatting()                                    { formatting.endAdvancedFormatting(); }
    bool cancelAdvancedFormatting()                                 { return formatting.cancelAdvancedFormatting(); }
    void giveUpAdvancedFormatting()                                 { formatting.giveUpAdvancedFormatting(); }
    bool isTryingFormat() const                                     { return formatting.isOnlyTrying(); }
    void giveUpFormatOn (LettrifySettings& copy) const              { formatting.giveUpOn (copy); }
    bool undoUnasked();                                             // the last step, if it was only tried since "Edit"
    void goOnTyping();
    void passOn() override                                          { if (text != nullptr) text->editor.tellNow(); }

    void globalFocusChanged (juce::Component*) override;            // the user may have edited a picture in another program

    std::optional<juce::Time> pageSince;                            // one that works on an effect: "Undo" leaves what was done before

    bool keyPressed (const juce::KeyPress& key) override            { return formatting.keyPressed (key); }
    void paint (juce::Graphics&) override;
    void resized() override;

private:
    //---- What the user does on the canvas
    void textEditorTextChanged (CgTextEditor&) override;
    void textEditorEscapeKeyPressed (CgTextEditor&) override        { showTools(); }
    void BoundingBoxChanged (CgTextEditor&) override;
    void cursorPositionChanged (CgTextEditor&) override             { formatting.caretMoved(); }
    void FontSizeChanged (CgTextEditor&) override                   { formatted(); }
    void FontSpacingChanged (CgTextEditor&) override                { formatted(); }
    void TextAlignmentChanged (CgTextEditor&) override              { formatted(); }
    void PanStateChanged (CgTextEditor&) override                   { showTools(); }
    void CanvasSizeChagned (CgTextEditor&) override                 { applyZoom(); }
    void DoZoomIn (CgTextEditor&) override                          { zoomStep (true); }
    void DoZoomOut (CgTextEditor&) override                         { zoomStep (false); }
    void undoOrRedo (bool redoes);
    void leaveHistoryOfFormatting();
    void takeStep (bool redoes);
    void edited();
    void formatted();

    void lookWillBeReplaced() override;
    void lookReplaced() override;
    void trialWillBegin() override                                  { endAdvancedFormatting(); }
    void trialChanged() override;
    void dropText();
    void showText();

    void changeListenerCallback (const ToolBarMessage&) override;
    void changeListenerCallback (const media::LateMedia&) override;    // the picture behind the text, or one of a letter
    bool havePicturesChanged();
    void findMovedTextures();
    void toolUsed (TextToolBar::TextToolBarMsgTypes);
    void handleAsyncUpdate() override;                              // letters are drawn anew once, however many values have changed
    void timerCallback() override;                                  // a hidden box was shown for a moment
    void UpdateUIFromSettings();
    void showTools();
    void loadPictureBehind();
    juce::String findProblem() const;
    juce::String sayTrial() const;
    void noteRefused (const juce::String& letters);
    bool hasLostLetters() const;                                    // the rest of what was pasted is there
    void showProblem();
    void enableTools();
    void setCanvasScaling (bool);                                   // by a page of the settings card: only that changes the text meanwhile
    void SetPreview();
    void setBackground (CurrentCanvasBgType);
    void setPanning (bool);
    void applyZoom();
    void setZoom (double percent);
    void zoomStep (bool larger);
    void fitCanvas();                                               // again in the middle

    KvBatchItemDS* item = nullptr;
    LettrifySettings* text = nullptr;                               // the item's; null while its look is replaced, or a layout is tried
    LYLayerHolderModel* model = nullptr;                            // while there is an item

    TextToolBar textTools;
    TextFormatting formatting;
    juce::Viewport panelView;                                       // the formatter may be higher than the window
    KvRemixerBottomToolBar toolBar { kBgOptionsCustomWithImage };
    juce::String refusedLetters, textBeforeRefusal;                 // of what was typed or pasted
    juce::Label problem { "Problem" };
    TriedLayout triedLayout;
    juce::Image pictureInPlaceOfText;
    std::map<juce::File, juce::Time> picturesOfUser;                // that the text draws, and when they were saved last
    bool pansBySpaceBar = false, isScalingCanvas = false, hadFocus = false, isPictureLate = false;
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
