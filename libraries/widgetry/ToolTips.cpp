#include <widgetry/ToolTips.h>

static const juce::Identifier reason ("whatToDoFirst");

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
