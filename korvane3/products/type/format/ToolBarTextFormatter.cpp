/*
 * Lays out the number fields of a text in as many rows as the width demands, and offers resets by
 * group. The constructor describes the content once as slots made of pieces. resized() walks
 * through them, places the controls and records pictures, letters and separators, which paint()
 * then draws without measuring again. Changes of the keyboard focus choose the group that the
 * reset button acts on. Slots, menus and activeAttribute work with pointers into groups, so groups
 * must keep its elements in place.
 */
#include <korvane3/products/type/format/ToolBarTextFormatter.h>
#include <widgetry/skin/SkinSelector.h>

using namespace Formatting;

// Layout and painting share the row height, so the lines fall between the rows.
static constexpr int rowHeight = 24, fieldWidth = 40;

ToolBarTextFormatter::ToolBarTextFormatter()
{
    setName ("Tool Bar Text Formatter");
    // The result of the search is dereferenced unchecked: a widget passed here must have a group.
    const auto groupOf = [this] (int widget) { return &*std::find_if (groups.begin(), groups.end(),
                                                                      [=] (auto& group) { return group.widget == widget; }); };
    const auto single = [&] (int widget, SkinImage picture)
    {
        const auto* group = groupOf (widget);
        return Slot { widget, 84, { addIcon (group->name, picture, group), { group->fields.front(), fieldWidth } } };
    };

    const auto scalePicture = [] (SkinImage picture) { return Piece { nullptr, 15, 0, picture.in ("TzFonts"), nullptr, kWidgetScale }; };

    // The first slot appears if font size or scale is required, and its pieces then decide one by
    // one. Its width can be 0 because it always begins the first row, where no width is compared.
    slots = { { kWidgetFontSize | kWidgetScale, 0,
                { addIcon ("Font Size", "Font_Size.png"_skin, nullptr),
                  { &sizeChooser, 50, 2, {}, nullptr, kWidgetFontSize }, { &unitChooser, 35, 4, {}, nullptr, kWidgetSizeUnit },
                  scalePicture ("Font_width.png"_skin), { &scaleX, fieldWidth, 2, {}, nullptr, kWidgetScale },
                  { &linker, 9, 2, {}, nullptr, kWidgetScale },
                  scalePicture ("Font_height.png"_skin), { &scaleY, fieldWidth, 0, {}, nullptr, kWidgetScale } } },
              single (kWidgetTracking, "Font_Tracking.png"_skin), single (kWidgetKerning, "Font_Kerning.png"_skin),
              single (kWidgetLeading, "Font_Leading.png"_skin), single (kWidgetBaseline, "Font_Baseline.png"_skin),
              { kWidgetPosition, 150,
                { addIcon ("Position", "Font_Position.png"_skin, groupOf (kWidgetPosition)),
                  { nullptr, 12, 0, {}, "x:" }, { &positionX, fieldWidth, 2 },
                  { nullptr, 12, 0, {}, "y:" }, { &positionY, fieldWidth } }, 30 },
              { kWidgetMargin, 152,
                { addIcon ("Left Margin", "Font_margin_lft.png"_skin, groupOf (kWidgetMargin)), { &leftMargin, fieldWidth, 2 },
                  addIcon ("Right Margin", "Font_margin_rt.png"_skin, groupOf (kWidgetMargin)), { &rightMargin, fieldWidth } } } };

    resetButton.setImages ({ "Reset_nor.png"_skin, "Reset_over.png"_skin });
    resetButton.setClickingTogglesState (false);
    // If a click took the keyboard, globalFocusChanged() would find no group in focus and disable
    // this button.
    resetButton.setMouseClickGrabsKeyboardFocus (false);
    resetButton.onClick = [this] { ResetActiveActtribute(); };
    addAndMakeVisible (resetButton);
    juce::Desktop::getInstance().addFocusChangeListener (this);
}

// The desktop outlives this component and would go on calling it.
ToolBarTextFormatter::~ToolBarTextFormatter()    { juce::Desktop::getInstance().removeFocusChangeListener (this); }

// Without a group the icon is a mere label with a tip. It lives on the heap, so the reference in
// its callback holds while icons grows.
ToolBarTextFormatter::Piece ToolBarTextFormatter::addIcon (const char* tip, SkinImage picture, const Group* group)
{
    auto& icon = *icons.add (new KvImageToggleButton (tip));
    icon.setImages ({ picture.in ("TzFonts") });
    icon.setTooltip (tip);
    icon.setClickingTogglesState (false);
    icon.setWantsKeyboardFocus (false);
    addChildComponent (icon);

    if (group != nullptr)
        icon.onClick = [this, &icon, group]
        {
            juce::PopupMenu menu;
            // The menu may still be open when the bar goes. The group belongs to the bar, so the
            // bar is checked first.
            menu.addItem ("Reset", [bar = SafePointer (this), group] { if (bar != nullptr) bar->reset (*group); });
            menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (icon));
        };

    return { &icon, 22 };
}

