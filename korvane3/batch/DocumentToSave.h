// Asks under which name a document of the program's own is saved.
#pragma once

#include <toolkit/toolkit.h>

// With the extension, whatever the user typed. He has agreed to replace a file that exists. No file: he thought better of it.
juce::File chooseDocumentToSave (const juce::String& title, const juce::String& extension, const juce::File& start = {});
