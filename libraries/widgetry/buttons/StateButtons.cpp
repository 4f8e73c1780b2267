#include <widgetry/buttons/StateButtons.h>
#include <widgetry/skin/SkinSelector.h>

void RUiCheckBox::SetImageID (ImageID id)
{
    imageId = id;
    const auto normal = GetImageOnID (id), over = GetMouseOverImageOnID (id);
    setImages ({ normal.off, over.off }, { normal.on, over.on });
}

void RUiCheckBox::paintButton (juce::Graphics& g, bool, bool)
{
    const auto& skin = SkinSelector::getSkinInstance();
    const auto image = getCurrentImage();
    g.setOpacity (isEnabled() ? 1.0f : 0.4f);
    g.drawImageAt (image, 0, (getHeight() - image.getHeight()) / 2);
    g.setFont (skin.getFont (13));
    g.setColour (skin.getDialogboxTextColour().withMultipliedAlpha (isEnabled() ? 1.0f : 0.4f));
    g.drawText (getButtonText(), getLocalBounds().withTrimmedLeft (image.getWidth() + 5), juce::Justification::centredLeft);
}

LinkButton::LinkButton (const juce::String& caption) : Button (caption), font (SkinSelector::getSkinInstance().getFont (13))
{
    setMouseCursor (juce::MouseCursor::PointingHandCursor);
    setMouseClickGrabsKeyboardFocus (false);
}

void LinkButton::paintButton (juce::Graphics& g, bool isOver, bool)
{
    const auto& skin = SkinSelector::getSkinInstance();
    const bool isLit = isOver || hasKeyboardFocus (false);
    auto area = getLocalBounds();

    if (const juce::Image picture = isLit && litIcon.get().isValid() ? litIcon : icon; picture.isValid())
        g.drawImageAt (picture, 0, (getHeight() - picture.getHeight()) / 2), area.removeFromLeft (picture.getWidth() + 5);

    g.setFont (font.withStyle (isLit ? juce::Font::underlined : juce::Font::plain));
    g.setColour ((colour ? skin.getColour (*colour) : skin.getHyperlinkButtonColour()).withMultipliedAlpha (isEnabled() ? 1.0f : 0.4f));
    g.drawText (getButtonText(), area, justification);
}
