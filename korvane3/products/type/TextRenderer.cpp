/*
 * Renders the texts of a queue, one at a time, each into a file of its own. The look and the
 * editor are copied for this, so that the settings for output don't reach the canvas. The picture
 * or layered document is drawn into a file kept by "growing", and it gets its final path only when
 * drawing has succeeded. Meanwhile a timer passes on the progress and the wish to stop. Layers to
 * be grouped are marked by the renderer and put into groups by a script that the layer editor runs
 * afterwards.
 */
#include <korvane3/products/type/TextRenderer.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/products/type/TextOutputSettings.h>
#include <korvane3/products/type/TextSettings.h>
#include <mediagate/OutputSettings.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/text/glyphs/GlyphLook.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/ProgramsInSettings.h>
#include <platform/desktop/ShownNames.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;
using juce::String;

String LettrifyRenderer::suffixOf (outputFormat format)
{
    switch (format)
    {
        case kFormatJpeg:               return ".jpg";
        case kFormatTarga:              return ".tga";
        case kFormatTiff:               return ".tif";
        case kFormatBmp:                return ".bmp";
        case kFormatPhotoshop:
        case kFormatLayeredDocument:    return ".psd";
        // PNG comes here too, as does any format that isn't listed.
        default:                        return ".png";
    }
}

std::unique_ptr<Composition> LettrifyRenderer::lookForOutput (const LettrifySettings& text)
{
    // These are positions in the attribute list of a pattern fill, so they may be used only after
    // isPattern has been asked.
    constexpr int resamplesFirst = 23, filter = 24;
    text.sourceInfo.useWholePictures();
    // Relinking, whole pictures and the filter below all change the copy, not the composition that
    // the canvas shows.
    auto copy = GlyphSettings::copyWithTextures (*text.composition);
    LibraryFills::relink (*copy);
    LibraryFills::useWholePictures (Fill::allOf (*copy));

    for (const auto* layer : copy->GetAllLayers())
        for (auto* effect : layer->GetAllEffects())
            if (const auto fill = Fill::of (effect); fill && fill->isPattern())
            {
                effect->getAttributeAt (resamplesFirst)->SetValue (true);
                effect->getAttributeAt (filter)->SetValue ((int) FILTER_LANCZOS3);
            }

    return copy;
}

CgTextEditor LettrifyRenderer::editorForOutput (const LettrifySettings& text)
{
    // The effects gathered below are those of this copy.
    CgTextEditor editor (text.editor);
    std::vector<Effect*> effects;

    if (! editor.getBackground().image.isValid())    // nobody has looked at it yet
        editor.Load();

    for (int i = 0; i < editor.GetNoOfEffects(); ++i)
        effects.push_back (editor.GetEffectAt (i));

    const auto fills = Fill::allOf (effects);
    LibraryFills::relink (fills);
    LibraryFills::useWholePictures (fills);

    for (const auto& fill : fills)
        if (fill.texture != nullptr)
            fill.texture->UnloadResources();    // the canvas may have read a small one

    return editor;
}

juce::File LettrifyRenderer::findPictures (const LettrifySettings& text, const LettrifyProductData& font, const String& root)
{
    // A font that is a download gets the layer previews even where the text needs sources.
    return text.needsSources() && ! font.isDownload() ? font.findSources (root) : font.getFontFiles().layerPreview;
}

// Small text is made of the larger pictures that the canvas has too; large text of the sources.
void LettrifyRenderer::choosePictures (CgTextEditor& editor, const LettrifySettings& text, const LettrifyProductData& font)
{
    // A system font counts as having no previews, whatever the size of the text.
    const bool arePreviews = ! text.isSystemFont() && ! text.needsSources();
    renderer.imageType = arePreviews ? QFontFace::previewImages : QFontFace::sourceImages;
    renderer.layerPreviewPath = findPictures (text, font, rootPath).getFullPathName();
    editor.glyphWishes.renderSizeSuffix = arePreviews ? LettrifySettings::largerPreviews : "";
    editor.UsePreviewToDraw (true);
}

