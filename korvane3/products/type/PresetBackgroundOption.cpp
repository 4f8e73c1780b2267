#include <korvane3/products/type/PresetBackgroundOption.h>

BackGroundOptionComp::BackGroundOptionComp (juce::Colour custom, int option)
{
    background.addItemList ({ "Preset Background", "Black", "White", "Checker Board" }, 1);
    background.addSeparator();
    background.addItem ("Custom", 5);
    background.setSelectedId (option, juce::dontSendNotification);
    picker.setCurrentColor (custom);

    for (auto* child : std::initializer_list<Component*> { &setBackground, &chooseColour, &background, &picker })
        addAndMakeVisible (child);
}

void BackGroundOptionComp::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const juce::String heading ("Background Options");
    const auto font = skin.getFont (14);
    const int width = font.getStringWidth (heading);
    g.setColour (skin.getPrefGenSelectAreaColour());
    g.fillRect (10, 19, getWidth() - 21, getHeight() - 29);
    g.setColour (skin.getPrefTabComOuterLineColour());
    g.drawRect (0, 7, getWidth() - 2, getHeight() - 8);
    g.setColour (skin.getPrefTabComInnerLineColour());
    g.drawRect (1, 8, getWidth() - 2, getHeight() - 8);
    g.setColour (skin.getBackgroundColour());
    g.fillRect (18, 0, width + 4, 14);
    g.setColour (skin.getBrowserNormalTextColour());
    g.setFont (font);
    g.drawText (heading, 20, 0, width + 2, 14, juce::Justification::centredLeft, false);
}

void BackGroundOptionComp::resized()
{
    setBackground.setBounds (20, 27, 94, 15);
    background.setBounds (114, 27, 136, 15);
    chooseColour.setBounds (20, 47, 94, 15);
    picker.setBounds (114, 47, 30, 15);
}
