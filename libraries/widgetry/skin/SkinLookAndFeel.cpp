/*
 * Fills the toolkit's colour table from the skin and draws menus, tool tips, combo boxes, text
 * editors, tree boxes and table headings with the skin's colours and pictures. The table is taken
 * in the constructor and again at each change message from the skin selector, after which the
 * default look-and-feel tells the windows. Some methods read that table through findColour, others
 * ask the selector while they paint. Where one method measures and another draws, as for tool tips
 * and combo boxes, both build on the same helper and must go on doing so.
 */
#include <widgetry/skin/SkinLookAndFeel.h>
#include <widgetry/skin/FinePictures.h>
#include <widgetry/skin/SecondClick.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

using namespace juce;

static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

SkinLookAndFeel::SkinLookAndFeel()
{
    takeColours();
    theSkin().addChangeListener (this);
}

SkinLookAndFeel::~SkinLookAndFeel()
{
    // At shutdown the selector may be gone before this object. Asking without creating keeps a new
    // one from being made just to leave its list of listeners.
    if (auto* skin = SkinSelector::getInstanceWithoutCreating())
        skin->removeChangeListener (this);
}

std::unique_ptr<LowLevelGraphicsContext> SkinLookAndFeel::createGraphicsContext (const Image& target, Point<int> origin,
                                                                                 const RectangleList<int>& clip)
{
    return createFineGraphicsContext (target, origin, clip);
}

void SkinLookAndFeel::changeListenerCallback (ChangeBroadcaster*)
{
    takeColours();

    // Each object of this class, derived ones included, listens and renews its own colours. Only
    // the default one passes the change on, or the windows would get it once for each object.
    if (this != &getDefaultLookAndFeel())
        return;

    // A window may close itself or others while it handles the change. Counting down and testing
    // each pointer copes with that, since the toolkit answers null for an index past the end.
    for (int i = Desktop::getInstance().getNumComponents(); --i >= 0;)
        if (auto* window = Desktop::getInstance().getComponent (i))
            window->sendLookAndFeelChange();
}

