// One row for each class of item settings: what a new item starts with, and how its stored forms differ from other lines'.
#pragma once

#include <korvane3/products/kit/SettingsBlocks.h>

struct CanvasRow
{
    int    width, height;
    double fps, pixelAspect;
    const char* videoPreset;
    const char* variant = nullptr;               // the kind of items that it is for
    const char* element = nullptr;               // of its defaults in the preferences; null: the variant
    std::optional<SCALE_TYPE> scaleType = {};    // none: the line's
    bool isStill = false;                        // these items are pictures, each on a canvas of its size
};

struct SettingsRow
{
    // The canvases of the factory defaults: one for each variant, if there are any. The last one is the line's own.
    std::vector<CanvasRow> canvases;
    const char* audioPreset = "";

    double     zoom = 1.0;                       // 1: fits the window
    SCALE_TYPE scaleType = kAutoScaleToCanvas;
    int  layers = 1, sounds = 0;
    bool layersAlike = false;                    // they are the parts of one element, as many as the item has: the user edits the first
    bool halvedAt60 = true;                      // clips of 60 frames a second play at 30
    bool shrinksPal = false;                     // 576 lines are scaled to an NTSC canvas
    bool takesRate = true;                       // the canvas has the clip's; otherwise that of the defaults
    bool isStill = false;                        // one frame; among clips a record says so itself
    bool crossDissolveEditable = false;          // only of backgrounds, which go round
    bool variantsApart = false;                  // they take nothing from each other when settings are applied to all
};

// What the element "itemSettings" has besides what all lines have.
struct XmlForm
{
    enum Sound { none, inside, beside };
    Sound sound = none;                          // where "AudioSettings" stands
    bool audioIndex = false;
    bool trackMatte = false;
    const char* sourceOfSounds = "sourceId";     // attribute of "AUDIOLAYER"
};

struct SettingsLayout
{
    int tagNumber;                               // behind "SETT"; not the type of every line
    std::vector<ProductTypes> accepted;          // types whose blocks the line reads
    int version = 4;                             // of the layout written; 0: the blocks don't tell, and settings files go by their own

    // Behind the header, in this order
    std::vector<std::reference_wrapper<const SettingsBlock>> blocks { Blocks::sources, Blocks::composition, Blocks::layers, Blocks::misc };

    int soundsSinceList = 0, soundsSinceLayout = 0;    // older lists and layouts lack the blocks of sound
    int miscMarker = 26;                         // behind "MISC" in batch lists; settings files have 0
    const char* variantWord = nullptr;           // the blocks name their variant; stands before it in messages ("Livewalls-")
    XmlForm xml = {};
    const SettingsLayout* formerly = nullptr;    // of another line, in whose layout old lists keep items of this one
    bool formerlyInFiles = false;                // and old settings files of its own items too, not only of those from bundles
};
