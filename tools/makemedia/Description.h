// A text from which a whole disc of a product, or a few media files, are made.
//
// A disc's description is its catalog, with these elements in addition; they don't reach the catalog that is written:
//   scene, score, letters    in a content: what it shows (tools/scenery), sounds like (Score.h), or how a typeface looks (Letters.h)
//   font           in a volume: the glyph pictures that its letters are made of (GlyphFont.h)
//   media          the files that are made of each content at this place and below. Their names hold words in braces: {id},
//                  {stem} (the id without an ending such as "_LARGE"), or {parent}, {category} ... for the id of what the content lies in
//                  disc="..." puts a file onto a further disc of the volume, and archive="..." into that archive in its folder
//   Composite_Filters    in a volume: the tree of its filters, which becomes a document of its own
//   beside         contents that aren't listed in the catalog: pictures that a product line asks for by name
//
// A further disc is described by <disc volume="DEMO_ABC_D01"/>: what the volume's description has for it.
//
// A package as it is downloaded is described by its own catalog, a browser element that also names the package. Plug-ins and templates
// bring further documents in it: entry elements, each with the name of one. A packages element holds several, and becomes a collection.
//
// The libraries of textures and effect presets are described by a presets element (Library.h).
//
// A collection is described by a library element with one product for each volume; its disc also has a list of them.
#pragma once

#include <makemedia/Item.h>
#include <makemedia/LayerPatch.h>
#include <makemedia/ThumbnailPack.h>

class Description
{
public:
    explicit Description (const juce::File& text);

    // Into a folder that is empty or doesn't exist. A disc's folder must have the name that its catalog gives.
    void make (const juce::File& folder, const juce::String& discName);

private:
    using Words = std::map<juce::String, juce::String>;

    void makeVolume (const juce::XmlElement&, const juce::String& discId);
    void makeCollection (const juce::String& discName);
    void makePackage (const juce::XmlElement&);
    void makePackages();
    void visit (const juce::XmlElement&, Words, const juce::XmlElement* media, bool listed);
    void makeContent (const juce::XmlElement&, const Words&, const juce::XmlElement* media, bool listed);
    void writeCatalog (const juce::XmlElement& product, const juce::String& discId);
    void writeDocument (const juce::XmlElement&, const juce::String& name);
    void packArchives();

    juce::XmlElement root { "nothing" };
    const juce::File text;
    juce::File folder;
    juce::String furtherDisc;                         // empty: the volume's own
    std::map<juce::File, std::vector<juce::File>> archives;
    int numContents = 0;
    std::optional<GlyphFont> font;
    std::map<juce::String, ThumbnailPack> packs;      // both by the name of their file
    std::map<juce::String, LayerPatch> patches;
};
