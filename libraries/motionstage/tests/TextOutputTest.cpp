// The text of an editor as pictures, documents with layers, and layers of a composition.
#include <mediagate/ImportManager.h>
#include <mediagate/OutputSettings.h>
#include <mediagate/StillConversion.h>
#include <motionstage/effects/textures/ColourFlipFlopEffect.h>
#include <motionstage/importers/BackgroundTextRenderer.h>
#include <motionstage/text/output/CgTextRenderer.h>
#include <motionstage/text/output/PSDImageIterator.h>
#include <motionstage/text/output/PSDRenderer.h>
#include <qdfcore/PSDImage.h>
#include "GlyphFonts.h"

using namespace test;

namespace
{
    // The font is set while the editor is still empty, and the text is inserted afterwards. The
    // canvas of 600 by 200 and the navy background are what the tests below compare sizes and
    // corner pixels with.
    std::unique_ptr<CgTextEditor> editorWith (const juce::String& text, std::shared_ptr<QFontFace> face)
    {
        auto editor = std::make_unique<CgTextEditor>();
        editor->SetCanvasSize (600, 200, false);
        editor->setMultiLine (true, true);
        editor->ResetBoundingBoxToFitCanvas (false);
        CgFont font (std::move (face));
        font.setHeight (100);
        editor->applyFontToAllText (dejaVu.withHeight (100), font, false);
        editor->SetBackGroundColour (juce::Colours::navy);
        editor->insertTextAtCursor (text);
        return editor;
    }

    // The path is given without an extension. The settings are also where a failed rendering
    // leaves its _error and _errorMsg, so each rendering that is checked needs settings that can
    // be changed.
    ImageSequenceOutputSettings pictureSettings (const juce::File& path, ImageSequenceType type)
    {
        ImageSequenceOutputSettings settings;
        settings.SetImageSequenceType (type);
        settings._outputFileName = path.getFullPathName();
        return settings;
    }

    // Only pixels that are more than half opaque count, so that soft edges don't widen the result.
    // A picture without such pixels gives an empty rectangle. No pixel is added twice, so there is
    // nothing to merge.
    juce::Rectangle<int> inkOf (const juce::Image& image)
    {
        juce::RectangleList<int> ink;

        for (int y = 0; y < image.getHeight(); ++y)
            for (int x = 0; x < image.getWidth(); ++x)
                if (image.getPixelAt (x, y).getAlpha() > 127)
                    ink.addWithoutMerging ({ x, y, 1, 1 });

        return ink.getBounds();
    }
}

TEST (TextOutput, RangesOfLayers)
{
    CgTextRenderer renderer;
    const auto editor = editorWith ("  Hi. Yo!  ab", GlyphScene().face());
    renderer.SetTextEditor (editor.get());

    using Ranges = std::vector<juce::Range<int>>;
    // Words are the usual split. "Hi." covers 2 to 5, with the end excluded, and the blanks
    // between words belong to no range.
    EXPECT_EQ (renderer.GetIndexArray(), (Ranges { { 2, 5 }, { 6, 9 }, { 11, 13 } }));
    renderer.splitMode = CgTextRenderer::sentences;
    // Blanks at the very start are left out, but later ones go with the sentence after them: "
    // Yo!" begins at 5, and "  ab" at 9.
    EXPECT_EQ (renderer.GetIndexArray(), (Ranges { { 2, 5 }, { 5, 9 }, { 9, 13 } }));
    renderer.splitMode = CgTextRenderer::wholeText;
    EXPECT_EQ (renderer.GetIndexArray(), (Ranges { { 0, 13 } }));

    editor->setText ("abc");
    // The renderer still refers to the same editor, so it sees the new text and order. Alternating
    // puts "b" first, then "a" and "c", and the ranges follow that order instead of the text.
    editor->AlternateGlyphOrder();
    renderer.splitMode = CgTextRenderer::glyphsInOrder;
    EXPECT_EQ (renderer.GetIndexArray(), (Ranges { { 1, 2 }, { 0, 1 }, { 2, 3 } }));
}