void SkinLookAndFeel::takeColours()
{
    // Pairs a colour id of the toolkit with the skin's colour for it. An id that is neither here
    // nor in the calls below keeps the colour LookAndFeel_V2 gave it, whatever the skin.
    const std::pair<int, SkinColour> skinned[] =
    {
        { TextEditor::textColourId,                 SkinColour::SearchTextColour },
        { TextEditor::backgroundColourId,           SkinColour::SearchBackgroundColour },
        { TextEditor::highlightColourId,            SkinColour::SearchHighLightColour },
        { TextEditor::outlineColourId,              SkinColour::SearchBorderColour },
        { TextEditor::focusedOutlineColourId,       SkinColour::KeyboardFocusRingColour },
        { CaretComponent::caretColourId,            SkinColour::CaretColour },
        { Label::textColourId,                      SkinColour::LabelTextColour },
        { Label::textWhenEditingColourId,           SkinColour::LabelTextColour },
        { ComboBox::backgroundColourId,             SkinColour::ComboboxBackgroundColour },
        { ComboBox::outlineColourId,                SkinColour::ComboboxOutlineColour },
        { ComboBox::textColourId,                   SkinColour::LabelTextColour },
        { PopupMenu::backgroundColourId,            SkinColour::PopUpMenuBackgroundColour },
        { PopupMenu::textColourId,                  SkinColour::PopUpMenuTextColour },
        { PopupMenu::headerTextColourId,            SkinColour::PopUpMenuTextColour },
        { PopupMenu::highlightedBackgroundColourId, SkinColour::PopUpMenuBackgroundHighlightColour },
        { PopupMenu::highlightedTextColourId,       SkinColour::PopUpMenuHighlightTextColour },
        { ScrollBar::backgroundColourId,            SkinColour::ScrollBarBackgroundColour },
        { TooltipWindow::backgroundColourId,        SkinColour::ToolTipBackgroundColour },
        { TooltipWindow::textColourId,              SkinColour::ToolTipTextColour },
        { ListBox::backgroundColourId,              SkinColour::BrowserBackgroundColour },
        { ListBox::outlineColourId,                 SkinColour::OutlineBorderColour },
        { ListBox::textColourId,                    SkinColour::BrowserNormalTextColour },
        { DirectoryContentsDisplayComponent::textColourId,            SkinColour::BrowserNormalTextColour },
        { DirectoryContentsDisplayComponent::highlightColourId,       SkinColour::BrowserBackgroundHighlightColour },
        { DirectoryContentsDisplayComponent::highlightedTextColourId, SkinColour::BrowserSelectedTextColour },
        { FileChooserDialogBox::titleTextColourId,  SkinColour::DialogboxTextColour },
        { FileBrowserComponent::currentPathBoxTextColourId,       SkinColour::LabelTextColour },
        { FileBrowserComponent::currentPathBoxBackgroundColourId, SkinColour::ComboboxBackgroundColour },
        { FileBrowserComponent::filenameBoxTextColourId,          SkinColour::SearchTextColour },
        { FileBrowserComponent::filenameBoxBackgroundColourId,    SkinColour::SearchBackgroundColour },
        { TreeView::linesColourId,                  SkinColour::LinesDrawnColour },
        { Slider::backgroundColourId,               SkinColour::ProgressBarBgColour },
        { Slider::thumbColourId,                    SkinColour::BrowserBackgroundHighlightColour },
        { Slider::textBoxTextColourId,              SkinColour::LabelTextColour },
        { Slider::textBoxBackgroundColourId,        SkinColour::LabelBackgroundColour },
        { Slider::textBoxHighlightColourId,         SkinColour::LabelHighLightColour },
        { Slider::textBoxOutlineColourId,           SkinColour::LabelBorderColour },
        { ToggleButton::textColourId,               SkinColour::DialogboxTextColour },
        { GroupComponent::textColourId,             SkinColour::DialogboxTextColour },
        { GroupComponent::outlineColourId,          SkinColour::PrefTabComInnerLineColour },
        { ResizableWindow::backgroundColourId,      SkinColour::DialogboxBackgroundColour },
        { DocumentWindow::textColourId,             SkinColour::DialogWindowTitleTextColour },
        { AlertWindow::backgroundColourId,          SkinColour::DialogboxBackgroundColour },
        { AlertWindow::textColourId,                SkinColour::DialogboxTextColour },
        { AlertWindow::outlineColourId,             SkinColour::PanelBorderColour }
    };

    for (auto& [id, colour] : skinned)
        setColour (id, theSkin().getColour (colour));

    // These two are the same in every skin: selected text is white, and the transparent shadow
    // leaves editors without one.
    setColour (TextEditor::highlightedTextColourId, Colours::white);
    setColour (TextEditor::shadowColourId, Colours::transparentBlack);
    setColour (HyperlinkButton::textColourId, theSkin().getHyperlinkButtonColour());

    // The toolkit finds a typeface for its placeholder only while it isn't told that the placeholder is one.
    const auto& typeface = theSkin().getFontType();
    setDefaultSansSerifTypefaceName (typeface != Font::getDefaultSansSerifFontName() ? typeface : String());
}

//---- Menus and tool tips

SkinLookAndFeel::MenuColours SkinLookAndFeel::getMenuColours() const
{
    // besideHighlight isn't given here, so it keeps its default of 2.
    return { SkinColour::PopUpMenuBackgroundColour, SkinColour::PopUpMenuBorderColour, SkinColour::PopUpMenuTextColour,
             SkinColour::PopUpMenuBackgroundHighlightColour, SkinColour::PopUpMenuHighlightTextColour };
}

Font SkinLookAndFeel::getPopupMenuFont()    { return theSkin().getFont (13.0f); }

void SkinLookAndFeel::getIdealPopupMenuItemSize (const String& text, bool isSeparator, int standardHeight, int& width, int& height)
{
    constexpr int usualHeight = 20;
    // Only a text row without a set height gets the 20: 0 becomes 20, while 24 stays 24. A
    // separator's height goes through unchanged, so that the base class chooses it.
    LookAndFeel_V2::getIdealPopupMenuItemSize (text, isSeparator, standardHeight > 0 || isSeparator ? standardHeight : usualHeight,
                                               width, height);
}

void SkinLookAndFeel::preparePopupMenuWindow (Component& menu)    { SecondClick::swallowAfter (menu); }

void SkinLookAndFeel::drawPopupMenuBackground (Graphics& g, int width, int height)
{
    // Both colours come through getMenuColours(), so a derived class changes the menu by
    // overriding that alone. The border is drawn last, over the filling, one pixel wide.
    g.fillAll (theSkin().getColour (getMenuColours().background));
    g.setColour (theSkin().getColour (getMenuColours().border));
    g.drawRect (0, 0, width, height);
}

