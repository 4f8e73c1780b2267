#include <korvane3/products/type/format/ToolBarTextFormatter.h>
#include <widgetry/skin/SkinSelector.h>

using namespace Formatting;

static constexpr int rowHeight = 24, fieldWidth = 44;

ToolBarTextFormatter::ToolBarTextFormatter()
{
    setName ("Tool Bar Text Formatter");
    const auto groupOf = [this] (int widget) { return &*std::find_if (groups.begin(), groups.end(), [=] (auto& group) { return group.widget == widget; }); };
    const auto single = [&] (int widget, SkinImage picture)
    {
        const auto* group = groupOf (widget);
        return Slot { widget, { addIcon (group->name, picture, group), { group->fields.front(), fieldWidth } } };
    };

    slots = { { kWidgetFontSize, { addIcon ("Font Size", "Font_Size.png"_skin, nullptr), { &sizeChooser, 62 }, { &unitChooser, 44 } } },
              { kWidgetScale, { { nullptr, 14, "Font_width.png"_skin.in ("TzFonts") }, { &scaleX, fieldWidth }, { &linker, 9 },
                                { nullptr, 14, "Font_height.png"_skin.in ("TzFonts") }, { &scaleY, fieldWidth } } },
              single (kWidgetTracking, "Font_Tracking.png"_skin), single (kWidgetKerning, "Font_Kerning.png"_skin),
              single (kWidgetLeading, "Font_Leading.png"_skin), single (kWidgetBaseline, "Font_Baseline.png"_skin),
              { kWidgetPosition, { addIcon ("Position", "Font_Position.png"_skin, groupOf (kWidgetPosition)), { nullptr, 12, {}, "x:" }, { &positionX, fieldWidth },
                                   { nullptr, 12, {}, "y:" }, { &positionY, fieldWidth } } },
              { kWidgetMargin, { addIcon ("Left Margin", "Font_margin_lft.png"_skin, groupOf (kWidgetMargin)), { &leftMargin, fieldWidth },
                                 addIcon ("Right Margin", "Font_margin_rt.png"_skin, groupOf (kWidgetMargin)), { &rightMargin, fieldWidth } } } };

    resetButton.setImages ({ "Reset_nor.png"_skin, "Reset_over.png"_skin });
    resetButton.setClickingTogglesState (false);
    resetButton.setMouseClickGrabsKeyboardFocus (false);
    resetButton.onClick = [this] { ResetActiveActtribute(); };
    addAndMakeVisible (resetButton);
    juce::Desktop::getInstance().addFocusChangeListener (this);
}

ToolBarTextFormatter::~ToolBarTextFormatter()    { juce::Desktop::getInstance().removeFocusChangeListener (this); }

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
            menu.addItem ("Reset", [bar = SafePointer (this), group] { if (bar != nullptr) bar->reset (*group); });
            menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (icon));
        };

    return { &icon, 22 };
}

void ToolBarTextFormatter::globalFocusChanged (juce::Component*)
{
    const auto hasFocus = [] (auto* field) { return field->hasKeyboardFocus (true); };
    const auto found = std::find_if (groups.begin(), groups.end(), [&] (auto& group) { return std::any_of (group.fields.begin(), group.fields.end(), hasFocus); });

    if (found != groups.end())
        activeAttribute = &*found;

    resetButton.setEnabled (found != groups.end());
    resetButton.setTooltip (found != groups.end() ? juce::String ("Reset ") + found->name : juce::String());
}

void ToolBarTextFormatter::ResetActiveActtribute()
{
    if (activeAttribute == nullptr)
        return;

    for (auto* field : activeAttribute->fields)
        field->hideEditor (true);

    reset (*activeAttribute);
}

void ToolBarTextFormatter::resized()
{
    constexpr int margin = 10, gap = 2, resetWidth = 14;
    const int right = getWidth() - margin - resetWidth;
    juce::Point at (margin, 4);
    gaps.clear();
    separators.clear();

    for (const auto& slot : slots)
    {
        const int width = std::accumulate (slot.pieces.begin(), slot.pieces.end(), 0, [] (int sum, auto& piece) { return sum + piece.width + gap; });

        if (isRequired (slot.widgets) && at.x > margin && at.x + width > right)
            at = { margin, at.y + rowHeight };

        for (const auto& piece : slot.pieces)
        {
            const bool isShown = isRequired (slot.widgets) && (piece.control != &unitChooser || isRequired (kWidgetSizeUnit));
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

            at.x += isShown ? piece.width + gap : 0;
        }

        if (isRequired (slot.widgets))
            separators.push_back (std::exchange (at, at.translated (12, 0)).translated (4, 0));
    }

    resetButton.setBounds (right + 4, at.y + 1, resetWidth, resetWidth);
    neededHeight = at.y - 4 + rowHeight + 1;
    repaint();
}

void ToolBarTextFormatter::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getVideoPlayerInnerComBackgroundColour());
    g.setColour (skin.getVideoPlayerInBorderColour());
    g.drawRect (getLocalBounds());

    for (int y = rowHeight; y < getHeight() - 1; y += rowHeight)
        g.fillRect (0, y, getWidth(), 1);

    for (const auto at : separators)
        g.fillRect (at.x, at.y - 3, 1, rowHeight - 1);

    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (12));

    for (const auto& [piece, place] : gaps)
        if (piece.letter != nullptr)
            g.drawText (piece.letter, place, juce::Justification::centredRight, false);
        else
            g.drawImageAt (piece.picture, place.getX(), place.getY());
}
