// A typeface for letters of any of the world's scripts.
#pragma once

// Of the installed fonts, for a letter that another one lacks. Null when none has it. Any thread.
juce::Typeface::Ptr getTypefaceWith (juce::juce_wchar);
