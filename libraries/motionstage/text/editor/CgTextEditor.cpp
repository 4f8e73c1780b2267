/*
 * Builds, copies and configures the text editor and carries its changes to the listeners. A change
 * goes through notify, which queues it and posts a command message; when that arrives, tellNow
 * empties the queue and tell calls the matching listener method. On any thread but the message
 * thread nothing is queued and the constructor adds no children, so renderers can use editors as
 * plain data. Drawing is split: the editor fills its own area, and a child view calls back to draw
 * the canvas. A glyph listener lives only while the editor has a parent or is on the desktop.
 */
#include <motionstage/effects/textures/TypeliftEffect.h>
#include <motionstage/text/editor/BoundingBoxComponent.h>
#include <motionstage/text/editor/CgTextEditor.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>

// Clicks pass through this view to the editor behind it, which therefore does the mouse handling
// for the text itself.
struct CgTextEditor::CanvasView : juce::Component
{
    explicit CanvasView (CgTextEditor& owner) : editor (owner)      { setInterceptsMouseClicks (false, true); }
    void paint (juce::Graphics& g) override                         { editor.drawContent (g); }

    CgTextEditor& editor;
};

struct CgTextEditor::CaretTimer : juce::Timer
{
    explicit CaretTimer (CgTextEditor& owner) : editor (owner) {}
    void timerCallback() override                                   { editor.timerCallbackInt(); }

    CgTextEditor& editor;
};

// Exists while the editor is part of a window: the editors of renderers wait for their glyphs.
struct CgTextEditor::GlyphListener : MessageBroadcaster<std::vector<FinishedGlyph>>::Listener
{
    explicit GlyphListener (CgTextEditor& owner) : editor (owner)   { LYGlyphCache::GetInstance().addChangeListener (this); }
    ~GlyphListener() override                                       { LYGlyphCache::GetInstance().removeChangeListener (this); }

    void changeListenerCallback (const std::vector<FinishedGlyph>& glyphs) override
    {
        // The batch is skipped, not kept for later.
        if (! editor.updatesWhenBlocked && editor.isCurrentlyBlockedByAnotherModalComponent())
            return;

        // Matches by face and character only, not by size or rotation. A section holds one
        // character, hence the index 0; one without a face can't match.
        const auto shows = [this] (const FinishedGlyph& glyph)
        {
            return std::any_of (editor.sections.begin(), editor.sections.end(), [&] (const auto& section)
            {
                const auto& face = section->getCgFont().GetFontFace();
                return face != nullptr && face->GetHashCodeForFont() == glyph.fontHash
                    && section->getAllText()[0] == (juce::juce_wchar) glyph.character;
            });
        };

        if (std::any_of (glyphs.begin(), glyphs.end(), shows))
            editor.repaintText();
    }

    CgTextEditor& editor;
};

// The order is that of stored texts, so entries must not be swapped. A new setting needs both a
// larger array size and an entry here: a size raised alone would leave a null member pointer at
// the end.
const std::array<bool CgTextEditor::Settings::*, 12> CgTextEditor::Settings::stored
{
    &Settings::readOnly, &Settings::multiLine, &Settings::wordWrap, &Settings::returnKeyStartsNewLine, &Settings::caretVisible,
    &Settings::popupMenuEnabled, &Settings::selectAllWhenFocused, &Settings::scrollbarsShown, &Settings::menuActive, &Settings::wasFocused,
    &Settings::caretFlashState, &Settings::keepCaretOnScreen
};

CgTextEditor::CgTextEditor (const juce::String& name, juce::juce_wchar password)
    : juce::Component (name), passwordCharacter (password),
      viewport (std::make_unique<CanvasView> (*this)), caretTimer (std::make_unique<CaretTimer> (*this)),
      boundingBox (std::make_unique<BoundingBoxComponent> (*this))
{
    // A setColour that changes something runs colourChanged at once, even during construction, and
    // on whatever thread this is.
    setColour (backgroundColourId, juce::Colours::white);
    setColour (textColourId, juce::Colours::black);
    setColour (highlightColourId, juce::Colour (0xff3d7fd9));
    setColour (highlightedTextColourId, juce::Colours::black);
    setColour (caretColourId, juce::Colours::black);
    setWantsKeyboardFocus (true);
    setMouseCursor (juce::MouseCursor::IBeamCursor);
    // The frame lets clicks through to the text; only its children can take them for now.
    boundingBox->setInterceptsMouseClicks (false, true);

    if (isOnMessageThread())
    {
        // The view is added first so that the frame lies in front of it.
        addAndMakeVisible (*viewport);
        addAndMakeVisible (*boundingBox);
        resized();
    }
}

