// Settings of a video item: its composition in the engine's project, with zoom, work area, sound and render options. Fields are
// read and written directly; operations exist where a change reaches the composition or a line has its own rule.
#pragma once

#include <korvane3/data/records/KvItemSettings.h>
#include <korvane3/data/records/LayerUserData.h>
#include <korvane3/data/state/K4UIStateInfo.h>
#include <motionstage/scene/Project.h>

enum AlphaRenderTypes : int
{
    kAlphaEmbedded = 1,
    kAlphaSeparate = 2,
    kNoAlpha       = 3,
    kAlphaOnly     = 4
};

// How long a clip gets at each speed, in percent of its own length.
struct SpeedValues
{
    float normal = 100, slow = 200, verySlow = 300, veryFast = 33.33f, fast = 50;
};

struct VideoItemValues
{
    // Canvas
    double zoom = 1.0;                    // percent
    bool   zoomToFit = false;
    int    panX = 0, panY = 0;
    int    canvasBackground = 1;          // 1 checkerboard, 2 background colour, 3 reference pictures, 5 own colour, 6 white
    bool   useSourceResolution = false;
    int    sourceWidth = 100, sourceHeight = 100;

    // Timing, in frames; both ends of the work area belong to it
    float  inPoint = 0, outPoint = 100;
    float  startFrame = 0;
    int    originalDuration = 0;
    float  stretch = 100;                 // percent of the length; 200 is half speed
    double productFps = 0;
    bool   hasFrameBlending = false;
    bool   hasCrossDissolve = false;
    int    crossDissolveNumFrames = 0;

    struct Dissolve
    {
        bool operator== (const Dissolve&) const = default;
        int frames = 0;
        double fps = 0;
    };

    Dissolve chosenDissolve, fittedDissolve;    // by the user, and what became of it in a part that is too short for it

    // Picture
    int    flipType = 1;
    AlphaRenderTypes alphaRenderType = kAlphaEmbedded;
    bool   alphaRenderTypeChoice = false; // the item offers the choice
    bool   hasMatte = false;              // that can be rendered alone
    bool   renderAlphaSeparately = false;
    bool   renderTrackMatte = false, trackMatteSupported = false;
    bool   renderAnimation = true, renderAnimationShown = false;
    bool   isStill = false, loopLayers = false;

    // Sound
    int    audioSampleRate = 48000;
    int16_t audioBitsPerChannel = 16, audioNumChannels = 2;
    bool   disableAudio = false, hasSoundEffect = false;
    int    audioIndex = 1;                // which of the item's sounds the user prefers

    // Presets that the values came from
    juce::String audioPreset, videoPreset, globalVideoSettings;

    // Preview
    bool   isDownloaded = false;          // a preview is present
    int    previewState = 0;              // 0 no folder of previews, 1 the preview is the source, 2 the folder lacks this one

    // Rows of the settings panel
    bool   elementModeOn = true;
    bool   showSpeed = true, showFrameBlending = true, showCrossDissolve = true, crossDissolveEditable = false;
};

class KvVideoProductData;

class KvVideoItemSettings : public KvItemSettings, public VideoItemValues
{
public:
    enum InMove  { noInMove = 0, wipeIn = 1, revealIn = 2 };
    enum OutMove { noOutMove = 0, revealOut = 1, wipeOut = 2 };

    // Lives in the engine's project, and leaves it with these settings.
    struct FromProject
    {
        void operator() (Composition* composition) const    { Project::GetInstance().DeleteComposition (composition); }
    };

    std::unique_ptr<Composition, FromProject> composition;
    void createComposition()    { composition.reset (Project::GetInstance().AddComposition()); }

    //---- Changes. Without a composition they only store their value.

    void ShouldUseSourceResolution (bool);                  // the canvas takes the source's size; layers are scaled anew
    virtual void ScaleLayers();                             // each by its own scale type
    void ScaleComposition (Layer&, SCALE_TYPE);
    virtual void setStretch (float percent, const KvProductData*);
    void setSpeedOfPart (float percent, const KvProductData*);    // the part of the clip that the user chose stays the same
    virtual void SetCompositionFPS (double);
    virtual void ChangeAlphaRenderType (AlphaRenderTypes);

