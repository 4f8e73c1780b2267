/*
 * Lays out the buttons below the batch list and turns clicks into events or, for the views, into a
 * call to the surrounding KvBatchComponent. The constructor creates the buttons; update() enables
 * what can be used now and ends with resized(), which shows or hides "OK" and "Cancel". As the
 * settings card opens or closes, buttons move under a resting pointer. So noteRearranging() keeps
 * the place of the last press, paint() reports that the new layout is drawn, and isMeant() decides
 * from both whether a click counts.
 */
#include <korvane3/batch/BatchButtons.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/Commands.h>
#include <kit/KvEventHandler.h>
#include <widgetry/ToolTips.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int margin = 7, gap = 5, iconSize = 22;

BatchButtons::BatchButtons()
{
    // update() reaches these by index: 0 adds, 1 removes, 2 duplicates, 3 clears. An icon put in
    // between would shift its rules to the wrong buttons.
    addIcon ("Add the items selected in the browser", "batch_add_nor.png"_skin, "batch_add_over.png"_skin, Event::addToBatch);
    addIcon ("Remove", "batch_remove_nor.png"_skin, "batch_remove_over.png"_skin, Event::deleteBatchItems);
    addIcon ("Duplicate", "batch_duplicate_nor.png"_skin, "batch_duplicate_over.png"_skin, Event::duplicateBatchItem);
    addIcon ("Clear the batch list", "batch_clear_nor.png"_skin, "batch_clear_over.png"_skin, Event::clearBatch);

    // The order has to follow the values of KvBatchComponent::View, because update() lights the
    // button whose index equals the current view.
    addView ("Large thumbnails", "batch_view_large_nor.png"_skin, "batch_view_large_sel.png"_skin, KvBatchComponent::large);
    addView ("Small thumbnails", "batch_view_small_nor.png"_skin, "batch_view_small_sel.png"_skin, KvBatchComponent::small);
    addView ("List", "batch_view_detail_nor.png"_skin, "batch_view_detail_sel.png"_skin, KvBatchComponent::detail);
    addView ("Discs", "batch_view_disc_nor.png"_skin, "batch_view_disc_sel.png"_skin, KvBatchComponent::disc);

    addCaption ("OK", "Keep the changed settings", Event::confirmBatchEdit);
    addCaption ("Cancel", "Put the settings back", Event::cancelBatchEdit);
    addCaption ("Edit", "Settings of the selected item", Event::editBatchItem);
    addCaption ("Render", "Render the selected items", Event::renderSelected);
    addCaption ("Render All", "Render the whole list", Event::renderAll);
}

void BatchButtons::addIcon (const char* tip, SkinImage normal, SkinImage over, Event::Id event)
{
    auto& button = *icons.emplace_back (std::make_unique<KvImageToggleButton> (tip));
    button.setImages ({ normal, over });
    button.setTooltip (tip);
    button.onClick = [this, event]
    {
        // Some click twice on any button: the second time would take the next item.
        const bool isSecond = juce::Desktop::getInstance().getMainMouseSource().getNumberOfMultipleClicks() > 1;

        if (isMeant() && ! (isSecond && event == Event::deleteBatchItems))
            KvEventHandler::getInstance()->handleEvent (event);
    };
    addAndMakeVisible (button);
}

void BatchButtons::addView (const char* tip, SkinImage normal, SkinImage on, int view)
{
    auto& button = *views.emplace_back (std::make_unique<KvImageToggleButton> (tip));
    button.setImages ({ normal }, { on });
    button.setTooltip (tip);
    button.onClick = [this, view]
    {
        // The buttons must sit inside a KvBatchComponent when they are clicked, as the view is
        // changed there.
        if (isMeant())
            findParentComponentOfClass<KvBatchComponent>()->showAs ((KvBatchComponent::View) view);
    };
    addAndMakeVisible (button);
}

void BatchButtons::addCaption (const char* caption, const char* tip, Event::Id event)
{
    auto& button = *captions.emplace_back (Caption { event, std::make_unique<KvImageButton> (caption) }).button;
    button.setTooltip (tip);
    button.onClick = [this, event]
    {
        if (! isMeant())
            return;

        KvEventHandler::getInstance()->handleEvent (event);

        if (isOnSettingsCard())    // "Cancel" may have left what was opened out of the item, and would be for all of it now
            noteRearranging();
    };
    addAndMakeVisible (button);
}

// A place on the screen, so it stays comparable when the buttons move.
static juce::Point<float> getPlaceOfPress()    { return juce::Desktop::getInstance().getMainMouseSource().getLastMouseDownPosition(); }

void BatchButtons::noteRearranging()
{
    rearranging.begin (*this);
    rearrangedFrom = getPlaceOfPress();
}

// Who clicks twice on "OK" has "Remove" under the pointer the second time.
bool BatchButtons::isMeant() const
{
    constexpr float hardlyMoved = 10;    // "Render" is right below "OK", and meant
    // After a press at (100, 50), one at (104, 53) is 5 away and counts only if rearranging lets
    // it; one at (100, 75) is 25 away and counts in either case.
    return rearranging.isClickMeant() || getPlaceOfPress().getDistanceFrom (rearrangedFrom) > hardlyMoved;
}

