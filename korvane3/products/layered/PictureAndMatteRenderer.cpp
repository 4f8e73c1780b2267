/*
 * Renders a layered picture in one of two ways. isDrawn() chooses: either the layered document is
 * copied, or extracted from its package, or DocumentRenderer draws the composition, calling back
 * bindMedia() for the picture and makePasses() for the output files. A matte, if wanted and found,
 * becomes one more pass.
 */
#include <korvane3/products/layered/PictureAndMatteRenderer.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <korvane3/products/layered/Quillora.h>
#include <qffcodec/QFFileReader.h>

using juce::String;

bool KvQuilloraRenderer::isDrawn (const KvBatchItemDS& item) const
{
    const auto* record = dynamic_cast<const KvQuilloraProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const KvQuilloraSettings*> (item.itemSettings.get());
    // The document is copied only if all data is there, copyPSD is set and a document is known.
    // Anything incomplete goes the drawn way, so the base class deals with it.
    return record == nullptr || settings == nullptr || item.outputSettings == nullptr || ! settings->copyPSD || ! record->document;
}

bool KvQuilloraRenderer::renderItem (KvBatchItemDS& item)
{
    // Past this point record, settings, output and document are known to exist, which is why the
    // code below uses them unchecked.
    if (isDrawn (item))
        return DocumentRenderer::renderItem (item);

    const auto* record = dynamic_cast<const KvQuilloraProductData*> (item.productData.get());
    const auto& output = *item.outputSettings;

    // The function for a packaged document holds copies of the path and the name, so it doesn't
    // depend on the item when it runs.
    if (! record->isFromContainer())
        copyDocument (record->getSourceFile (rootPath), output.saveLocation, output.saveName);
    else
        writeDocument ([package = rootPath + ".tzd", name = record->getDocumentName()] (Writing&, const juce::File& target)
        {
            QFFileReader reader;
            // The order matters: a package that can't be loaded or fails its checksum stops here,
            // before anything is extracted to the target.
            return reader.LoadFile (package) && reader.ValidateCheckSum (true)
                    && reader.ExtractFileToLocation (name, target.getFullPathName(), QFFContentType::source, false);
        }, output.saveLocation, output.saveName, ".psd");

    return true;
}

//---- The flattened picture

bool KvQuilloraRenderer::bindMedia (const KvVideoProductData& picture, const KvVideoItemSettings&, Composition& copy)
{
    const auto& record = dynamic_cast<const KvQuilloraProductData&> (picture);
    auto* layer = copy.GetLayerAt (0);
    return layer != nullptr && bindStill (*layer, picture, record.getItemID() + "." + record.getSourceSuffix());
}

std::vector<PassRenderer::Pass> KvQuilloraRenderer::makePasses (const KvVideoProductData& picture, const KvVideoItemSettings& settings,
                                                                KvVideoOutputSettings& output)
{
    auto passes = DocumentRenderer::makePasses (picture, settings, output);
    const auto& values = dynamic_cast<const KvQuilloraSettings&> (settings);
    const auto& record = dynamic_cast<const KvQuilloraProductData&> (picture);

    const auto setResolution = [&] (Pass& pass)
    {
        if (auto* sequence = dynamic_cast<ImageSequenceOutputSettings*> (pass.settings.get()))
            sequence->_dpi = values.dpi;
    };
    std::for_each (passes.begin(), passes.end(), setResolution);

    // The source is found just to learn whether the matte exists; it is dropped again, and
    // bindStill() below does the real binding.
    if (SourceSettings source; record.matteName.isEmpty() || ! values.renderInternalMatte
                                || ! findMedia (source, record, rootPath, record.parentId, record.matteName))
        return passes;

    auto matte = makePass (record.matteName, output, "_matte");
    matte.settings->SetDepth (24);
    matte.settings->_shouldPremultiply = true;    // soft edges are grey then, and not white
    // The loop above ran before this pass existed, so it needs its resolution here.
    setResolution (matte);
    matte.ownSource = bindAhead (0, [&] (Layer& layer) { bindStill (layer, record, record.matteName); });
    matte.prepare = [source = matte.ownSource] (Composition& c)
    {
        auto& layer = *c.GetLayerAt (0);
        layer.SetSourceId (source);

        // Backwards, because deleting an effect moves the later ones down: going up would skip the
        // one after each deletion.
        for (int i = layer.GetNumberOfEffects(); --i >= 0;)
            if (layer.GetEffectAt (i)->GetUniqueEffectName() != "ADBE Offset")    // that moves the matte with the picture
                layer.DeleteEffect (i);
    };
    passes.push_back (std::move (matte));
    return passes;
}
