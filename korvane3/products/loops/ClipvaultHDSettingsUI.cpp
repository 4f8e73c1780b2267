/*
 * Runs the settings card of a film loop: one tab shows the clip's picture with its chosen speed,
 * the other holds the usual panels. The model passes an item to the panels and then to the speed
 * preview, and has the panels store their values. When the duration changes, the controller
 * compares the item's stretch with the clip's speeds, selects the matching previews if they are
 * offered, and shows the speed again.
 */
#include <korvane3/products/loops/ClipvaultHDSettingsUI.h>
#include <korvane3/products/loops/PreviewSpeeds.h>
#include <korvane3/browser/grid/ThumbnailPack.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

// Gives null for no item as well as for an item whose record has no speeds, so callers need a
// single check.
static RecordWithSpeeds* clipOf (const KvBatchItemDS* item)
{
    return item != nullptr ? dynamic_cast<RecordWithSpeeds*> (item->productData.get()) : nullptr;
}

//---- The tab "Speed"

ClipvaultHDSpeedPreview::ClipvaultHDSpeedPreview()
{
    speed.setJustificationType (juce::Justification::centred);
    speed.setFont (SkinSelector::getSkinInstance().getFont (14));
    addAndMakeVisible (speed);
}

// Of the item: the preview that is installed may have another.
static juce::String speedOf (const KvBatchItemDS& item)
{
    auto* video = dynamic_cast<KvVideoItemSettings*> (item.itemSettings.get());

    if (video == nullptr)
        return {};

    SpeedValues speeds;
    video->SetSpeedValues (*item.productData, speeds);
    // The speeds are floats, so they are compared with a tolerance: 50.0005 still counts as 50,
    // but 50.01 doesn't.
    const auto is = [video] (float speed) { return std::abs (video->stretch - speed) < 0.001f; };
    // A stretch that matches neither slow speed is called "Real-Time", whatever its value.
    return is (speeds.verySlow) ? "Very Slow" : is (speeds.slow) ? "Slow" : "Real-Time";
}

void ClipvaultHDSpeedPreview::show (const KvBatchItemDS* item)
{
    const auto* clip = clipOf (item);
    // contentIndex counts from 1 and the pack's images from 0, so clip 1 takes image 0.
    thumbnail = clip != nullptr ? ThumbnailPack (clip->getThumbnailPack()).getImage (clip->contentIndex - 1) : juce::Image();

    if (clip != nullptr && thumbnail.isNull())
        thumbnail = "dummy_thumbnail_hd.png"_skin;

    speed.setText (clip != nullptr ? speedOf (*item) : juce::String(), juce::dontSendNotification);
    // The label sits below the picture, whose height may have changed although the component's own
    // size hasn't; JUCE wouldn't call resized by itself then.
    resized();
    repaint();
}

juce::Rectangle<int> ClipvaultHDSpeedPreview::getPictureArea() const
{
    // Centred across, 20 pixels from the top: a picture 213 wide in a width of 300 starts at (300
    // - 213) / 2 = 43.
    return thumbnail.getBounds().withPosition ((getWidth() - thumbnail.getWidth()) / 2, 20);
}

void ClipvaultHDSpeedPreview::resized()
{
    speed.setBounds (0, getPictureArea().getBottom() + 8, getWidth(), 20);
}

void ClipvaultHDSpeedPreview::paint (juce::Graphics& g)
{
    g.drawImageAt (thumbnail, getPictureArea().getX(), getPictureArea().getY());
}

//---- The tabs

ClipvaultHDSettingsTabModel::ClipvaultHDSettingsTabModel (std::vector<KvSettingsComponent*> panelsOfPage)
    : panels (std::move (panelsOfPage))
{
    ClipvaultHDSettingsTabModel::populateAllTabsData();
}

juce::Component* ClipvaultHDSettingsTabModel::GetComponentAtIndex (int tab, int index)
{
    // The cast gives both branches a common pointer type. The index isn't checked and must be
    // below the number that GetNumberOfComponentsForTab returns.
    return tab == speedTab ? static_cast<juce::Component*> (&speedPreview) : panels[(size_t) index];
}

int ClipvaultHDSettingsTabModel::GetComponentHeightAtIndex (int tab, int index, int available) const
{
    // The speed preview takes all the height there is, while a panel says how much it needs.
    return tab == speedTab ? available : panels[(size_t) index]->getSettingsComponentHeight();
}

void ClipvaultHDSettingsTabModel::SetCurrentBatchItemSettings (KvBatchItemDS* item)
{
    for (auto* panel : panels)
        panel->setItemBatchData (item);

    speedPreview.show (item);
}

void ClipvaultHDSettingsTabModel::storeSettings()
{
    for (auto* panel : panels)
        panel->updateSettingsFromUI();
}

// The card itself goes on with the slowest previews, which have every frame that the render will have.
void ClipvaultHDSettingsTabController::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    auto* clip = clipOf (currentBatchItem);

    if (message != SettingsMessage::durationChanged || clip == nullptr)
        return;

    // A cast to a reference throws if it fails, so a clip of this kind must come with video
    // settings.
    auto& video = dynamic_cast<KvVideoItemSettings&> (*currentBatchItem->itemSettings);
    SpeedValues speeds;
    video.SetSpeedValues (*clip, speeds);

    const auto isAt = [&] (float percent) { return std::abs (video.stretch - percent) < 0.01f; };
    const auto option = isAt (speeds.verySlow) ? verySlowPreviews : isAt (speeds.slow) ? slowPreviews : realTimePreviews;

    // Without previews for this speed the clip keeps the ones selected before, but the label below
    // still shows the new speed.
    if (clip->speeds.isOffered (option))
        clip->SetSelectedPreviewOption (option);

    speedPreview.show (currentBatchItem);
}
