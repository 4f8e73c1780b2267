// The codes by which kernels, effects and stored compositions name channels, modes and directions. The numbers are stored, and files
// can hold others.
#pragma once

// Not interchangeable with ChannelType: red is 2 here and 1 there. The fixed type int lets a
// variable hold numbers without a name, so a switch has to expect them.
enum Channel : int { RGB = 1, Red = 2, Green = 3, Blue = 4, Alpha = 6, AllChannels = 16 };

// Where a value comes from.
enum ChannelType : int
{
    NoChannel = 0, RedChannel = 1, GreenChannel = 2, BlueChannel = 3, AlphaChannel = 4, LuminanceChannel = 5,
    FullWhiteChannel = 9, FullBlackChannel = 11
};

// The hues that an adjustment of hue and saturation touches.
enum ChannelControl : int { Masters = 1, Reds, Yellows, Greens, Cyans, Blues, Magentas };

// The names without a number count on from the one before, so a new name in the middle would
// change the meaning of stored numbers behind it. The mattes take 24 to 28, between
// BlendLuminosity at 23 and BlendAlphaAdd at 29, so a range test for blends has to leave them out.
enum BlendMode : int
{
    BlendNormal = 1, BlendDissolve, BlendDarken, BlendMultiply, BlendLinearBurn, BlendColorBurn, BlendAdd, BlendLighten,
    BlendScreen, BlendLinearDodge, BlendColorDodge, BlendOverlay, BlendSoftLight, BlendHardLight, BlendLinearLight,
    BlendVividLight, BlendPinLight, BlendDifference, BlendExclusion, BlendHue, BlendSaturation, BlendColor, BlendLuminosity,
    NoTrackMatte, TrackMatteAlpha, TrackMatteAlphaInverted, TrackMatteLuma, TrackMatteLumaInverted,
    BlendAlphaAdd, BlendStencilAlpha, BlendStencilLuma, BlendSilhouetteAlpha, BlendSilhouetteLuma,
    CutThroughBelow = 100, BlendDummyNormal
};

enum MaskMode : int
{
    MaskModeNONE = 1, MaskModeAdd, MaskModeSubtract, MaskModeIntersect, MaskModeLighten, MaskModeDarken, MaskModeDifference
};

enum WipeDirection : int { Clockwise = 1, Counterclockwise, Both };

// Scoped, so a stored number needs a cast, and 0 has no name. The glows treat values other than
// BEHIND and NONE like ONTOP.
enum class CompositeOriginal { ONTOP = 1, BEHIND, NONE };
enum class Dimension { BOTH = 1, HORIZONTAL, VERTICAL };

// Each number is written out and there are gaps, so names can be added without moving others, but
// the values are no dense index for a table.
enum CompositeOperator : int
{
    UndefinedCompositeOp = 0, AddCompositeOp = 2, BumpmapCompositeOp = 5, ColorBurnCompositeOp = 8, ColorDodgeCompositeOp = 9,
    ColorizeCompositeOp = 10, CopyBlackCompositeOp = 11, CopyBlueCompositeOp = 12, CopyCyanCompositeOp = 14,
    CopyGreenCompositeOp = 15, CopyMagentaCompositeOp = 16, CopyOpacityCompositeOp = 17, CopyRedCompositeOp = 18,
    CopyYellowCompositeOp = 19, DarkenCompositeOp = 20, DifferenceCompositeOp = 26, DisplaceCompositeOp = 27,
    DissolveCompositeOp = 28, ExclusionCompositeOp = 29, HardLightCompositeOp = 30, HueCompositeOp = 31,
    LightenCompositeOp = 33, LinearLightCompositeOp = 34, LuminizeCompositeOp = 35, MultiplyCompositeOp = 38,
    OverCompositeOp = 40, OverlayCompositeOp = 41, SaturateCompositeOp = 44, ScreenCompositeOp = 45, SoftLightCompositeOp = 46,
    LinearDodgeCompositeOp = 61, LinearBurnCompositeOp = 62, MathematicsCompositeOp = 63
};