// The test includes children, so a field whose editor is open counts as focused. When the focus
// goes elsewhere the button is disabled, but activeAttribute keeps the last group.
void ToolBarTextFormatter::globalFocusChanged (juce::Component*)
{
    const auto hasFocus = [] (auto* field) { return field->hasKeyboardFocus (true); };
    const auto found = std::find_if (groups.begin(), groups.end(),
                                     [&] (auto& group) { return std::any_of (group.fields.begin(), group.fields.end(), hasFocus); });

    if (found != groups.end())
        activeAttribute = &*found;

    resetButton.setEnabled (found != groups.end());
    resetButton.setTooltip (found != groups.end() ? juce::String ("Reset ") + found->name : juce::String());
}

void ToolBarTextFormatter::ResetActiveActtribute()
{
    if (activeAttribute == nullptr)
        return;

    // Open editors are closed before the values are reset. The focus this may move does not clear
    // activeAttribute, so it is still there for the last step.
    for (auto* field : activeAttribute->fields)
        field->hideEditor (true);

    reset (*activeAttribute);
}

void ToolBarTextFormatter::resized()
{
    constexpr int margin = 10, resetSize = 14, gapAfterSlot = 12;
    juce::Point at (margin, 4);
    gaps.clear();
    separators.clear();

    for (const auto& slot : slots)
    {
        const bool hasSlot = isRequired (slot.widgets);

        // A slot wraps as a whole, and one that begins a row gets no gap before it. With the whole
        // first slot shown, the next one is tried at 258: its 84 fit into a width of 342 and it
        // moves on to 268, while at 341 it goes to x 10 in the next row.
        if (hasSlot && at.x > margin)
            at = getWidth() < at.x + slot.width ? juce::Point (margin, at.y + rowHeight) : at.translated (slot.gapBefore, 0);

        // Slots that are not required are walked through too, as this is what hides their
        // controls.
        for (const auto& piece : slot.pieces)
        {
            const bool isShown = hasSlot && isRequired (piece.widgets);
            const juce::Rectangle place (at.x, at.y, piece.width, 16);

            if (piece.control != nullptr)
            {
                piece.control->setVisible (isShown);
                piece.control->setBounds (place);
            }
            else if (isShown)
            {
                gaps.emplace_back (piece, place);
            }

            at.x += isShown ? piece.width + piece.gapAfter : 0;
        }

        // The separator lies 10 past the last piece and the next slot is tried 12 past it: after
        // an end at 246 these are 256 and 258.
        if (hasSlot)
            separators.push_back (std::exchange (at, at.translated (gapAfterSlot, 0)).translated (10, 0));
    }

    resetButton.setBounds (getWidth() - margin - resetSize, at.y + 2, resetSize, resetSize);
    // One row needs 25 and two need 49. The height is only reported, so GetHeight() is right once
    // the width has been set.
    neededHeight = at.y - 4 + rowHeight + 1;
    repaint();
}

void ToolBarTextFormatter::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getVideoPlayerInnerComBackgroundColour());
    g.setColour (skin.getVideoPlayerInBorderColour());
    g.drawRect (getLocalBounds());

    // The last row gets no line below it: at a height of 49 only y = 24 is drawn.
    for (int y = rowHeight; y < getHeight() - 1; y += rowHeight)
        g.fillRect (0, y, getWidth(), 1);

    // Each separator is two lines side by side in different colours. They start 3 above the
    // content and are 23 high, which keeps them clear of the lines between rows.
    for (const auto at : separators)
        g.fillRect (at.x, at.y - 3, 1, rowHeight - 1);

    g.setColour (skin.getPrefTabComOuterLineColour());

    for (const auto at : separators)
        g.fillRect (at.x + 1, at.y - 3, 1, rowHeight - 1);

    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (12));

    for (const auto& [piece, place] : gaps)
        if (piece.letter != nullptr)
            g.drawText (piece.letter, place, juce::Justification::centredRight, false);
        else
            g.drawImageAt (piece.picture, place.getRight() - piece.picture.getWidth(), place.getY());
}
