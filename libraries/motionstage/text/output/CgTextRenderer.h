// Writes the text of an editor to a file: as a still picture, or as a document with layers.
#pragma once

#include <motionstage/text/editor/CgTextEditor.h>
#include <motionstage/text/glyphs/QFontFace.h>

class ImageSequenceOutputSettings;
class OutputSettings;

class CgTextRenderer
{
public:
    // What becomes a layer of its own.
    enum SplitMode { glyphsInOrder = 1, words = 2, sentences = 3, wholeText = 4 };

    // On any thread; the editor must be left alone meanwhile. Null: none.
    void SetTextEditor (CgTextEditor* editor)               { textEditor = editor; }

    // The picture gets the path of the settings, with the suffix of its format. False when nothing complete was written.
    bool StartRendering (OutputSettings&, std::atomic<double>& progress);

    // A Photoshop document.
    bool RenderAsLayeredPSD (const juce::File&, int dpi, std::atomic<double>& progress);

    // One picture under the path of the settings, with the suffix of its format. False, with nothing left behind, when that fails.
    static bool writePicture (const juce::Image&, ImageSequenceOutputSettings&);
    static bool isOpaque (const ImageSequenceOutputSettings&);      // what has no transparency

    // Why the last text wasn't written; empty after a stop.
    const juce::String& getProblem() const                  { return problem; }

    // From any thread: the render in work ends, and writes nothing.
    void StopRendering()                                    { stopRequested = true; }

    // The characters of each layer. An order that no glyph has gives an empty range.
    std::vector<juce::Range<int>> GetIndexArray() const;

    QFontFace::ImageTypeToRender imageType = QFontFace::sourceImages;
    juce::String layerPreviewPath;                          // the container with the font's pictures
    SplitMode splitMode = words;
    bool perLayer = false;                                  // each layer of the face's look apart
    bool visibleLayersOnly = true;                          // and of these only those that are switched on
    bool groupLayers = false;                               // with markers around the layers of a range

private:
    std::unique_ptr<CgTextEditor> makeOutputEditor();               // null when a font's pictures are missing
    bool isDrawn (const juce::Image&, const CgTextEditor&);         // with all its letters

    CgTextEditor* textEditor = nullptr;
    std::atomic<bool> stopRequested { false };
    juce::String problem;
};
