// A piece of media that layers show: a movie, a picture, a colour, a sound, a composition, or text.
#pragma once

#include <mediagate/MediaAttribute.h>

// The numbers are stored.
enum class SOURCE_TYPE { movie = 1, image, solid, sound, composition, fontText, glyphText };

struct SourceSettings
{
    SOURCE_TYPE type = SOURCE_TYPE::movie;
    juce::String sourceName;
    juce::String fileNameToAppend;              // kept for the editors

    juce::File file;
    juce::String storedPath;                    // in the list that it came from. It is stored again, and never read: anybody can have made that list
    juce::File proxyFile;                       // a smaller substitute
    QFFDescriptor containerEntry;
    bool usesContainerEntry = false;            // the media lies in that entry, not in the file

    int width = 0, height = 0;                  // at which layers use the source
    double aspectRatio = 1.0;                   // of a pixel
    double duration = 0;                        // frames; -1 for that of the media
    double fps = -1.0;                          // at which the media is read
    double nativeFps = 0;                       // of the media itself
    int loop = 1;                               // how many times it runs
    FieldOptions fielding = NoField;

    AlphaType alphaType = NoAlpha;
    bool invertAlpha = false;
    juce::Colour preMulColor { 0xff000000 };    // the colour that the media was premultiplied with
    juce::Colour solidColor { 0xff000000 };
    juce::Font font { 1.0f };                   // of a glyph

    int sourceOption = 2;                       // what the matte source does: 1 takes this source's place, 2 cuts it, else nothing
    bool selected = false;
};

class CgTextEditor;
class Composition;

class Source : public SourceSettings
{
public:
    explicit Source (SOURCE_TYPE);              // with an id that no other source has had

    // Everything but the id and what the open media reported. A source without a file leaves the other's.
    Source (const Source&);
    Source& operator= (const Source&);

    // The element that is named by the type; null for sounds, which projects don't keep.
    std::unique_ptr<juce::XmlElement> GetXml() const;
    static std::unique_ptr<Source> GetSource (const juce::XmlElement&);     // null for unknown and incomplete ones

    // Its part of the project's script; the index is its position in the project.
    void writeJsx (juce::OutputStream&, int index) const;

    int id;                                     // projects look sources up by the one that they are added with
    int actualWidth = 0, actualHeight = 0;      // of the open media. Colours and glyphs are made at this size, if it is set
    std::unique_ptr<Source> matteSource;

    // What a styled text shows, and the look of its font, which is the font's own if there is none. They belong to the product that made
    // the source; neither copies nor files have them.
    const CgTextEditor* textEditor = nullptr;
    const Composition* fontComposition = nullptr;
};
