// Settings that take those of a copied item in a way of their own say so here. What answers false is pasted as for all items.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

struct PasteRules
{
    virtual ~PasteRules() = default;

    virtual bool pasteSettings (const KvItemSettings&)           { return false; }
    virtual bool pasteCanvasSize (const KvItemSettings&)         { return false; }
    virtual bool pasteTransformations (const KvItemSettings&)    { return false; }
    virtual bool pasteEffects (const KvItemSettings&)            { return false; }

    // Those with a history of their own keep there what becomes of the item's output settings until the returned function is called.
    virtual std::function<void()> keepOutput (KvBatchItemDS&)    { return [] {}; }

    // Likewise how the item is, or what "Redo" has as well: that stays within reach, whatever is undone before the user goes on.
    virtual void keepSteps (KvBatchItemDS&, bool alsoUndone)     {}

    static std::function<void()> keepOutputOf (KvBatchItemDS& item)
    {
        auto* rules = dynamic_cast<PasteRules*> (item.itemSettings.get());
        return rules != nullptr ? rules->keepOutput (item) : [] {};
    }
};
