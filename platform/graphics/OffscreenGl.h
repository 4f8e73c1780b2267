// Draws and blends layers on the graphics card, or on the software device of Mesa when there is none. No window is needed.
#pragma once

#include <platform/media/Media.h>

namespace media
{
    // Three pictures of the frame's size on the device. May move between threads; used by one at a time.
    class OffscreenGl
    {
    public:
        enum class Device { best, software };         // best: the first card, the software device without one
        enum Picture { composite, drawn, matte };

        // Where a layer's corners lie in space: top left, top right, bottom right, bottom left.
        struct Corners
        {
            float xyz[4][3];
        };

        struct Probe
        {
            bool accelerated = false;
            juce::String vendor, renderer, version;
            int maxTexture = 0;
        };

        static Probe probe();
        static bool mayHaveCard();                    // quick, where probing has to load the drivers
        static bool hasSoftwareDevice();

        OffscreenGl (int width, int height, Device, int samples);
        ~OffscreenGl();

        int getLargestTexture() const;

        void clear (Picture, juce::uint32 argb);

        // Clears the picture to `ground` first. `matrix` is projection × model-view, column by column. The scene is upside down on purpose:
        // a layer's first row lies at the bottom of space, and the picture's first row is the device's lowest, so nothing is flipped.
        void draw (Picture, const Pixels& layer, const Corners&, const float matrix[16], float alpha, juce::uint32 ground = 0);

        void copy (Picture from, Picture to);

        // Blends `layer` into `background` by one of the programs below. False: there is no program of that name.
        bool blend (Picture background, Picture layer, const juce::String& entryPoint, int opacityPercent, bool preserveTransparency);

        void read (Picture, Pixels dest);
        void write (Picture, const Pixels&);          // of the frame's size

    private:
        struct Impl;
        std::unique_ptr<Impl> impl;
    };
}
