/*
 * Puts the picture and the layer list side by side and points both at one shared document state. A
 * new item goes through setItem(), which passes it to the actions; their change messages then come
 * back here to repaint the parent while layers load.
 */
#include <korvane3/products/layered/layers/LayeredView.h>
#include <widgetry/skin/SkinDrawing.h>

static constexpr int layersWidth = 190, barWidth = 5;

KvQuilloraRightSplitTopComponent::KvQuilloraRightSplitTopComponent()
{
    addAndMakeVisible (picture);
    addAndMakeVisible (layers);
    actions.addChangeListener (this);
}

// Once its document has come from the web, the item's cell beside this view has a light.
void KvQuilloraRightSplitTopComponent::changeListenerCallback (juce::ChangeBroadcaster*)
{
    if (auto* parent = getParentComponent(); parent != nullptr && actions.getState() == KvQuilloraBrowserActions::State::loading)
        parent->repaint();
}

void KvQuilloraRightSplitTopComponent::setItem (KvBatchItemDS* item)
{
    if (item != nullptr && item == shownItem)    // its layers stay as they are
        return;

    // The actions send their change message before setItem() returns. The picture therefore lets
    // go of the former item first and gets the new one when the actions already describe it.
    shownItem = item;
    picture.setItem (nullptr);
    actions.setItem (item);
    picture.setItem (item);
}

void KvQuilloraRightSplitTopComponent::resized()
{
    auto area = getLocalBounds();
    layers.setBounds (area.removeFromRight (layersWidth));
    // Of a width of 1000 the list takes 810 to 1000 and the picture 0 to 805; paint() fills the 5
    // between with the bar.
    picture.setBounds (area.withTrimmedRight (barWidth));
}

void KvQuilloraRightSplitTopComponent::paint (juce::Graphics& g)
{
    drawTiled (g, "qd_sub_top_tile.png"_skin,
               getLocalBounds().withLeft (picture.getRight()).withHeight (juce::Image ("qd_sub_top_tile.png"_skin).getHeight()));
    drawTiled (g, "qd_menu_dragbar_01.png"_skin, getLocalBounds().withLeft (picture.getRight()).withWidth (barWidth));
}
