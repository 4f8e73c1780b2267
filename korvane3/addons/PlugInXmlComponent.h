// A page as a package describes it. On the wizard's pages only what is painted shows; live ones can be used.
#pragma once

#include <korvane3/addons/PlugInXmlParser.h>
#include <qffcodec/QFFileReader.h>

class PlugInXmlComponent : public juce::Component
{
public:
    enum Use { painted, live };

    // Its pictures lie in the package. The description must stay.
    PlugInXmlComponent (const QFFileReader& package, const PlugInUIData& page, Use = painted);

    void paint (juce::Graphics&) override;

private:
    void addControl (const PlugInUIData&);

    const PlugInUIData& page;
    std::vector<std::pair<const PlugInUIData*, juce::Image>> pictures;
    juce::OwnedArray<juce::Component> controls;
};
