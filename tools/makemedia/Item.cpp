/*
 * Settles a picture's size and pixel shape: an output's width and height win over a named
 * resolution, and that over the item's own numbers.
 */
#include <makemedia/Item.h>

PictureFormat::PictureFormat (const Item& item, const juce::XmlElement& output)
{
    struct Standard
    {
        const char* name;
        int width, height, ratioAcross, ratioDown;
    };

    static constexpr Standard standards[] = { { "ntsc", 720, 486, 9, 10 }, { "pal", 720, 576, 16, 15 }, { "hd", 1920, 1080, 1, 1 },
                                              { "DV", 720, 480, 9, 10 } };

    // An unknown name leaves the width at 0, which lets resx and resy count.
    for (auto& s : standards)
        if (item.attributes.getStringAttribute ("resolution") == s.name)
        {
            width = s.width;
            height = s.height;
            ratioAcross = s.ratioAcross;
            ratioDown = s.ratioDown;
        }

    if (item.attributes.hasAttribute ("resx") && width == 0)
    {
        width = item.attributes.getIntAttribute ("resx");
        height = item.attributes.getIntAttribute ("resy");
    }

    // Replaces the pixel shape too: a "pal" item loses its 16:15 here.
    if (output.hasAttribute ("width"))
    {
        width = output.getIntAttribute ("width");
        height = output.getIntAttribute ("height");
        ratioAcross = ratioDown = 1;
    }

    // Also catches a width given without a height, which reads as 0.
    if (width <= 0 || height <= 0)
        throw std::runtime_error ("nothing says how large the picture is");
}
