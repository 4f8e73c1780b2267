// The component in which people type and format text on a canvas: every character has its own font, size, colour, rotation and place in
// the stack, and effects apply to the text as a whole. Renderers use editors of their own on other threads; such an editor posts
// nothing and moves no components.
//
// All lengths that the editor keeps are pixels of the canvas. The zoom factor counts only where something is shown or clicked.
#pragma once

#include <motionstage/effects/Effect.h>
#include <motionstage/render/FewerPixels.h>
#include <motionstage/text/CgTextEditorIterator.h>
#include <motionstage/text/ShownGlyphs.h>
#include <motionstage/text/editor/TextBackground.h>
#include <toolkit/StepHistory.h>

class BoundingBoxComponent;
struct GlyphRequest;
class CgTextEditor;
class Composition;

struct CgTextEditorListener
{
    virtual ~CgTextEditorListener() = default;
    virtual void textEditorTextChanged (CgTextEditor&) {}
    virtual void textEditorReturnKeyPressed (CgTextEditor&) {}
    virtual void textEditorEscapeKeyPressed (CgTextEditor&) {}
    virtual void textEditorFocusLost (CgTextEditor&) {}
    virtual void cursorPositionChanged (CgTextEditor&) {}
    virtual void BoundingBoxChanged (CgTextEditor&) {}
    virtual void FontSizeChanged (CgTextEditor&) {}
    virtual void FontSpacingChanged (CgTextEditor&) {}
    virtual void TextAlignmentChanged (CgTextEditor&) {}
    virtual void PanStateChanged (CgTextEditor&) {}
    virtual void DoZoomIn (CgTextEditor&) {}
    virtual void DoZoomOut (CgTextEditor&) {}
    virtual void CanvasSizeChagned (CgTextEditor&) {}
};

class CgTextEditor : public juce::Component, public juce::SettableTooltipClient
{
public:
    enum TextEditorMode : int { textEditing = 1, movingBox, panning, scalingBox, resizingCanvas };
    enum FontFactors : int { FontSize = 1, HorizontalScale = 2, Tracking = 4, Leading = 0x10, Baseline = 0x20, Rotation = 0x40 };
    struct RandomSet { int min = 0, max = 0, seed = 0; };
    static constexpr float smallestSize = 20.0f, largestSize = 2662.4f;         // that keys and sliders reach
    using BackGroundOptions = ::BackGroundOptions;
    using ImageInterPolation = ::ImageInterPolation;

    enum ColourIds
    {
        backgroundColourId = 0x1000200, textColourId, highlightColourId, highlightedTextColourId, caretColourId, outlineColourId,
        shadowColourId = 0x1000207
    };

    enum Notification : int
    {
        textWasChanged = 0x10003001, returnWasPressed, escapeWasPressed, focusWasLost, caretWasMoved, boxWasChanged, sizeWasChanged,
        spacingWasChanged, alignmentWasChanged, panWasEnded = 0x10003010, zoomsIn, zoomsOut, canvasWasResized
    };

    explicit CgTextEditor (const juce::String& name = {}, juce::juce_wchar passwordCharacter = 0);
    CgTextEditor (const CgTextEditor&);
    CgTextEditor& operator= (const CgTextEditor&);
    ~CgTextEditor() override;

    void CopyFrom (const CgTextEditor&);            // all but the listeners

    void addListener (CgTextEditorListener*);
    void removeListener (CgTextEditorListener*);
    void textChanged();
    void tellNow();                                 // what the listeners would hear only later

    //---- Text

    juce::String getText() const;
    juce::String getTextSubstring (int start, int end) const;
    juce::String GetSelectedText() const            { return getTextSubstring (selection.getStart(), selection.getEnd()); }
    int getTotalNumChars() const                    { return (int) sections.size(); }
    bool isEmpty() const                            { return sections.empty(); }

    void setText (const juce::String&, bool sendChangeMessage = true);      // in the current fonts; can't be undone
    void insertTextAtCursor (const juce::String&);                          // in place of the selection
    void clear();

    TextSections GetCopyOfTextData() const          { return copyOf (sections); }
    void LoadTextData (const TextSections&);        // as one edit, which can be undone
    bool takeWordsFrom (const CgTextEditor&);       // the same, in the face of this text; false, without an edit, when nothing differs

