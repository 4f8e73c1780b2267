// Draws the toolkit's controls from the skin. Colours and pictures follow when another skin is chosen, and every window is
// drawn anew; nobody has to make another look-and-feel.
#pragma once

#include <toolkit/toolkit.h>
#include <widgetry/skin/SkinColours.h>

// A combo box that brings the part with its text.
struct ComboBoxWithOwnText
{
    virtual ~ComboBoxWithOwnText() = default;
    // SkinLookAndFeel calls this when the box needs its label, which can happen again after a
    // change of look, so each call has to make a new one. It must not be null.
    virtual std::unique_ptr<juce::Label> createTextBox() = 0;
};

// What isn't overridden here looks as in LookAndFeel_V2. ChangeListener is a private base, so only
// the class itself can register its objects with the selector.
class SkinLookAndFeel : public juce::LookAndFeel_V2, juce::ChangeListener
{
public:
    SkinLookAndFeel();
    ~SkinLookAndFeel() override;

    // A property of check boxes: how high their captions are written, in place of 13.
    static constexpr const char* captionHeight = "captionHeight";

    // A property of table headers: true puts the names in the middle of their columns, and lights the one that is sorted.
    static constexpr const char* centredHeadings = "centredHeadings";

    // Replaces the toolkit's renderer for painting into an image; the target, origin and clip are
    // handed on unchanged.
    std::unique_ptr<juce::LowLevelGraphicsContext> createGraphicsContext (const juce::Image&, juce::Point<int> origin,
                                                                          const juce::RectangleList<int>& clip) override;

    void drawScrollbarButton (juce::Graphics&, juce::ScrollBar&, int width, int height, int direction, bool isVertical, bool isOver,
                              bool isDown) override;
    void drawScrollbar (juce::Graphics&, juce::ScrollBar&, int x, int y, int width, int height, bool isVertical,
                        int thumbStart, int thumbSize, bool isOver, bool isDown) override;
    int getDefaultScrollbarWidth() override;
    int getScrollbarButtonSize (juce::ScrollBar&) override;

    // Position, minimum and maximum are already pixels along the slider, while drawRotarySlider
    // gets a proportion from 0 to 1 and angles in radians.
    void drawLinearSlider (juce::Graphics&, int x, int y, int width, int height, float position, float minimum, float maximum,
                           juce::Slider::SliderStyle, juce::Slider&) override;
    void drawRotarySlider (juce::Graphics&, int x, int y, int width, int height, float proportion, float startAngle, float endAngle,
                           juce::Slider&) override;
    // The toolkit keeps the ends of the track this far inside the slider, so it has to agree with
    // the size of the thumb that is drawn.
    int getSliderThumbRadius (juce::Slider&) override;

    void drawToggleButton (juce::Graphics&, juce::ToggleButton&, bool isOver, bool isDown) override;
    void drawButtonBackground (juce::Graphics&, juce::Button&, const juce::Colour&, bool isOver, bool isDown) override;
    void drawButtonText (juce::Graphics&, juce::TextButton&, bool isOver, bool isDown) override;
    juce::Font getTextButtonFont (juce::TextButton&, int buttonHeight) override;

    // The toolkit takes a progress below 0, or of 1 and more, as work whose length isn't known.
    void drawProgressBar (juce::Graphics&, juce::ProgressBar&, int width, int height, double progress, const juce::String&) override;
    void drawTreeviewPlusMinusBox (juce::Graphics&, const juce::Rectangle<float>& area, juce::Colour, bool isOpen, bool isOver) override;
    void drawTextEditorOutline (juce::Graphics&, int width, int height, juce::TextEditor&) override;
    // Left empty so that the base class doesn't draw its lines. The corner can still be dragged.
    void drawCornerResizer (juce::Graphics&, int, int, bool, bool) override {}

    // The size includes the margins and comes back to drawTooltip as width and height.
    juce::Rectangle<int> getTooltipBounds (const juce::String&, juce::Point<int> screenPosition, juce::Rectangle<int> parentArea) override;
    void drawTooltip (juce::Graphics&, const juce::String&, int width, int height) override;

