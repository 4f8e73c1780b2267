// What the reader and the writer of our own format (.qdf) agree on.
#pragma once

#include <qdfcore/LayerData.h>

namespace qdf
{
    constexpr std::string_view magic = "QDFF";
    // The reader skips the reserved bytes without looking at them: those of the header follow the
    // layer count, those of a record follow its flags.
    constexpr int version = 1, reservedInHeader = 30, reservedInRecord = 10;

    struct KindKey
    {
        // Four characters and the closing zero. A space at the end, as in "HSV ", is part of the
        // key.
        char text[5];
        LayerData::LayerKind kind;
    };

    // Keys must be unique, since the reader takes the first match.
    constexpr KindKey kindKeys[] =
    {
        { "HSV ", LayerData::LAYER_HSV },         { "INVR", LayerData::LAYER_INVERT },       { "SLDC", LayerData::LAYER_SOLIDCOLOR },
        { "BRCT", LayerData::LAYER_BANDC },       { "LVLS", LayerData::LAYER_LEVELS },       { "CHMX", LayerData::LAYER_CHANNELMIXER },
        { "THRS", LayerData::LAYER_THRESHOLD },   { "EEFX", LayerData::LAYER_EFFECT },
        { "DRSH", LayerData::DROP_SHADOW },       { "INSH", LayerData::INNER_SHADOW },       { "OUGL", LayerData::OUTER_GLOW },
        { "INGL", LayerData::INNER_GLOW },        { "BEEM", LayerData::BEVEL_EMBOSS },       { "SATN", LayerData::SATIN },
        { "COOV", LayerData::COLOR_OVERLAY },     { "GROV", LayerData::GRADIENT_OVERLAY },   { "PAOV", LayerData::PATTERN_OVERLAY },
        { "STRK", LayerData::STROKE }
    };

    // Relies on the effects being neighbours in the enum, with DROP_SHADOW first and STROKE last.
    constexpr bool isEffect (LayerData::LayerKind kind)    { return kind >= LayerData::DROP_SHADOW && kind <= LayerData::STROKE; }

    // The values of an adjustment in the order of the file, for reading and for writing. The archive knows int32, int16 and byte.
    template <typename Layer, typename Archive>
    void adjustment (Layer& layer, Archive& archive)
    {
        const auto levels = [&] (auto& l)
        {
            archive.int32 (l.inputBlack);
            // Gamma stands between the two input values and is stored differently: the reader
            // takes two int16, so 1 and 25 mean 1.25.
            archive.hundredths (l.gamma);
            archive.int32 (l.inputWhite);
            archive.int32 (l.outputBlack);
            archive.int32 (l.outputWhite);
        };
        const auto mixture = [&] (auto& m)
        {
            for (auto* value : { &m.red, &m.green, &m.blue, &m.constant })
                archive.int32 (*value);
        };

        switch (layer.kind)
        {
            case LayerData::LAYER_HSV:
                // Comes before the values; the reader steps over it without checking it.
                archive.version();
                archive.flag (layer.isHSVColorized);
                archive.int32 (layer.h);
                archive.int32 (layer.s);
                archive.int32 (layer.v);
                break;

            case LayerData::LAYER_SOLIDCOLOR:
                // Each channel takes a whole int32 in the file, of which the reader keeps the
                // lowest byte.
                archive.colour (layer.solidColorR);
                archive.colour (layer.solidColorG);
                archive.colour (layer.solidColorB);
                break;

            case LayerData::LAYER_BANDC:
                archive.int32 (layer.bright);
                archive.int32 (layer.contrast);
                break;

            case LayerData::LAYER_LEVELS:
                levels (layer.rgbLevels);
                levels (layer.redLevels);
                levels (layer.greenLevels);
                levels (layer.blueLevels);
                break;

            case LayerData::LAYER_CHANNELMIXER:
                archive.flag (layer.isMonochrome);
                mixture (layer.mixerRed);

                // The flag must be handled before this test, because when reading it has only just
                // been filled in. It decides whether 4 or 12 numbers follow, and a wrong choice
                // would leave the layer with values that belong elsewhere.
                if (! layer.isMonochrome)
                {
                    mixture (layer.mixerGreen);
                    mixture (layer.mixerBlue);
                }
                break;

            case LayerData::LAYER_THRESHOLD:
                archive.int32 (layer.thresholdLevel);
                break;

            // Inversion and the effects have no values here. The reader keeps whatever their block
            // holds as the user data of the layer.
            default:
                break;
        }
    }
}