    void takePlaceOf (const CgTextEditor&);         // canvas, box, margins and alignment
    void placeUndoably (const std::function<void()>& change);       // of the box, its margins or the alignment
    void newTransaction();                          // what follows is undone by itself
    bool doUndoRedo (bool redo);                    // false: there is no step
    juce::Time getTimeOfStep (bool redo) const;     // that this would take; without one 0, or now for redo
    StepHistory& getHistory()                       { return *undoManager; }

    // A change that the owner has made beside the text. The function exchanges it with how that was before, and back.
    void addToHistory (std::function<void()> swap, bool isPartOfLastStep);
    class Trial;

    void copy();
    void cut();                                     // deletes the selection, without copying it
    void paste();

    //---- Caret and selection

    int getCaretPosition() const                    { return caretPosition; }
    juce::Range<int> getSelection() const           { return selection; }
    void setCaretPosition (int index)               { moveCursorTo (index, false); }
    void moveCursorTo (int index, bool extendSelection);
    void setHighlightedRegion (int start, int length);
    int findWordBreakAfter (int index) const;
    int findWordBreakBefore (int index) const;

    //---- Layout. Positions are zoomed, from the left and top indent on

    const TextLayout& getLayout() const;
    float getWordWrapWidth() const;                 // not zoomed
    bool hasRoom() const                            { return getWordWrapWidth() > 0; }      // otherwise no text is laid out or drawn
    void getCharPosition (int index, float& x, float& y, float& height) const;
    int indexAtPosition (float x, float y) const;
    int getTextIndexAt (float x, float y) const;    // at a point of the component
    bool textOverflows() const;                     // the box

    //---- Format of the selected characters or, without any, of those that are typed next. `relative` adds to what is there

    void SetFontSize (float size, float horizontalScale, bool notify);
    void SetFontSizeForSelectedText (float size, float horizontalScale, bool relative, bool notify);
    void SetLeading (float, bool relative, bool notify);
    void SetTracking (float, bool relative, bool notify);
    void SetKerning (float, bool relative, bool notify);
    void SetBaseLine (float, bool relative, bool notify);
    void SetRotation (int degrees, bool relative, bool notify);
    void ResetFontFactors();

    void SetRandomData (FontFactors, int min, int max, int seed);
    RandomSet* GetRandomSetFor (FontFactors);       // null for factors that aren't jumbled
    void ApplyRandomFontSize (int from, int to);
    void ApplyRandomBaseline (int from, int to);
    void ApplyRandomRotation (int from, int to);

    bool IsValueSameForSelectedText (int fontFactors) const;
    CgFont GetCgFontAt (int index) const;
    CgFont GetCgFont() const                        { return currentCgFont; }
    juce::Font getFont() const                      { return currentFont; }
    int GetMaximumFontHeight() const;
    float GetStringWidth (const juce::String&) const;

    void setFont (const juce::Font&, const CgFont&);
    void SetFontForSelectedText (const juce::Font&, const CgFont&);
    void applyFontToAllText (const juce::Font&, const CgFont&, bool keepFormatting);
    void SetCompositionToAllFonts (const Composition*);
    void changeFaces (const std::function<void (QFontFace&)>&);             // of all text; other texts keep theirs

    void SetJustification (juce::Justification, bool notify);
    juce::Justification GetJustification() const    { return justification; }

    //---- Which glyph lies over which

    int getMaxGlyphOrder() const;                   // -1 without glyphs
    int updateEditorMaxGlyphOrder();                // in text order
    std::vector<int> GetCompTextGlyphOrder() const;
    void RearrangeGlyphOrder (bool ascending);
    void AlternateGlyphOrder();
    void ReverseGlyphOrder();
    void RandGlyphOrder (int seed);
    void MoveFront (bool toFront);                  // the selected characters, or one step up
    void MoveBackwards (bool toBack);

    // What stays when the text changes: 1 each character's rotation, 2 the order. `apply` does away with the rest at once.
    void SupportPlugins (int flags, bool apply);
    void UpdateTextWithCurrentPlugin();

    //---- Canvas and box

    int getCanvasWidth() const                      { return canvasWidth; }
    int getCanvasHeight() const                     { return canvasHeight; }
    juce::Rectangle<float> getWholeCanvas() const   { return { (float) canvasWidth, (float) canvasHeight }; }    // as a box that fills it
    void SetCanvasSize (int width, int height, bool notify);
    juce::Rectangle<int> getCanvasArea() const;     // where the component shows it
    void SetPanValue (int x, int y);
    float GetCanvasX() const                        { return (float) canvasX; }
    float GetCanvasY() const                        { return (float) canvasY; }
    float GetZoomValue() const                      { return zoomFactor; }
    void SetZoomValue (float);

