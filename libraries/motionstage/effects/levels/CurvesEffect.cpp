/*
 * Keeps five curves, each with a table of 256 levels, the editor's points and the two ends of a
 * line. One pair of sliders serves all five: their values are stored in the chosen curve before
 * the channel changes or the picture is rendered, and loaded from the new one afterwards.
 * Rendering applies the tables that bend, then the line of the current channel. Files match the
 * curves by position.
 */
#include <motionstage/effects/levels/CurvesEffect.h>
#include <motionstage/maths/NumberText.h>
#include <rasterdeck/Canvas.h>

static const Effect::Registration<CurvesEffect> curves;

CurvesEffect::CurvesEffect() : Effect ({ "Curves", "Curves", "Curves" })
{
    // Named in full, as a virtual call from a constructor doesn't reach a derived class anyway.
    CurvesEffect::Reset();
}

void CurvesEffect::Reset()
{
    for (auto& curve : curves)
    {
        // Level i maps to i, which render recognises as a straight curve. The ends of the line
        // aren't touched.
        std::iota (std::begin (curve.table.inputval), std::end (curve.table.inputval), 0.0);
        std::iota (std::begin (curve.table.outputval), std::end (curve.table.outputval), 0.0);
        curve.points.clear();
    }
}

CurvesEffect::Curve& CurvesEffect::GetCurve (Channel channel)
{
    const auto found = std::find_if (curves.begin(), curves.end(), [=] (auto& curve) { return curve.channel == channel; });
    jassert (found != curves.end());
    // An unknown channel stops a debug build; otherwise it gets the RGB curve, so the reference is
    // always valid.
    return found == curves.end() ? curves[0] : *found;
}

CurvesEffect::Curve* CurvesEffect::chosenCurve()
{
    // The popup counts from 1 in the order of the curves array: 1 is RGB, 5 is Alpha. Other
    // numbers give null.
    const auto choice = (int) shownChannel.value.x;
    return choice >= 1 && choice <= 5 ? &curves[(size_t) choice - 1] : nullptr;
}

void CurvesEffect::SetChannelValues()
{
    if (auto* curve = chosenCurve())
    {
        curve->input = input.value.x;
        curve->output = output.value.x;
    }
}

void CurvesEffect::SetAttrValue (Attribute& attribute, const KeyValueObj& value)
{
    // Must run before the popup changes. With RGB at input 20, a switch to Red first stores 20 in
    // RGB; afterwards it would land in Red.
    if (&attribute == &shownChannel)
        SetChannelValues();

    attribute.SetValue (value);

    if (auto* curve = chosenCurve(); curve != nullptr && &attribute == &shownChannel)
    {
        current = curve->channel;
        input.SetValue (curve->input);
        output.SetValue (curve->output);
    }
}

void CurvesEffect::render (Canvas& canvas, const FrameContext&)
{
    // A moved slider changes only its attribute, so its value is fetched into the curve here.
    SetChannelValues();

    const auto bends = [] (const LevelsData& table)
    {
        return ! std::equal (std::begin (table.inputval), std::end (table.inputval), std::begin (table.outputval));
    };

    // The single colours go first, so the RGB curve works on their results. Straight tables are
    // skipped.
    for (auto channel : { Red, Green, Blue, RGB, Alpha })
        if (const auto& table = GetCurve (channel).table; bends (table))
            canvas.run (CanvasFunctions::ApplyCurvedLevels, table, channel);

    const auto& line = GetCurve (current);
    canvas.run (CanvasFunctions::LevelChannelInImage, current, line.input, line.output);
}

void CurvesEffect::copyStateTo (Effect& copy) const
{
    // The cast requires the copy to be a CurvesEffect too. Both then point to the same layer.
    auto& other = static_cast<CurvesEffect&> (copy);
    other.curves = curves;
    other.current = current;
    other.layer = layer;
}

//---- Files

static juce::String joined (const double* numbers, size_t count)
{
    juce::StringArray texts;

    for (size_t i = 0; i < count; ++i)
        texts.add (NumberText::of (numbers[i]));

    return texts.joinIntoString (",");
}

std::unique_ptr<juce::XmlElement> CurvesEffect::getXmlElement (int id) const
{
    auto element = Effect::getXmlElement (id);
    auto* list = element->createNewChildElement ("Curves");
    list->setAttribute ("channel", (int) current);

    for (auto& curve : curves)
    {
        std::vector<double> points;

        // Flattened to pairs: (0, 0) and (255, 200) are written as 0,0,255,200.
        for (auto& point : curve.points)
            points.insert (points.end(), { point.x, point.y });

        auto* table = list->createNewChildElement ("Table");
        // Only the output side is written; loading leaves inputval as it is.
        table->setAttribute ("output", joined (curve.table.outputval, 256));
        table->setAttribute ("levelIn", NumberText::of (curve.input));
        table->setAttribute ("levelOut", NumberText::of (curve.output));
        table->setAttribute ("points", joined (points.data(), points.size()));
    }

    return element;
}

bool CurvesEffect::LoadDataFromXml (const juce::XmlElement& element)
{
    if (! Effect::LoadDataFromXml (element))
        return false;

    if (const auto* list = element.getChildByName ("Curves"))
    {
        const auto channel = list->getIntAttribute ("channel");
        // Only the numbers of the five channels are taken; others fall back to RGB.
        current = channel == Alpha || (channel >= RGB && channel <= Blue) ? (Channel) channel : RGB;

        // Tables carry no channel name, so the order of the curves array is part of the file
        // format.
        for (size_t i = 0; i < curves.size(); ++i)
            if (const auto* table = list->getChildElement ((int) i))
            {
                const auto output = NumberText::parse (table->getStringAttribute ("output"));
                const auto points = NumberText::parse (table->getStringAttribute ("points"));

                // A table of another length is ignored and the curve keeps its levels.
                if (output.size() == 256)
                    std::copy (output.begin(), output.end(), curves[i].table.outputval);

                curves[i].input = NumberText::attribute (*table, "levelIn");
                curves[i].output = NumberText::attribute (*table, "levelOut", 255);
                curves[i].points.clear();

                // Stops before an incomplete pair: five numbers make two points.
                for (size_t p = 0; p + 1 < points.size(); p += 2)
                    curves[i].points.push_back ({ points[p], points[p + 1] });
            }
    }

    return true;
}