// Whole, each of them would take more than any machine has.
TEST (TextOutput, OnlyWhatIsSeenOfHugePicturesIsDrawn)
{
    const auto editor = editorWith (juce::String::charToString (0x2588), GlyphScene().face());    // a block
    std::atomic<bool> isCancelled { false };
    std::atomic<double> progress { 0 };

    const auto text = editor->GetTextElement();
    // The sizes are written into the element of the text and read back from it. The indents then
    // move the block so that the small canvas lies within it, and its middle pixel must be
    // covered.
    auto* font = text->getFirstChildElement()->getChildByName ("CgFont");
    font->setAttribute ("HorScale", 50000);
    font->setAttribute ("Height", 5000);
    editor->SetTextFromTextElement (text.get());
    editor->setIndents (-5.0e7f, 0, -2500, false);
    EXPECT_EQ (editor->GetRenderedImage (progress, isCancelled, false).getPixelAt (300, 100), juce::Colours::white);

    // To fill a canvas 600 wide, a strip of 1 by 100,000 has to grow 600 times, to 60 million
    // pixels in height. The image isn't cleared when it is made, so it must be painted red before
    // it is used.
    juce::Image strip (juce::Image::RGB, 1, 100'000, false);
    strip.clear (strip.getBounds(), juce::Colours::red);
    editor->clear();
    editor->SetBackgroundStatus (imageBackground);
    editor->SetBGImage (strip, juce::RectanglePlacement::fillDestination, false);
    EXPECT_EQ (editor->GetRenderedImage (progress, isCancelled, true).getPixelAt (300, 100), juce::Colours::red);
}

TEST (TextOutput, LooksOfHundredsOfLayersAreRenderedAsAWhole)
{
    for (const auto& [layers, isParted] : { std::pair (3, true), { 400, false } })
    {
        // The iterator gets the same arguments both times, so the number of layers alone decides:
        // 3 are kept apart, 400 are not.
        const GlyphScene scene (layers);
        const auto editor = editorWith ("A", scene.face());
        EXPECT_EQ (PSDImageIterator (*editor, { { 0, 1 } }, true, false).isPerLayer(), isParted);
    }
}

TEST (TextOutput, StillPictures)
{
    const GlyphScene scene;
    const auto editor = editorWith ("Type", scene.face());
    const auto folder = temporaryFolder();
    const auto title = folder.getChildFile ("Title");
    title.createDirectory();                        // a sequence of the same name stays as it is
    title.getChildFile ("Title_00000.png").replaceWithText ("first frame");

    CgTextRenderer renderer;
    renderer.SetTextEditor (editor.get());
    std::atomic<double> progress { 0 };
    // Both have the same path, so only the extensions that their types add keep the two files
    // apart.
    auto transparent = pictureSettings (title, PNGSequence), opaque = pictureSettings (title, BMPSequence);
    ASSERT_TRUE (renderer.StartRendering (transparent, progress)) << transparent._errorMsg;
    // The rendering is done when the call returns, so the files can be looked at right away.
    EXPECT_EQ (progress, 1);
    ASSERT_TRUE (renderer.StartRendering (opaque, progress)) << opaque._errorMsg;
    // The folder "Title", "Title.png" and "Title.bmp". The frame inside the folder isn't counted,
    // as only direct children are.
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 3);
    EXPECT_EQ (title.getChildFile ("Title_00000.png").loadFileAsString(), "first frame");

    const auto png = Utility::GetImageUsingQT (folder.getChildFile ("Title.png")),
        bmp = Utility::GetImageUsingQT (folder.getChildFile ("Title.bmp"));
    ASSERT_EQ (png.getBounds(), juce::Rectangle<int> (600, 200));
    EXPECT_EQ (bmp.getPixelAt (0, 0), juce::Colours::navy);
    savePicture (bmp, "text-output");
    // The PNG keeps its transparency, so the letters can be measured by their alpha. The BMP has
    // none and shows the background instead, as its corner does above.
    const auto ink = inkOf (png);
    EXPECT_NEAR (ink.getHeight(), 81, 4);           // from the top of "T" to the foot of "y" and "p"
    EXPECT_GT (ink.getWidth(), 200);

    // Nothing is written where there is no room, nor after a stop.
    auto unwritable = pictureSettings (juce::File ("/proc/Title"), PNGSequence);
    // No files can be made under /proc, whatever rights the user has. The failure must reach both
    // the settings and the renderer, with the same message.
    EXPECT_FALSE (renderer.StartRendering (unwritable, progress));
    EXPECT_NE (unwritable._error, EX_NO_ERROR);
    EXPECT_EQ (renderer.getProblem(), unwritable._errorMsg);
    EXPECT_FALSE (renderer.RenderAsLayeredPSD (juce::File ("/proc/Title.psd"), 72, progress));
    EXPECT_NE (renderer.getProblem(), "");
    // The flag is already set when the drawing starts, and the result is then a null image, which
    // callers have to check for.
    EXPECT_FALSE (editor->GetRenderedImage (progress, std::atomic<bool> (true), false).isValid());
}