    // With `canvasUnits` pixels of the canvas, otherwise of the component.
    void SetBoundsForBoundingBox (float x, float y, float width, float height, bool canvasUnits, bool notify);
    void ResetBoundingBoxToFitCanvas (bool notify);
    juce::Rectangle<float> getBox() const           { return box; }
    void placeBox (juce::Rectangle<float>);         // in pixels of the canvas, and tells nobody
    float GetBoundingBoxX() const                   { return box.getX(); }
    float GetBoundingBoxY() const                   { return box.getY(); }
    float GetBoundingBoxWidth() const               { return box.getWidth(); }
    float GetBoundingBoxHeight() const              { return box.getHeight(); }
    void SetBBoxVisibility (bool);
    bool IsBBoxVisible() const;
    juce::Rectangle<int> getBoxArea() const;        // where the component shows the box
    bool IsClickedOutsideBBox (const juce::MouseEvent&);        // then the text is done with

    // Scales the box with its text. The scale counts from the start of the gesture, which `finish` ends; -1 only ends it.
    void SetBBoxScaleFactor (float scale, bool finish, bool notify);
    void SetBBoxScaleFactorWithoutLimit (float scale, bool finish, bool notify);
    float getBoxScaleFactor() const                 { return boxScaleFactor; }
    void GetScaleLimit (float& minScale, float& maxScale) const;

    void setIndents (float left, float right, float top, bool showMargins);
    void GetIndents (float& left, float& right, float& top) const;

    TextEditorMode GetEditorMode() const            { return editorMode; }
    void SetEditorMode (TextEditorMode, bool takesFocus = true);
    void beginTextEditing();                        // after the box was moved

    void AutoFitText (juce::Justification);         // on one line, as large as the canvas allows

    //---- Effects on the whole text, and what lies behind it

    void AddEffect (std::unique_ptr<Effect>, int index);
    std::unique_ptr<Effect> DeleteEffect (int index);
    void ClearEffects();
    void MoveEffect (int from, int to);
    Effect* GetEffectAt (int index) const           { return effects[(size_t) index].get(); }
    int GetNoOfEffects() const                      { return (int) effects.size(); }
    int GetEffectIndex (const Effect*) const;
    bool hasEnabledEffect() const;
    void ApplyEffects (juce::Image&, float zoom) const;
    void scaleEffects (float ratio);                // with the letters on which they lie
    void scaleEffectsAsIn (const CgTextEditor& later) { scaleEffects (later.effectsScale / effectsScale); }    // of the same text

    const TextBackground& getBackground() const     { return background; }
    void setBackground (const TextBackground&);      // all of it at once; its picture is there already
    void SetBackgroundStatus (BackGroundOptions);
    void SetBackGroundColour (juce::Colour);
    juce::Colour GetBackGroundColour() const        { return background.colour; }
    void SetOnScreenClearColour (juce::Colour);     // around the canvas
    void SetBGImage (const juce::Image&, juce::RectanglePlacement, bool tile);
    juce::Image GetBGImage() const                  { return background.image; }
    void GetBGImage (juce::Image& target, bool fillBackground) const;
    void SetTilingOnForBGImage (bool);
    void SetRectanglePlaceMentForBGImage (juce::RectanglePlacement);
    void SetBackgroundImagePath (const juce::String&);
    juce::String GetBackgroundImagePath() const     { return background.imagePath; }
    void Load();                                    // the background image of the path
    void Unload();

    //---- Pictures of the text

    GlyphWishes glyphWishes;
    bool sharpenOutput = false;
    struct { double radius = 0; int threshold = 0, amount = 0; } sharpenSettings;

    juce::Point<float> getTextOrigin() const;       // on the shown canvas: where the first line begins
    void drawContent (juce::Graphics&);             // the canvas; called by the component that shows it
    void paintOverChildren (juce::Graphics&) override;
    void repaintText();
    void EffectValueChanged();                      // an effect, or the look of the face
    void UsePreviewToDraw (bool);

    // For output, on any thread: these wait for every glyph. Invalid once `cancel` is set, and when there is no room for text. All but the
    // second are as large as the canvas.
    juce::Image GetRenderedImage (std::atomic<double>& progress, const std::atomic<bool>& cancel, bool withBackground) const;
    juce::Image GetRenderedImageWithZoom (const std::atomic<bool>& cancel) const;
    juce::Image GetPSDRenderedImage (const std::vector<juce::Range<int>>& characters, const std::atomic<bool>& cancel,
                                     bool withBackground) const;
    juce::Image GetRenderedImageForCharAt (int from, int to, const std::atomic<bool>& cancel) const;

