// One row for each class of item settings: what a new item starts with, and how its stored blocks differ from other lines'.
#pragma once

#include <korvane3/data/records/KvVideoItemSettings.h>

struct CanvasRow
{
    int    width, height;
    double fps, pixelAspect;
    const char* videoPreset;
    const char* variant = nullptr;               // the kind of items that it is for
};

struct SettingsRow
{
    std::vector<CanvasRow> canvases;             // of factory defaults: one, or one for each variant. The last one is the line's
    const char* audioPreset = "";

    double     zoom = 1.0;                       // 1: fits the window
    SCALE_TYPE scaleType = kAutoScaleToCanvas;
    int  layers = 1, sounds = 0;
    bool halvedAt60 = true;                      // clips of 60 frames a second play at 30
    bool shrinksPal = false;                     // 576 lines are scaled to an NTSC canvas
    bool takesRate = true;                       // the canvas has the clip's; otherwise that of the defaults
    bool isStill = false;                        // one frame
};

struct SettingsLayout
{
    int tagNumber;                               // behind "SETT"; not the type of every line
    std::vector<ProductTypes> accepted;          // types whose blocks the line reads
    int version = 4;                             // of the layout written; 0: the blocks don't tell, and settings files go by their own
    int soundsSinceList = 0, soundsSinceLayout = 0;    // older lists and layouts lack the blocks of sound
    bool trackMatte = false;                     // a number between the composition and its layers
    bool mattes = false;                         // sources in batch lists are followed by their mattes
    bool sharedSources = false;                  // layers may show the same source, which is stored once
    bool compositionEffects = false;             // those on the finished picture are stored behind the composition
    bool taggedSources = false;                  // one block for all layers, in which each source begins with "SOURCE"
    int miscMarker = 26;                         // behind "MISC" in batch lists; settings files have 0
    const char* variantWord = nullptr;           // the blocks name their variant; stands before it in messages ("Livewalls-")
};