void SkinLookAndFeel::drawPopupMenuItem (Graphics& g, const Rectangle<int>& area, bool isSeparator, bool isActive, bool isHighlighted,
                                         bool isTicked,
                                         bool hasSubMenu, const String& text, const String& shortcut, const Drawable* icon,
                                         const Colour* textColour)
{
    const auto colours = getMenuColours();

    if (isSeparator)
    {
        // A dark line with a light one right below it looks engraved, on dark and light
        // backgrounds alike, so no skin colour is needed. In a row 10 high from y = 0 they lie at
        // 5 and 6.
        const auto groove = area.reduced (5, 0).withTop (area.getCentreY()).withHeight (1);
        g.setColour (Colours::black.withAlpha (0.2f));
        g.fillRect (groove);
        g.setColour (Colours::white.withAlpha (0.4f));
        g.fillRect (groove.translated (0, 1));
        return;
    }

    // An item that can't be chosen isn't lit under the mouse; the text colour below follows the
    // same condition.
    if (isHighlighted && isActive)
    {
        g.setColour (theSkin().getColour (colours.highlight));
        g.fillRect (area.reduced (colours.besideHighlight, 0));
    }

    // An item's own colour goes before the skin's, but gives way to the highlighted text colour
    // while the row is lit, so that it can be read on the highlight. Inactive items keep their
    // colour at 60 % of its opacity.
    const auto own = textColour != nullptr ? *textColour : theSkin().getColour (colours.text);
    g.setColour ((isHighlighted && isActive ? theSkin().getColour (colours.highlightedText)
                                            : own).withMultipliedAlpha (isActive ? 1.0f : 0.6f));

    const auto font = getPopupMenuFont();
    const auto height = (float) area.getHeight();
    auto r = area;
    // The column for icon or tick is cut off even when the item has neither, so that all texts of
    // a menu start at the same x. A row 20 high has a column of 25.
    const auto mark = r.removeFromLeft (area.getHeight() * 5 / 4).toFloat();
    g.setFont (font);

    // An icon without text may use the whole row instead of the narrow column. An icon also goes
    // before the tick: a ticked item that has one shows only the icon.
    if (icon != nullptr)
        icon->drawWithin (g, text.isEmpty() ? area.reduced (10, 2).toFloat() : mark.reduced (2), RectanglePlacement::centred,
                          isActive ? 1.0f : 0.6f);
    else if (isTicked)
    {
        // Scaled to the height of the capital letters' line, with its proportions kept, so the
        // tick grows with the font and not with the row.
        const auto tick = getTickShape (1.0f);
        g.fillPath (tick, tick.getTransformToScaleToFit (mark.withSizeKeepingCentre (mark.getWidth() - 4, font.getAscent()), true));
    }

    if (hasSubMenu)
    {
        Path arrow;
        // All measures are parts of the row's height. At a height of 20 the arrow starts 12 from
        // the right edge, reaches from 6 to 14 down the row and has its tip 6 from the edge.
        const auto x = (float) area.getRight() - height * 0.6f;
        const auto y = (float) area.getY();
        arrow.addTriangle (x, y + height * 0.3f, x, y + height * 0.7f, x + height * 0.3f, y + height * 0.5f);
        g.fillPath (arrow);
    }

    // Long texts are first squeezed to as little as 70 % of their width, and only then cut short.
    g.drawFittedText (text, r.withTrimmedRight (4), Justification::centredLeft, 1, 0.7f);

    if (shortcut.isNotEmpty())
    {
        g.setFont (font.withHeight (font.getHeight() * 0.75f));
        g.drawText (shortcut, r.withTrimmedRight (8), Justification::centredRight);
    }
}

// Measuring and drawing both call this with the same text. If one of them laid the text out
// differently, the window wouldn't fit what is drawn in it. The text colour is part of the layout,
// so drawTooltip doesn't set one.
static TextLayout layoutTooltip (const String& text)
{
    constexpr int mostLetters = 5000;    // many tips are texts of strangers, of any length
    AttributedString tip;
    tip.setJustification (Justification::centredLeft);
    tip.append (text.substring (0, mostLetters), theSkin().getFont (13.0f), theSkin().getToolTipTextColour());
    TextLayout layout;
    // Lines are at most 400 wide and broken at about equal lengths, so that no single word is left
    // on the last one.
    layout.createLayoutWithBalancedLineLengths (tip, 400.0f);
    return layout;
}