// A checkerboard shows letters of any colour; files without transparency do too.
TEST (TextOutput, LettersOfCheckerboardsStayVisible)
{
    for (const auto letters : { juce::Colours::black, juce::Colours::white })
    {
        GlyphScene scene;
        // The letters get the very colour that the background is given below, so a board that took
        // over that colour would hide them.
        scene.composition.GetLayerAt (0)->glyphProperties._FillStyle._cColour = letters;
        const auto editor = editorWith ("Type", scene.face());
        editor->SetBackGroundColour (letters);    // chosen before the checkerboard
        editor->SetBackgroundStatus (checkerBoardBackground);

        std::atomic<double> progress { 0 };
        const auto opaque = editor->GetRenderedImage (progress, false, true), text = editor->GetRenderedImage (progress, false, false);
        ASSERT_TRUE (opaque.isValid());
        // The corner pixel is a field of the board where it is drawn, and wholly transparent in
        // the picture without background.
        EXPECT_EQ (opaque.getPixelAt (0, 0), letters.contrasting());
        EXPECT_EQ (text.getPixelAt (0, 0).getAlpha(), 0);

        const auto file = temporaryFolder().getChildFile ("Text.psd");
        CgTextRenderer renderer;
        renderer.SetTextEditor (editor.get());
        renderer.imageType = QFontFace::previewImages;
        ASSERT_TRUE (renderer.RenderAsLayeredPSD (file, 72, progress));
        PSDImage document;
        ASSERT_EQ (document.loadFile (file), 0);
        // The background is the first layer of the document. For a checkerboard it is still
        // written, but switched off.
        EXPECT_FALSE (document.layers[0].isVisible());
    }
}

TEST (TextOutput, DocumentsThatNeedMoreMemoryThanThereIsFail)
{
    // 2^20 pixels each way with 4 bytes each are 4 TiB, more than can be allocated.
    constexpr int size = 1 << 20;

    // Stands for a picture of that size with only 8 MiB of memory. Each row begins 4 bytes after
    // the one before, so the last pixel of the last row is entry 2 * size - 2 and still lies
    // within the vector. Reading never leaves the memory, and only a copy of the whole can run out
    // of it.
    struct Endless : juce::ImagePixelData    // each row begins a pixel later
    {
        Endless() : ImagePixelData (juce::Image::ARGB, size, size) {}
        std::unique_ptr<juce::LowLevelGraphicsContext> createLowLevelContext() override    { return {}; }
        Ptr clone() override                                                               { return this; }
        std::unique_ptr<juce::ImageType> createType() const override                       { return {}; }

        void initialiseBitmapData (juce::Image::BitmapData& data, int, int, juce::Image::BitmapData::ReadWriteMode) override
        {
            // The asked position is ignored. That is enough here, as all entries are zero and
            // every part of the picture looks the same.
            data.data = reinterpret_cast<juce::uint8*> (row.data());
            data.pixelFormat = pixelFormat;
            data.pixelStride = 4;
            data.lineStride = 4;
        }

        std::vector<uint32_t> row = std::vector<uint32_t> (2 * size);
    };

    PSDRenderer document (size, size, 72);
    // The image counts its references and deletes the pixel data itself.
    EXPECT_THROW (document.SetFlatImage (juce::Image (new Endless())), std::bad_alloc);
}

