// What the panels of the settings card, the preview player and the layer list tell each other about an edited item.
#pragma once

#include <toolkit/toolkit.h>

class KvTransformationsComponent;

namespace SettingsMessage
{
    // The data that a message carries stands in brackets. "Asks": who sent it reads the answer out of its own data.
    enum Code : int
    {
        backToElements          = 1,      // the canvas on which layers are edited is shown again
        framesShown             = 2,      // rendered frames take the canvas's place

        effectAdded             = 3,
        effectChanged           = 4,      // what the layer looks like with its effects
        effectRemoved           = 5,      // (int: index), above the layer (std::vector<Effect*>)
        // The drag carries (std::map<juce::Component*, int>: where from, and to which index), above the layer (std::vector<Effect*>).
        effectsMoved            = 6,
        effectDragStarted       = 8,      // asks (int): how many effects are selected
        effectClicked           = 9,      // (ComponentSelectionInfo)

        canvasSizeChanged       = 10,
        videoFormatChanged      = 11,
        transformationEdited    = 12,     // (juce::Uuid: the layer), none: all layers
        workAreaChanged         = 13,
        crossDissolveChanged    = 14,
        durationChanged         = 15,     // (float: the new length by the old one)
        audioOptionChanged      = 16,

        maskModeStarted         = 17,
        maskModeEnded           = 18,
        maskAdded               = 19,     // (std::unique_ptr<RemixerModelUI>): the canvas takes it
        maskTouched             = 20,     // (int: index)
        maskRemoved             = 21,     // (int: index)
        maskChanged             = 22,     // (int: index), none: those that were edited on the canvas
        masksRestored           = 23,     // the edits on the canvas were given up
        allMasksRemoved         = 24,

        rotationChanged         = 28,     // these four and the next two (juce::Uuid: the layer)
        horizontalScaleChanged  = 29,
        verticalScaleChanged    = 30,
        positionChanged         = 31,
        opacityChanged          = 40,     // or the masks
        transformationPreset    = 44,     // chosen, saved or deleted

        panelHeightChanged      = 36,
        soundEffectSwitched     = 37,
        speedOptionChanged      = 72,     // (float: as durationChanged) by a panel of its own
        pixelAspectChanged      = 38,     // (double)
        compositionReset        = 39,
        sampleRateChanged       = 41,

        layerSelected           = 46,     // from panels (ComponentSelectionInfo), above the layer list (juce::Uuid)
        layersDropped           = 48,     // (KvLayerComponent: on which)
        layerDragStarted        = 49,     // asks (int): how many layers are selected
        layerAdded              = 50,
        duplicateLayers         = 51,
        deleteLayers            = 52,     // (juce::Uuid: of the panel that asks)
        alternateFromSelection  = 67,     // (juce::Uuid: of the panel that asks)
        addToAlternates         = 68,     // (LYLayerComponent: to which)
        updateAlternates        = 73,
        ungroupAlternates       = 76,

        copyEffects             = 59,     // (std::vector<Effect*>)
        copySelectedEffects     = 60,
        copyEffectsOfLayer      = 61,
        pasteEffects            = 62,
        getEffectsToPaste       = 63,     // asks (std::vector<std::unique_ptr<Effect>>): copies for the asker
        clearEffects            = 65,     // (int: index)
        isEffectClipboardEmpty  = 66,     // asks (bool)
        saveAsNewFont           = 70,
        clearingEffects         = 79,     // the selected ones are about to go
        transformationDropped   = 84,     // (KvTransformationsComponent: that of another layer, whose values are taken)

        pictureShown            = 77,     // (juce::Image), in place of the text on the canvas
        textShown               = 78,     // again

        layerChosenOnCanvas     = 92,     // (juce::Uuid)
        layerEditedOnCanvas     = 101,    // (juce::Uuid)
        outputFormatChanged     = 103,
        layerEdited             = 104,    // in a way that no picture shows: its name, or an effect that is off
        aspectPreviewSwitched   = 301,    // (bool)
        swapBackground          = 501,    // between the checkerboard and the colour

        // Between the layer editor of the type line, its widgets and the tabs around it
        pageClosed              = 1001,
        openTextureLibrary      = 1002,   // (EffectLibraryRequest), as all that open a page for an effect
        fontChosen              = 1005,
        layoutChosen            = 1009,
        addEffectToTexture      = 1011,
        saveLayout              = 1012,
        saveAsNewLayout         = 1013,
        scaleCanvas             = 1018,   // on the page "Power Scale"
        canvasScaled            = 1019,   // and kept
        editTextureSource       = 1020,   // (EffectLibraryRequest)
        browseEffectLibrary     = 1031,   // (EffectLibraryRequest)
        customiseTexture        = 1035,   // (EffectLibraryRequest), of a texture flip-flop, as the next
        assignTextures          = 1040,
        browseTypeliftLibrary   = 1041,   // (EffectLibraryRequest)

        soundSettingsChanged    = 1111    // of an item without a picture
    };
}

using VIDEOSETTINGS_MSG = SettingsMessage::Code;

// A click on an effect or a layer, or a choice by the program, which has no keys.
struct ComponentSelectionInfo
{
    juce::ModifierKeys keys;
    int index = 0;    // of the effect or the layer
};

// The effect whose library or page is to be shown.
struct EffectLibraryRequest
{
    class Layer* layer = nullptr;
    class Effect* effect = nullptr;
    int swatch = -1;     // of a flip-flop, that is worked on first
};

// What was changed in the transformations of a layer. Its panel hands it to the layer's, which passes on the id alone.
struct TransformationPresetData
{
    juce::Uuid   layerId;
    int          scaleType = 1;    // of the chosen preset; 1 after an edit by hand
    juce::String presetName;       // "Custom" after an edit by hand
    KvTransformationsComponent* owner = nullptr;
};
