// How the letters of a typeface look: one or more layers of their outlines, each with effects. The type engine draws them.
//
//     <letters font="Liberation Sans" sample="Aa">
//       <layer fill="ff3060c0">
//         <effect name="CG_TypeliftEffect"> <set name="Depth" value="40"/> </effect>
//       </layer>
//     </letters>
#pragma once

#include <motionstage/scene/Project.h>

class Letters
{
public:
    explicit Letters (const juce::XmlElement&);
    ~Letters()    { Project::DestroyInstance(); }

    juce::Image draw (int width, int height) const;         // the sample, on a dark ground
    void writePreset (const juce::File&) const;             // the package with which the program draws them

private:
    void addLayer (const juce::XmlElement&);

    juce::Font font;
    juce::String sample;
    Project& project = Project::GetInstance();              // holds the layers
    Composition* composition;
};