TEST (TextOutput, MissingGlyphsFail)
{
    const PictureFont font;
    const auto editor = editorWith ("Ab", TypeFaceCache::GetFromFile (font.file));
    CgTextRenderer renderer;
    renderer.SetTextEditor (editor.get());
    renderer.imageType = QFontFace::previewImages;
    std::atomic<double> progress { 0 };
    auto settings = pictureSettings (font.folder.getChildFile ("Out"), PNGSequence);

    EXPECT_FALSE (renderer.StartRendering (settings, progress));
    // Pictures and documents must both fail when the glyphs can't be found, instead of leaving out
    // letters.
    EXPECT_FALSE (renderer.RenderAsLayeredPSD (font.folder.getChildFile ("Out.psd"), 72, progress));
    EXPECT_EQ (renderer.getProblem(), "The pictures of its letters cannot be read.");
    // With the path of the container the same renderer finds the glyphs, and a rendering that
    // succeeds clears the problem of the one before.
    renderer.layerPreviewPath = font.container.getFullPathName();
    EXPECT_TRUE (renderer.StartRendering (settings, progress));
    EXPECT_EQ (renderer.getProblem(), "");
}

TEST (TextOutput, DocumentsWithLayers)
{
    GlyphScene scene (3);
    auto& layers = scene.composition.GetAllLayers();
    // Each layer gets a mark of its own to be recognised by in the document: a blend mode, being
    // hidden, or an opacity.
    layers[0]->blendMode = BlendLinearBurn;
    layers[1]->visible = false;
    layers[1]->blendMode = BlendScreen;
    layers[2]->transformation.opacity = AnimatedValue<int> { 40 };

    const auto editor = editorWith ("to be", scene.face());
    const auto file = temporaryFolder().getChildFile ("Text.psd");
    CgTextRenderer renderer;
    renderer.SetTextEditor (editor.get());
    renderer.imageType = QFontFace::previewImages;
    std::atomic<double> progress { 0 };

    // Writes the same file anew with the current options and reads it back. The checks are EXPECT,
    // since ASSERT can't be used in a function that returns a value.
    const auto layersOf = [&]
    {
        EXPECT_TRUE (renderer.RenderAsLayeredPSD (file, 300, progress));
        auto document = std::make_unique<PSDImage>();
        EXPECT_EQ (document->loadFile (file), 0);
        EXPECT_EQ (document->dpi, 300);
        return document;
    };
    const auto namesOf = [] (const PSDImage& document)
    {
        juce::StringArray names;

        for (auto& layer : document.layers)
            names.add (layer.name.trim());

        return names.joinIntoString ("|");
    };

    const auto words = layersOf();
    // Documents list their layers from the lowest to the highest. Without further options there is
    // one for each word, above the background.
    EXPECT_EQ (namesOf (*words), "Background|to|be");
    EXPECT_LT (words->layers[1].bounds.getRight(), words->layers[2].bounds.getX());
    // Layers are cropped to their letters, so they are lower than the font and far lower than the
    // canvas of 200.
    EXPECT_LT (words->layers[1].bounds.getHeight(), 100);

    renderer.perLayer = renderer.groupLayers = true;
    const auto visible = layersOf();
    // As the list runs upwards, a group opens with its END entry and closes with START. Layer 2 is
    // the lowest of the composition and comes first; the hidden Layer 1 is missing.
    EXPECT_EQ (namesOf (*visible), "Background|$GRP END$to|Layer 2|Layer 0|$GRP START$to|$GRP END$be|Layer 2|Layer 0|$GRP START$be");
    // 40 percent of 255 is 102.
    EXPECT_EQ (visible->layers[2].opacity, 102);
    EXPECT_EQ (visible->layers[2].blendMode, LayerData::MODE_NORMAL);
    EXPECT_EQ (visible->layers[3].blendMode, LayerData::MODE_LINEARBURN);

    renderer.visibleLayersOnly = renderer.groupLayers = false;
    const auto all = layersOf();
    EXPECT_EQ (namesOf (*all), "Background|Layer 2|Layer 1|Layer 0|Layer 2|Layer 1|Layer 0");
    // With hidden layers included, Layer 1 is written too, but stays switched off in the document.
    EXPECT_FALSE (all->layers[2].isVisible());
    EXPECT_EQ (layers[1]->visible, false);          // the look itself stays

    renderer.visibleLayersOnly = true;
    // Now only Layer 0 is visible. It becomes the lowest of its word, and its linear burn must
    // turn into the normal mode.
    layers[2]->visible = false;
    EXPECT_EQ (layersOf()->layers[1].blendMode, LayerData::MODE_NORMAL);    // it lies on no other
}

