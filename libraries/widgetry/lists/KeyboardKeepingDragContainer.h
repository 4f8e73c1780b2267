// The picture that is dragged takes the keyboard, so that Escape ends the drag. Here the keys go back to where the drag began.
#pragma once

#include <toolkit/toolkit.h>

class KeyboardKeepingDragContainer : public juce::DragAndDropContainer
{
protected:
    void dragOperationEnded (const juce::DragAndDropTarget::SourceDetails& details) override
    {
        auto* source = details.sourceComponent.get();

        while (source != nullptr && ! source->getWantsKeyboardFocus())
            source = source->getParentComponent();

        if (source != nullptr && source->isShowing() && ! source->isCurrentlyBlockedByAnotherModalComponent())
            source->grabKeyboardFocus();
    }
};
