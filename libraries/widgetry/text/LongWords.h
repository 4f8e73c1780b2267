// The toolkit's text field measures a word that is wider than itself once more for each of its lines: one of ten thousand letters keeps the
// window still for half a minute.
#pragma once

#include <toolkit/toolkit.h>

// For a field with wrapped lines and a text that the user didn't write. Words get line breaks where they'd take too long.
juce::String withLongWordsDivided (const juce::String&);
