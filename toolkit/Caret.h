// Where the next letter is typed: an input method opens its list there.
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

// Below the caret, or below what has the focus. In the window's coordinates.
juce::Point<int> findTypingPlace (const juce::Component& window);

// Of an editor that isn't the toolkit's, in its own coordinates; nothing for other components. Whoever has such editors sets it.
extern std::atomic<std::optional<juce::Rectangle<int>> (*) (const juce::Component&)> findOwnCaret;
