/*
 * Lets the user move and scale one picture on a square work area by dragging, by three number
 * fields or by buttons. The fields hold the place: setPlace writes to them, getPlace reads them
 * back, and painting and dragging both go through these two. At the start the place comes from
 * CTAClippedXML or, if none is stored there, from the catalogue record. Nothing is stored while
 * the dialog is open; AddElementFromVal does that when it is called, and only "Reset TO DB"
 * touches the store from in here.
 */
#include <korvane3/products/cutouts/uncalled/AdjustComp.h>
#include <korvane3/catalog/ImageScaling.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/cutouts/CutoutiaProductData.h>
#include <kit/ProductNumbers.h>

using Place = CTAClippedXML::Place;

// Drafts get a fixed picture, cut-outs are read by ExtractCTAImage and other products by
// TextureImporter. Whatever fails on the way, including a path that is not absolute, ends in the
// dummy picture of 98 by 62, so that the limits and the centring have a size to work with.
static juce::Image loadPicture (const KvProductData& product)
{
    constexpr int isDraft = 2;
    juce::Image image;

    if (juce::File::isAbsolutePath (product.catalogFolder))
    {
        const juce::File previews (product.catalogFolder);    // of a listed item the package itself
        const auto package = previews.isDirectory() ? previews.getChildFile (product.getPreviewFileName()) : previews;
        image = product.statusInfo == isDraft          ? juce::Image ("Draft.png"_skin)
              : product.itemProductType == kCutoutia   ? Utilities::ExtractCTAImage (package)
                                                       : TextureImporter (package).GetThumbnailImageForTzX();
    }

    return image.isValid() ? image : juce::Image ("dummy_thumbnail.png"_skin).rescaled (98, 62);
}

// Where it stood on the picture that it was cut from, which is fitted into the work area.
static Place getPlaceInCatalog (const KvProductData& product)
{
    const auto* cutout = dynamic_cast<const CutoutiaProductData*> (&product);

    // Products of another kind start in the corner at their own size: x 0, y 0, scale 1.
    if (cutout == nullptr)
        return {};

    juce::Rectangle<double> canvas (cutout->canvasWidth, cutout->canvasHeight);

    // Fits the canvas into the work area with its proportions kept, enlarging a small one too;
    // only the margin that this leaves is used. A canvas of 1804 by 902 becomes 902 by 451 and
    // starts at y 225.5. With topLeftX 80 and topLeftY 160 the place is then x 10, y 245.5, with
    // scale 1. An empty canvas adds no margin.
    if (! canvas.isEmpty())
        canvas = juce::RectanglePlacement (juce::RectanglePlacement::centred).appliedTo (canvas, { AdjustComp::workArea,
                                                                                                   AdjustComp::workArea });

    return { cutout->topLeftX / 8 + canvas.getX(), cutout->topLeftY / 8 + canvas.getY() };
}

AdjustComp::AdjustComp (const KvBatchItemDS& adjusted) : item (adjusted), picture (loadPicture (*adjusted.productData))
{
    cancelButton.addShortcut (juce::KeyPress (juce::KeyPress::escapeKey));
    cancelButton.onClick = [this] { close (0); };
    okButton.onClick = [this] { close (1); };
    resetButton.onClick = [this] { setPlace ({}); };
    centerButton.onClick = [this] { centre(); };
    resetToDbButton.onClick = [this]
    {
        // The stored place goes, and the answer 0 keeps the opener from storing the present one
        // again. The next dialog for this item then starts from the catalogue.
        CTAClippedXML::GetInstance().RemoveElement (item.productData->itemId);
        close (0);
    };

    for (auto* button : { &cancelButton, &okButton, &resetButton, &centerButton, &resetToDbButton })
        addAndMakeVisible (button);

    // The limits grow with the picture: one that is 98 wide can go from -392 to 392. They are set
    // before setPlace fills the fields at the end.
    x.setMinimum (-4 * picture.getWidth());
    x.setMaximum (4 * picture.getWidth());
    y.setMinimum (-4 * picture.getHeight());
    y.setMaximum (4 * picture.getHeight());
    scale.setMinimum (0);
    scale.setMaximum (5);
    scale.setDelta (0.01);
    scale.setNumOfDecimalPlaces (2);

    for (auto* number : { &x, &y, &scale })
    {
        number->addChangeListener (this);
        addAndMakeVisible (number);
    }

    for (auto& caption : captions)
        addAndMakeVisible (caption);

    // A place that the user has stored goes before the one in the catalogue.
    const auto stored = CTAClippedXML::GetInstance().FindElement (item.productData->itemId);
    setPlace (stored ? *stored : getPlaceInCatalog (*item.productData));
}

void AdjustComp::AddElementFromVal() const    { CTAClippedXML::GetInstance().AddElement (item.productData->itemId, getPlace()); }

void AdjustComp::setPlace (const Place& place)
{
    x.setValue (place.x);
    y.setValue (place.y);
    scale.setValue (place.scale);
    repaint();
}

