// Items that can't be rendered, and why.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <widgetry/dialogs/TzDialog.h>

struct RenderTrouble
{
    KvBatchItemDS* item;
    juce::String reason;
};

using RenderTroubles = std::vector<RenderTrouble>;

juce::String tellTroubles (const RenderTroubles&, int numItems);

// Lists them. The caller adds the buttons.
class RenderTroublesDialog : public TzDialog
{
public:
    RenderTroublesDialog (const RenderTroubles&, int numItems);
    int run()    { return TzDialog::run (520, 300); }
};
