// The blocks that the stored settings of an item are made of. A line lists its own in its layout, and may put others between them.
#pragma once

#include <korvane3/products/kit/SettingsArchive.h>

class LineSettings;

struct SettingsBlock
{
    void (*write) (const LineSettings&, SettingsWriter&);
    void (*read) (LineSettings&, SettingsReader&);
};

struct Blocks
{
    // The media of the layers; settings files have none
    static const SettingsBlock sources;                    // one for each layer
    static const SettingsBlock sourcesWithMattes;          // the same behind their number, each followed by its matte
    static const SettingsBlock sharedSources;              // one block, with each source once
    static const SettingsBlock sharedSourcesWithColour;    // and the colour that it is premultiplied with
    static const SettingsBlock taggedSources;              // one block, in which each source begins with "SOURCE"
    static const SettingsBlock soundSources;

    static const SettingsBlock composition;
    static const SettingsBlock compositionEffects;         // those on the finished picture
    static const SettingsBlock trackMatte;                 // whether it is rendered
    static const SettingsBlock layers;
    static const SettingsBlock soundLayers;
    static const SettingsBlock soundLayersWithLook;        // with transformation, masks and effects, which sounds have no use for
    static const SettingsBlock misc;                       // LineSettings::writeMisc

private:
    static bool hasSoundBlocks (const LineSettings&, const SettingsReader&);
};
