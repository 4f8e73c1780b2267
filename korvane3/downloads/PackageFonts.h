// Fonts for the user's other programs, which come with some packages. Message thread.
#pragma once

#include <toolkit/toolkit.h>

void installFontsOf (const std::vector<juce::File>& packages);    // asks for each, and of very many at once for the rest
void installSystemFont (const juce::File& font);    // asks only when documents would change or it is there, and tells when it fails
