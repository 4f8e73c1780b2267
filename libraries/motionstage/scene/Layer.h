// Places a source of the project into a composition: when and how fast it plays, where it stands, its masks and effects, and how it
// is laid over the layers below.
#pragma once

#include <mediagate/GlyphProperties.h>
#include <mediagate/InputChannel.h>
#include <motionstage/animation/Transformation.h>
#include <motionstage/effects/Effect.h>
#include <motionstage/scene/Mask.h>
#include <motionstage/scene/RemixerModel.h>

// What the program attaches to a layer.
struct K3UserData
{
    virtual ~K3UserData() = default;
    virtual std::unique_ptr<K3UserData> CreateCopy() const = 0;
};

// Plain values, saved with the layer unless a line says otherwise. Frames are the composition's.
struct LayerSettings
{
    juce::String name;
    int index = -1;                             // position in the composition, kept by it

    int startTime = 0;                          // where the source's frame 0 would be
    int inPoint = 0, outPoint = 0;              // first and last frame shown
    float stretch = 100.0f;                     // percent; 200 is half speed
    bool useCustomStretch = false;              // the stretch alone decides, without the five speeds
    bool reverse = false;
    int freezeFrame = -1;                       // above 0: this frame of the source all the time
    bool frameBlending = false;
    bool loopableMovie = true;
    bool crossDissolve = false;                 // hides the seam of a loop; not saved
    int crossDissolveFrames = 0;                // not saved
    bool countsFields = false;                  // these frame numbers are those of fields, for an interlaced output; not saved

    bool visible = true;
    BlendMode blendMode = BlendNormal;
    bool preserveTransparency = false;
    bool isTrackMatte = false;                  // the layer above is this layer's matte, in this mode:
    BlendMode trackMatte = NoTrackMatte;
    bool isAdjustmentLayer = false;             // masks and effects work on what lies below
    bool threeDLayer = true;
    bool effectsActive = true;

    // Kept for the editors, and for the hand-off to other programs
    bool solo = false, shy = false, locked = false, active = true, isNull = true, isName = false;
    bool selected = false;                      // not saved
    bool createUI = true;                       // the editing panels show the layer
    bool createRemixerUI = true;
};

class Layer : public LayerSettings
{
public:
    enum LayerType { plainLayer = 1, cameraLayer = 3, videoLayer = 4, lightLayer = 5, compositionLayer = 7, audioLayer = 8 };

    explicit Layer (int sourceId = -1, LayerType = plainLayer);
    virtual ~Layer();

    // A new layer gets everything but the source and the open media. An assignment leaves the masks alone too: who copies
    // settings from one layer to another copies those one by one.
    Layer (const Layer&);
    Layer& operator= (const Layer&);

    //---- Source

    int GetSourceId() const                     { return sourceId; }
    void SetSourceId (int);                     // opens the new source when the old one was open

    bool initImporter();                        // opens the source anew; false when there is none, or none that can be read
    bool openSource();                          // the same unless it is open
    bool isSourceOpen() const;
    void DeleteInputChannel();
    void SetInputChannel (std::unique_ptr<InputChannel>);       // reads that instead of the source
    InputChannel* GetInputChannel();            // with the layer's present settings; null when the source isn't open

    // Of the pictures that the source delivers now. Opens it when necessary; 1 when that fails.
    int getWidth();
    int getHeight();

    void SetResoultion (int divisor);           // 1 for full size, 2 for half

    // How many pixels of the layer at full size lie in one that the source delivers now.
    juce::Point<float> CalcPseudoScale();

    //---- Effects: the first is applied first. A change waits until a frame in work is done.

    juce::OwnedArray<Effect>& GetAllEffects()   { return effects; }
    const juce::OwnedArray<Effect>& GetAllEffects() const       { return effects; }
    Effect* GetEffectAt (int index) const       { return effects[index]; }
    int GetNumberOfEffects() const              { return effects.size(); }
    int GetEffectIndex (const Effect* effect) const             { return effects.indexOf (effect); }

