// What the settings of pictures that come with a layered document have beside those of all video items.
#pragma once

struct LayeredImageValues
{
    int  dpi = 300;
    bool copyPSD = true;                   // the layered document is the output, as it is
    bool renderInternalMatte = true;       // where there is one: others pass it on
    bool hasDocument = true;               // that can be copied

    // Why its other settings are disabled; empty: they aren't
    const char* getWhatToDoFirst() const    { return copyPSD ? "Choose Render Flattened File to change this" : ""; }

    // Takes the choices of another picture, as far as this one can follow.
    void takeChoices (const LayeredImageValues& other)
    {
        const bool hasOwn = hasDocument;
        *this = other;
        hasDocument = hasOwn;
        copyPSD = copyPSD && hasOwn;
    }
};
