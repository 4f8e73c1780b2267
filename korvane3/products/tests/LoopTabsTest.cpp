// The settings card of a film loop in high definition.
#include "LineRoad.h"
#include "PanelControls.h"
#include "WizardRoad.h"
#include <korvane3/products/loops/PreviewSpeeds.h>
#include <korvane3/remixer/tabs/KvSettingsTabComponent.h>
#include <kit/ProductNumbers.h>

using LoopTabs = WizardRoad;

TEST_F (LoopTabs, ShowTheSpeedThatIsChosen)
{
    ASSERT_TRUE (installDemoVolumes());
    auto& facade = LineRoad::facadeOf (kClipvaultHD);
    const auto items = LineRoad::list (facade, "Clipvault HD Demo", "1");
    auto& item = *items->getFirst();
    LineRoad::addSettings (facade, item);

    auto& tabs = *facade.GetSettingsTabComponent();
    const auto& video = dynamic_cast<KvVideoItemSettings&> (*item.itemSettings);
    tabs.setSize (300, 500);
    tabs.controller.SetCurrentBatchItem (&item);

    // The label depends on what is offered as well as on the choice. "Fast" shows "Real-Time" even
    // with all speeds, while "Slow" stays "Slow" when just real time is offered.
    constexpr int allSpeeds = 7, onlyRealTime = 1, speedTab = 0, settingsTab = 1;
    struct { int offered; const char *chosen, *shown; } cases[] { { allSpeeds, "Very Slow", "Very Slow" }, { allSpeeds, "Slow", "Slow" },
                                                                  { allSpeeds, "Fast", "Real-Time" },
                                                                  { onlyRealTime, "Slow", "Slow" } };

    for (const auto& c : cases)
    {
        // Each case is compared with the duration that the one before left, so neighbouring cases
        // have to choose different speeds.
        const auto before = video.composition->duration;
        item.productData->statusInfo = c.offered;
        ::choose (tabs, "Speed", c.chosen);
        EXPECT_NE (video.composition->duration, before) << c.chosen;

        tabs.controller.selectTab (speedTab);
        EXPECT_EQ (shown (tabs, "Chosen Speed"), juce::String (c.shown)) << c.chosen;
        // Back to the settings, where the next case makes its choice.
        tabs.controller.selectTab (settingsTab);
    }

    // The tabs belong to the facade and outlive the items of this test, so they have to let go of
    // the item before it is destroyed.
    tabs.controller.SetCurrentBatchItem (nullptr);
}
