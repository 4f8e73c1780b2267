// How the letters of a typeface look: layers with effects (Library.h), the first on top. The type engine draws them. They show the
// outlines of an installed font, or the parts of the volume's font of glyph pictures (GlyphFont.h).
//
//     <letters font="Liberation Sans">
//       <layer fill="ff3060c0">
//         <effect name="CG_TypeliftEffect"> <set name="Depth" value="40"/> </effect>
//       </layer>
//     </letters>
//
//     <letters>
//       <layer part="Face" name="Gold"/> <layer part="Face" name="Silver" alternate="1"/> <layer part="Rim"/>
//     </letters>
//
// An alternate is hidden, and can be shown in place of the layer before it.
#pragma once

#include <makemedia/GlyphFont.h>
#include <motionstage/scene/Project.h>

class CgTextEditor;

class Letters
{
public:
    Letters (const juce::XmlElement&, const GlyphFont* ofVolume);
    ~Letters()    { Project::DestroyInstance(); }

    juce::Image draw (int width, int height, const juce::String& words = "Aa") const;    // on a dark ground

    // The package with which the program draws them, for a content of the catalog.
    void writePreset (const juce::File&, const juce::XmlElement& content, const juce::String& volume) const;

    // How the volume's samples are laid out.
    void writeStandardData (const juce::File&, const juce::String& words) const;

    // With words: <layout name= width= height=> <letters/> <line size= tracking=>Words</line> ... </layout>
    void writeLayout (const juce::File&, const juce::XmlElement& layout) const;

private:
    void addLayer (const juce::XmlElement&);
    void prepare (CgTextEditor&) const;
    std::unique_ptr<juce::XmlElement> getPreset() const;

    const GlyphFont* const pictures;
    const juce::Font font;
    std::vector<juce::Range<int>> alternates;
    Project& project = Project::GetInstance();              // holds the layers
    Composition* composition;
};
