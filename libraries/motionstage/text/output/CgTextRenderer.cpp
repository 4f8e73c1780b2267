/*
 * Renders the text of an editor and writes it as one picture through an OutputChannel, or as a
 * document with layers through PSDRenderer. Both ways begin with makeOutputEditor, which resets
 * the stop flag and the problem and sets up a copy of the text for output. What they render passes
 * isDrawn before a file is written, so a stopped or incomplete text leaves none. GetIndexArray
 * divides the characters into the ranges from which PSDImageIterator makes the layers.
 */
#include <mediagate/OutputChannel.h>
#include <motionstage/text/output/CgTextRenderer.h>
#include <motionstage/text/output/PSDImageIterator.h>
#include <motionstage/text/output/PSDRenderer.h>
#include <platform/MadeFiles.h>

// With the pictures that output is made of. The item's own text stays as it is.
std::unique_ptr<CgTextEditor> CgTextRenderer::makeOutputEditor()
{
    // A stop that was requested before this line is forgotten. One that comes later holds until
    // the next render begins.
    stopRequested = false;
    problem = {};

    if (textEditor == nullptr)
        return nullptr;

    auto editor = std::make_unique<CgTextEditor>();
    editor->CopyFrom (*textEditor);
    bool isComplete = true;

    // A quarter of the full size is still twice as large as most text, and takes a sixteenth of the time.
    constexpr int quarter = 2, full = 3, largestForQuarter = 256;
    // Source images with a maximum font height of 256 still get a quarter, those with 257 the full
    // size. Preview images get a quarter at any height.
    const auto resolution = imageType == QFontFace::sourceImages && editor->GetMaximumFontHeight() > largestForQuarter ? full : quarter;

    // The path is set before the reader is asked for, as the reader belongs to the container at
    // that path. A face with an empty filePath is an installed font and needs no container. Once
    // one face has failed, isComplete stays false.
    editor->changeFaces ([&] (QFontFace& face)
    {
        face.SetLayerPreviewPath (layerPreviewPath);
        face.SetImageTypeToBeRendered (imageType);
        face.SetRenderResolution (resolution);
        isComplete = isComplete && (face.getData().filePath.isEmpty() || face.GetPreviewFileReader() != nullptr);
    });

    if (! isComplete)
        problem = "The pictures of its letters cannot be read.";

    // The move is needed: in a conditional expression the local isn't moved by itself, and a
    // unique_ptr can't be copied.
    return isComplete ? std::move (editor) : nullptr;
}

// Called after rendering, when the editor knows which glyphs have failed. A stop returns false but
// leaves the problem empty, so that callers can tell it from a failure.
bool CgTextRenderer::isDrawn (const juce::Image& image, const CgTextEditor& editor)
{
    const bool hasFailed = image.isValid() && editor.HasFailedGlyphs();

    if (! stopRequested && (hasFailed || ! image.isValid()))
        problem = hasFailed ? "Some of its letters cannot be drawn." : "The text has no room on its canvas.";

    return image.isValid() && ! hasFailed && ! stopRequested;
}

//---- A still picture

static Canvas toCanvas (const juce::Image& image)
{
    // Only width and height go along with the pixels, so the rows must follow each other without
    // gaps, at four bytes a pixel.
    const juce::Image::BitmapData data (image, juce::Image::BitmapData::readOnly);
    Canvas canvas ((const uint32_t*) data.data, data.width, data.height);
    canvas.unPremultiply();
    return canvas;
}

// The exporters number their files, so the picture is written into a folder of its own beside its place and moved from there.
bool CgTextRenderer::writePicture (const juce::Image& image, ImageSequenceOutputSettings& settings)
{
    const juce::File target (settings._outputFileName);
    const desktop::WorkFolder work (target);
    const auto& folder = work.get();

    if (! work.isThere())
    {
        settings._error = EX_ERR_FILE_OPEN;
        return false;
    }

    // The exporter works with a copy, so the caller's path and options stay as they are. Only the
    // size and the error are handed back below.
    auto ownSettings = settings;
    ownSettings._outputFileName = folder.getChildFile (target.getFileName()).getFullPathName();
    ownSettings._bShouldCreateDirectoryAndExport = false;
    ownSettings._outputWidth = image.getWidth();
    ownSettings._outputHeight = image.getHeight();
    ownSettings._totalFrames = 1;
    ownSettings._fieldOption = NoField;

    {
        // The block ends the channel before the folder is listed, so whatever its destructor still
        // does to the file is done by then.
        OutputChannel channel;

        if (channel.initialize (ownSettings))
            channel.writeFrame (toCanvas (image));
    }

    settings._outputWidth = image.getWidth();
    settings._outputHeight = image.getHeight();
    settings._error = ownSettings._error;
    settings._errorMsg = ownSettings._errorMsg;

    const auto written = work.getContents();
    // Exactly one file must have come out. It takes the caller's name and only the suffix of what
    // was written: "title_0001.png" in the folder becomes "title.png" for the path "title".
    return settings._error == EX_NO_ERROR && written.size() == 1
        && written[0].moveFileTo (juce::File (settings._outputFileName + written[0].getFileExtension()));
}

bool CgTextRenderer::isOpaque (const ImageSequenceOutputSettings& settings)    { return settings._is24Bit; }