    //---- Questions that lines answer in their own way

    virtual void SetSpeedValues (const KvProductData&, SpeedValues&);       // keeps the product's frame rate too
    virtual int GetNumberofAudioItems (const KvProductData&) const          { return 0; }
    virtual double GetPixelAspectForSourceRes (const KvProductData&) const;

    //---- What editors tell

    virtual void TransformationChanged() {}
    virtual void MasksChanged() {}
    virtual void EffectsChanged() {}
    virtual void AudioOptionChanged() {}

    // While it stands at its beginning, previews show this frame: the first one of some lines' clips is empty.
    virtual int getFrameAtRest (const KvProductData&) const;

    //---- Of number sequences

    virtual void SetStartCount (int) {}
    virtual void SetEndCount (int) {}
    virtual void SetInMove (InMove) {}
    virtual void SetOutMove (OutMove) {}
    virtual bool countsOtherwise() const                    { return false; }    // than the product does by itself

    void setPreviewPath (const KvProductData&) override;    // the source of the first layer
    void removeEditingHelpers() override;

    static const char* getTransformationPresetName (SCALE_TYPE);            // empty for an unknown type
    static void setScaleType (Layer&, SCALE_TYPE);                          // with the name of its preset
    static double pixelAspectOfLines (int height);          // that of pictures with this many lines

    UIStateInfoMap& getUIStateInfoMap()                     { return panelStates; }

    //---- Stored forms that all lines share. `full`: of a batch list, otherwise of a settings file.

    bool writeCompositionData (juce::OutputStream&, bool full) const;
    void readCompositionData (juce::InputStream&, bool full);
    bool writeLayerData (juce::OutputStream&, bool full) const;
    // What was made for the stored sources. A layer finds its own by the id with which it was stored, or else by its place.
    struct NewSources
    {
        std::vector<int> ids, storedIds;
        bool isOneForAll = false;                              // all layers show the first
        int find (int layer, int storedId) const;              // -1: none
    };
    int readLayerData (juce::InputStream&, bool full, const NewSources&);    // how many layers were stored

    // How the block of a layer differs between lines.
    struct LayerForm
    {
        bool mattes = true;              // says how the layer serves others as a matte
        int  presetsSinceList = 5;       // older lists lack the name of the transformation
        bool addsLayers = false;         // a composition has as many layers as were stored in its list
        bool alike = false;              // the layers are parts of one element: files and defaults have one look for all
    };
    virtual LayerForm getLayerForm() const                                  { return {}; }

    // How the block of a layer ends: transformation, masks and effects. Some lines store that of sounds too.
    static void writeLayerLook (juce::OutputStream&, const Layer&, bool full);
    static void readLayerLook (juce::InputStream&, Layer&, bool full);

    // Effects on the finished picture, which some lines store behind the composition.
    void writeCompositionEffects (juce::OutputStream&) const;
    void readCompositionEffects (juce::InputStream&);

    bool writePrefernceXml (juce::XmlElement&) const override;
    bool readPrefernceXml (const juce::XmlElement&, bool isItemSettings) override;
    bool writeSettingXml (juce::XmlElement& parent) const override          { return writePrefernceXml (parent); }
    bool readSettingXml (const juce::XmlElement& element) override          { return readPrefernceXml (element, false); }

protected:
    KvVideoItemSettings() = default;

    void showPreview (Layer&, const KvVideoProductData& clip, const juce::File& preview, bool hasPreviews);    // sets previewState too

    // The element "COMPOSITION" with its layers, for lines that surround it with elements of their own.
    void writeCompositionXml (juce::XmlElement& video) const;
    void readCompositionXml (const juce::XmlElement& video);

private:
    struct Part
    {
        bool operator== (const Part&) const = default;
        double inPoint = -1, outPoint = -1, length = 0;
    };

    UIStateInfoMap panelStates;
    Part partAfterSpeed;                                    // until the user chooses another
    std::pair<double, double> partOfClip;                   // that it stands for: 0 to 1
};