    void AddEffect (std::unique_ptr<Effect>, int index = -1);   // at the end for an index outside the list
    void MoveEffect (int from, int to);
    std::unique_ptr<Effect> TakeEffect (int index);
    void DeleteEffect (int index)               { TakeEffect (index); }
    void DeleteAllEffect();
    void DeSelectAllEffects();

    //---- Masks

    juce::OwnedArray<Mask>& GetAllMasks()       { return masks; }
    const juce::OwnedArray<Mask>& GetAllMasks() const           { return masks; }
    Mask* GetMaskAt (int index) const           { return masks[index]; }
    int AddMask (std::unique_ptr<Mask>);        // its index
    void DeleteMask (int index);
    void DeleteAllMask();

    //---- Frames

    // Fills the canvas with a frame of the source, then applies masks and effects. Editors show the layer by itself, without a
    // composition.
    void RenderEffects (Canvas&, int frame, Composition*, bool applyEffects);

    // The same in two steps, so that a frame can be read while the one before it is finished. The first one gives the scale for
    // the second: see CalcPseudoScale.
    juce::Point<float> ReadFrame (Canvas&, int frame, const Composition*);
    void FinishFrame (Canvas&, int frame, Composition*, juce::Point<float> scale);
    void RenderAdjustmentLayer (Canvas& below, int frame);      // Nothing in the program calls this.

    // The source's frame alone, drawn at that scale later.
    void getCanvasForFrame (Canvas&, int sourceFrame, float scaleX = 1.0f, float scaleY = 1.0f);

    virtual Transform getTransformationForFrame (int frame) const;

    int getOpacityForFrame (int frame) const    { return transformation.GetOpacityAtFrame (keyFrameAt (frame)); }       // percent

    // Moves the remixer model to where the layer stands; see RemixerModel::setTransform.
    void setTransformationForFrame (int frame, float factor = 1.0f, double compositionPixelAspect = 1.0);

    //---- Files

    // The element "LAYER". With a composition the transformation is in the units of files, else in the engine's.
    std::unique_ptr<juce::XmlElement> GetXml (const Composition*) const;
    static std::unique_ptr<Layer> GetLayer (const juce::XmlElement&, const Composition*);     // null for damaged ones

    // The element "EFFECTS" inside another; none when there are no effects. Those of unknown names stay as stored.
    void writeEffects (juce::XmlElement& parent) const;
    void readEffects (const juce::XmlElement& list);

    //---- Names of blend modes, in files and menus

    static juce::String GetStringForBlendMode (BlendMode);
    static BlendMode GetBlendModeFromStr (const juce::String&);             // normal for an unknown name
    static juce::StringArray GetAllBlendModeNames();                        // those that users choose from
    static juce::String GetStringForTrackMatteMode (BlendMode);
    static BlendMode GetTrackMatteModeFromStr (const juce::String&);

    const juce::Uuid uniqueId;
    LayerType layerType;
    Transformation transformation;
    GlyphProperties glyphProperties;            // when the source is a glyph
    RemixerModel remixerModel;
    std::unique_ptr<K3UserData> userData;

protected:
    // An element of what makes the layer more than a picture: a camera, a light, a nested composition.
    virtual std::unique_ptr<juce::XmlElement> getKindXml() const    { return nullptr; }

private:
    PlaybackSettings playback() const;
    int keyFrameAt (int frame) const            { return countsFields ? frame / 2 : frame; }
    int sourceFrameAt (int frame) const         { return reverse ? outPoint + inPoint - frame : frame; }
    void renderEffects (Canvas&, const FrameContext&);

    int sourceId;
    double sourcePixelAspect = 1.0;
    std::unique_ptr<InputChannel> inputChannel;
    juce::OwnedArray<Effect> effects;
    juce::OwnedArray<Mask> masks;
    Canvas maskCoverage;

    // Effects read the sources of other layers while their own layer is rendered, so the two locks are apart: with one, two layers
    // that read each other would wait for ever.
    juce::CriticalSection rendering;            // masks and effects
    juce::CriticalSection reading;              // the input channel
};
