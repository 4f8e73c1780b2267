// The engine for callers that hold none of its objects: they name compositions and layers by their positions, and sources by their ids.
// Message thread.
#pragma once

#include <motionstage/engine/RenderEngineInterface.h>
#include <motionstage/scene/Layer.h>
#include <motionstage/scene/Source.h>

class OutputRenderer;
class OutputSettings;
class PreviewRenderer;
class RenderProgress;
struct CompositionSettings;

struct SourceSetting
{
    int sourceId = 0;
    SOURCE_TYPE type = SOURCE_TYPE::movie;
    juce::String filePath;
    AlphaType alphaType = NoAlpha;
    double fps = 0, nativeFps = 0;
    int duration = 0, width = 0, height = 0;
    double aspectRatio = 1;
    juce::Colour solidColour;
};

struct LayerSetting
{
    int sourceId = 0;
    juce::String name;
    int startFrame = 0, inPoint = 0, outPoint = 0;
    bool visible = true, isAdjustmentLayer = false, threeDLayer = false, frameBlending = false;
    float stretch = 100;
    BlendMode blendMode = BlendNormal;
    bool crossDissolve = false;
    int crossDissolveFrames = 0;
};

struct MaskSetting
{
    std::vector<float> points;
    MaskMode mode = MaskModeAdd;
    bool inverted = false;
    float featherX = 0, featherY = 0, opacity = 100;
};

namespace RenderEngineInterface
{
    // In place of the project that is there. Text that can't be read leaves it empty.
    bool LoadProject (const juce::String& xmlText);
    void DeleteProjectData();

    // A preview of the first composition, made on first use. Null without a composition.
    PreviewRenderer* GetPlayModeComponent (RenderProgress*);
    void DeleteEngineComponent();
    void GoToFrame (int frame);
    int  GetCurrentFrame();
    void Play();
    void Pause();

    int AddSource (const SourceSetting&);                   // always a movie; the id is the record's
    SourceSetting GetSourceSettings (int sourceId);

    // Where there is no such composition, layer or mask, nothing happens, and numbers are -1.
    int  AddLayer (int composition, const LayerSetting&);   // its index
    void UpdateLayer (int composition, int layer, const LayerSetting&);
    void DeleteLayer (int composition, int layer);
    int  GetLayerId (int composition, const juce::String& name);
    bool GetCanvasForLayerAt (int composition, int layer, Canvas&, int frame, bool applyEffects);

    void AddEffect (int composition, int layer, std::unique_ptr<Effect>&&);     // stays the caller's without the layer
    void DeleteEffect (int composition, int layer, int effect);
    void MoveEffect (int composition, int layer, int from, int to);

    int  AddMask (int composition, int layer, const juce::XmlElement&);
    int  AddMask (int composition, int layer, const MaskSetting&);
    void UpdateMask (int composition, int layer, int mask, const MaskSetting&);
    void DeleteMask (int composition, int layer, int mask);
    std::unique_ptr<juce::XmlElement> GetMaskXmlElement (int composition, int layer, int mask);
    const float* GetMaskData (int composition, int layer, int mask);
    int  GetNumMaskPoint (int composition, int layer, int mask);

    // Files aren't rendered or saved this way, and compositions not made: for that there are MovieRenderer and Project.
    // These are accepted, do nothing, and answer accordingly.
    inline void InitRender (long, long)                                 {}
    inline OutputRenderer* GetRenderModeComponent (RenderProgress*)     { return nullptr; }
    inline void RenderModeDeleted()                                     {}
    inline void StartRender (OutputSettings*)                           {}
    inline int  InitComposition (const CompositionSettings&)            { return 0; }
    inline void UpdateComposition (int, const CompositionSettings&)     {}
    inline void RegisterSlider (juce::Slider*)                          {}
    inline void RepaintCurrentFrame()                                   {}
    inline juce::String GetProjectInfo()                                { return {}; }
    inline bool SaveProject (const juce::File&)                         { return false; }
    inline bool SaveAFXScript (const juce::File&)                       { return false; }
}
