// What menus and keys do with the selected layers, or with the composite layer when that is selected.
#pragma once

#include <korvane3/editor/actions/RowAction.h>

class Effect;

namespace EditorLayerCommands
{
    using Model = K4CompositionModel;

    EditorCommands newGlyphLayers (Model&);     // filled, outlined, or both
    EditorCommand addLayer (Model&);            // these, or one of a source that is asked for
    EditorCommand duplicate (Model&);
    EditorCommand deleteLayers (Model&);
    EditorCommand replaceType (Model&);
    EditorCommand properties (Model&);
    EditorCommand renameLayer (Model&);

    void copy (const Model&, const std::vector<Effect*>&);      // to the clipboard
    EditorCommand copyEffects (Model&);
    EditorCommand pasteEffects (Model&);
    EditorCommand clearEffects (Model&);
}
