#include <korvane3/products/layered/layers/BlendAndOpacity.h>
#include <korvane3/products/layered/layers/LayerPreviews.h>
#include <widgetry/skin/SkinSelector.h>

KvQuilloraSlider::KvQuilloraSlider() : Slider (LinearVertical, NoTextBox)
{
    setName ("OpacitySlider");
    setTitle ("Opacity");
    setRange (0, 100);
}

void KvQuilloraSlider::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getLabelBackgroundColour());
    g.setColour (skin.getLabelBorderColour());
    g.drawRect (getLocalBounds());
    Slider::paint (g);
}

void KvQuilloraSlider::valueChanged()
{
    onMove();

    if (! isMouseButtonDown())    // not by hand
        onChoose();
}

ControlsHolderComponent::ControlsHolderComponent (KvQuilloraBrowserActions& a) : actions (a)
{
    auto& skin = SkinSelector::getSkinInstance();
    setInterceptsMouseClicks (false, true);    // the list below goes on working

    for (auto* label : { &blendMode, &caption, &opacity })
    {
        label->setFont (skin.getFont (12));
        label->setBorderSize ({ 0, 2, 0, 2 });
        label->setColour (juce::Label::textColourId, label == &caption ? skin.getquilloraTextColour() : skin.getLabelTextColour());
        addAndMakeVisible (*label);
    }

    for (auto* value : { &blendMode, &opacity })
    {
        value->setColour (juce::Label::backgroundColourId, skin.getLabelBackgroundColour());
        value->setColour (juce::Label::outlineColourId, skin.getLabelBorderColour());
    }

    blendMode.setTooltip ("Blend Mode");
    button.setImages ({ "qd_dropdown_normal.png"_skin, "qd_dropdown_over.png"_skin });
    button.setTooltip ("Opacity");
    button.setClickingTogglesState (false);
    button.onClick = [this] { slider.setVisible (! slider.isVisible()); };
    slider.onMove = [this] { showOpacity (slider.getValue()); };
    slider.onChoose = [this] { actions.changeLayerOpacity (actions.getSelectedLayerNum(), slider.getValue()); };
    addAndMakeVisible (button);
    addChildComponent (slider);
    juce::Desktop::getInstance().addGlobalMouseListener (this);
}

ControlsHolderComponent::~ControlsHolderComponent()    { juce::Desktop::getInstance().removeGlobalMouseListener (this); }

void ControlsHolderComponent::showOpacity (double percent)
{
    opacity.setText (juce::String ((int) percent) + "%", juce::dontSendNotification);
}

void ControlsHolderComponent::update()
{
    const auto* document = actions.getCurrentImage();
    const auto* layer = document != nullptr ? document->getLayerDataAtIndex (actions.getSelectedLayerNum()) : nullptr;
    slider.setEnabled (layer != nullptr);
    button.setEnabled (layer != nullptr);

    if (layer == nullptr)
    {
        slider.setVisible (false);
        blendMode.setText ({}, juce::dontSendNotification);
        opacity.setText ({}, juce::dontSendNotification);
    }
    else if (! slider.isMouseButtonDown())
    {
        const auto percent = getPixelLayer (*layer).opacity / 2.55;
        blendMode.setText (KvQuilloraBrowserActions::getStringForBlendMode (getPixelLayer (*layer).blendMode), juce::dontSendNotification);
        slider.setValue (percent, juce::dontSendNotification);
        showOpacity (std::round (percent));
    }
}

void ControlsHolderComponent::resized()
{
    auto row = getLocalBounds().withHeight (height).translated (0, 1);
    blendMode.setBounds (row.removeFromLeft (70));
    row.removeFromLeft (10);
    caption.setBounds (row.removeFromLeft (50));
    opacity.setBounds (row.removeFromLeft (35));
    row.removeFromLeft (3);
    button.setBounds (row.removeFromLeft (15));
    slider.setBounds (button.getX() - 15, height + 2, 30, 120);
}

// Any in the program
void ControlsHolderComponent::mouseDown (const juce::MouseEvent& e)
{
    if (e.eventComponent != &slider)
        slider.setVisible (false);
}