// The password character is passed on here because CopyFrom leaves it alone; the name stays empty.
CgTextEditor::CgTextEditor (const CgTextEditor& other) : CgTextEditor (juce::String(), other.passwordCharacter)
{
    CopyFrom (other);
    resized();
}

CgTextEditor& CgTextEditor::operator= (const CgTextEditor& other)
{
    CopyFrom (other);
    resized();
    return *this;
}

// Defined here because the nested classes and the frame are incomplete types in the header.
// Members are destroyed in reverse order, so the glyph listener unregisters and the caret timer
// stops while the sections they use still exist.
CgTextEditor::~CgTextEditor() = default;

void CgTextEditor::CopyFrom (const CgTextEditor& other)
{
    // Without this, ClearEffects below would empty the very list that the loop then copies from.
    if (&other == this)
        return;

    setSections (copyOf (other.sections));
    currentFont = other.currentFont;
    currentCgFont = other.currentCgFont;
    randomSizeSet = other.randomSizeSet;
    randomBaselineSet = other.randomBaselineSet;
    randomRotationSet = other.randomRotationSet;

    settings = other.settings;
    justification = other.justification;
    maxTextLength = other.maxTextLength;
    allowedCharacters = other.allowedCharacters;
    textToShowWhenEmpty = other.textToShowWhenEmpty;
    colourForTextWhenEmpty = other.colourForTextWhenEmpty;
    updatesWhenBlocked = other.updatesWhenBlocked;

    // These are indices into the sections copied above and are taken over without a range check,
    // so they must come from the same text.
    caretPosition = other.caretPosition;
    selection = other.selection;
    selectionAnchor = other.selectionAnchor;

    // Plain assignments instead of the setters: they tell no listener and move no component.
    // Callers that show the editor call resized afterwards, as the copy constructor and the
    // assignment do.
    canvasWidth = other.canvasWidth;
    canvasHeight = other.canvasHeight;
    canvasX = other.canvasX;
    canvasY = other.canvasY;
    box = other.box;
    leftIndent = other.leftIndent;
    topIndent = other.topIndent;
    rightIndent = other.rightIndent;
    zoomFactor = other.zoomFactor;
    effectsScale = other.effectsScale;
    editorMode = other.editorMode;

    background = other.background;
    onScreenClearColour = other.onScreenClearColour;
    glyphWishes = other.glyphWishes;
    // What halts the other editor's rendering must not be shared by the copy.
    glyphWishes.haltRendering = nullptr;
    sharpenOutput = other.sharpenOutput;
    sharpenSettings = other.sharpenSettings;

    ClearEffects();

    for (const auto& effect : other.effects)
    {
        // The copy must be of the same class as its source: only the source is checked by
        // dynamic_cast, and the static_cast relies on it.
        auto copy = effect->CreateCopy();

        // Its texture may be a composition, which belongs to neither.
        if (auto* body = dynamic_cast<TypeliftEffect*> (effect.get()))
            static_cast<TypeliftEffect&> (*copy).GetTextureFillEffect().ShareTextureOf (body->GetTextureFillEffect());

        AddEffect (std::move (copy), -1);
    }
}

//---- Notifications

void CgTextEditor::addListener (CgTextEditorListener* listener)
{
    // The list holds plain pointers, so a listener has to be removed before it is destroyed.
    // Adding it twice has no further effect.
    jassert (listener != nullptr);
    listeners.add (listener);
}

void CgTextEditor::removeListener (CgTextEditorListener* listener)
{
    listeners.remove (listener);
}

void CgTextEditor::notify (Notification notification)
{
    // Dropped for good, not postponed.
    if (! isOnMessageThread())
        return;

    untold.push_back (notification);
    postCommandMessage (notification);
}

// The number is ignored, since the queue knows what to tell. After textChanged and returnPressed
// two messages are under way: the first delivers both notifications in order, the second finds the
// queue empty.
void CgTextEditor::handleCommandMessage (int)    { tellNow(); }

void CgTextEditor::tellNow()
{
    // A listener may delete the editor; the remaining notifications are then skipped.
    const juce::WeakReference<juce::Component> self (this);

    // The queue is emptied before anyone is called, so what a listener triggers goes into a fresh
    // queue with its own message and can't disturb this loop.
    for (const auto notification : std::exchange (untold, {}))
        if (self != nullptr)
            tell (notification);
}

