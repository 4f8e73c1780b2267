/*
 * Lets a caller work on the project through plain numbers: compositions, layers, effects and masks
 * go by position, sources by id. The calls look up their target anew, and a position without one
 * does nothing or gives null, false or -1. Positions aren't stable names, since deleting or moving
 * an item can change those of others. One preview renderer is shared by all calls; it draws the
 * first composition and must go before the project does.
 */
#include <motionstage/engine/uncalled/EngineByPositions.h>
#include <motionstage/preview/HWPreviewRenderer.h>
#include <motionstage/scene/Project.h>
#include <markupscan/ForeignXml.h>

namespace RenderEngineInterface
{
    // Made by GetPlayModeComponent() when first asked for, and owned here.
    static std::unique_ptr<PreviewRenderer> preview;

    static Composition* compositionAt (int position)    { return Project::GetInstance().GetCompositionAt (position); }

    // A missing composition gives null just as a missing layer does, so callers need only one
    // test.
    static Layer* layerAt (int composition, int position)
    {
        const auto* found = compositionAt (composition);
        return found != nullptr ? found->GetLayerAt (position) : nullptr;
    }

    static Mask* maskAt (int composition, int layer, int position)
    {
        const auto* found = layerAt (composition, layer);
        return found != nullptr ? found->GetMaskAt (position) : nullptr;
    }

    void DeleteProjectData()
    {
        DeleteEngineComponent();        // it draws the project
        Project::DestroyInstance();
    }

    bool LoadProject (const juce::String& xmlText)
    {
        // The old project and its preview go first, so the new one is loaded into a fresh
        // instance.
        DeleteProjectData();
        Project::GetInstance().LoadFromXml (xml::parseForeign (xmlText).get());
        // True whatever the text was, so it says nothing about what was loaded.
        return true;
    }

    //---- Preview

    PreviewRenderer* GetPlayModeComponent (RenderProgress* progress)
    {
        // Without a composition there is nothing to preview, and the result is null. Once a
        // renderer exists it is returned as it is, and the progress given in later calls is
        // ignored.
        if (auto* first = compositionAt (0); preview == nullptr && first != nullptr)
        {
            // The mode is read only here; a change takes effect after DeleteEngineComponent().
            preview = IsSoftwareMode() ? std::make_unique<SWPreviewRenderer>() : std::make_unique<HWPreviewRenderer>();
            preview->setSize (first->width, first->height);
            preview->renderProgress = progress;
            preview->LoadComposition (first);
        }

        return preview.get();
    }

    void DeleteEngineComponent()    { preview = nullptr; }
    void GoToFrame (int frame)      { if (preview != nullptr) preview->RenderFrame (frame); }
    // 0 can mean the first frame or no preview.
    int  GetCurrentFrame()          { return preview != nullptr ? preview->GetCurrentframe() : 0; }
    void Play()                     { if (preview != nullptr) preview->Play(); }
    void Pause()                    { if (preview != nullptr) preview->Pause(); }

    //---- Sources and layers

    int AddSource (const SourceSetting& setting)
    {
        // The source becomes a movie whatever kind the setting names.
        auto source = std::make_unique<Source> (SOURCE_TYPE::movie);
        source->id = setting.sourceId;
        // A juce::File must be made from an absolute path, so any other leaves the source without
        // a file.
        source->file = juce::File::isAbsolutePath (setting.filePath) ? juce::File (setting.filePath) : juce::File();
        source->alphaType = setting.alphaType;
        source->fps = setting.fps;
        source->nativeFps = setting.nativeFps;
        source->duration = setting.duration;
        source->width = setting.width;
        source->height = setting.height;
        source->aspectRatio = setting.aspectRatio;
        source->solidColor = setting.solidColour;
        // The id is read back from the source as the project holds it, not from the setting.
        return Project::GetInstance().AddSource (std::move (source))->id;
    }

    SourceSetting GetSourceSettings (int sourceId)
    {
        // The values have to follow the order of the fields in SourceSetting.
        if (const auto* s = Project::GetInstance().GetSourceWithId (sourceId))
            return { s->id, s->type, s->file.getFullPathName(), s->alphaType, s->fps, s->nativeFps, (int) s->duration, s->width, s->height,
                     s->aspectRatio, s->solidColor };

        // An id that isn't known gives a record with its defaults.
        return {};
    }

    int AddLayer (int composition, const LayerSetting& setting)
    {
        auto* found = compositionAt (composition);

        if (found == nullptr)
            return -1;

        // The project's layer is created with its source alone; the rest of the setting is then
        // applied as in any later update.
        const auto index = found->AddLayer (setting.sourceId, Layer::videoLayer)->index;
        UpdateLayer (composition, index, setting);
        return index;
    }

