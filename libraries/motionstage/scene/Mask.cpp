/*
 * Draws a mask's path into a picture of its own and cuts a canvas's alpha with it. One mask goes
 * straight to the canvas; several are first combined in a shared coverage canvas, which then cuts
 * once. The picture is kept between frames and drawn again only when the shape, softness or size
 * in canvas pixels changes. Masks are also written to and read from XML, where modes stand as
 * names.
 */
#include <motionstage/scene/Mask.h>
#include <motionstage/scene/MostLayers.h>
#include <motionstage/maths/NumberText.h>

// In the order of MaskMode from MaskModeNONE on, since both conversions below count positions. The
// names are stored in files.
static constexpr const char* modeNames[] = { "None", "Add", "Subtract", "Intersect", "Lighten", "Darken", "Difference" };

juce::String Mask::GetStringForMaskMode (MaskMode mode)
{
    // A mode outside the range gives "None" instead of reading past the table.
    return modeNames[mode >= MaskModeNONE && mode <= MaskModeDifference ? mode - MaskModeNONE : 0];
}

MaskMode Mask::GetMaskModeFromStr (const juce::String& name)
{
    const auto found = std::find (std::begin (modeNames), std::end (modeNames), name);
    // The distance into the table is the mode: "Subtract" is at 2, so it gives MaskModeNONE + 2.
    // Case matters.
    return found == std::end (modeNames) ? MaskModeNONE : (MaskMode) (MaskModeNONE + (found - modeNames));
}

void Mask::render (Canvas& target, bool isFirst, float scaleX, float scaleY)
{
    // All that the picture depends on, in canvas pixels. Mode, opacity and inversion are missing
    // because they are applied afterwards, so changing them draws nothing anew. A feather of 5 at
    // scale 2 becomes a blur of 2.
    Drawing wanted { points, (int) (featherX / scaleX), (int) (featherY / scaleY), target.getWidth(), target.getHeight() };

    // Even places hold x, odd ones y: x = 300 at scaleX 2 becomes 150.
    for (size_t i = 0; i < wanted.points.size(); ++i)
        wanted.points[i] /= i % 2 == 0 ? scaleX : scaleY;

    if (drawn != wanted)
    {
        // `wanted` has given up its points here, so what follows reads `drawn`.
        drawn = std::move (wanted);
        picture = Canvas (drawn.width, drawn.height);
        picture.createMask (drawn.points.data(), (int) drawn.points.size());

        if (drawn.blurX > 0 || drawn.blurY > 0)
            CanvasFunctions::AlphaBlur_32_LE (picture.getFrameBuffer(), drawn.width, drawn.height, drawn.blurX, drawn.blurY);
    }

    // Without a picture the target stays uncut.
    if (picture.getFrameBuffer() != nullptr)
        target.applyMask (picture.getFrameBuffer(), mode, opacity, isFirst, inverted);
}

// When the coverage can't get its size, the canvas is left uncut.
void ApplyMasksToCanvas (Canvas& canvas, const juce::OwnedArray<Mask>& masks, float scaleX, float scaleY, Canvas& coverage)
{
    if (masks.size() == 1)
        return masks[0]->render (canvas, true, scaleX, scaleY);

    // How masks meet mustn't depend on the layer's alpha, so they are combined on their own first.
    if (! coverage.setFrameSize (canvas.getWidth(), canvas.getHeight()))
        return;

    // Opaque black, so the first mask cuts from full alpha.
    coverage.Fill (0xff000000);

    for (int i = 0; i < masks.size(); ++i)
        masks[i]->render (coverage, i == 0, scaleX, scaleY);

    // Modes, opacities and inversions are already in the coverage, so it goes on as one plain mask
    // at full opacity.
    canvas.applyMask (coverage.getFrameBuffer(), MaskModeAdd, 100, true, false);
}

// The id is the caller's; loading doesn't read it.
std::unique_ptr<juce::XmlElement> Mask::GetXmlElement (int id) const
{
    // Text, because a bool handed to setAttribute would be stored as a number.
    const auto textOf = [] (bool flag) { return flag ? "true" : "false"; };

    auto element = std::make_unique<juce::XmlElement> ("MASK");
    element->setAttribute ("id", id);
    element->setAttribute ("name", name);
    element->setAttribute ("color", NumberText::ofColour (colour));
    element->setAttribute ("inverted", textOf (inverted));
    element->setAttribute ("locked", textOf (locked));
    element->setAttribute ("mode", GetStringForMaskMode (mode));
    element->setAttribute ("blur", motionBlur);
    element->setAttribute ("bezier", textOf (rotoBezier));

    element->createNewChildElement ("SHAPE")->setAttribute ("value", NumberText::list (points));

    auto* feather = element->createNewChildElement ("FEATHER");
    feather->setAttribute ("x", NumberText::of (featherX));
    feather->setAttribute ("y", NumberText::of (featherY));

    element->createNewChildElement ("OPACITY")->setAttribute ("value", opacity);
    element->createNewChildElement ("EXPANSION")->setAttribute ("value", NumberText::of (expansion));
    return element;
}

// Missing attributes reset their fields, so no "mode" gives none, not the Add of a new mask.
// Missing child elements leave their fields as they were.
void Mask::LoadFromXml (const juce::XmlElement& element)
{
    if (! element.hasTagName ("MASK"))
        return;

    name = element.getStringAttribute ("name");
    colour = NumberText::parseColour (element.getStringAttribute ("color"));
    inverted = element.getBoolAttribute ("inverted");
    locked = element.getBoolAttribute ("locked");
    mode = GetMaskModeFromStr (element.getStringAttribute ("mode"));
    motionBlur = element.getStringAttribute ("blur");
    rotoBezier = element.getBoolAttribute ("bezier");

    for (auto* child : element.getChildIterator())
    {
        if (child->hasTagName ("SHAPE"))
        {
            // A later SHAPE replaces an earlier one. Numbers beyond the limit are dropped, and
            // each is held within a million either way.
            points.clear();

            // Other programs put blanks and brackets around the points.
            for (auto number : NumberText::parse (child->getStringAttribute ("value").retainCharacters ("0123456789.,+-eE")))
                if (points.size() < mostNumbersOfAMask)
                    points.push_back ((float) juce::jlimit (-1.0e6, 1.0e6, number));
        }
        else if (child->hasTagName ("FEATHER"))
        {
            featherX = juce::jlimit (0.0, 1.0e6, NumberText::attribute (*child, "x"));
            featherY = juce::jlimit (0.0, 1.0e6, NumberText::attribute (*child, "y"));
        }
        else if (child->hasTagName ("OPACITY"))
            opacity = child->getIntAttribute ("value");
        else if (child->hasTagName ("EXPANSION"))
            expansion = NumberText::attribute (*child, "value");
    }
}
