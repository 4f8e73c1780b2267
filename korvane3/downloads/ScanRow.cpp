/*
 * Draws the search row and turns clicks into starting or cancelling the scan. A timer polls the
 * scan ten times a second, also while it is idle, so a search started elsewhere shows up too. Each
 * tick adds or removes a second row below a closed tab, turns the icon and asks for a repaint;
 * painting reads message and progress afresh from the scan.
 */
#include <korvane3/downloads/ScanRow.h>
#include <korvane3/downloads/BackgroundSearch.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

TzScanItemComp::TzScanItemComp (BackgroundScan& toShow) : scan (toShow)
{
    setMouseCursor (juce::MouseCursor::PointingHandCursor);
    setRepaintsOnMouseActivity (true);
    startTimer (100);
}

std::unique_ptr<ComponentRow> TzScanItemComp::makeRow (BackgroundScan& scan)
{
    auto shown = std::make_unique<TzScanItemComp> (scan);
    // Taken before the move, as the component needs its row's address, which exists only once the
    // row owns the component.
    auto& component = *shown;
    auto row = std::make_unique<ComponentRow> (std::move (shown), 24);
    component.row = row.get();
    return row;
}

void TzScanItemComp::standInBelowClosedTab (bool isRunning)
{
    auto* tab = row != nullptr ? row->getParentItem() : nullptr;
    auto* section = tab != nullptr ? tab->getParentItem() : nullptr;

    if (section == nullptr || (isRunning && ! tab->isOpen()) == (standIn != nullptr))
        return;

    const auto placeOf = [&] (const KvMyTreeViewItem* item)
    {
        int place = 0;

        while (place < section->getNumSubItems() && section->getSubItem (place) != item)
            ++place;

        return place;
    };

    if (standIn == nullptr)
        standIn = &section->addSubItem (makeRow (scan), placeOf (tab) + 1);
    else
        section->removeSubItem (placeOf (std::exchange (standIn, nullptr)));
}

void TzScanItemComp::timerCallback()
{
    const bool isRunning = scan.GetIsThreadIsRunning();
    standInBelowClosedTab (isRunning);
    // At 0.075 turns per tick the icon goes round in about 1.3 seconds.
    phase = isRunning ? phase + 0.075f : 0;

    // The exchange stands first so that it is never skipped. The tick after the end still repaints
    // once, which wipes the cancel button.
    if (std::exchange (wasRunning, isRunning) || isRunning)
        repaint();
}

void TzScanItemComp::mouseDown (const juce::MouseEvent& event)
{
    if (! scan.GetIsThreadIsRunning())
        scan.PerformTzScanAndInstall();
    else if (getCancelButton().contains (event.getPosition()))
        scan.Cancel();
}

void TzScanItemComp::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto [message, progress, isBusy] = scan.getReport();
    auto area = getStrip();
    g.setColour (skin.getEffectsSubHeadingBgColour());
    g.fillRect (area);
    g.setColour (juce::Colours::black);
    g.drawRect (area);

    const juce::Image icon = "new_downloaded_cont_icon.png"_skin;
    const auto centre = area.removeFromLeft (24).toFloat().getCentre();
    // Moves the icon's centre to the origin first, so that it spins about itself.
    g.drawImageTransformed (icon, juce::AffineTransform::translation (-icon.getBounds().toFloat().getCentre())
                                      .rotated (isBusy ? juce::MathConstants<float>::twoPi * phase : 0).translated (centre));

    g.setColour (skin.getBrowserBackgroundColour());
    // `area` has lost the icon's 24 pixels by now: a component 239 wide leaves 200, and progress
    // 0.5 fills 99 of the inner 198.
    g.fillRect (area.reduced (1).withWidth ((int) (progress * (float) (area.getWidth() - 2))));

    if (scan.GetIsThreadIsRunning())
    {
        const juce::Image cancel = isMouseOver() && getCancelButton().contains (getMouseXYRelative())
                                       ? "remove_item_over.png"_skin : "remove_item.png"_skin;
        g.setOpacity (1);
        // Cutting the button off `area` also keeps the message clear of it.
        g.drawImage (cancel, area.removeFromRight (21).toFloat(), juce::RectanglePlacement::doNotResize);
    }

    const auto* tab = row != nullptr ? row->getParentItem() : nullptr;
    const bool isSelected = tab != nullptr && hasSelection (*tab);
    const auto place = area.reduced (3, 0);
    g.setFont (skin.getFont (12));
    g.setColour (isSelected ? skin.getProductSelectedTextBgColour() : skin.getProductNormalTextBgColour());
    g.drawText (message, place.translated (1, 1), juce::Justification::centredLeft);
    g.setColour (isSelected ? skin.getProductSelectedTextColour() : skin.getProductNormalTextColour());
    g.drawText (message, place, juce::Justification::centredLeft);
}