// Other programs put the layers together anew.
static juce::Image putTogether (const PSDImage& document)
{
    // Starts out transparent, so that the result can be compared with a picture drawn without
    // background.
    juce::Image together (juce::Image::ARGB, 600, 200, true, juce::SoftwareImageType());

    for (size_t i = 1; i < document.layers.size(); ++i)    // the lowest is the background
    {
        // Layers are drawn from the lowest up, each simply over those before. Opacity and blend
        // modes of the document are not applied, so this suits only documents that don't rely on
        // them.
        const auto& layer = document.layers[i];
        const auto pixels = layer.getImageData();
        juce::Image image (juce::Image::ARGB, layer.bounds.getWidth(), layer.bounds.getHeight(), true, juce::SoftwareImageType());

        for (int y = 0; y < image.getHeight(); ++y)
            for (int x = 0; x < image.getWidth(); ++x)
                image.setPixelAt (x, y, juce::Colour (pixels->data()[y * image.getWidth() + x]));

        // The graphics object ends with the statement, so each layer is drawn before the next one
        // begins.
        juce::Graphics (together).drawImageAt (image, layer.bounds.getX(), layer.bounds.getY());
    }

    return together;
}

TEST (TextOutput, LayersOfDocumentsLookLikeTheText)
{
    GlyphScene scene (2);
    // The thick stroke of the lower layer reaches beyond the letters, so that neighbours overlap
    // once they are moved together.
    auto& stroke = scene.composition.GetLayerAt (1)->glyphProperties._sStrokeStyle;
    stroke._bIsEnabled = true;
    stroke._strokeType.setStrokeThickness (40);

    const auto editor = editorWith ("be", scene.face());

    // Two shadows that differ only in their distance, so the document needs a layer for each.
    for (const double distance : { 12, 30 })
    {
        auto shadow = Effect::getEffectByName ("ADBE Drop Shadow");
        shadow->getAttributeAt (3)->SetValue (distance);
        editor->AddEffect (std::move (shadow), -1);
    }

    const auto file = temporaryFolder().getChildFile ("Text.psd");
    CgTextRenderer renderer;
    renderer.SetTextEditor (editor.get());
    renderer.imageType = QFontFace::previewImages;
    renderer.perLayer = true;
    std::atomic<double> progress { 0 };

    // Renders the document, puts it together and compares it with the picture the editor draws
    // itself. An ASSERT in here leaves only this lambda, so later calls still run; the trace tells
    // which spacing failed.
    const auto expectLayers = [&] (const char* spacing, size_t count)
    {
        SCOPED_TRACE (spacing);
        ASSERT_TRUE (renderer.RenderAsLayeredPSD (file, 72, progress));
        PSDImage document;
        ASSERT_EQ (document.loadFile (file), 0);
        ASSERT_EQ (document.layers.size(), count);
        EXPECT_EQ (document.layers[1].name.trim(), "Drop Shadow");

        const auto together = putTogether (document), whole = editor->GetRenderedImage (progress, false, false);
        savePicture (together, juce::String ("text-layers-") + spacing);
        int different = 0;

        for (int y = 0; y < 200; ++y)
            for (int x = 0; x < 600; ++x)
            {
                const auto a = together.getPixelAt (x, y), b = whole.getPixelAt (x, y);
                // A pixel differs when its green or its alpha is off by more than 40. Fewer than
                // 20 of the 120,000 may.
                different += std::abs (a.getGreen() - b.getGreen()) > 40 || std::abs (a.getAlpha() - b.getAlpha()) > 40 ? 1 : 0;
            }

        EXPECT_LT (different, 20);    // at the edges
    };

    expectLayers ("usual", 5);    // the background, two shadows, two layers
    // The tracking applies to the highlighted letters, so both are selected first. Once they
    // overlap, the layers of one letter can't be shared with the other: 1 background, 2 shadows
    // and 2 * 2 layers make 7.
    editor->setHighlightedRegion (0, 2);
    editor->SetTracking (-0.2f, false, false);
    expectLayers ("tight", 7);    // two layers for each letter
    // The other letter now lies on top. The number of layers stays, but their order has to change
    // with it.
    editor->ReverseGlyphOrder();
    expectLayers ("reversed", 7);
}

