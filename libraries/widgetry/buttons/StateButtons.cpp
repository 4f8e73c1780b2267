#include <widgetry/buttons/StateButtons.h>
#include <widgetry/skin/SkinSelector.h>

void RUiCheckBox::SetImageID (ImageID id)
{
    imageId = id;
    const auto normal = GetImageOnID (id), over = GetMouseOverImageOnID (id);
    setImages ({ normal.off, over.off }, { normal.on, over.on });
}

LinkButton::LinkButton (const juce::String& caption) : Button (caption)
{
    setMouseCursor (juce::MouseCursor::PointingHandCursor);
    setMouseClickGrabsKeyboardFocus (false);
}

void LinkButton::paintButton (juce::Graphics& g, bool isOver, bool)
{
    const auto& skin = SkinSelector::getSkinInstance();
    g.setFont (skin.getFont (13, isOver || hasKeyboardFocus (false) ? juce::Font::underlined : juce::Font::plain));
    g.setColour (skin.getHyperlinkButtonColour().withMultipliedAlpha (isEnabled() ? 1.0f : 0.4f));
    g.drawText (getButtonText(), getLocalBounds(), juce::Justification::centredLeft);
}
