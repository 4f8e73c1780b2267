/*
 * Makes the rows that edit a layer's fill and stroke, and those that show the colour and size of a
 * solid source. Each edited value goes through an Attribute: a getter copies it from the layer, a
 * setter copies it back. A Builder carries model, layer, parent and depth, so that a row made by
 * one call can be the parent of the next. The getters and setters refer straight into the layer,
 * which therefore has to outlive its rows.
 */
#include <korvane3/editor/rows/SourceRows.h>
#include <korvane3/editor/actions/RowActions.h>
#include <korvane3/editor/rows/AttributeRows.h>
#include <korvane3/editor/rows/PaintRoutines.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/remixer/effects/EffectPresets.h>
#include <korvane3/remixer/effects/attributes/AttributeRow.h>
#include <kit/colours/ColourPicker.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/scene/Source.h>

using juce::PathStrokeType;

// Colours keep it in steps of a 255th, and every whole percentage has one of its own.
static double getOpacityInPercent (juce::Colour colour)
{
    // Alpha 51 is 20 percent and comes back as 20. Alpha 52 is about 20.39; 20 would turn it into
    // 51, a different colour, so the unrounded number is returned.
    const auto whole = std::round (colour.getFloatAlpha() * 100);
    return colour.withAlpha (whole / 100) == colour ? whole : colour.getFloatAlpha() * 100;
}

namespace
{
    // Each value is edited as if it were a parameter of an effect.
    struct Builder
    {
        Builder add (const char* name, ATTRIBUTE_TYPE type, std::function<KeyValueObj()> get, std::function<void (const KeyValueObj&)> set,
                     juce::StringArray choices = {}, bool isGroupStart = false) const
        {
            const auto attribute = std::make_shared<Attribute>();
            attribute->name = name;
            attribute->type = type;
            attribute->choices = std::move (choices);
            attribute->isGroupStart = isGroupStart;
            // Each value gets the range 0 to 100 in steps of 1, stroke width and dash lengths
            // included. `get` supplies the first value, so it must be callable right away.
            attribute->withLimits (0, 100).withStep (1).value = get();

            auto row = CreateAttributeCombination::GetAttributeCombination (model, *attribute,
                                                                            { layer, { EditedValues::ofGlyph (layer) },
                                                                              [attribute, get] { attribute->value = get(); },
                                                                              [attribute, set] { set (attribute->value); } },
                                                                            depth);
            if (depth == 0)
                row->SetPaintRoutine<EffectSubHeaderPaintRoutine>();

            // The new row is the parent in the returned Builder. Calls on that result nest below
            // it, calls on the old Builder add siblings: "Fill" is made at depth 0, "Fill Color"
            // at 1 and "Dash Length" at 2.
            return { model, layer, parent.AddCombination (std::move (row)), depth + 1 };
        }

        Builder addSwitch (const char* name, bool& isOn, bool isGroupStart = true) const
        {
            return add (name, ATTR_CHECKBOX, [&isOn] { return isOn; }, [&isOn] (auto& value) { isOn = value.flag; }, {}, isGroupStart);
        }

        void addColour (const char* name, const char* nameOfOpacity, juce::Colour& colour) const
        {
            // One stored colour is split over two rows. This one shows it opaque and keeps the
            // alpha when it writes, so a new colour leaves the opacity as it was; the next one
            // changes the alpha alone, 20 giving 0.2.
            add (name, ATTR_COLOR, [&colour] { return colour.withAlpha (1.0f); },
                 [&colour] (auto& value) { colour = juce::Colour (value.colour.red, value.colour.green, value.colour.blue,
                                                                  colour.getAlpha()); });
            add (nameOfOpacity, ATTR_SLIDER, [&colour] { return getOpacityInPercent (colour); },
                 [&colour] (auto& value) { colour = colour.withAlpha ((float) value.x / 100); });
        }