    void preparePopupMenuWindow (juce::Component& menu) override;
    void drawPopupMenuBackground (juce::Graphics&, int width, int height) override;
    void drawPopupMenuItem (juce::Graphics&, const juce::Rectangle<int>& area, bool isSeparator, bool isActive, bool isHighlighted,
                            bool isTicked,
                            bool hasSubMenu, const juce::String& text, const juce::String& shortcut, const juce::Drawable*,
                            const juce::Colour*) override;
    // Serves the measuring in the base class as well as the drawing, so a derived class that
    // overrides it changes both together.
    juce::Font getPopupMenuFont() override;
    // Room on every side between the menu's edge and its items. The border line of
    // drawPopupMenuBackground lies in it.
    int getPopupMenuBorderSize() override    { return 4; }
    void getIdealPopupMenuItemSize (const juce::String&, bool isSeparator, int standardHeight, int& width, int& height) override;

    // The four numbers without names are the toolkit's place for the arrow button. They aren't
    // used, because the strip brings the button as its right end.
    void drawComboBox (juce::Graphics&, int width, int height, bool isDown, int, int, int, int, juce::ComboBox&) override;
    juce::Font getComboBoxFont (juce::ComboBox&) override;
    juce::Label* createComboBoxTextBox (juce::ComboBox&) override;
    void positionComboBoxText (juce::ComboBox&, juce::Label&) override;

    juce::Font getAlertWindowTitleFont() override;
    juce::Font getAlertWindowMessageFont() override;
    juce::Font getAlertWindowFont() override;
    int getAlertWindowButtonHeight() override    { return 21; }
    // One width for each button, in the order of the buttons.
    juce::Array<int> getWidthsForTextButtons (juce::AlertWindow&, const juce::Array<juce::TextButton*>&) override;
    void drawAlertBox (juce::Graphics&, juce::AlertWindow&, const juce::Rectangle<int>& textArea, juce::TextLayout&) override;

    juce::AttributedString createFileChooserHeaderText (const juce::String& title, const juce::String& instructions) override;
    void fillResizableWindowBackground (juce::Graphics&, int width, int height, const juce::BorderSize<int>&,
                                        juce::ResizableWindow&) override;
    // The preview may be null, as a file browser need not have one.
    void layoutFileBrowserComponent (juce::FileBrowserComponent&, juce::DirectoryContentsDisplayComponent*, juce::FilePreviewComponent*,
                                     juce::ComboBox* path, juce::TextEditor* name, juce::Button* goUp) override;
    // The icon may be null, for instance while it is still being loaded. Size and time arrive as
    // finished texts.
    void drawFileBrowserRow (juce::Graphics&, int width, int height, const juce::File&, const juce::String& name, juce::Image* icon,
                             const juce::String& size, const juce::String& time, bool isFolder, bool isSelected, int index,
                             juce::DirectoryContentsDisplayComponent&) override;
    juce::Button* createFileBrowserGoUpButton() override;

    void drawTableHeaderBackground (juce::Graphics&, juce::TableHeaderComponent&) override;
    void drawTableHeaderColumn (juce::Graphics&, juce::TableHeaderComponent&, const juce::String& name, int columnId, int width, int height,
                                bool isOver, bool isDown, int flags) override;

protected:
    // Holds the names of skin colours, not the colours. They are looked up at each painting, so a
    // menu follows a change of skin without being told.
    struct MenuColours
    {
        SkinColour background, border, text, highlight, highlightedText;
        // Left free on both sides of the highlight: with 2, a row 100 wide is lit over 96.
        int besideHighlight = 2;                      // pixels
    };
    // Background, border and items all ask this while they draw, so overriding it is enough for
    // menus in other colours.
    virtual MenuColours getMenuColours() const;

    // A round mark says that only one of several can be chosen, a square one that each can.
    virtual bool looksLikeRadioButton (const juce::ToggleButton&) const;

private:
    // Sets each listed id again at every change of skin. A colour that someone else has set on
    // this object for one of them lasts only until then; set it on the component instead.
    void takeColours();
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
};