void CgTextEditor::tell (Notification notification)
{
    using Operation = void (CgTextEditorListener::*) (CgTextEditor&);

    // Each Notification needs an entry, because at() throws for a missing one.
    static const std::map<Notification, Operation> operations
    {
        { textWasChanged, &CgTextEditorListener::textEditorTextChanged },
        { returnWasPressed, &CgTextEditorListener::textEditorReturnKeyPressed },
        { escapeWasPressed, &CgTextEditorListener::textEditorEscapeKeyPressed },
        { focusWasLost, &CgTextEditorListener::textEditorFocusLost },
        { caretWasMoved, &CgTextEditorListener::cursorPositionChanged },
        { boxWasChanged, &CgTextEditorListener::BoundingBoxChanged },
        { sizeWasChanged, &CgTextEditorListener::FontSizeChanged },
        { spacingWasChanged, &CgTextEditorListener::FontSpacingChanged },
        { alignmentWasChanged, &CgTextEditorListener::TextAlignmentChanged },
        { panWasEnded, &CgTextEditorListener::PanStateChanged },
        { zoomsIn, &CgTextEditorListener::DoZoomIn },
        { zoomsOut, &CgTextEditorListener::DoZoomOut },
        { canvasWasResized, &CgTextEditorListener::CanvasSizeChagned }
    };

    const auto operation = operations.at (notification);
    // The checker ends the round as soon as a listener has deleted the editor.
    listeners.callChecked (BailOutChecker (this), [&] (CgTextEditorListener& listener) { (listener.*operation) (*this); });
}

// The overflow state is brought up to date at once, while the listeners hear of the change later.
void CgTextEditor::textChanged()
{
    updateOverflow();
    notify (textWasChanged);
}

void CgTextEditor::returnPressed()    { notify (returnWasPressed); }

void CgTextEditor::escapePressed()
{
    if (editorMode == resizingCanvas)
        return;

    SetEditorMode (movingBox);
    notify (escapeWasPressed);
}

void CgTextEditor::parentHierarchyChanged()
{
    // This also runs when a more distant ancestor changes, so an existing listener is kept instead
    // of being registered again.
    if (getParentComponent() == nullptr && ! isOnDesktop())
        glyphListener = nullptr;
    else if (glyphListener == nullptr)
        glyphListener = std::make_unique<GlyphListener> (*this);
}

//---- Behaviour

void CgTextEditor::setReadOnly (bool readOnly)
{
    settings.readOnly = readOnly;
    setWantsKeyboardFocus (! readOnly);
    // Called directly, as the component's enabled state hasn't changed; it sets the cursor and
    // repaints.
    enablementChanged();
}

void CgTextEditor::setMultiLine (bool multiLine, bool wordWrap)
{
    settings.multiLine = multiLine;
    // Wrapping needs several lines: (false, true) stores no wrapping, and a later (true, false)
    // doesn't bring it back.
    settings.wordWrap = multiLine && wordWrap;
    resized();
    repaintText();
}

void CgTextEditor::setCaretVisible (bool visible)
{
    settings.caretVisible = visible;
    setMouseCursor (visible ? juce::MouseCursor::IBeamCursor : juce::MouseCursor::NormalCursor);

    if (visible && editorMode == textEditing)
        startCaretTimer();
}

void CgTextEditor::setTextToShowWhenEmpty (const juce::String& text, juce::Colour colour)
{
    textToShowWhenEmpty = text;
    colourForTextWhenEmpty = colour;
}

void CgTextEditor::setInputRestrictions (int maxLength, const juce::String& allowed)
{
    // A negative length becomes 0, which means no limit. Text that is already there isn't
    // shortened.
    maxTextLength = std::max (0, maxLength);
    allowedCharacters = allowed;
}

void CgTextEditor::setColours (juce::Colour text, juce::Colour backgroundColour, juce::Colour highlight, juce::Colour outline,
                               juce::Colour highlightedText, juce::Colour shadow)
{
    setColour (textColourId, text);
    setColour (backgroundColourId, backgroundColour);
    setColour (highlightColourId, highlight);
    setColour (outlineColourId, outline);
    setColour (highlightedTextColourId, highlightedText);
    setColour (shadowColourId, shadow);
}

void CgTextEditor::setCaretColour (juce::Colour colour)
{
    setColour (caretColourId, colour);
    repaintCaret();
}

void CgTextEditor::enablementChanged()
{
    setMouseCursor (isReadOnly() ? juce::MouseCursor::NormalCursor : juce::MouseCursor::IBeamCursor);
    repaintAll();
}

void CgTextEditor::colourChanged()
{
    // Renderers' editors get here too, through the colours set in the constructor, and must leave
    // the component's state alone.
    if (isOnMessageThread())
        setOpaque (findColour (backgroundColourId).isOpaque());

    repaintAll();
}

void CgTextEditor::paint (juce::Graphics& g)
{
    // Only the surroundings of the canvas; the child view paints over this afterwards.
    g.fillAll (onScreenClearColour);
}