        K4CompositionModel& model;
        Layer& layer;
        Combination& parent;
        int depth;
    };

    // Or one would look for the colour that was set here.
    Builder tellingWhatCovers (const Builder& rows, const juce::String& wayOut)
    {
        // The cast is to a reference and throws if the first widget of column 0 holds no
        // AttributeRow, so pass only a Builder whose parent was made by `add`.
        auto& editor = dynamic_cast<AttributeRow&> (*rows.parent.GetCombinationForColumn (0).front()->GetCustomComponent());

        // The earlier `follow` is moved into the new one before it is replaced, and runs first. It
        // must not be empty, as calling an empty std::function throws. The cover is looked up at
        // each run, so the note keeps up with effects that are switched on or off.
        rows.parent.follow = [=, &editor, &model = rows.model, &layer = rows.layer, follow = std::move (rows.parent.follow)]
        {
            follow();
            const auto* cover = SourceRows::findCover (model, layer);
            const auto name = cover != nullptr ? EffectPresets::nameOf (*cover) : juce::String();
            editor.setNote (cover != nullptr ? "under " + name : name, name + " colours fill and stroke alike. " + wayOut);
        };

        return rows;
    }

    // Dash and gap, whatever was stored.
    std::vector<float> dashesOf (const StrokeProperties& stroke)
    {
        constexpr float usualLength = 5;
        // Short lists are filled up with 5 and longer ones are kept whole: nothing stored gives 5,
        // 5, a lone 8 gives 8, 5, and four lengths stay four.
        auto lengths = stroke._fDashedLength;
        lengths.resize (std::max<size_t> (2, lengths.size()), usualLength);
        return lengths;
    }

    void addDashes (const Builder& rows, StrokeProperties& stroke)
    {
        const auto dashed = rows.add ("Dashed Stroke", ATTR_CHECKBOX, [&stroke] { return stroke._bDashStroke; }, [&stroke] (auto& value)
        {
            stroke._bDashStroke = value.flag;
            stroke._fDashedLength = dashesOf (stroke);
        }, {}, true);

        // Index 0 is the dash, 1 the gap. The setter stores the filled-up list before it writes
        // its one element, which therefore exists: with a lone 8 stored, a gap of 3 gives 8, 5 and
        // then 8, 3.
        for (const size_t i : { 1, 0 })
            dashed.add (i == 0 ? "Dash Length" : "Gap Length", ATTR_SLIDER, [&stroke, i] { return dashesOf (stroke)[i]; },
                        [&stroke, i] (auto& value) { (stroke._fDashedLength = dashesOf (stroke))[i] = (float) value.x; });
    }

    void addStroke (const Builder& rows, StrokeProperties& stroke)
    {
        auto& line = stroke._strokeType;
        rows.addColour ("Stroke Color", "Stroke Opacity", stroke._cColour);
        rows.add ("Stroke Width", ATTR_SLIDER, [&line] { return line.getStrokeThickness(); },
                  [&line] (auto& value) { line.setStrokeThickness ((float) value.x); });
        // The popup counts from 1 and JUCE's joint styles from 0, so Curved is 1 there and 2 here.
        // The choices must keep the order of the enum, and so must those of the end cap.
        rows.add ("Stroke Type", ATTR_POPUP, [&line] { return line.getJointStyle() + 1; },
                  [&line] (auto& value) { line.setJointStyle (PathStrokeType::JointStyle ((int) value.x - 1)); },
                  { "Mitered", "Curved", "Beveled" });
        rows.add ("End Cap", ATTR_POPUP, [&line] { return line.getEndStyle() + 1; },
                  [&line] (auto& value) { line.setEndStyle (PathStrokeType::EndCapStyle ((int) value.x - 1)); },
                  { "Butt", "Square", "Rounded" });
        addDashes (rows, stroke);
        rows.addSwitch ("Stencil Stroke", stroke._bStencilStroke, false);
    }
}

