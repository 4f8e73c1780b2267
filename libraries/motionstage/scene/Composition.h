// A frame size, a rate, a length, and the stack of layers that are drawn: the first lies on top. Effects on the finished frame and
// sound come with it. A composition can itself be a layer, or be shown by a source of the project.
#pragma once

#include <motionstage/scene/Layer.h>

class CGCamera;
class LightLayer;

// Name, selection and frame blending are those of the layer.
struct CompositionSettings
{
    int width = 0, height = 0;
    double duration = 0;                        // frames
    double fps = 0;
    double pixelAspect = 1.0;
    juce::Colour bgColor { 0xff000000 };

    // Kept for the hand-off to other programs
    bool useProxy = false;
    bool motionBlur = false;
    int shutterAngle = 180, shutterPhase = 0;
};

class Composition : public Layer, public CompositionSettings
{
public:
    explicit Composition (int id);
    ~Composition() override;

    // Copies settings, pictures, sound and effects, but neither the masks of the layers nor cameras, lights and nested compositions.
    // CreateCopy takes the masks too, and what the composition is as a layer.
    Composition (const Composition&);
    Composition& operator= (const Composition&);
    std::unique_ptr<Composition> CreateCopy() const;

    //---- Layers. Their indexes are kept equal to their positions.

    juce::OwnedArray<Layer>& GetAllLayers()                 { return layers; }
    const juce::OwnedArray<Layer>& GetAllLayers() const     { return layers; }
    Layer* GetLayerAt (int position) const                  { return layers[position]; }
    Layer* GetLayerWithIndex (int index) const;
    Layer* GetLayerWithUniqueID (const juce::Uuid&) const;
    std::vector<Layer*> GetLayersWithSourceId (int) const;
    std::vector<CGCamera*> GetAllCameraLayers() const;
    std::vector<Layer*> GetAllNormalLayers() const;         // all others

    // Nothing in the program calls these.
    std::vector<LightLayer*> GetAllLightLayers() const;
    CGCamera* GetActiveCameraLayer() const;

    Layer* AddLayer (int sourceId, LayerType);              // at the end; null unless it is a plain or a video layer
    Composition* AddCompLayer();                            // Nothing in the program calls this.
    bool InsertLayerAt (std::unique_ptr<Layer>, int position);      // at the end when past it; refuses a negative position
    void MoveLayer (int from, int to);
    std::unique_ptr<Layer> TakeLayer (int position);
    void DeleteLayer (int position)                         { TakeLayer (position); }
    void DeleteAllLayers()                                  { layers.clear(); }
    void UpdateLayersIndex();

    juce::OwnedArray<Layer>& GetAllAudioLayers()            { return audioLayers; }
    const juce::OwnedArray<Layer>& GetAllAudioLayers() const        { return audioLayers; }
    Layer* GetAudioLayerAt (int position) const             { return audioLayers[position]; }
    Layer* AddAudioLayer (int sourceId);
    void DeleteAudioLayer (int position)                    { audioLayers.remove (position); }
    void DeleteAllAudioLayers()                             { audioLayers.clear(); }

    void SetResoultion (int divisor);                       // of all layers

    //---- Selection. Who is deselected loses the selection of his effects too.
    //     Nothing in the program calls this, but for DeselectAllLayers.

    void SetSelected (bool);
    void SelectLayer (int position);
    void SelectAllLayers();
    void SelectLayerWithSourceId (int);                     // and no other
    void DeselectLayers (int position);
    void DeselectAllLayers();
    std::vector<Layer*> GetSelectedLayers() const;

    //---- Effects on the finished frame are those of a layer that isn't drawn.

    Layer* GetCompositeLayer() const                        { return compositeLayer.get(); }
    juce::OwnedArray<Effect>& GetAllCompositeEffects() const        { return compositeLayer->GetAllEffects(); }

    //---- Files: the element "COMPOSITION". Reading adds to the layers that are there; false for any other element.

    std::unique_ptr<juce::XmlElement> GetXml() const        { return getKindXml(); }
    bool LoadFromXml (const juce::XmlElement&);
    static std::unique_ptr<Composition> GetComposition (const juce::XmlElement&);

    void writeJsx (juce::OutputStream&) const;              // its part of the project's script

    int id;
    std::unique_ptr<CGCamera> camera;
    std::unique_ptr<Layer> adjustmentLayer;                 // set apart on loading; not drawn

protected:
    std::unique_ptr<juce::XmlElement> getKindXml() const override;

private:
    juce::OwnedArray<Layer> layers, audioLayers;
    std::unique_ptr<Layer> compositeLayer;
};
