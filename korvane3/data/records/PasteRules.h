// Settings that take those of a copied item in a way of their own say so here. What answers false is pasted as for all items.
#pragma once

class KvItemSettings;

struct PasteRules
{
    virtual ~PasteRules() = default;

    virtual bool pasteSettings (const KvItemSettings&)           { return false; }
    virtual bool pasteCanvasSize (const KvItemSettings&)         { return false; }
    virtual bool pasteTransformations (const KvItemSettings&)    { return false; }
    virtual bool pasteEffects (const KvItemSettings&)            { return false; }
};