static File getLayerEditor()
{
    const auto path = KvUserPreferences::getInstance()->general().photoshopPath;
    // An empty File stands for no editor, whether the path is relative, missing or leads nowhere;
    // render compares with it.
    return File::isAbsolutePath (path) && File (path).exists() ? File (path) : File();
}

// A failure of any kind leaves nothing to the next text, which may go to another folder.
bool LettrifyRenderer::renderItem (KvBatchItemDS& item)
{
    // Runs on each way out, also after an exception. The renderer holds the address of an editor
    // that is local to render, so it must not keep it.
    const juce::ScopeGuard end { [this]
    {
        stopTimer();
        renderer.SetTextEditor (nullptr);
        growing.discard();
    } };

    try
    {
        return render (item);
    }
    catch (const std::bad_alloc&)
    {
        return fail ("There is not enough memory.");
    }
}

bool LettrifyRenderer::render (KvBatchItemDS& item)
{
    const auto* text = dynamic_cast<const LettrifySettings*> (item.itemSettings.get());
    const auto* font = dynamic_cast<const LettrifyProductData*> (item.productData.get());
    auto* output = dynamic_cast<LettrifyItemOutputSettings*> (item.outputSettings.get());

    if (text == nullptr || output == nullptr || font == nullptr)
    {
        juce::Logger::writeToLog ("Dynamic cast to one of LettrifySettings or LettrifyItemOutputSettings failed");
        return false;
    }

    // Asked before a file is begun, so a text that can't be rendered leaves none.
    if (const auto problem = text->findProblem(); problem.isNotEmpty())
        return fail (problem);

    if (const auto standIn = text->findStandIn(); standIn.isNotEmpty())    // one sentence for all such texts
        notice = standIn.replace ("of this text ", "of some texts ") + " Texts with it may look different.";

    outputPath = getUniqueOutputFilename (File (output->saveLocation).getChildFile (output->saveName).getFullPathName(),
                                          suffixOf (output->outputFormat));
    const auto file = growing.startOf (File (outputPath));

    // The item stays as the canvas needs it.
    const auto look = lookForOutput (*text);
    auto editor = editorForOutput (*text);
    // The editor gets a bare pointer into the look, which is therefore declared before it and
    // destroyed after it. Null is passed if there are no layers.
    editor.SetCompositionToAllFonts (look->GetAllLayers().isEmpty() ? nullptr : look.get());
    choosePictures (editor, *text, *font);

    // Bound by position, so the names have to follow the order of the members of Sharpening.
    const auto [radius, threshold, amount] = LettrifyItemOutputSettings::GetSharpenValues (output->imageQuality);
    editor.sharpenOutput = output->imageQuality != ImageQuality::smooth;
    editor.sharpenSettings = { radius, threshold, amount };
    editor.glyphWishes.interpolation = (ImageInterPolation) juce::jlimit (0, (int) FILTER_LANCZOS3, output->fontScalingQuality);

    auto layerEditor = getLayerEditor();

    // Nobody may sit here to be asked.
    if (output->categorizeGroups && output->preserveSubLayers && output->outputFormat == kFormatLayeredDocument
         && ! desktop::programsInSettings::mayStart (layerEditor))
    {
        notice << (notice.isEmpty() ? "" : " ") << "Layers of texts are not grouped, as your settings with "
               << desktop::asShown (layerEditor) << " come from elsewhere. To use it, switch \"Categorize to Layer groups\" off and on.";
        // Without an editor, groupLayers becomes false below. So no markers are written, no script
        // is started, and the document is still rendered.
        layerEditor = File();
    }

    LYGlyphCache::GetInstance().ShouldHaltRendering (false);
    renderer.SetTextEditor (&editor);
    renderer.splitMode = (CgTextRenderer::SplitMode) output->psdRenderingType;
    renderer.perLayer = output->preserveSubLayers;
    renderer.visibleLayersOnly = output->renderVisibleLayersOnly;
    renderer.groupLayers = output->categorizeGroups && layerEditor != File();    // nobody else takes the markers out again

    // Set back before the timer starts, or it could report the end of the text before.
    progress = 0;
    startTimer (50);
    bool isDone;

    if (output->outputFormat == kFormatLayeredDocument)
    {
        isDone = renderer.RenderAsLayeredPSD (file, text->resolution, progress);
    }
    else
    {
        // A copy, so that the path of the unfinished file and the resolution don't stay in the
        // item's settings.
        const auto settings = output->engineSettings->CreateCopy();
        settings->_outputFileName = file.withFileExtension ({}).getFullPathName();

        if (auto* still = dynamic_cast<ImageSequenceOutputSettings*> (settings.get()))
            still->_dpi = text->resolution;

        isDone = renderer.StartRendering (*settings, progress);
    }

    stopTimer();
    const auto problem = growing.correct (renderer.getProblem());

    // The final path is given only after a finished rendering, as complete isn't called otherwise.
    // If complete fails, the text fails too.
    if (! isDone || ! growing.complete (outputPath))
        return fail (problem);

    // This follows complete because the script opens the document at its final path. A failure
    // here is only logged: the document exists, with its layers ungrouped, and the text counts as
    // rendered.
    if (output->outputFormat == kFormatLayeredDocument && renderer.groupLayers && renderer.perLayer)
        if (const auto script = File::createTempFile (".jsx"); ! WriteScriptFile (script, File (outputPath))
             || ! desktop::openWith (layerEditor, script))
            juce::Logger::writeToLog ("The layers of " + outputPath + " could not be grouped");

    reportProgress (1);
    // The path was made unique, so the name may differ from the one asked for; the item takes that
    // of the file written.
    output->saveName = File (outputPath).getFileNameWithoutExtension();
    return true;
}

