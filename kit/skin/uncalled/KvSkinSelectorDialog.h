// The user looks at the skins, fetches more from the web, and applies or deletes one.
#pragma once

#include <widgetry/dialogs/FakeWindow.h>

class KvSkinSelectorDialog : public FakeWindow
{
public:
    explicit KvSkinSelectorDialog (bool isOnline);
    ~KvSkinSelectorDialog() override;    // a download ends; skins that weren't downloaded leave the list

    static constexpr int skinApplied = 2;    // what the modal run ends with then; otherwise 0
};
