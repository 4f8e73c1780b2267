#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/remixer/layers/LayerPanel.h>

WidgetProperties& RowParts::onTheRight (WidgetProperties& widget)
{
    widget.justification = juce::Justification::centredRight;
    return widget;
}

WidgetProperties& RowParts::addCaption (Combination& row, const juce::String& text, SkinColour colour, double width,
                                        int leftGap, int column)
{
    auto& caption = row.AddWidget (column, WidgetKind::label, text);
    caption.text = text;
    caption.colour = colour;
    caption.compWidth = width;
    caption.border.setLeft (leftGap);
    return caption;
}

WidgetProperties& RowParts::addArrow (Combination& row, int leftGap)
{
    auto& arrow = row.AddWidget (0, WidgetKind::expandButton, "ExpandButton");
    arrow.border.setLeft (leftGap);
    return arrow;
}

WidgetProperties& RowParts::addButton (Combination& row, const juce::String& name, SkinImage off, SkinImage on, SkinImage over, int leftGap)
{
    auto& button = row.AddWidget (0, WidgetKind::toggleButton, name);
    button.setImages (off, on, over);
    button.border.setLeft (leftGap);
    return button;
}

WidgetProperties& RowParts::addMenuButton (Combination& row, const juce::String& name, const juce::String& tip, const juce::String& caption,
                                           int captionWidth)
{
    auto& button = onTheRight (addButton (row, name, "batch_arrow_normal.png"_skin, "batch_arrow_down.png"_skin, {}, 3));

    button.comboText = tip;

    if (caption.isNotEmpty())
    {
        constexpr int roomBeforeText = 8;
        auto& words = onTheRight (row.AddWidget (0, WidgetKind::imageButton, name));
        words.text = caption;
        words.comboText = tip;
        words.colour = SkinColour::EffectsSubHeadingTextColour;
        words.compWidth = captionWidth + roomBeforeText;
    }

    return button;
}

WidgetProperties& RowParts::addNumber (Combination& row, const juce::String& name, double minimum, double maximum, double delta)
{
    auto& number = onTheRight (row.AddWidget (0, WidgetKind::draggableLabel, name));
    number.minimum = minimum;
    number.maximum = maximum;
    number.delta = delta;
    number.compWidth = 40;
    return number;
}

WidgetProperties& RowParts::addBlendModes (Combination& row, const juce::String& name)
{
    auto& box = row.AddWidget (0, WidgetKind::comboBox, name);
    box.items = Layer::GetAllBlendModeNames();
    KvLayerComponent::ConvertToKorvane3BlendNames (box.items);
    box.items.insert (box.items.indexOf (KvLayerComponent::GetStringForMode (BlendSilhouetteAlpha)), {});
    return box;
}

WidgetProperties& RowParts::addThumbnail (Combination& row, int leftGap)
{
    auto& picture = row.AddWidget (0, WidgetKind::image, "ImageComp");
    picture.background = juce::Colour (26, 26, 26);
    picture.compWidth = 40;
    picture.compHeight = 27;
    picture.border.setLeft (leftGap);
    picture.imageValid = false;
    return picture;
}

WidgetProperties& RowParts::thumbnailOf (Combination& row)
{
    const auto& widgets = row.GetCombinationForColumn (0);
    return **std::find_if (widgets.begin(), widgets.end(), [] (auto& widget) { return widget->widgetKind == WidgetKind::image; });
}
