// Under which keys of the catalog the records of a line look. The file of each record tells those that not all lines have:
//
//     static const LineKeys keys { { kTextures, kShapebench }, { "extn", "alphaType" } };
#pragma once

#include <kit/ProductTypes.h>

class LineKeys
{
public:
    LineKeys (std::initializer_list<ProductTypes> lines, const juce::StringArray& keys);

    static const juce::StringArray& ofLine (ProductTypes);    // any thread
};
