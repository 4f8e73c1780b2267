/*
 * Turns what is typed into either side into a whole canvas size and hands it to onEdit. The
 * listener answers with show(), which writes both fields without a notification, so no new edit
 * starts. The proportions are kept apart from the fields as a double, which a click on the link or
 * an unlinked size in show() renews. The two sizes shown last let edited() recognise a side that
 * is typed back.
 */
#include <korvane3/remixer/panels/PrintedSize.h>
#include <korvane3/remixer/panels/WidthAndHeightRow.h>
#include <widgetry/ToolTips.h>

static constexpr auto howPictureFollows = "Transformation > Auto Fit to Canvas makes the picture follow.";

CanvasSizeRow::CanvasSizeRow (SettingsTable& table, int largest, int smallest)
    : limits { { smallest, largest }, [] (double side) { return std::trunc (side); } }
{
    link.setImages ({ "link_off.png"_skin }, { "link_on.png"_skin });
    link.setTooltip ("Keep Proportions");
    link.setToggleState (true, juce::dontSendNotification);
    link.onClick = [this]
    {
        // An empty field reads as 0. A height of 0 would be a divisor here, so the old proportions
        // then stay.
        if (getSide (1) > 0)
            linkedAspect = (double) getSide (0) / getSide (1);
    };

    for (auto& side : sides)
    {
        side.setInputRestriction (4, "0123456789");
        side.setEditable (true);
        side.setTitle (side.getName());
        side.onTextChange = [this, isWidth = &side == sides] { edited (isWidth); };
    }

    table.addRow ("Canvas Size", { { sides[0], 40 }, { link, 9 }, { sides[1], 40 } });
}

void CanvasSizeRow::show (int width, int height, int dpi)
{
    // Sides are whole numbers: taken from them after each edit, the proportions would drift.
    const bool isLinked = std::abs (width / linkedAspect - height) < 1 || std::abs (height * linkedAspect - width) < 1;

    // With 16:9 linked, 1000 x 562 is half a pixel from 562.5, so 16:9 stays and isn't replaced by
    // 1000/562.
    if (height > 0 && ! isLinked)
        linkedAspect = (double) width / height;

    for (auto& side : sides)
        side.setTooltip ((dpi > 0 ? describePrintedSize (width, height, dpi) + "\n" : "")
                         + howPictureFollows);

    shown = { width, height };
    sides[0].setText (juce::String (width), juce::dontSendNotification);
    sides[1].setText (juce::String (height), juce::dontSendNotification);
}

void CanvasSizeRow::tellHowPictureFollows() const    { ToolTips::answer (sides[0], howPictureFollows); }

void CanvasSizeRow::setEnabled (bool enabled)
{
    for (auto* control : std::initializer_list<juce::Component*> { &sides[0], &link, &sides[1] })
        control->setEnabled (enabled);
}

void CanvasSizeRow::edited (bool isWidth)
{
    // The other side can be that of a source beyond the limits, and stays.
    int width = isWidth ? limits.limits.clipValue (getSide (0)) : shown.x;
    int height = isWidth ? shown.y : limits.limits.clipValue (getSide (1));
    // From 1000 x 562 at 16:9 the user types 500, then 1000 again: last is 1000 x 562, so the
    // height returns to exactly 562.
    const auto last = std::exchange (before, shown);

    // Who takes a side back has the other as it was: worked out anew it can be a pixel shorter.
    const bool isTakenBack = (isWidth ? width == last.x : height == last.y) && std::abs (last.x / linkedAspect - last.y) < 1;

    // Unlinked, neither branch runs, and the side that wasn't typed stays as shown.
    if (link.getToggleState() && isTakenBack)
        width = last.x, height = last.y;
    else if (link.getToggleState())
        isWidth ? limits.limit (width, height, 1 / linkedAspect) : limits.limit (height, width, linkedAspect);

    if (onEdit != nullptr)
        onEdit (width, height, isWidth);
}
