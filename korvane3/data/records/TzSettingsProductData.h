// What a downloaded package says about one of its items, in its settings document: all that the item's line needs to preview and to
// render it. Sounds, mattes and layers that belong to the item are its children.
#pragma once

#include <toolkit/toolkit.h>

struct TzSettingsProductData
{
    enum ChildKind { sound = 1, matte = 5, document = 6, anyOther = 7 };    // of `fType`

    juce::String id, iType, base, fsf, ft;
    juce::String dur;                                  // the length of a sound
    juce::String preAT, srcAT, preSFX, srcSFX;         // suffixes of the preview and of the source
    juce::String res;                                  // "NTSC", "PAL" or "HD", in any case
    int          rx = 0, ry = 0, frames = 0;
    int          atlX = 0, atlY = 0, abrX = 0, abrY = 0, dpi = 0, aoPal = 0, sCount = 0, eCount = 0, numOF = 0, in = 0, out = 0;
    int          alpha = 0, fType = anyOther, srcSilenceOffset = 0;
    bool         hasBase = false;
    double       opFPS = 0, spar = 0;
    std::vector<TzSettingsProductData> children;

    // This record or one below it, the outer ones first. Null: none has the id.
    const TzSettingsProductData* GetProductDataOnItemId (const juce::String& itemId) const;
};

namespace Utilities
{
    // The record of one item. An id that the document doesn't have gives an empty one, a text that can't be read none.
    std::optional<TzSettingsProductData> LoadProductDataFromSettingsXml (const juce::String& document, const juce::String& itemId);
}
