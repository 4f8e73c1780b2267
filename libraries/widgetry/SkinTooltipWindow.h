// Shows the tool tips of a program while the user wants them. It has no parent, so that dialogs get theirs too.
#pragma once

#include <widgetry/ProgramState.h>
#include <widgetry/ToolTips.h>

struct SkinTooltipWindow : juce::TooltipWindow
{
    SkinTooltipWindow()    { ToolTips::useWindow (*this); }

    // Until the mouse moves, what lay under it is asked even when it was taken away, and its item may be gone.
    juce::String getTipFor (juce::Component& c) override
    {
        if (! ProgramState::get().showTooltips || ! c.isShowing())
            return {};

        const bool isReachable = juce::Process::isForegroundProcess() && ! c.isCurrentlyBlockedByAnotherModalComponent();
        const auto reason = isReachable ? ToolTips::getReason (c) : juce::String();
        return reason.isNotEmpty() ? reason : TooltipWindow::getTipFor (c);
    }
};