// Keeps the scale and cuts the result to whole pixels. A picture of 98 by 62 at scale 1 goes to
// 402, 420; at scale 1.5 it takes 147 by 93, and 377.5, 404.5 become 377, 404.
void AdjustComp::centre()
{
    const auto size = scale.getValue();
    setPlace ({ (double) (int) ((workArea - picture.getWidth() * size) / 2),
                (double) (int) ((workArea - picture.getHeight() * size) / 2), size });
}

void AdjustComp::close (int answer)
{
    // The window is the direct parent, so this has to be its content component; without a parent
    // nothing happens.
    if (auto* window = getParentComponent())
        window->exitModalState (answer);
}

//---- Dragging

void AdjustComp::mouseDown (const juce::MouseEvent& e)
{
    const auto place = getPlace();
    // Only the area that the picture has at its own size can be dragged.
    const juce::Range<double> across (place.x, place.x + picture.getWidth()), down (place.y, place.y + picture.getHeight());

    // A position that clipping leaves unchanged lies inside, both edges included: with x 402 and a
    // width of 98, from 402 to 500. A press elsewhere leaves draggedFrom empty, and mouseDrag then
    // does nothing.
    if (across.clipValue (e.position.x) == e.position.x && down.clipValue (e.position.y) == e.position.y)
        draggedFrom = place;
}

void AdjustComp::mouseDrag (const juce::MouseEvent& e)
{
    if (! draggedFrom)
        return;

    setMouseCursor (juce::MouseCursor::DraggingHandCursor);
    // Adds the whole distance to the place at the start of the drag, not to the last one, so
    // nothing adds up from event to event: from 402 a drag of 30 gives 432, however many events it
    // took.
    setPlace ({ draggedFrom->x + e.getDistanceFromDragStartX(), draggedFrom->y + e.getDistanceFromDragStartY(), draggedFrom->scale });
}

void AdjustComp::mouseUp (const juce::MouseEvent&)
{
    draggedFrom.reset();
    setMouseCursor (juce::MouseCursor::NormalCursor);
}

//---- Looks

void AdjustComp::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    const SkinStrip paneFoot { "prod_bottomleft.png"_skin, "prod_bottomtilebg.png"_skin, "slide_bottomright.png"_skin };
    const SkinStrip foot { "appl_bottom_left.png"_skin, "appl_bottom_tilebg.png"_skin, "appl_mngr_bottom_right.png"_skin };
    const SkinStrip left { {}, "appl_left_tilebg.png"_skin, {} }, right { {}, "appl_right_tilebg.png"_skin, {} };
    auto area = getLocalBounds();
    g.fillAll (skin.getDialogboxBackgroundColour());
    // The sides run down the full height first and the feet are drawn over them. Each foot takes
    // its height off the area, so paneFoot lands on top of foot.
    left.drawDown (g, area);
    right.drawDown (g, area.withTrimmedLeft (area.getWidth() - right.tile.getWidth()));
    foot.drawAcross (g, area.removeFromBottom (foot.tile.getHeight()));
    paneFoot.drawAcross (g, area.removeFromBottom (paneFoot.tile.getHeight()));

    const auto place = getPlace();
    // The work area starts at 0, 0 of the component, so mouse positions and places share one
    // system without conversion.
    const juce::Rectangle<int> table (workArea, workArea);
    const juce::Graphics::ScopedSaveState saved (g);
    // Cuts off what hangs over the work area and limits the grey fill to it; the saved state lifts
    // the clip again at the end.
    g.reduceClipRegion (table);
    g.fillAll (juce::Colours::grey);
    // Scaled first and moved after, so x and y are not scaled themselves: at x 10 and scale 2,
    // column 5 of the picture is drawn at 20.
    g.drawImageTransformed (picture, juce::AffineTransform::scale ((float) place.scale).translated ((float) place.x, (float) place.y));
    g.setColour (juce::Colours::red);
    g.drawRect (juce::Rectangle<double> (place.x, place.y, picture.getWidth() * place.scale, picture.getHeight() * place.scale).toFloat(),
                1.0f);
}

void AdjustComp::resized()
{
    constexpr int gap = 5, width = 88;
    const auto buttons = getLocalBounds().withTop (getHeight() - 70).withHeight (KvImageButton::usualHeight);
    cancelButton.setBounds (buttons.withLeft (getWidth() - 108).withWidth (width));
    okButton.setBounds (cancelButton.getBounds().translated (-98, 0));
    int left = 10;

    // exchange gives the old left edge and moves on by 88 + 5, so the buttons start at 10, 103 and
    // 196.
    for (auto* button : { &centerButton, &resetButton, &resetToDbButton })
        button->setBounds (buttons.withLeft (std::exchange (left, left + width + gap)).withWidth (width));

    // Must follow the order of captions, as both are laid out by the same index, in rows at 50, 70
    // and 90.
    KvDraggableLabel* numbers[] { &x, &y, &scale };

    for (int i = 0; i < 3; ++i)
    {
        captions[i].setBounds (getWidth() - 150, 50 + 20 * i, 70, 15);
        numbers[i]->setBounds (getWidth() - 70, 50 + 20 * i, 50, 15);
    }
}
