/*
 * Stores the explanation for disabled controls as a property of an area, and shows texts in one
 * shared tool tip window. getReason() climbs from the control through its parents, so the nearest
 * explanation wins. answer() does nothing until useWindow() has been called.
 */
#include <widgetry/ToolTips.h>

static const juce::Identifier reason ("whatToDoFirst");
static juce::Component::SafePointer<juce::TooltipWindow> window;

void ToolTips::explainDisabled (juce::Component& area, const juce::String& whatToDo)
{
    if (whatToDo.isNotEmpty())
        area.getProperties().set (reason, whatToDo);
    else
        area.getProperties().remove (reason);
}

juce::String ToolTips::getReason (const juce::Component& disabled)
{
    if (! disabled.isEnabled())
        for (auto* area = &disabled; area != nullptr; area = area->getParentComponent())
            if (const auto* text = area->getProperties().getVarPointer (reason))
                return text->toString();

    return {};
}

juce::String ToolTips::of (juce::Component& control)
{
    auto* client = dynamic_cast<juce::TooltipClient*> (&control);
    const auto text = getReason (control);
    return text.isNotEmpty() || client == nullptr ? text : client->getTooltip();
}

void ToolTips::useWindow (juce::TooltipWindow& w)    { window = &w; }

void ToolTips::answer (const juce::Component& control, const juce::String& text)
{
    constexpr int milliseconds = 6000;

    if (window == nullptr || ! control.isShowing() || text.isEmpty())
        return;

    window->displayTip (control.getScreenBounds().getBottomLeft(), text);
    juce::Timer::callAfterDelay (milliseconds, []
    {
        // The window may have been deleted during the 6 seconds, and the SafePointer is null then.
        if (window != nullptr)
            window->hideTip();
    });
}
