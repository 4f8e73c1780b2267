/*
 * Arranges and paints the formatting panel and ties its buttons to messages. What is visible is
 * decided in resized(): it hides the children, then stacks the size row, the groups and the
 * buttons of the advanced panels downwards, noting captions and lines for paint() on the way. A
 * press on one of those buttons tells the listener first and then lets its panel cover the rest,
 * until that panel's onClose. Messages of the advanced panels go out through the formatter, which
 * enters itself as their sender.
 */
#include <korvane3/products/type/format/TextFormatter.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

using namespace Formatting;

static constexpr int groupHeight = 45, edge = 6, fieldWidth = 40, sizeWidth = 35, fieldHeight = 16;

// Showing belongs to placing, because resized() has hidden the children before: what no layout
// step places stays hidden.
static void place (juce::Component& control, juce::Rectangle<int> bounds)
{
    control.setBounds (bounds);
    control.setVisible (true);
}

TextFormatter::TextFormatter()
    : advanced { { ArrowButton ("Power Scale"), kWidgetPowerScale, kPowerScaleOpened, powerScaler },
                 { ArrowButton ("Jumble"), kWidgetJumble, kJumbleOpened, jumble },
                 { ArrowButton ("Over Under"), kWidgetOverUnder, kOverUnderOpened, overUnder } }
{
    setName ("Text Formatter");
    twirlie.setImages ({ "arrow_normal.png"_skin, {}, "arrow_over.png"_skin }, { "arrow_down.png"_skin });
    twirlie.setWantsKeyboardFocus (false);
    twirlie.onClick = [this] { resized(); };
    addChildComponent (twirlie);

    // The buttons are made in the order of the groups, and resized() pairs the two by index. The
    // handlers may keep a reference to their group, as the vector is const and its elements never
    // move.
    for (const auto& group : groups)
    {
        auto& button = *resetButtons.add (new KvImageToggleButton (juce::String ("Reset") + group.name));
        button.setImages ({ "Reset_nor.png"_skin, "Reset_over.png"_skin });
        button.setTooltip ("Reset");
        button.setClickingTogglesState (false);
        button.setMouseClickGrabsKeyboardFocus (false);
        button.onClick = [this, &group] { reset (group); };
        addChildComponent (button);
    }

    for (auto& option : advanced)
    {
        option.button.setMouseClickGrabsKeyboardFocus (false);

        option.button.onClick = [this, &option]
        {
            // The message is synchronous, so the listener has begun its trial and set the limits
            // of the scale before the panel appears.
            sendMessage (option.opened);
            ChangeAdvancedOptionVisiblility (&option.panel);
        };

        option.panel.onMessage = [this] (FormatterMessage message)
        {
            // The listener reads its values from the sender, which has to be the formatter and not
            // the small panel.
            message.sender = this;
            sendSynchronousChangeMessage (message);
        };

        option.panel.onClose = [this] { ChangeAdvancedOptionVisiblility (nullptr); };
        addChildComponent (option.button);
        addChildComponent (option.panel);
    }
}

void TextFormatter::ChangeAdvancedOptionVisiblility (AdvancedPanel* shown)
{
    shownPanel = shown;
    jumble.Reset();
    jumble.showsRotation = isRequired (kWidgetRotation);
    resized();
}

void TextFormatter::ClearAdvancedFormatting()
{
    ChangeAdvancedOptionVisiblility (nullptr);
    powerScaler.SetScaleFactor (100);
}

void TextFormatter::SetBoundingBoxMode (bool enable, bool enableKerning)
{
    FormatValues::SetBoundingBoxMode (enable, enableKerning);
    twirlie.setEnabled (enable);
}

//---- Layout

int TextFormatter::layOutSize()
{
    const int right = getWidth() - edge;
    // With both size and scales required, the scales fold away behind the twirlie and open in a
    // second row at 45, which makes the group 65 high. Scales alone need no twirlie, stand at 25
    // and take 45. With neither, the height is 0 and the first group starts at the top.
    const bool hasSize = isRequired (kWidgetFontSize), hasBoth = hasSize && isRequired (kWidgetScale);
    const bool showsScales = isRequired (kWidgetScale) && (! hasBoth || twirlie.getToggleState());
    const int scalesY = hasBoth ? 45 : 25, unitWidth = isRequired (kWidgetSizeUnit) ? sizeWidth + edge : 0;

    if (! hasSize && ! showsScales)
        return 0;

    captions.push_back ({ "Font Size", { hasBoth ? 22 : 7, 4, 80, 15 } });

    if (hasBoth)
        place (twirlie, { 7, 4, 10, 15 });

    if (hasSize)
        place (sizeChooser, { right - unitWidth - 50, 25, 50, 15 });

    if (hasSize && unitWidth > 0)
        place (unitChooser, { right - sizeWidth, 25, sizeWidth, 15 });

    if (! showsScales)
        return groupHeight;

    // Placed from right to left, each from its neighbour: at a width of 130, scaleY starts at 89,
    // the linker at 77 and scaleX at 39.
    place (scaleY, { right - sizeWidth, scalesY, sizeWidth, fieldHeight });
    place (linker, { scaleY.getX() - 12, scalesY + 1, 9, 14 });
    place (scaleX, { linker.getX() - 3 - sizeWidth, scalesY, sizeWidth, fieldHeight });
    return scalesY + 20;
}

