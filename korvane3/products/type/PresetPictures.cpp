/*
 * Prepares the pictures by which a font or a layout is shown. The two functions that return a
 * `Drawing` set up a copy of the text at once and hand back a closure that renders it later, on
 * the thread of `PackagePictureThread`. `drawLayout` takes no copy and gives its picture straight
 * away.
 */
#include <korvane3/products/type/PresetPictures.h>
#include <korvane3/products/type/WholeTextEdits.h>
#include <korvane3/products/type/TextOutputSettings.h>
#include <motionstage/packages/PackagePictures.h>
#include <motionstage/render/FontRenderer.h>

PackagePictureThread::Drawing PresetPictures::drawingOf (const LettrifySettings& text, const juce::File& layouts, Sample shown,
                                                              juce::Colour background)
{
    // Shared, since `std::function` needs a closure that can be copied. The closure holds the
    // editor only by reference, so this pointer is what keeps it alive until the drawing has run.
    const std::shared_ptr<KvItemSettings> copy = text.createCopy();
    auto& sample = static_cast<LettrifySettings&> (*copy);
    auto& editor = sample.editor;
    const auto layout = layouts != juce::File() ? layouts.getChildFile (shown.file) : juce::File();
    LYLayerHolderModel::UpdateStandardDataToEditor (sample, layout, shown.words, shown.width, shown.height);
    editor.SetBackgroundStatus (colourBackground);
    editor.SetBackGroundColour (background);

    const auto [radius, threshold, amount] = LettrifyItemOutputSettings::GetSharpenValues (ImageQuality::sharpest);
    editor.sharpenOutput = true;
    editor.sharpenSettings = { radius, threshold, amount };
    editor.glyphWishes.interpolation = (ImageInterPolation) FILTER_LANCZOS3;
    return [copy, &editor] (auto& progress) { return editor.GetRenderedImage (progress, false, true); };
}

PackagePictureThread::Drawing PresetPictures::drawingWithoutFont (const LettrifySettings& text, juce::Colour background)
{
    constexpr int width = 480, height = 360, wholeWidth = 2048, wholeHeight = 1536;
    const std::shared_ptr<KvItemSettings> copy = text.createCopy();
    auto& look = static_cast<LettrifySettings&> (*copy);

    for (auto* layer : look.composition->GetAllLayers())
    {
        layer->glyphProperties._bIsCircle = true;
        layer->glyphProperties._sStrokeStyle._fMultiplyFactor = 1;
    }

    for (auto* source : look.sources)
    {
        source->width = wholeWidth;
        source->height = wholeHeight;
        source->actualWidth = width;
        source->actualHeight = height;
    }

    return [copy, &look, background] (auto&)
    {
        FontRenderer renderer;
        double progress;
        renderer.LoadComposition (look.composition.get());
        auto drawn = PackagePictures::imageOf (renderer.Render (progress));
        look.editor.ApplyEffects (drawn, 0.25f);

        // The letters are laid over a filled picture, so the background shows wherever they are
        // transparent.
        juce::Image picture (juce::Image::ARGB, drawn.getWidth(), drawn.getHeight(), true);
        juce::Graphics g (picture);
        g.fillAll (background);
        g.drawImageAt (drawn, 0, 0);
        return picture;
    };
}

juce::Image PresetPictures::drawLayout (const LettrifySettings& text)
{
    // The result is the longer side of the canvas once it is fitted into 500 by 380. A canvas of
    // 1000 by 500 gives min (0.5, 0.76) * 1000 = 500, one of 400 by 800 gives min (1.25, 0.475) *
    // 800 = 380. The sizes are doubles, or the divisions would drop their fractions.
    const double width = text.editor.getCanvasWidth(), height = text.editor.getCanvasHeight();
    return text.drawThumbnail ((int) (std::min (500 / width, 380 / height) * std::max (width, height)));
}