bool CgTextRenderer::StartRendering (OutputSettings& settings, std::atomic<double>& progress)
{
    const auto editor = makeOutputEditor();
    // Settings of another kind give null here, and the render fails before anything is drawn.
    auto* pictureSettings = dynamic_cast<ImageSequenceOutputSettings*> (&settings);

    if (editor == nullptr || pictureSettings == nullptr)
        return false;

    // What has no transparency shows the text on its background.
    const auto image = editor->GetRenderedImage (progress, stopRequested, isOpaque (*pictureSettings));

    if (! isDrawn (image, *editor))
        return false;

    const bool isWritten = writePicture (image, *pictureSettings);

    // The settings and pictureSettings are the same object, so this sees the error that
    // writePicture handed back.
    if (settings._error != EX_NO_ERROR)
        problem = settings._errorMsg;

    return isWritten;
}

//---- Ranges

static bool isBreak (juce::juce_wchar c)    { return c == ' ' || c == '\n' || c == '\r'; }

// "Hi you" gives 0 to 2 and 3 to 6; the blanks between words belong to no range. A word's first
// letter adds the range that its later letters extend, so back() has one to work on.
static std::vector<juce::Range<int>> findWords (const juce::String& text)
{
    const auto letters = text.toUTF32();    // a string counts them anew for each
    const auto length = text.length();
    std::vector<juce::Range<int>> words;

    for (int i = 0; i < length; ++i)
        if (! isBreak (letters[i]))
        {
            if (i == 0 || isBreak (letters[i - 1]))
                words.push_back ({ i, i });

            words.back().setEnd (i + 1);
        }

    return words;
}

// Each mark ends a sentence and belongs to it: "Hi. Go" gives 0 to 3 and 3 to 6, the second with
// its leading blank. Three dots in a row give two more ranges of one character each. Only blanks
// at the very beginning are skipped, and a text of nothing else has no sentences.
static std::vector<juce::Range<int>> findSentences (const juce::String& text)
{
    const auto end = text.length();
    std::vector<juce::Range<int>> sentences;

    for (int start = end - text.trimStart().length(); start < end;)
    {
        const auto last = text.indexOfAnyOf (".!?\n\r", start);
        sentences.push_back ({ start, last < 0 ? end : last + 1 });
        start = sentences.back().getEnd();
    }

    return sentences;
}

// Needs an editor. The ranges also fit the copy made for output, as its text is the same.
std::vector<juce::Range<int>> CgTextRenderer::GetIndexArray() const
{
    const auto text = textEditor->getText();

    switch (splitMode)
    {
        case words:         return findWords (text);
        case sentences:     return findSentences (text);
        case wholeText:     return { { 0, text.length() } };
        case glyphsInOrder: break;
        default:            return {};
    }

    std::vector<juce::Range<int>> glyphs ((size_t) (textEditor->getMaxGlyphOrder() + 1));
    const auto orders = textEditor->GetCompTextGlyphOrder();

    // Backwards, so that of several characters with one order the first in the text stays: orders
    // 0, 1, 0 give the ranges 0 to 1 and 1 to 2. Negative orders are passed over.
    for (int i = (int) orders.size(); --i >= 0;)
        if (orders[(size_t) i] >= 0)
            glyphs[(size_t) orders[(size_t) i]] = { i, i + 1 };

    return glyphs;
}

//---- A document with layers

bool CgTextRenderer::RenderAsLayeredPSD (const juce::File& file, int dpi, std::atomic<double>& progress)
{
    const auto editor = makeOutputEditor();

    if (editor == nullptr)
        return false;

    const auto width = editor->getCanvasWidth(), height = editor->getCanvasHeight();
    const auto ranges = GetIndexArray();
    const auto text = editor->getText();
    PSDRenderer document (width, height, dpi);

    const auto& background = editor->getBackground();
    const bool hasPicture = background.status == imageBackground && background.image.isValid();
    // One plane serves both backgrounds, since AddLayer copies the pixels.
    juce::Image plane (juce::Image::ARGB, width, height, true, juce::SoftwareImageType());

    if (hasPicture)
    {
        background.drawInto (plane, plane.getBounds(), false, editor->glyphWishes.interpolation);
        document.AddLayer (plane, "Normal", 100, true, "Background Image");
    }

    // This layer lies above the picture and is opaque, so it is switched off when there is one, or
    // it would hide it.
    plane.clear (plane.getBounds(), background.colour.withAlpha (1.0f));
    document.AddLayer (plane, "Normal", 100, ! hasPicture && background.status != checkerBoardBackground, "Background");

    // Rendered before the layers, so a text that can't be drawn fails before the long part of the
    // work.
    const auto flat = editor->GetPSDRenderedImage (ranges, stopRequested, false);

    if (! isDrawn (flat, *editor))
        return false;

    document.SetFlatImage (flat);

    for (PSDImageIterator layers (*editor, ranges, perLayer, visibleLayersOnly); ! layers.IsRenderingCompleted();)
    {
        progress = layers.getProgress();
        const auto layer = layers.GetNextImage (stopRequested);

        // Asked after rendering, as a stop may have left the layer's image unfinished.
        if (stopRequested)
            return false;

        const auto words = text.substring (layer.characters.getStart(), layer.characters.getEnd());
        const bool hasMarkers = groupLayers && layers.isPerLayer();

        // Layers come lowest first, so the end marker is added before the start marker. Both are
        // added even if the range's first or last layer has no image.
        if (hasMarkers && layer.isFirstOfRange)
            document.AddDummyLayer ("$GRP END$" + words);

        if (layer.image.isValid())
            document.AddLayer (layer.image, layer.blendName, layer.opacity, layer.isVisible, layers.isPerLayer() ? layer.name : words);

        if (hasMarkers && layer.isLastOfRange)
            document.AddDummyLayer ("$GRP START$" + words);
    }

    return document.SaveToFile (file, &problem);
}