// The queue's own words stand where no reason is known.
bool LettrifyRenderer::fail (const String& reason)
{
    // An empty reason is neither logged nor shown. The result is false either way, so callers can
    // return it directly.
    if (reason.isNotEmpty())
        juce::Logger::writeToLog ("A text can't be rendered: " + reason);

    if (reason.isNotEmpty() && progressWindow != nullptr)
        progressWindow->setErrorMessage ("Rendering failed. " + reason);

    return false;
}

void LettrifyRenderer::timerCallback()
{
    // The renderer is given the same variable as it draws, and this reads it every 50
    // milliseconds.
    reportProgress (progress);

    if (thread != nullptr && thread->threadShouldExit())
        renderer.StopRendering();
}

// A layer named "$GRP START$Hello" is split behind its last "$": the front is the marker, "Hello"
// names the group. With markers at 2 and 5, the new group goes in at 2, the four layers that are
// now at 3 to 6 move into it one after the other, and the two marker layers are removed. As that
// shifts the numbers, the count is taken anew and the scan begins again.
bool LettrifyRenderer::WriteScriptFile (const File& script, const File& document)
{
    static constexpr auto body = R"(
open(fileName)
var curDoc = app.activeDocument
var numOfLayers = curDoc.layers.length
var start = 0;
for (var i = 0; i < numOfLayers; i++)
{
    var name = curDoc.layers[i].name
    var marker = name.substring(0, name.lastIndexOf("$") + 1)
    if (marker == "$GRP START$")
        start = i
    if (marker == "$GRP END$")
    {
        var first = curDoc.layers[start], last = curDoc.layers[i]
        var group = curDoc.layerSets.add()
        group.moveBefore(curDoc.layers[start + 1])
        group.name = first.name.substring(first.name.lastIndexOf("$") + 1)
        for (var j = start + 1; j <= i + 1; j++)
            curDoc.layers[start + 1].moveToEnd(group)
        first.remove()
        last.remove()
        i = 0
        numOfLayers = curDoc.layers.length
    }
}
activeDocument.save())";

    // "50% off.psd" is passed as "50%25 off.psd".
    const auto path = document.getFullPathName().replace ("%", "%25");    // the host takes percent signs for escapes
    // JSON puts the path in quotes and escapes its backslashes, which makes it a valid string in
    // the script too. The body begins with a line break, so the first statement ends there.
    return script.replaceWithText ("#target photoshop\nvar fileName = new File(" + juce::JSON::toString (path) + ")"
                                   + body, false, false, "\n");
}