    void UpdateLayer (int composition, int position, const LayerSetting& setting)
    {
        // The source isn't touched here: sourceId counts only when a layer is added.
        if (auto* layer = layerAt (composition, position))
        {
            layer->name = setting.name;
            layer->startTime = setting.startFrame;
            layer->inPoint = setting.inPoint;
            layer->outPoint = setting.outPoint;
            layer->stretch = setting.stretch;
            layer->visible = setting.visible;
            layer->isAdjustmentLayer = setting.isAdjustmentLayer;
            layer->threeDLayer = setting.threeDLayer;
            layer->frameBlending = setting.frameBlending;
            layer->crossDissolve = setting.crossDissolve;
            layer->crossDissolveFrames = setting.crossDissolveFrames;
            layer->blendMode = setting.blendMode;
        }
    }

    void DeleteLayer (int composition, int layer)    { if (auto* found = compositionAt (composition)) found->DeleteLayer (layer); }

    int GetLayerId (int composition, const juce::String& name)
    {
        // The result is a position, and the first match wins. The loop ends at the first position
        // without a layer, which also covers a missing composition.
        for (int i = 0; const auto* layer = layerAt (composition, i); ++i)
            if (layer->name == name)
                return i;

        return -1;
    }

    bool GetCanvasForLayerAt (int composition, int position, Canvas& canvas, int frame, bool applyEffects)
    {
        auto* layer = layerAt (composition, position);

        // On false the canvas hasn't been drawn on.
        if (layer == nullptr || ! layer->openSource())
            return false;

        layer->RenderEffects (canvas, frame, nullptr, applyEffects);
        return true;
    }

    //---- Effects and masks

    void AddEffect (int composition, int layer, std::unique_ptr<Effect>&& effect)
    {
        // The effect is taken only if the layer exists; otherwise it stays with the caller,
        // because it came by reference.
        if (auto* l = layerAt (composition, layer)) l->AddEffect (std::move (effect));
    }

    void DeleteEffect (int composition, int layer, int effect)
    {
        if (auto* l = layerAt (composition, layer)) l->DeleteEffect (effect);
    }

    void MoveEffect (int composition, int layer, int from, int to)
    {
        if (auto* l = layerAt (composition, layer)) l->MoveEffect (from, to);
    }

    void DeleteMask (int composition, int layer, int mask)
    {
        if (auto* l = layerAt (composition, layer)) l->DeleteMask (mask);
    }

    int AddMask (int composition, int layer, const juce::XmlElement& element)
    {
        auto mask = std::make_unique<Mask>();
        mask->LoadFromXml (element);
        auto* found = layerAt (composition, layer);
        // Without a layer the mask just read is dropped.
        return found != nullptr ? found->AddMask (std::move (mask)) : -1;
    }

    int AddMask (int composition, int layer, const MaskSetting& setting)
    {
        auto mask = std::make_unique<Mask>();
        // Set only at creation; UpdateMask() leaves it alone.
        mask->rotoBezier = true;
        auto* found = layerAt (composition, layer);
        const auto index = found != nullptr ? found->AddMask (std::move (mask)) : -1;
        // After a failure the index is -1 and there is no layer either, so this does nothing.
        UpdateMask (composition, layer, index, setting);
        return index;
    }

    void UpdateMask (int composition, int layer, int position, const MaskSetting& setting)
    {
        if (auto* mask = maskAt (composition, layer, position))
        {
            // Replacing the points can end a pointer that GetMaskData() gave out before.
            mask->points = setting.points;
            mask->mode = setting.mode;
            mask->inverted = setting.inverted;
            mask->featherX = setting.featherX;
            mask->featherY = setting.featherY;
            // Fractions are cut off, so 99.9 becomes 99.
            mask->opacity = (int) setting.opacity;
        }
    }

    std::unique_ptr<juce::XmlElement> GetMaskXmlElement (int composition, int layer, int position)
    {
        const auto* mask = maskAt (composition, layer, position);
        return mask != nullptr ? mask->GetXmlElement (position) : nullptr;
    }

    const float* GetMaskData (int composition, int layer, int position)
    {
        const auto* mask = maskAt (composition, layer, position);
        // Points into the mask's own list, so it holds only until the points change or the mask is
        // deleted.
        return mask != nullptr ? mask->points.data() : nullptr;
    }

    int GetNumMaskPoint (int composition, int layer, int position)
    {
        const auto* mask = maskAt (composition, layer, position);
        // Counts the floats behind GetMaskData(), not pairs of coordinates. -1 means no mask, 0 a
        // mask without points.
        return mask != nullptr ? (int) mask->points.size() : -1;
    }
}
