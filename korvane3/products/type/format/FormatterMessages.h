// What the panels that format a text tell their listener, who then reads the values from the sender.
#pragma once

#include <toolkit/MessageBroadcaster.h>

namespace Formatting
{
    enum Action
    {
        // The order counts: TextFormatting takes whatever comes after kRotationChanged for a
        // message of an advanced panel, and the rest for numbers set beside it. A new plain number
        // must therefore stand before kRotationChanged.
        kFontSizeChanged = 1, kTrackingChanged, kLeadingChanged, kBaselineChanged, kKerningChanged, kPositionChanged, kAllSpacingChanged,
        kMarginChanged, kMarginReset, kRotationChanged,
        kScaleFactorChanged, kPowerScaleApply, kPowerScaleCancel, kPowerScaleOpened, kBoundingBoxToggled,
        kJumbleApply, kJumbleCancel, kJumbleChanged, kJumbleOpened,
        kOverUnderOpened, kOverUnderApply, kOverUnderCancel, kOverUnderChanged
    };

    // The groups of a panel, as bits
    enum TextFormattingWidgets
    {
        // Each group has a bit of its own and kAllWidgets is their sum, so a further group needs
        // 0x2000 and a mask of 0x3fff.
        kWidgetPosition = 0x1, kWidgetFontSize = 0x2, kWidgetScale = 0x4, kWidgetSizeUnit = 0x8, kWidgetTracking = 0x10,
            kWidgetKerning = 0x20,
        kWidgetLeading = 0x40, kWidgetBaseline = 0x80, kWidgetMargin = 0x100, kWidgetRotation = 0x200, kWidgetPowerScale = 0x400,
        kWidgetJumble = 0x800,
        kWidgetOverUnder = 0x1000, kAllWidgets = 0x1fff
    };

    enum FontSizeUnit { kUnitPixels = 1, kUnitPoints = 4 };

    enum GlyphOrder
    {
        // kOrderToFront to kOrderBackward must stay together, as OverUnderFormat() tests them as a
        // range.
        kOrderAlternating = 1, kOrderAscending, kOrderDescending, kOrderToFront, kOrderForward, kOrderToBack, kOrderBackward, kOrderReverse,
            kOrderRandom
    };
}

struct OverUnderFormatInfo
{
    int operation = 0;      // a GlyphOrder
    int randomValue = 0;
};

struct FormatterMessage
{
    Formatting::Action action;
    // Needed for every action but kOverUnderChanged, since TextFormatting dereferences it.
    class FormatValues* sender = nullptr;
    OverUnderFormatInfo overUnder;
};
