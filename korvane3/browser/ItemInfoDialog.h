// What is known of an item, in a dialog. The item's record says it.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <widgetry/dialogs/FakeWindow.h>

class KvInfoDialog : public FakeWindow
{
public:
    explicit KvInfoDialog (const KvProductData&);

    // Of anything else. The heading stands above the lines; a long line without a text is left out.
    KvInfoDialog (const juce::String& title, const juce::String& heading, std::vector<KvProductData::InfoLine>, bool withoutIcon);

    static void show (const KvBatchItemDS*);    // modal; nothing for an item without a record
};
