#include <korvane3/editor/dialogs/LayerInfoDialog.h>
#include <korvane3/remixer/layers/LayerPanel.h>
#include <motionstage/scene/Project.h>

LayerPropertiesHolder::LayerPropertiesHolder (const Layer* layer, const juce::Image& picture)
    : ThumbnailDialog ("Korvane 3 - Layer Properties"), oldName (layer != nullptr ? layer->name : juce::String())
{
    setThumbnail (picture);
    juce::Rectangle<int> line (left, 20, 100, lineHeight);

    if (layer == nullptr)
    {
        addText ("Composite Layer", line.withWidth (200));
        addText ("Note: You can add only effects to composite layer", { left, 50, 200, 2 * lineHeight }).setAlpha (0.4f);
        return;
    }

    const auto valueOf = [] (juce::Rectangle<int> caption) { return caption.withX (caption.getRight()).withWidth (120); };
    const auto& caption = addText ("Display Name :", line);
    nameLabel.setFont (caption.getFont());
    nameLabel.setBorderSize (caption.getBorderSize());
    nameLabel.setColour (juce::Label::textColourId, caption.findColour (juce::Label::textColourId));
    nameLabel.setEditable (true);
    place (nameLabel, valueOf (line));

    const auto* source = Project::GetInstance().GetSourceWithId (layer->GetSourceId());

    for (auto& [name, value] : { std::pair ("Source Layer  :", source != nullptr ? source->sourceName : juce::String()),
                                 std::pair ("Blend Mode    :", KvLayerComponent::GetStringForMode (layer->blendMode)),
                                 std::pair ("Opacity         :", juce::String (layer->transformation.opacity.value)) })
    {
        line.translate (0, 20);
        addText (name, line);
        addText (value, valueOf (line));
    }

    addText ("Click on the text to rename", line.translated (0, 24).withWidth (220)).setAlpha (0.6f);
}

juce::String LayerPropertiesHolder::GetGroupName() const
{
    const auto typed = nameLabel.getText (true).trim();
    return typed.isNotEmpty() ? typed : oldName;
}
