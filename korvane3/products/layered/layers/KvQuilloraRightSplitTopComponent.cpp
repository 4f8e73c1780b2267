/*
 * Shows the chosen picture on the left and its layers in a column on the right, both fed by the
 * one set of actions it owns. Choosing an item hands it to the actions, and the flat preview plays
 * only if there is no document on disc to read a picture from. From then on change messages drive
 * the view: as soon as a picture is valid, the flat preview hides and paint draws the picture with
 * its caption.
 */
#include <korvane3/products/layered/layers/KvQuilloraRightSplitTopComponent.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int layersWidth = 190, captionHeight = 20;

KvQuilloraRightSplitTopComponent::KvQuilloraRightSplitTopComponent()
{
    addChildComponent (flatPreview);
    addAndMakeVisible (layers);
    actions.addChangeListener (this);
}

KvQuilloraRightSplitTopComponent::~KvQuilloraRightSplitTopComponent()    { actions.removeChangeListener (this); }

void KvQuilloraRightSplitTopComponent::setItem (KvBatchItemDS* item)
{
    // Null always passes, so clearing is carried out even when nothing was shown.
    if (item != nullptr && item == shownItem)    // its layers stay as they are
        return;

    shownItem = item;
    // This sends a synchronous message, so the callback below already runs here, while itemName is
    // still the former one.
    actions.setItem (item);
    flatPreview.unloadMovie();
    itemName = item != nullptr ? item->productData->getItemID() : juce::String();

    if (item != nullptr && ! actions.hasDocument())
        flatPreview.playItem (item);

    // Called again because the name and the flat preview have been set since the last message.
    changeListenerCallback (nullptr);
}

void KvQuilloraRightSplitTopComponent::changeListenerCallback (juce::ChangeBroadcaster*)
{
    flatPreview.setVisible (! actions.getPicture().isValid());
    repaint();
}

void KvQuilloraRightSplitTopComponent::resized()
{
    auto area = getLocalBounds();
    // At a width of 600 the layers take 190, the flat preview 405, and a gap of 5 stays between
    // them.
    layers.setBounds (area.removeFromRight (layersWidth));
    flatPreview.setBounds (area.withTrimmedRight (5));
}

static void drawWatermark (juce::Graphics& g, juce::Rectangle<int> area)
{
    constexpr int width = 170, height = 90;
    // Restores the clip and the rotation on return, so neither reaches what is painted later.
    const juce::Graphics::ScopedSaveState unclipped (g);
    g.reduceClipRegion (area);
    g.addTransform (juce::AffineTransform::rotation (-0.5f, (float) area.getCentreX(), (float) area.getCentreY()));
    g.setFont (SkinSelector::getSkinInstance().getFont (26).boldened());
    g.setColour (juce::Colours::white.withAlpha (0.25f));

    // Turning the grid would bare the corners, so it extends beyond the area: by 190 above and
    // below when that is 380 wide.
    for (int y = area.getY() - area.getWidth() / 2; y < area.getBottom() + area.getWidth() / 2; y += height)
        for (int x = area.getX() - area.getHeight() / 2; x < area.getRight() + area.getHeight() / 2; x += width)
            g.drawText ("Korvane 3", x, y, width, height, juce::Justification::centred);
}

void KvQuilloraRightSplitTopComponent::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    // Must match the split in resized. With the 405 from there, the dividing line falls at 407,
    // inside the gap.
    auto area = getLocalBounds().withTrimmedRight (layersWidth + 5);
    g.setColour (skin.getquilloraPreviewImageBgColour());
    g.fillRect (area);
    g.setColour (skin.getLinesDrawnColour());
    g.drawVerticalLine (area.getRight() + 2, 0, (float) getHeight());

    const auto picture = actions.getPicture();

    if (! picture.isValid())
        return;

    // Taken off the top of the area, so the picture is placed below it. Name and layer count share
    // this strip from opposite ends.
    auto caption = area.removeFromTop (captionHeight).reduced (8, 0);
    const auto* document = actions.getCurrentImage();
    g.setColour (skin.getquilloraTextColour());
    g.setFont (skin.getFont (12));
    g.drawText ("File Name :  " + itemName, caption, juce::Justification::centredLeft);

    if (document != nullptr)
        g.drawText ("Layers :  " + juce::String (document->getLayerCount()), caption, juce::Justification::centredRight);

    // Large pictures shrink and small ones keep their size: in a space of 385 x 268, a picture of
    // 770 x 400 is drawn at 385 x 200.
    const juce::RectanglePlacement placement (juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    const auto place = placement.appliedTo (picture.getBounds(), area.reduced (10, 4).withTrimmedBottom (4));
    g.setOpacity (1);
    g.drawImage (picture, place.toFloat());

    if (actions.hasWatermark())
        drawWatermark (g, place);
}
