// What a pixel is worth as the source of a channel.
#pragma once

#include <rasterdeck/Enumerations.h>
#include <rasterdeck/LookupTables.h>

// Without a branch for each pixel: a byte of it, a constant, or the luminance.
class ChannelValue
{
public:
    constexpr explicit ChannelValue (ChannelType type)
        : shift (type == AlphaChannel ? 24 : type == RedChannel ? 16 : type == GreenChannel ? 8 : 0),
          mask (type >= RedChannel && type <= AlphaChannel ? 255 : 0),
          constant (type == FullWhiteChannel ? 255 : 0),
          usesLuminance (type == LuminanceChannel)
    {}

    constexpr int of (uint32_t p) const
    {
        return usesLuminance ? luminance::whole (p) : (int) (p >> shift & mask) | constant;
    }

private:
    uint32_t shift, mask;
    int constant;
    bool usesLuminance;
};
