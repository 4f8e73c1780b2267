// "Mode": what the tree shows at first, and whether played frames are kept.
#pragma once

#include <korvane3/shell/preferences/PreferencePanel.h>

class KvPrefModeComponent : public PreferencePanel
{
public:
    KvPrefModeComponent();
    void update() override;

private:
    enum Products { allProducts = 1, myProducts };

    juce::ComboBox treeDefault { "AllProduct" };
    CheckButton cachesPreviews { "Cache Previews to RAM" };
};
