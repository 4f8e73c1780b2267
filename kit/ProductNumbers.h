// The numbers of the product lines up to 42, for the folders of the lines. Shared code asks korvane3/data/state/ProductLine what a line
// does.
#pragma once

#include <kit/ProductTypes.h>

inline constexpr ProductTypes kNoisewell           { 1 };
inline constexpr ProductTypes kLayerhum            { 2 };
inline constexpr ProductTypes kStrumvault          { 3 };
inline constexpr ProductTypes kSwoopets            { 4 };
inline constexpr ProductTypes kSwoopetsHD          { 5 };
inline constexpr ProductTypes kQuillora            { 6 };
inline constexpr ProductTypes kSlidewisps          { 7 };
inline constexpr ProductTypes kCutbench            { 8 };
inline constexpr ProductTypes kClipvault           { 9 };
inline constexpr ProductTypes kKinetiles           { 10 };
inline constexpr ProductTypes kKinetilesPro        { 11 };
inline constexpr ProductTypes kInkforms            { 12 };
inline constexpr ProductTypes kSnapreel            { 13 };
inline constexpr ProductTypes kCutbenchPro         { 14 };
// 15 belongs to kMyLists in ProductTypes.h; 16 and 17 have no constant in either header.
inline constexpr ProductTypes kPsalmhum            { 18 };
inline constexpr ProductTypes kMoodbench           { 22 };
inline constexpr ProductTypes kLayerbench          { 23 };
inline constexpr ProductTypes kTzFonts             { 24 };
inline constexpr ProductTypes kChapelvine          { 25 };
inline constexpr ProductTypes kClipvaultHD         { 26 };
inline constexpr ProductTypes kCutoutia            { 28 };
inline constexpr ProductTypes kAnimbench           { 29 };
inline constexpr ProductTypes kGrainbench          { 30 };
inline constexpr ProductTypes kMattehall           { 31 };
inline constexpr ProductTypes kQuickdeck           { 32 };
inline constexpr ProductTypes kTunecrate           { 33 };
inline constexpr ProductTypes kShapebench          { 34 };
inline constexpr ProductTypes kTextures            { 35 };
inline constexpr ProductTypes kQuilloraCollections { 36 };
inline constexpr ProductTypes kQuickdeckAE         { 37 };
inline constexpr ProductTypes kQuickdeckMotion     { 38 };
inline constexpr ProductTypes kUmbralets           { 40 };
inline constexpr ProductTypes kQuickdeckVegas      { 41 };
inline constexpr ProductTypes kQuickdeckPremiere   { 42 };
