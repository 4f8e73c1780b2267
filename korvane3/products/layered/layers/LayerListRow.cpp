/*
 * Shows one layer as a row with a light for its visibility, a small picture, its name and, if it
 * has effects, an arrow that opens a row for each run of them. Clicks change nothing here but the
 * arrow: they go to the actions, whose change message leads back to update, and that sets the
 * lights from the document. A row therefore needs a current document whenever it is made, updated
 * or painted. Whether the effects are open is kept only in the arrow's toggle state.
 */
#include <korvane3/products/layered/layers/LayerListRow.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

static constexpr int layerHeight = 34, effectHeight = 20, effectMargin = 20;

//---- Effects

// All effects of one kind that follow each other are one row.
class TreeItemComponent::TreeEffectComponent : public juce::Button
{
public:
    TreeEffectComponent (KvQuilloraBrowserActions& actions, int layer, LayerData::LayerKind k) : Button (getTitleOf (k)), kind (k)
    {
        // Selects the layer before switching the effect, so the controls for blend mode and
        // opacity show the layer being worked on.
        onClick = [&actions, layer, k]
        {
            actions.setSelectedLayerNumber (layer);
            actions.changeLayerVisibility (layer, k);
        };
    }

    bool hitTest (int x, int) override    { return x >= lightX; }    // left of the light a click only selects the layer

    void paintButton (juce::Graphics& g, bool isOver, bool) override
    {
        // The toggle state is the visibility that update last read from the document; a click does
        // not flip it by itself.
        const juce::Image light = getToggleState() ? "layer_on_small.png"_skin : "layer_off_small.png"_skin;
        g.fillAll (theSkin().getquilloraLayerEffectBgColour().brighter (isOver ? 0.1f : 0.0f));
        g.setOpacity (1);
        g.drawImageAt (light, lightX, (getHeight() - light.getHeight()) / 2);
        g.setColour (theSkin().getquilloraDottedLineTextColour());

        // A dotted line, one pixel in every four, from x = 51 on.
        for (int x = titleX; x < getWidth() - 4; x += 4)
            g.fillRect (x + 1, 17, 1, 1);

        g.setColour (theSkin().getProductNormalTextColour());
        g.setFont (theSkin().getFont (11));
        g.drawText (getName(), getLocalBounds().withTrimmedLeft (titleX).withHeight (18), juce::Justification::centredLeft);
    }

    // Update asks the document for the visibility of this kind.
    const LayerData::LayerKind kind;

private:
    static constexpr int lightX = 24, titleX = 50;

    static const char* getTitleOf (LayerData::LayerKind kind)
    {
        // Must keep the order of the enum from DROP_SHADOW to STROKE, as the distance from the
        // first is the index. Kinds outside that range get an empty title.
        static constexpr const char* titles[] { "Drop Shadow", "Inner shadow", "Outer Glow", "Inner Glow", "Bevel Emboss", "Satin",
                                                "Colour Overlay",
                                                "Gradient Overlay", "Pattern Overlay", "Stroke" };
        return kind >= LayerData::DROP_SHADOW && kind <= LayerData::STROKE ? titles[kind - LayerData::DROP_SHADOW] : "";
    }
};

//---- The layer

TreeItemComponent::TreeItemComponent (KvQuilloraBrowserActions& a, int l) : actions (a), layer (l)
{
    // Pads to two digits: layer 3 is "Layer 03".
    setName (juce::String::formatted ("Layer %.2d", layer));

    visibility.setImages ({ "Led_off.png"_skin }, { "Led_on.png"_skin });
    visibility.setTooltip ("Show or Hide. This is only for looking: a render has all layers.");
    visibility.onClick = [this]
    {
        actions.setSelectedLayerNumber (layer);
        actions.changeLayerVisibility (layer);
    };
    addAndMakeVisible (visibility);

    constexpr size_t most = 50;    // there are ten kinds. A damaged document may have any number
    auto previous = LayerData::LAYER_NORMAL;

    // The exchange notes each child's kind, even of one that gets no row. Drop shadow, drop
    // shadow, stroke, drop shadow gives three rows; a normal child between two strokes leaves them
    // as two. The rows start hidden until resized shows them.
    for (const auto& child : actions.getCurrentImage()->getLayerDataAtIndex (layer)->children)
        if (const auto kind = std::exchange (previous, child.kind); child.kind != LayerData::LAYER_NORMAL && child.kind != kind
             && effects.size() < most)
            addChildComponent (*effects.emplace_back (std::make_unique<TreeEffectComponent> (actions, layer, child.kind)));

    loadEffects.setImages ({ "layer_arrow_nor.png"_skin }, { "layer_arrow_down.png"_skin });
    loadEffects.setTooltip ("Effects");
    loadEffects.onClick = [this]
    {
        actions.setSelectedLayerNumber (layer);

        // The callback is set only after construction, so it may still be empty. It asks
        // getNeededHeight, which reads the arrow's state.
        if (onHeightChange != nullptr)
            onHeightChange();
    };

    // Without effects the arrow stays out, so such a row cannot be opened.
    if (! effects.empty())
        addAndMakeVisible (loadEffects);

    // Sets the lights before the first paint, as no message need follow.
    update();
}

