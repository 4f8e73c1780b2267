// The widgets that rows are made of: one table says for each kind how it is built and how it shows its description.
#pragma once

#include <triadframe/Messages.h>
#include <triadframe/rows/Row.h>

struct RowWidget
{
    using Send = std::function<void (K4TimeLineUIMessage)>;

    // Without a component for kinds that have none.
    static RowWidget create (WidgetProperties&, const Combination&, Send);

    std::unique_ptr<juce::Component> own;
    juce::Component::SafePointer<juce::Component> component;    // that one, or the description's
    std::function<void()> refresh;                              // tells nobody
};
