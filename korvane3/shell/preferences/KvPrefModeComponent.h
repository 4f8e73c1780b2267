// "Mode": what the tree shows at first, which renderer draws, and where played frames are kept.
#pragma once

#include <korvane3/shell/preferences/PreferencePanel.h>

class KvPrefModeComponent : public PreferencePanel
{
public:
    KvPrefModeComponent();
    void update() override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    enum Products { allProducts = 1, myProducts };
    enum Cache { inMemory = 1, onDisk };

    GeneralPreferences::RenderMode getRenderMode() const;
    void renderModeChanged();

    juce::ComboBox treeDefault { "AllProduct" }, softwareRenderer { "Render Mode" }, cache { "RamPreviewMode" };
    CheckButton hardwareMode { "Hardware mode" }, softwareMode { "Software mode" }, cachesPreviews { "  Cache Previews to:" };
    GeneralPreferences::RenderMode announcedMode;
};