Rectangle<int> SkinLookAndFeel::getTooltipBounds (const String& text, Point<int> at, Rectangle<int> parentArea)
{
    const auto layout = layoutTooltip (text);
    // Rounded up, as a box even a fraction too small would cut the text. What is added leaves 7 at
    // each side and 4 above and below, because drawTooltip centres the layout: 100.2 by 15.5
    // becomes 115 by 24.
    const auto width = roundToInt (std::ceil (layout.getWidth())) + 14, height = roundToInt (std::ceil (layout.getHeight())) + 8;
    // The tip goes to the side of the pointer with more room. With the pointer at x = 900 in a
    // parent from 0 to 1000, a tip 115 wide starts at 900 - 115 - 12 = 773. A tip that still
    // sticks out is moved inside.
    return Rectangle<int> (at.x > parentArea.getCentreX() ? at.x - width - 12 : at.x + 24,
                           at.y > parentArea.getCentreY() ? at.y - height - 6 : at.y + 6, width, height).constrainedWithin (parentArea);
}

void SkinLookAndFeel::drawTooltip (Graphics& g, const String& text, int width, int height)
{
    const auto layout = layoutTooltip (text);
    g.fillAll (findColour (TooltipWindow::backgroundColourId));
    const auto centre = Rectangle<int> (width, height).toFloat().getCentre();
    layout.draw (g, Rectangle<float> (layout.getWidth(), layout.getHeight()).withCentre (centre));
}

//---- Combo boxes and text editors

namespace
{
    // Shows the whole choice when the box is too narrow for it.
    struct ComboBoxText : Label
    {
        // A tip that was set for the label goes first; without one the text itself is the tip.
        String getTooltip() override
        {
            const auto own = Label::getTooltip();
            return own.isNotEmpty() ? own : getText();
        }
    };

    // Chooses the pictures by the height of the box: 21 takes the small set, 22 the one for
    // dialogs. Only the button at the right end has a lit picture. Drawing and placing the text
    // both go through here, so they agree on the set.
    struct ComboBoxStrip : SkinStrip
    {
        // Dialogs have a larger one.
        ComboBoxStrip (int height, bool isLit)
            : SkinStrip (height < 22 ? SkinStrip { "combo_left.png"_skin, "combo_tile.png"_skin,
                                                   isLit ? "combo_btn_over.png"_skin : "combo_btn_nor.png"_skin }
                                     : SkinStrip { "skinDialog_combo_left.png"_skin, "skinDialog_combo_tile.png"_skin,
                                                   isLit ? "skinDialog_combo_btn_over.png"_skin : "skinDialog_combo_btn_nor.png"_skin }) {}
    };
}

void SkinLookAndFeel::drawComboBox (Graphics& g, int width, int height, bool isDown, int, int, int, int, ComboBox& box)
{
    // The children are asked too, since the mouse and the keyboard focus may be on the text label
    // inside the box. A disabled box is never lit.
    const bool isLit = box.isEnabled() && (isDown || box.isMouseOver (true) || box.hasKeyboardFocus (true) || box.isPopupActive());
    const ComboBoxStrip strip (height, isLit);
    // Pictures keep their own height and are centred in the box: one 24 high in a box of 30 starts
    // at 3. A box lower than its picture gives a negative start, so that as much is lost above as
    // below.
    strip.drawAcross (g, { 0, (height - strip.end.getHeight()) / 2, width, strip.end.getHeight() }, box.isEnabled() ? 1.0f : 0.4f);
}

Font SkinLookAndFeel::getComboBoxFont (ComboBox& box)
{
    // Low boxes get smaller letters: a height of 20 allows 16 and so keeps 13, a height of 15
    // gives 12.
    return theSkin().getFont (jmin (13.0f, (float) box.getHeight() * 0.8f));
}

Label* SkinLookAndFeel::createComboBoxTextBox (ComboBox& box)
{
    // ComboBoxWithOwnText is no base of ComboBox. The cast finds it only in a class derived from
    // both, and gives null for any other box. Either way the new label belongs to the combo box
    // that asked for it.
    auto* own = dynamic_cast<ComboBoxWithOwnText*> (&box);
    return own != nullptr ? own->createTextBox().release() : new ComboBoxText();
}

void SkinLookAndFeel::positionComboBoxText (ComboBox& box, Label& label)
{
    const ComboBoxStrip strip (box.getHeight(), false);
    // The text ends where the button's picture begins, measured on the unlit one. The set depends
    // on the height, so this has to run again when the box changes its size.
    label.setBounds (box.getLocalBounds().withTrimmedRight (strip.end.getWidth()));
    label.setBorderSize ({ 0, 6, 0, 2 });
    label.setFont (getComboBoxFont (box));
}

