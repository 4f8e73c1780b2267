// Effects that are dragged by their panels, within a layer or to another one.
#pragma once

#include <korvane3/remixer/PanelMessages.h>

namespace EffectDrag
{
    inline constexpr auto description = "From Effect";
    inline constexpr int atTheEnd = -1;

    inline bool isIt (const juce::DragAndDropTarget::SourceDetails& drag)    { return drag.description == description; }

    // Asks the layer's panel to take the effects in before the one at the index.
    inline void tellDropped (KvSettingsNotifier& panel, const juce::DragAndDropTarget::SourceDetails& drag, int index)
    {
        std::map<juce::Component*, int> targets { { drag.sourceComponent->getParentComponent(), index } };
        panel.notifyTarget (SettingsMessage::effectsMoved, &targets);
    }
}