const Effect* SourceRows::findCover (const K4CompositionModel& model, Layer& layer)
{
    static const juce::StringArray covers { "ADBE Fill", "CG_ImageFillEffect", "Gradient_Effect", "Color Flip Flop", "Texture Flip Flop" };
    const Effect* found = nullptr;

    // The composite layer is searched last and a later match replaces an earlier one, so its cover
    // wins over the layer's own. If both are the same layer, it is searched twice with the same
    // result. An image fill counts only with a preview location or a source composition.
    for (auto* owner : { &layer, &model.getCompositeLayer() })
        for (const auto* effect : model.effectsOf (*owner).getAll())
            if (const auto* texture = dynamic_cast<const ImageFillEffect*> (effect);
                effect->enabled && covers.contains (effect->GetUniqueEffectName())
                && (texture == nullptr || texture->GetPreviewLocation().isNotEmpty() || texture->GetSourceComposition() != nullptr))
                found = effect;

    return found;
}

Combination::Ptr SourceRows::GetSourceCombination (K4CompositionModel& model, Layer& layer)
{
    const auto row = std::make_shared<Combination>();
    row->SetIndent (0, RowParts::indent);
    ActionInterface::bind (ActionType::plain, *row, model).foldsWith (RowParts::addArrow (*row, 3));
    RowParts::addCaption (*row, "Source", SkinColour::LabelTextColour, 0, 0);

    auto& glyph = layer.glyphProperties;
    const Builder rows { model, layer, *row, 0 };
    // The colour is added to the Builder that the switch returned, hence below "Fill", while the
    // note goes on the switch itself.
    tellingWhatCovers (rows.addSwitch ("Fill", glyph._FillStyle._bIsEnabled),
                       "Switch it off below to see this colour.").addColour ("Fill Color", "Fill Opacity", glyph._FillStyle._cColour);
    addStroke (tellingWhatCovers (rows.addSwitch ("Stroke", glyph._sStrokeStyle._bIsEnabled),
                                  SourceRows::wayToStroke), glyph._sStrokeStyle);
    return row;
}

static Combination::Ptr rowOfTwoColumns()
{
    const auto row = std::make_shared<Combination>();
    row->SetIndent (0, RowParts::indent);

    for (const int column : { 0, 1 })
        row->SetColumnLayout (column, -0.3, -0.5, -0.5);

    return row;
}

static Combination::Ptr rowOfLength (const char* caption, int pixels)
{
    const auto row = rowOfTwoColumns();
    RowParts::addCaption (*row, caption, SkinColour::LabelTextColour, -0.5, 23);

    auto& number = row->AddWidget (1, WidgetKind::editableLabel, juce::String ("ed") + juce::String (caption).toLowerCase());
    number.text = juce::String (pixels);
    number.useSkinLabelColours = true;
    number.compWidth = 40;
    number.border.setLeft (3);

    auto& unit = row->AddWidget (1, WidgetKind::comboBox, "Unit");
    unit.items = { "pixels", "inches", "centimeters", "points" };
    unit.value = 1;
    unit.compWidth = -0.6;
    unit.border.setLeft (5);
    return row;
}

Combination::Ptr SourceRows::GetSolidLayerAttributes (const Source& source)
{
    const auto row = rowOfTwoColumns();
    RowParts::addArrow (*row, 10).toggleState = true;
    RowParts::addCaption (*row, "Solid Source", SkinColour::LabelTextColour, -0.5);

    auto& colour = row->AddWidget (1, WidgetKind::custom, "Color picker");
    colour.SetCustomComponent (std::make_unique<KvColorPicker> (source.solidColor, false));
    colour.compWidth = 26;      // without the eye dropper
    colour.border.setLeft (3);

    // The texts of both rows are taken from the source once, when the rows are made.
    row->AddCombination (rowOfLength ("Width", source.width));
    row->AddCombination (rowOfLength ("Height", source.height));
    return row;
}
