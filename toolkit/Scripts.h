// Texts in any of the world's scripts: a typeface that has a letter, and the order in which letters are drawn.
#pragma once

// Of the installed fonts, for a letter that another one lacks. Null when none has it. Any thread.
juce::Typeface::Ptr getTypefaceWith (juce::juce_wchar);

// The letters from left to right as they are to be seen, those of Arabic in the forms that join. Every other text stays as it is.
juce::String inVisualOrder (const juce::String&);
