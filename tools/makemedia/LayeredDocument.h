// A layered picture document (.psd): 8 bits a colour, run-length coded, with the flattened picture that every reader shows.
#pragma once

#include <toolkit/toolkit.h>

struct DocumentLayer
{
    juce::String name;
    juce::Image image;      // as large as the document
};

void writeLayeredDocument (juce::OutputStream&, const std::vector<DocumentLayer>&, const juce::Image& flattened, int dpi);
