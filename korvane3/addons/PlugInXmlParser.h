// Add-on packages describe pages of their own: for their wizard, the terms of use and the information about them. A description is a
// tree: the pages lie below the root, and what a page shows below it.
#pragma once

#include <qffcodec/ContainerLayout.h>

struct PlugInUIData
{
    enum ItemType { text = 1, textFile, picture, progressBar, hyperlink = 6, imageButton, checkBox, textField, radioButton, frame,
                    filledRectangle, locationChooser };

    int                  type = 0;
    juce::String         caption, fileName, fontName, link;
    QFFContentType       contentType {};    // of the file in the package
    float                fontSize = 0;
    juce::Rectangle<int> bounds;
    std::optional<juce::Colour> colour;
    std::vector<PlugInUIData> children;

    std::vector<const PlugInUIData*> findAll (ItemType) const;
    const PlugInUIData* find (ItemType) const;    // the first one, or null
};

namespace PlugInXmlParser
{
    std::optional<PlugInUIData> read (const juce::String& description);    // nothing when it doesn't parse
}