int TextFormatter::layOut (const Group& group, juce::Button& resetButton, int y)
{
    const juce::Rectangle field (getWidth() - edge - fieldWidth, y + 23, fieldWidth, fieldHeight);
    const auto explain = [&] (const char* text, juce::Rectangle<int> of)
    {
        // The caption gets the field's own size, 44 pixels further left, and is aligned right, so
        // its text ends 4 pixels before the field.
        captions.push_back ({ text, of.translated (-fieldWidth - 4, 0), juce::Justification::centredRight });
    };

    captions.push_back ({ group.widget == kWidgetRotation ? "Rotator" : group.name, { 7, y + 4, 80, 15 } });
    place (resetButton, { getWidth() - edge - 14, y + 5, 14, 14 });
    // Takes the last field of the group, so a group must have at least one. Positions get their
    // second field to the left of it; margins are placed anew below.
    place (*group.fields.back(), field);

    if (group.widget == kWidgetPosition)
        place (positionX, field.translated (-fieldWidth - edge, 0));

    if (group.widget == kWidgetRotation)
        explain ("Angle", field);

    if (group.widget != kWidgetMargin)
        return groupHeight;

    // The margins stand one above the other, at y + 20 and y + 42. The lower one ends at y + 58,
    // hence the 20 pixels added to the usual 45.
    place (leftMargin, field.translated (0, -3));
    place (rightMargin, leftMargin.getBounds().translated (0, fieldHeight + edge));
    explain ("Left", leftMargin.getBounds());
    explain ("Right", rightMargin.getBounds());
    return groupHeight + 20;
}

void TextFormatter::resized()
{
    for (auto* child : getChildren())
        child->setVisible (child == shownPanel);

    captions.clear();
    separators.clear();
    rotationY.reset();
    repaint();

    if (shownPanel != nullptr)
    {
        shownPanel->setBounds (getLocalBounds().reduced (1));
        // Called outright, because setBounds() calls resized() only when the size changes, and the
        // panel may have to arrange itself anew at the same size.
        return shownPanel->resized();
    }

    int y = layOutSize();

    // The index advances in the initializer of the if, also for groups that aren't required;
    // otherwise the later groups would get the wrong reset buttons.
    for (int i = 0; const auto& group : groups)
        if (auto& resetButton = *resetButtons[i++]; isRequired (group.widget))
        {
            const bool isRotation = group.widget == kWidgetRotation;
            separators.push_back ({ y, ! isRotation });

            if (isRotation)
                rotationY = y;

            y += layOut (group, resetButton, y);
        }

    for (auto& option : advanced)
        if (isRequired (option.widget))
        {
            separators.push_back ({ y, false });
            // A button is 21 high in a step of 22, which leaves one row free for the thin line
            // that paint() draws just above the next y.
            place (option.button, { 1, std::exchange (y, y + 22), getWidth() - 2, 21 });
        }

    neededHeight = y + 1;
}

void TextFormatter::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getRemixer_ToolbarBg());

    for (const auto& [y, isThick] : separators)
    {
        g.setColour (isThick ? skin.getPreviewPanelBackgroundColour() : skin.getLabelBackgroundColour());
        // Both kinds of line end just above y: a thick one fills y - 2 and y - 1, a thin one only
        // y - 1.
        g.fillRect (2, isThick ? y - 2 : y - 1, getWidth() - 4, isThick ? 2 : 1);
    }

    if (rotationY)
    {
        const juce::Image band = "HeadingBg_21.png"_skin;
        drawTiled (g, band, { 2, *rotationY, getWidth() - 4, band.getHeight() });
        g.fillRect (2, *rotationY + band.getHeight(), getWidth() - 4, 1);
    }

    g.setColour (skin.getLabelBorderColour());
    g.drawRect (getLocalBounds());
    g.setColour (skin.getSettingsHeaderTextColour());
    g.setFont (skin.getFont (12, juce::Font::bold));

    for (const auto& caption : captions)
        g.drawText (caption.text, caption.place, caption.justification);
}
