// What effects that read another layer have in common. They get the frame of its source, without its masks and effects.
#pragma once

#include <motionstage/scene/Composition.h>
#include <rasterdeck/Canvas.h>

struct OtherLayer
{
    // The layer that an attribute names by its position; null for none, and where there is no composition.
    static Layer* chosenBy (const Attribute&, const FrameContext&);

    // At the scale of the picture that the effect works on. False when the layer's source can't be read.
    static bool read (Layer&, const FrameContext&, Canvas& out);

    // The channels as the effects offer them: "Red", "Green", "Blue", "Alpha", "Luminance", "Hue", "Lightness", "Saturation", "Full"
    // and, in its place at the end, "Off". Hues and saturations count as nothing.
    static ChannelType channel (int choice)
    {
        return (choice >= RedChannel && choice <= LuminanceChannel) || choice == FullWhiteChannel ? (ChannelType) choice : NoChannel;
    }
};