    // The range itself, or its letters from the bottom up, when it would look otherwise if they were stacked the other way round.
    std::vector<juce::Range<int>> partOverlapping (juce::Range<int>, const std::atomic<bool>& cancel) const;

    void PrepareGlyphs (juce::Range<int> characters) const;      // renders them in advance, without waiting
    bool HasFailedGlyphs() const;                                // that are missing in these pictures
    void UnloadResources (bool releaseDrafts);      // the pictures of all glyphs, so that they are rendered anew

    //---- Stored forms

    std::unique_ptr<juce::XmlElement> GetTextElement() const;
    bool SetTextFromTextElement (const juce::XmlElement*);      // false, with nothing changed, for any other element
    std::unique_ptr<juce::XmlElement> SaveBatchList() const;
    bool LoadBatchList (const juce::XmlElement*);

    //---- Behaviour

    bool updatesWhenBlocked = true;                 // shows glyphs that are finished while a dialog is open
    void setReadOnly (bool);
    bool isReadOnly() const                         { return settings.readOnly || ! isEnabled(); }
    void setMultiLine (bool multiLine, bool wordWrap);
    bool isMultiLine() const                        { return settings.multiLine; }
    void setReturnKeyStartsNewLine (bool b)         { settings.returnKeyStartsNewLine = b; }
    bool getReturnKeyStartsNewLine() const          { return settings.returnKeyStartsNewLine; }
    void setSelectAllWhenFocused (bool b)           { settings.selectAllWhenFocused = b; }
    void setCaretVisible (bool);
    void setTextToShowWhenEmpty (const juce::String&, juce::Colour);
    void setInputRestrictions (int maxLength, const juce::String& allowedCharacters);       // 0 and empty: none
    std::function<void (const juce::String&)> onCharactersRefused;                          // of each input; empty when all were taken
    std::function<void (bool redoes)> onUndo;       // by a key, for an owner who has more to take back than the text
    void setColours (juce::Colour text, juce::Colour background, juce::Colour highlight, juce::Colour outline, juce::Colour highlightedText,
                     juce::Colour shadow);

    //---- Nothing in the program calls these.

    const TextSections& GetSections() const         { return sections; }    // a character each
    void GetRandomData (FontFactors, int& min, int& max, int& seed) const;
    void DoYourIntelligence();                      // as AutoFitText, on several lines and with a box that fits
    void DeselectAllEffects();
    BackGroundOptions GetBackgroundStatus() const   { return background.status; }
    void SetCheckerBoardColour (juce::Colour, juce::Colour);
    void setPopupMenuEnabled (bool b)               { settings.popupMenuEnabled = b; }
    void setCaretColour (juce::Colour);

    //---- Component

    void paint (juce::Graphics&) override;
    void resized() override;
    void handleCommandMessage (int) override;
    void enablementChanged() override;
    void colourChanged() override;
    bool keyPressed (const juce::KeyPress&) override;
    bool keyStateChanged (bool isKeyDown) override;
    void focusGained (FocusChangeType) override;
    void focusLost (FocusChangeType) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

private:
    struct EditAction;
    struct FormatAction;
    struct Layout;
    struct LayoutAction;
    struct OwnersAction;
    struct Place;
    struct PlaceAction;
    struct CanvasView;
    struct CaretTimer;
    struct GlyphListener;

    struct Settings                                 // in the order of stored texts
    {
        bool readOnly = false, multiLine = false, wordWrap = false, returnKeyStartsNewLine = false, caretVisible = true,
            popupMenuEnabled = true,
             selectAllWhenFocused = false, scrollbarsShown = true, menuActive = false, wasFocused = false, caretFlashState = true,
             keepCaretOnScreen = true;

        static const std::array<bool Settings::*, 12> stored;
    };

