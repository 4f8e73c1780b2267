// What the pointer learns from a control: its own tool tip, or, while it can't be used, what the user must do first.
#pragma once

#include <toolkit/toolkit.h>

namespace ToolTips
{
    // For all that is disabled inside the component, or is the component. Empty: each keeps its own.
    void explainDisabled (juce::Component& area, const juce::String& whatToDo);

    juce::String getReason (const juce::Component& disabled);    // empty: it is enabled, or nobody explains
    juce::String of (juce::Component&);

    // Below the component, at once: why what the user did there had no effect. It goes with his next click, or after a while.
    void answer (const juce::Component&, const juce::String&);
    void useWindow (juce::TooltipWindow&);                       // shows them
}
