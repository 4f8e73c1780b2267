/*
 * Builds the page from two tables, each pairing a caption with the preference it controls. The
 * constructor turns every entry into a check box by way of addSwitch(), which also ties it to its
 * setting. The buttons in the foot change only what the boxes show; the settings follow when
 * update() is called. The positions are fixed numbers, so the tables, the headings and the panel's
 * height have to fit each other.
 */
#include <korvane3/shell/preferences/NoticesPage.h>
#include <widgetry/skin/SkinSelector.h>

namespace
{
    // A pointer to member names the setting without needing the preferences object, so the tables
    // can be constants; the object is supplied when the page is built.
    struct Notice
    {
        const char* caption;
        bool GeneralPreferences::* setting;
    };
}

// The order here is the order on the page. Eight rows of 25 from y = 26 put the last at 201, and
// its box ends at 223, just above the next caption at 224. A ninth entry would need the second
// group moved down.
static constexpr Notice general[] =
{
    { "Notify when searched records are not found.",                             &GeneralPreferences::notifyOnEmptySearch },
    { "Notify when Shy Mode is clicked with no product selected.",               &GeneralPreferences::notifyOnShyModeEmptyClick },
    { "Notify when Categorize Off will also reset Shy Mode.",
      &GeneralPreferences::notifyWhenCategorizeOffWillAlsoResetShyMode },
    { "Notify when previews are not installed locally.",                         &GeneralPreferences::notifyOnPreviewsNotInstall },
    { "Notify when removing products from My Products.",                         &GeneralPreferences::notifyOnRemoveMyProduct },
    { "Confirm on applying mask.",                                               &GeneralPreferences::notifyOnApplyMask },
    { "Notify when not connected to internet.",                                  &GeneralPreferences::notifyWhenNotConnectedToInternet },
    { "Notify when corrupt preview images are found.",                           &GeneralPreferences::notifyOnCorruptBatchImage }
};

// Eleven rows from y = 252 put the last at 502, with its box ending at 524 inside the panel's 530.
// One more would need a taller panel.
static constexpr Notice batchList[] =
{
    { "Prompt with insert disc notification for matching audio from NWX IV.",    &GeneralPreferences::promptInsertDiscNotifyForNWX4Item },
    { "Prompt with insert disc notification for matching audio from NWX III.",   &GeneralPreferences::promptInsertDiscNotifyForNWX3Item },
    { "Prompt with insert disc notification for matching audio from NWX II.",    &GeneralPreferences::promptInsertDiscNotifyForNWX2Item },
    { "Notify when clear Batch List is selected.",                               &GeneralPreferences::notifyOnClearBatchList },
    { "Notify when an item that was edited is removed from the Batch List.",     &GeneralPreferences::notifyOnRemoveEditedItem },
    { "Notify when applying settings to all replaces those of edited items.",    &GeneralPreferences::notifyOnReplaceEditedSettings },
    { "Notify when Settings is clicked with no item selected.",                  &GeneralPreferences::notifyOnUnselectSettingsClick },
    { "Notify when Settings is clicked with no items in the Batch List.",        &GeneralPreferences::notifyOnEmptySettingsClick },
    { "Notify when Render Selected is clicked with no items in Batch List.",     &GeneralPreferences::notifyOnEmptyRenderSelectedClick },
    { "Notify when Render All is clicked with no items in Batch List.",          &GeneralPreferences::notifyOnEmptyRenderAllClick },
    { "Notify when the user renders layered Photoshop files",
      &GeneralPreferences::notifyWhenRenderingLayeredPhotoshopFiles }
};

KvPrefDialogComponent::KvPrefDialogComponent() : PreferencePanel (530)
{
    // A frame of height 1 collapses into a line, which leaves the caption with a rule beside it
    // instead of a box.
    constexpr int lineOnly = 1;
    // `notices` is generic because the two arrays differ in length and so in type. `y` is a copy
    // that moves down with each row.
    const auto add = [this] (const char* caption, int headingY, auto& notices, int y)
    {
        addGroup (caption, headingY, lineOnly);

        for (const auto& notice : notices)
        {
            // This yields a reference to the stored bool itself, which the switch keeps, so the
            // preferences must outlive the page.
            addSwitch (notice.caption, preferences().*notice.setting, y);
            y += rowHeight;
        }
    };

    add ("General", 9, general, 26);
    add ("Batch List", 232, batchList, 252);

    foot.enableAll.onClick = [this] { setAllSwitches (true); };
    foot.disableAll.onClick = [this] { setAllSwitches (false); };
}

KvPrefDialogComponent::Foot::Foot()
{
    addAndMakeVisible (enableAll);
    addAndMakeVisible (disableAll);
    // Only the height matters here, as resized() works from whatever width is given later. The 8
    // extra pixels hold the two lines and a gap above the buttons.
    setSize (0, KvImageButton::usualHeight + 8);
}

void KvPrefDialogComponent::Foot::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getPrefTabComOuterLineColour());
    g.fillRect (0, 0, getWidth(), 1);
    g.setColour (skin.getPrefTabComInnerLineColour());
    g.fillRect (0, 1, getWidth(), 1);
}

void KvPrefDialogComponent::Foot::resized()
{
    constexpr int buttonWidth = 87, gap = 10;
    // Measured from the right and bottom edges: at a width of 600, "Disable All" spans 503 to 590
    // and "Enable All" 406 to 493.
    disableAll.setBounds (getWidth() - buttonWidth - gap, getHeight() - KvImageButton::usualHeight, buttonWidth,
                          KvImageButton::usualHeight);
    enableAll.setBounds (disableAll.getBounds().translated (-buttonWidth - gap, 0));
}
