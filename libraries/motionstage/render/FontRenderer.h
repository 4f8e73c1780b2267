// Draws the first frame of a small composition on the calling thread, with every layer lying flat over the whole picture: the layers
// of a glyph, and what presets look like.
#pragma once

#include <motionstage/scene/Composition.h>
#include <rasterdeck/Canvas.h>

class FontRenderer
{
public:
    ~FontRenderer()                                 { UnloadComposition(); }

    // It must live as long as it is loaded.
    void LoadComposition (Composition*);

    // Closes what rendering has opened.
    void UnloadComposition();

    // As large as the lowest layer that can be read. Without any it is a small transparent picture, and without layers none. The
    // progress is the share of the layers that are done.
    Canvas Render (double& progress);

private:
    bool open (Layer&);
    void closeUnused (Layer&, int layersLeft);
    bool draw (Layer&, Canvas& picture);

    Composition* composition = nullptr;
    std::set<Layer*> opened;
    Canvas picture, matte;                          // kept from layer to layer
};