TEST (TextOutput, LayersOfCompositionsShowText)
{
    const GlyphScene scene;
    const auto editor = editorWith ("Aa", scene.face());
    auto& project = Project::GetInstance();
    auto* source = project.AddSource (SOURCE_TYPE::fontText);
    // The source gets a bare pointer; the editor still belongs to the test.
    source->textEditor = editor.get();

    auto channel = project.GetInputChannelWithSourceId (source->id);
    ASSERT_NE (channel, nullptr);
    // Before the first frame is drawn the width is that of the canvas. Afterwards it is that of
    // the cropped text.
    EXPECT_EQ (channel->getTrimmedWidth(), 600);
    channel->Initiallize ({});

    Canvas frame (600, 200);
    channel->getFrameAtIndex (frame, 0);
    const auto width = frame.getWidth(), height = frame.getHeight();
    EXPECT_LT (width, 200);                         // cropped
    EXPECT_EQ (channel->getTrimmedWidth(), width);

    // Drawn twice as large, it is sharp a little later.
    bool rerendered = false;
    // The first frame at the new scale only sets off the sharp rendering. The handler tells when
    // it is ready, and the frame after that is twice as wide, while the trimmed width stays in
    // unscaled pixels.
    channel->GetImporter()->SetCallBackFunctionHandler ([&] { rerendered = true; });
    channel->getFrameAtIndex (frame, 0, 2, 2);
    EXPECT_TRUE (pumpUntil ([&] { return rerendered; }));
    channel->getFrameAtIndex (frame, 0, 2, 2);
    EXPECT_NEAR ((double) frame.getWidth(), 2.0 * (double) width, 4);
    EXPECT_NEAR ((double) channel->GetImporter()->getActualTrimmedWidth(), (double) width, 3);

    // A change of the text shows once the owner says so.
    editor->setText ("AaAa");
    channel->GetImporter()->SetCanvasState (true);
    channel->getFrameAtIndex (frame, 0);
    // Four letters instead of two must be more than one and a half times as wide, but as high as
    // before.
    EXPECT_GT (frame.getWidth(), width * 3 / 2);
    EXPECT_NEAR ((double) frame.getHeight(), (double) height, 2);
    // The project is shared by the whole process, so each source is removed again.
    project.DeleteSource (source);

    auto* withoutText = project.AddSource (SOURCE_TYPE::fontText);
    channel = project.GetInputChannelWithSourceId (withoutText->id);
    channel->Initiallize ({});
    // Filled with opaque white first, so that a frame left untouched wouldn't pass for a
    // transparent one.
    frame.Fill (0xffffffff);
    channel->getFrameAtIndex (frame, 0);
    EXPECT_TRUE (CanvasFunctions::IsTransparent (frame.getFrameBuffer(), frame.getWidth(), frame.getHeight()));
    project.DeleteSource (withoutText);

    // A factor of 2 would make 4000 pixels into 8000; 0.75 keeps the longer side at 3000. Small
    // texts are enlarged: 10 by 40 gets 2, which makes the shorter side 20. A size of zero must
    // still give a finite factor.
    EXPECT_EQ (BackgroundTextRenderer::ConstrainScaleFactor (2, 4000, 3000), 0.75f);
    EXPECT_EQ (BackgroundTextRenderer::ConstrainScaleFactor (1, 10, 40), 2);
    EXPECT_EQ (BackgroundTextRenderer::ConstrainScaleFactor (1, 0, 0), 20);
}
