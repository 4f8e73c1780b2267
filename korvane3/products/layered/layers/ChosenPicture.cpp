/*
 * Draws the picture that the actions hold, under a caption strip with the layer count and the
 * item's name, and lets the item's flat preview stand in its place while no picture is valid.
 * setItem only notes the item; the change callback starts its preview once the actions report that
 * they lack a picture. Painting reads everything afresh from the actions, so a change message
 * needs no more than a repaint.
 */
#include <korvane3/products/layered/layers/ChosenPicture.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int captionHeight = 20;

KvQuilloraTopLeftComponent::KvQuilloraTopLeftComponent (KvQuilloraBrowserActions& a) : actions (a)
{
    addChildComponent (flatPreview);
    actions.addChangeListener (this);
}

KvQuilloraTopLeftComponent::~KvQuilloraTopLeftComponent()    { actions.removeChangeListener (this); }

void KvQuilloraTopLeftComponent::setItem (KvBatchItemDS* newItem)
{
    flatPreview.unloadMovie();
    item = newItem;

    if (item == nullptr)
        flatPreview.invite();

    // Called by hand, as the actions may already lack a picture and no further message need come.
    changeListenerCallback (nullptr);
}

void KvQuilloraTopLeftComponent::changeListenerCallback (juce::ChangeBroadcaster*)
{
    // The exchange clears the item before playing starts, so later messages do not start the same
    // preview again.
    if (item != nullptr && actions.lacksPicture())
        flatPreview.playItem (std::exchange (item, nullptr));

    flatPreview.setVisible (! actions.getPicture().isValid());
    repaint();
}

juce::Rectangle<int> KvQuilloraTopLeftComponent::getPictureArea() const
{
    // The 11 is the line below the caption and a gap of 10. A component of 400 x 300 leaves 380 x
    // 264 at (10, 31).
    return getLocalBounds().withTrimmedTop (captionHeight + 11).withTrimmedBottom (5).reduced (10, 0);
}

void KvQuilloraTopLeftComponent::FlatPreview::resized()
{
    int width = 0, height = 0;
    movie.picture.getMovieNormalSize (width, height);
    const juce::RectanglePlacement fit (juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    const juce::Rectangle<int> picture (width, height);
    // A movie without a size gets empty bounds. Otherwise it shrinks to fit but never grows: 800 x
    // 600 in 400 x 400 becomes 400 x 300.
    movie.picture.setBounds (picture.isEmpty() || getLocalBounds().isEmpty() ? juce::Rectangle<int>()
                                                                             : fit.appliedTo (picture, getLocalBounds()));
    notice.setBounds (getLocalBounds());
}

static void drawWatermark (juce::Graphics& g, juce::Rectangle<int> area)
{
    constexpr int width = 170, height = 90;
    const juce::Graphics::ScopedSaveState unclipped (g);
    // The clip is set before the rotation, so it stays upright along the picture's edges while the
    // text tilts.
    g.reduceClipRegion (area);
    g.addTransform (juce::AffineTransform::rotation (-0.5f, (float) area.getCentreX(), (float) area.getCentreY()));
    g.setFont (SkinSelector::getSkinInstance().getFont (26).boldened());
    g.setColour (juce::Colours::white.withAlpha (0.25f));

    // The grid starts and ends half of the other side's length outside the area, so the turned
    // text still reaches the corners.
    for (int y = area.getY() - area.getWidth() / 2; y < area.getBottom() + area.getWidth() / 2; y += height)
        for (int x = area.getX() - area.getHeight() / 2; x < area.getRight() + area.getHeight() / 2; x += width)
            g.drawText ("Korvane 3", x, y, width, height, juce::Justification::centred);
}

void KvQuilloraTopLeftComponent::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getquilloraPreviewImageBgColour());

    g.setColour (skin.getBatchPanelBackgroundColour());
    g.fillRect (getLocalBounds().withHeight (captionHeight));
    g.setColour (skin.getPlayerBackgroundColour());
    g.fillRect (0, captionHeight, getWidth(), 1);
    g.fillRect (0, captionHeight, 1, getHeight());

    // The strip is used up from both ends: at a width of 400, 85 go to the layer count and 67 to
    // the label, leaving 236 for the name.
    auto strip = getLocalBounds().withHeight (captionHeight).reduced (6, 0);
    const auto* document = actions.getCurrentImage();
    const auto write = [&] (const juce::String& text, juce::Colour colour, juce::Rectangle<int> place)
    {
        g.setColour (colour);
        g.drawText (text, place, juce::Justification::centredLeft);
    };
    g.setFont (skin.getFont (12));

    auto right = strip.removeFromRight (85);
    write ("Layers :", skin.getquilloraTextColour(), right.removeFromLeft (50));
    write (document != nullptr ? juce::String (document->getLayerCount()) : juce::String(), skin.getPlayerPlayingTimeColour(), right);
    write ("File Name :", skin.getquilloraTextColour(), strip.removeFromLeft (67));
    write (actions.getItemName(), skin.getPlayerPlayingTimeColour(), strip);

    const auto picture = actions.getPicture();

    if (! picture.isValid())
        return;

    const juce::RectanglePlacement placement (juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    const auto place = placement.appliedTo (picture.getBounds(), getPictureArea());
    // Images take the opacity of the current fill, which the text colours have set before.
    g.setOpacity (1);
    g.drawImage (picture, place.toFloat());

    if (actions.hasWatermark())
        drawWatermark (g, place);
}