// Defined here because the class of the effect rows is complete only in this file, and destroying
// them needs that.
TreeItemComponent::~TreeItemComponent() = default;

void TreeItemComponent::update()
{
    const auto& document = *actions.getCurrentImage();
    visibility.setToggleState (document.isLayerVisible (layer), juce::dontSendNotification);

    // No notification, as JUCE would treat it as a click: a mere refresh would then switch the
    // effect again.
    for (auto& effect : effects)
        effect->setToggleState (document.isLayerVisible (layer, effect->kind), juce::dontSendNotification);

    repaint();
}

int TreeItemComponent::getNeededHeight() const
{
    // With three kinds of effects a row needs 34 + 3 * 20 = 94 when open and 34 when closed.
    return layerHeight + (loadEffects.getToggleState() ? (int) effects.size() * effectHeight : 0);
}

void TreeItemComponent::resized()
{
    auto area = getLocalBounds();
    auto row = area.removeFromTop (layerHeight);
    visibility.setBounds (11, 6, 21, 21);
    loadEffects.setBounds (row.removeFromRight (24).withSizeKeepingCentre (20, 20));

    // Effects take what is left below the first 34 pixels. In a closed row that is nothing, so
    // they are hidden as well.
    for (auto& effect : effects)
    {
        effect->setVisible (loadEffects.getToggleState());
        effect->setBounds (area.removeFromTop (effectHeight).withTrimmedRight (effectMargin));
    }
}

// Stands in for the preview of an adjustment layer. Other kinds get an invalid image, which JUCE
// leaves undrawn.
static juce::Image getAdjustmentIcon (LayerData::LayerKind kind)
{
    switch (kind)
    {
        case LayerData::LAYER_HSV:             return "hue_icon.png"_skin;
        case LayerData::LAYER_INVERT:          return "invert_icon.png"_skin;
        case LayerData::LAYER_SOLIDCOLOR:      return "colorfill_icon.png"_skin;
        case LayerData::LAYER_BANDC:           return "bright_contrast_icon.png"_skin;
        case LayerData::LAYER_LEVELS:          return "levels_icon.png"_skin;
        case LayerData::LAYER_CHANNELMIXER:    return "channelmixer_icon.png"_skin;
        case LayerData::LAYER_THRESHOLD:       return "thrshold_icon.png"_skin;
        default:                               return {};
    }
}

void TreeItemComponent::paint (juce::Graphics& g)
{
    static constexpr SkinStrip normal { "volume_tab_start_big_nor.png"_skin, "volume_tab_big_tile_nor.png"_skin,
                                        "volume_tab_end_big_nor.png"_skin };
    static constexpr SkinStrip selected { "volume_tab_start_big_over.png"_skin, "volume_tab_big_tile_over.png"_skin,
                                          "volume_tab_end_big_over.png"_skin };

    const bool isSelected = actions.getSelectedLayerNum() == layer;
    // Only the top part gets the strip; the open effects below paint their own ground.
    const auto row = getLocalBounds().withHeight (layerHeight);
    (isSelected ? selected : normal).drawAcross (g, row);

    const auto preview = actions.getLayerPreview (layer);
    const auto picture = preview.isValid() ? preview : getAdjustmentIcon (actions.getCurrentImage()->getLayerDataAtIndex (layer)->kind);
    g.setOpacity (1);
    // Centred in the row's own 34 pixels, not in the opened height: a picture 24 high starts at y
    // = 5.
    g.drawImageAt (picture, 35, (layerHeight - picture.getHeight()) / 2);

    g.setColour (isSelected ? theSkin().getSettingsHeadingSelectedTextColour() : theSkin().getSettingsHeadingNormalTextColour());
    g.setFont (theSkin().getFont (12));
    // The text starts at 81 to clear the picture at 35, and leaves the 24 on the right that
    // resized gives to the arrow.
    g.drawText (getName(), row.withTrimmedLeft (81).withTrimmedRight (24), juce::Justification::centredLeft);
}
