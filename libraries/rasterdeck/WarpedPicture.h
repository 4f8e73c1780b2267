// A picture laid into any quadrilateral of a frame, as a surface is seen in perspective. Only borrowed: the picture must outlive it.
#pragma once

#include <FreeImage.h>
#include <toolkit/toolkit.h>

class WarpedPicture
{
public:
    // The places of the picture's corners in the frame, from the top left clockwise. They may lie outside.
    using Corners = std::array<juce::Point<double>, 4>;

    WarpedPicture (const uint32_t* pixels, long width, long height, const Corners&, FREE_IMAGE_FILTER = FILTER_BILINEAR);

    // As a graphics device draws it: alpha is mixed like a colour.
    struct AsTexture {};
    WarpedPicture (const uint32_t* pixels, long width, long height, const Corners&, AsTexture);

    ~WarpedPicture();

    // Whether the corners are whole pixels at the picture's own size. Then its pixels stay what they are.
    static bool isUnscaled (const Corners&, long width, long height);

    // The part of a frame in which the picture can be seen.
    juce::Rectangle<int> boundsIn (int frameWidth, int frameHeight) const;

    // Draws the pixels of an area, rows without gaps, with straight colours; `ground` beside the picture. Several threads may do so.
    void draw (uint32_t* area, juce::Rectangle<int> bounds, uint32_t ground = 0) const;

private:
    struct Perspective;
    struct Weights;

    const uint32_t* pixels;
    const long width, height;
    const Corners corners;
    std::optional<juce::Point<int>> untouchedAt;    // when its pixels stay what they are
    std::unique_ptr<Perspective> perspective;       // none: untouched, or seen edge-on
    std::unique_ptr<Weights> weights;               // none: as a texture
};
