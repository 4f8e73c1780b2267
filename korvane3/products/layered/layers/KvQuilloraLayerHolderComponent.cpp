#include <korvane3/products/layered/layers/KvQuilloraLayerHolderComponent.h>
#include <korvane3/products/layered/layers/LayerPreviews.h>
#include <widgetry/skin/SkinSelector.h>

using State = KvQuilloraBrowserActions::State;

KvQuilloraLayerHolderComponent::KvQuilloraLayerHolderComponent (KvQuilloraBrowserActions& a) : actions (a)
{
    auto& skin = SkinSelector::getSkinInstance();
    blendMode.setFont (skin.getFont (12));
    blendMode.setColour (juce::Label::textColourId, skin.getquilloraTextColour());
    blendMode.setTooltip ("Blend Mode");

    opacity.setName ("OpacitySlider");
    opacity.setTitle ("Opacity");
    opacity.setTooltip ("Opacity");
    opacity.setRange (0, 100, 1);
    opacity.setTextValueSuffix ("%");
    opacity.onValueChange = [this] { actions.changeLayerOpacity (actions.getSelectedLayerNum(), opacity.getValue()); };

    loadLayers.onClick = [this] { actions.loadLayers(); };
    list.setViewedComponent (&layers, false);
    list.setScrollBarsShown (true, false);

    for (auto* child : std::initializer_list<juce::Component*> { &blendMode, &opacity, &list, &loadLayers })
        addAndMakeVisible (*child);

    actions.addChangeListener (this);
    changeListenerCallback (nullptr);
}

KvQuilloraLayerHolderComponent::~KvQuilloraLayerHolderComponent()    { actions.removeChangeListener (this); }

void KvQuilloraLayerHolderComponent::changeListenerCallback (juce::ChangeBroadcaster*)
{
    if (std::exchange (shown, actions.getCurrentImage()) != actions.getCurrentImage())
        makeRows();

    const auto* layer = shown != nullptr ? shown->getLayerDataAtIndex (actions.getSelectedLayerNum()) : nullptr;
    blendMode.setText (layer != nullptr ? KvQuilloraBrowserActions::getStringForBlendMode (getPixelLayer (*layer).blendMode) : "", juce::dontSendNotification);
    opacity.setVisible (layer != nullptr);

    if (layer != nullptr && ! opacity.isMouseButtonDown())
        opacity.setValue (getPixelLayer (*layer).opacity / 2.55, juce::dontSendNotification);

    for (auto& row : rows)
        row->update();

    loadLayers.setVisible (actions.getState() == State::flat);
    repaint();
}

void KvQuilloraLayerHolderComponent::makeRows()
{
    rows.clear();

    for (int i = shown != nullptr ? shown->getLayerCount() : 0; --i >= 0;)
    {
        auto& row = *rows.emplace_back (std::make_unique<TreeItemComponent> (actions, i));
        row.onHeightChange = [this] { layOutRows(); };
        layers.addAndMakeVisible (row);
    }

    list.setViewPosition (0, 0);
    layOutRows();
}

void KvQuilloraLayerHolderComponent::layOutRows()
{
    const int width = list.getWidth() - list.getScrollBarThickness();
    int y = 0;

    for (auto& row : rows)
    {
        row->setBounds (0, y, width, row->getNeededHeight());
        row->resized();    // its effects may have been opened
        y = row->getBottom();
    }

    layers.setSize (width, y);
}

void KvQuilloraLayerHolderComponent::resized()
{
    auto area = getLocalBounds();
    loadLayers.setBounds (area.withSizeKeepingCentre (125, 25));
    auto strip = area.removeFromTop (21).reduced (3, 2);
    opacity.setBounds (strip.removeFromRight (80));
    blendMode.setBounds (strip);
    list.setBounds (area);
    layOutRows();
}

void KvQuilloraLayerHolderComponent::paint (juce::Graphics& g)
{
    if (actions.getState() != State::loading && actions.getState() != State::fetching)
        return;

    g.setColour (SkinSelector::getSkinInstance().getquilloraTextColour());
    g.setFont (SkinSelector::getSkinInstance().getFont (12));
    g.drawText (actions.getState() == State::loading ? "Loading Layers..." : "Loading Layers From Web...", getLocalBounds(), juce::Justification::centred);
}