// The toolkit's arrow is black.
Button* SkinLookAndFeel::createFileBrowserGoUpButton()
{
    // An upward arrow in a square of 100 by 100. Only the proportions count, because the button
    // scales the picture to its own size.
    Path path;
    path.addArrow ({ 50, 100, 50, 0 }, 40, 100, 50);
    DrawablePath arrow;
    arrow.setPath (path);
    arrow.setFill (theSkin().getLabelTextColour());
    auto button = std::make_unique<DrawableButton> ("up", DrawableButton::ImageOnButtonBackground);
    // The button makes its own copy, so the local arrow may end with this method. The button
    // itself goes to the caller.
    button->setImages (&arrow);
    return button.release();
}

void SkinLookAndFeel::drawTextEditorOutline (Graphics& g, int width, int height, TextEditor& editor)
{
    // A read-only editor can have the focus, for copying, but isn't shown as a place to type.
    const bool isFocused = editor.hasKeyboardFocus (true) && ! editor.isReadOnly();
    // Asked of the editor, so that a colour set on that one editor goes before the skin's.
    g.setColour (editor.findColour (isFocused ? TextEditor::focusedOutlineColourId : TextEditor::outlineColourId)
                       .withMultipliedAlpha (editor.isEnabled() ? 1.0f : 0.4f));
    g.drawRect (0, 0, width, height);

    // The text itself has no look of its own for this.
    if (! editor.isEnabled())
        g.fillAll (editor.findColour (TextEditor::backgroundColourId).withAlpha (0.6f));
}

//---- Lists and trees

void SkinLookAndFeel::drawTreeviewPlusMinusBox (Graphics& g, const Rectangle<float>& area, Colour, bool isOpen, bool isOver)
{
    // Turned into an Image once, as a SkinImage would fetch its picture anew for the width, the
    // height and the drawing.
    const Image image = isOpen ? "tree_minus.png"_skin : "tree_plus.png"_skin;
    // Kept at its own size and on whole pixels, since a place between pixels would blur it.
    const auto place = area.toNearestInt().withSizeKeepingCentre (image.getWidth(), image.getHeight());
    g.setOpacity (isOver ? 1.0f : 0.8f);
    g.drawImageAt (image, place.getX(), place.getY());
}

void SkinLookAndFeel::drawTableHeaderBackground (Graphics& g, TableHeaderComponent& header)
{
    // Without end pieces the middle one is stretched over the whole header.
    SkinStrip { {}, "tracklist_heading_toptile.png"_skin, {} }.drawStretched (g, header.getLocalBounds());
}

void SkinLookAndFeel::drawTableHeaderColumn (Graphics& g, TableHeaderComponent& header, const String& name, int, int width, int height,
                                             bool isOver, bool isDown, int flags)
{
    const Rectangle<int> area (width, height);
    const bool isSorted = (flags & (TableHeaderComponent::sortedForwards | TableHeaderComponent::sortedBackwards)) != 0;
    // A header without the property counts as not centred. Its sorted column then has the arrow
    // but isn't lit, unless the mouse is on it.
    const bool isCentred = header.getProperties()[centredHeadings], isLit = isOver || isDown || (isSorted && isCentred);

    if (isLit)
        SkinStrip { {}, "tracklist_heading_toptile_h.png"_skin, {} }.drawStretched (g, area);

    auto text = area.withTrimmedLeft (4).withTrimmedRight (4);

    if (isSorted)
    {
        // Cut from the text's area, so that a long name can't run under the arrow. A header 24
        // high gives up 15 pixels, in which the arrow is 12 wide and 7.2 high.
        const auto place = text.removeFromRight (height * 5 / 8).toFloat().withWidth ((float) height * 0.5f)
                               .withSizeKeepingCentre ((float) height * 0.5f, (float) height * 0.3f);
        const bool pointsUp = (flags & TableHeaderComponent::sortedForwards) != 0;
        Path arrow;
        // The first two points are the level base, the third is the tip: on top when sorted
        // forwards, at the bottom when backwards.
        arrow.addTriangle (place.getX(), pointsUp ? place.getBottom() : place.getY(), place.getRight(),
                           pointsUp ? place.getBottom() : place.getY(),
                           place.getCentreX(), pointsUp ? place.getY() : place.getBottom());
        g.setColour (Colours::white.withAlpha (0.6f));
        g.fillPath (arrow);
    }

    g.setColour (theSkin().getCatalogMgrOuterLineColour());
    // The line between columns comes after the lit picture, which would cover it.
    g.fillRect (width - 1, 2, 1, height - 2);
    g.setColour (isLit ? theSkin().getBrowserSelectedTextColour() : theSkin().getBrowserNormalTextColour());
    g.setFont (theSkin().getFont (13.0f));
    g.drawText (name, text, isCentred ? Justification::centred : Justification::centredLeft);
}