    static bool isOnMessageThread()                 { return juce::MessageManager::existsAndIsCurrentThread(); }
    void notify (Notification);
    void tell (Notification);
    void repaintAll();
    void repaintCanvas();                           // with the text as it was drawn
    juce::Image drawText (juce::Rectangle<int> area, float pixelScale);
    using Progress = std::function<bool (int glyphsDrawn)>;                     // false ends the drawing
    juce::Image drawGlyphs (const std::vector<WordSection>&, juce::Rectangle<int> area, float zoom, const GlyphWishes&,
                            const Progress& = {}) const;
    juce::Image drawForOutput (const std::vector<WordSection>&, float zoom, const std::atomic<bool>& cancel,
                               std::atomic<double>* progress = nullptr) const;
    juce::Image sharpened (juce::Image) const;
    juce::Image overBackground (const juce::Image& text, bool withColour) const;
    std::vector<GlyphRequest> getGlyphRequests (const std::vector<WordSection>&) const;
    void parentHierarchyChanged() override;
    void returnPressed();
    void escapePressed();

    // Text
    TextSections& change();                         // the characters, to be changed; the layout is made anew
    void setSections (TextSections);                // all of them, without undo
    static TextSections asCharacters (TextSections);
    void exchange (Layout&, bool withPlace);        // of the box on the canvas, too
    void exchange (Place&);
    void replace (int start, int count, const TextSections&, int caretAfter);
    void replaceUndoably (int start, int count, TextSections, int caretAfter);
    TextSections makeSections (const juce::String&) const;      // as they would be typed

    // Format
    static juce::Font matching (juce::Font, const CgFont&);     // measures what the other draws
    void setCurrentFont (const CgFont&);
    void takeFontFromCaret();
    bool changeFonts (juce::Range<int>, const std::function<void (CgFont&)>&, bool undoably = true);      // false without any characters
    void applyRandom (juce::Range<int>, const RandomSet&, const std::function<void (CgFont&, int)>&);

    // Caret
    void moveCaret (int index);
    juce::Rectangle<float> getCaretArea() const;    // on the component
    void repaintCaret();
    void startCaretTimer();
    void timerCallbackInt();
    void selectAll();
    void showPopupMenu();
    bool selectsWith (const juce::MouseEvent&) const;
    bool spacingKeyPressed (const juce::KeyPress&);
    bool caretKeyPressed (const juce::KeyPress&);
    bool deleteKeyPressed (const juce::KeyPress&);
    bool commandKeyPressed (const juce::KeyPress&);
    void changeSizeByKey (float difference);

    // Box
    void scaleBox (float scale, bool limited);
    void UpdateMargin (bool show);
    void updateOverflow();

    TextSections sections;
    mutable std::unique_ptr<TextLayout> layout;     // of the sections as they are; none after a change
    int pluginFlags = 0;

    juce::Font currentFont { 14.0f };               // of what is typed next
    CgFont currentCgFont;
    RandomSet randomSizeSet, randomBaselineSet, randomRotationSet;

    Settings settings;
    juce::Justification justification { juce::Justification::left };
    juce::juce_wchar passwordCharacter;
    int maxTextLength = 0;
    juce::String allowedCharacters, textToShowWhenEmpty;
    juce::Colour colourForTextWhenEmpty;

    int caretPosition = 0;
    juce::Range<int> selection;
    std::optional<int> selectionAnchor;             // the end that stays while the selection is extended

    int canvasWidth = 800, canvasHeight = 600, canvasX = 0, canvasY = 0;
    juce::Point<int> panStart;
    juce::Rectangle<float> box;
    float leftIndent = 0, topIndent = 10, rightIndent = 0;
    float zoomFactor = 1, boxScaleFactor = 1;       // the second of this gesture
    float effectsScale = 1;                         // of all gestures: what "Undo" takes back
    TextEditorMode editorMode = textEditing;

    std::vector<std::unique_ptr<Effect>> effects;
    TextBackground background;
    juce::Image textPicture;                        // with its effects; none after a change
    juce::Rectangle<int> textPictureArea;           // on the shown canvas
    float textPictureScale = 1;                     // pixels of the screen for one of the component
    float drawnScale = 1;                           // the same, with fewer pixels while its effects take too long
    FewerPixels fewerPixels;
    ShownGlyphs shownGlyphs;
    juce::Colour onScreenClearColour = juce::Colours::aliceblue;

    using History = std::unique_ptr<StepHistory>;
    static History newHistory()                     { return std::make_unique<StepHistory>(); }
    History undoManager = newHistory();
    juce::uint32 lastTransactionTime = 0;
    juce::ListenerList<CgTextEditorListener> listeners;
    std::vector<Notification> untold;
    std::unique_ptr<juce::Component> viewport;      // shows the canvas
    std::unique_ptr<juce::Timer> caretTimer;
    std::unique_ptr<GlyphListener> glyphListener;
    std::unique_ptr<BoundingBoxComponent> boundingBox, canvasBox;
};