KvImageButton& BatchButtons::get (Event::Id event) const
{
    // The event must be one that the constructor gave to addCaption(), as the result of the search
    // is used directly.
    return *std::find_if (captions.begin(), captions.end(), [event] (auto& caption) { return caption.event == event; })->button;
}

void BatchButtons::update()
{
    const auto* panel = KvBatchComponent::getPanel();

    if (panel == nullptr)
        return;

    const int view = KvStateManager::getInstance()->currentBatchViewType;
    const bool hasItems = panel->getBatchListCount() > 0, hasSelection = KvStateManager::getInstance()->isBatchItemSelected();
    // Showing discs turns off the four icons and "Edit"; "Render" and "Render All" are left as
    // they are.
    const bool canChange = view != KvBatchComponent::disc;

    icons[0]->setEnabled (canChange && ! isOnSettingsCard());
    icons[1]->setEnabled (canChange && hasSelection);
    icons[2]->setEnabled (canChange && hasSelection);
    icons[3]->setEnabled (canChange && hasItems);

    ToolTips::explainDisabled (*this, canChange ? "" : "The panel shows discs: choose another view first");
    ToolTips::explainDisabled (*icons[0], isOnSettingsCard() ? "Press OK or Cancel first" : "");
    ToolTips::explainDisabled (*icons[1], canChange ? "Select an item first" : "");
    ToolTips::explainDisabled (*icons[2], canChange ? "Select an item first" : "");

    for (int i = 0; i < (int) views.size(); ++i)
        views[(size_t) i]->setToggleState (i == view, juce::dontSendNotification);

    // Without a selected item it says so itself.
    get (Event::editBatchItem).setEnabled (canChange && hasSettingsCard());
    // Called directly, because the card can open or close while the size stays the same, and the
    // rows still have to change.
    resized();
}

int BatchButtons::getHeightNeeded() const
{
    // Adds up the rows that resized() takes from the top; a change to one needs the same change in
    // the other.
    return gap + iconSize + gap + KvImageButton::usualHeight + gap + (isOnSettingsCard() ? KvImageButton::usualHeight + gap : 0);
}

void BatchButtons::paint (juce::Graphics& g)
{
    rearranging.painted();
    g.setColour (SkinSelector::getSkinInstance().getBatchItemBorderNormalColour().withMultipliedAlpha (0.3f));
    g.fillRect (4, 0, getWidth() - 4, 1);
}

void BatchButtons::resized()
{
    auto area = getLocalBounds().withTrimmedLeft (margin).withTrimmedRight (margin).withTrimmedTop (gap);
    // The eight buttons share the width between the margins: 176 pixels give each its full 22,
    // while 160 give a step of 20, so that neighbours overlap by 2. Below a step of 19, or 152
    // pixels, the views are hidden.
    const int step = std::min (iconSize, area.getWidth() / (int) (icons.size() + views.size()));
    auto icon = area.removeFromTop (iconSize).withWidth (iconSize);
    area.removeFromTop (gap);

    for (auto& button : icons)
    {
        button->setBounds (icon);
        icon.translate (step, 0);
    }

    // They may stand a little closer. The options menu has the views, too, when there is no room for their buttons.
    auto view = icon.withX (getWidth() - margin - step * (int) views.size());

    for (auto& button : views)
    {
        button->setVisible (step >= iconSize - 3);
        button->setBounds (view);
        view.translate (step, 0);
    }

    struct Share { Event::Id event; int width; };
    const auto layOut = [&] (std::initializer_list<Share> row)
    {
        auto place = area.removeFromTop (KvImageButton::usualHeight);
        area.removeFromTop (gap);
        int left = 0;

        for (auto& share : row)
            left += share.width;

        for (auto& share : row)
        {
            // Each width is a share of what is still left, so rounding can't leave a rest at the
            // end. With 200 pixels for 46, 58 and 76: 200 * 46 / 180 = 51, then 149 * 58 / 134 =
            // 64, and the last gets the remaining 85.
            const int width = place.getWidth() * share.width / left;
            // The button's part is already cut from place when the condition is evaluated, so it
            // holds for the last one, which needs no space to its right.
            get (share.event).setBounds (place.removeFromLeft (width).withTrimmedRight (width == place.getWidth() + width ? 0 : 3));
            left -= share.width;
        }
    };

    const bool isEditing = isOnSettingsCard();

    // Has to come before setVisible(): whether "OK" is visible is the only record here of how the
    // card stood at the last layout.
    if (isEditing != get (Event::confirmBatchEdit).isVisible())
        noteRearranging();

    get (Event::confirmBatchEdit).setVisible (isEditing);
    get (Event::cancelBatchEdit).setVisible (isEditing);

    if (isEditing)
        layOut ({ { Event::confirmBatchEdit, 1 }, { Event::cancelBatchEdit, 1 } });

    layOut ({ { Event::editBatchItem, 46 }, { Event::renderSelected, 58 }, { Event::renderAll, 76 } });
}
