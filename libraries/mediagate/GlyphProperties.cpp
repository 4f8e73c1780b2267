/*
 * Turns the look of a glyph layer into the XML of stored projects and back. GetXml and LoadFromXml
 * share nothing but the tag and attribute names, so a name changed in one must change in the
 * other, and projects already stored still hold the old one. A circle has no attribute of its own:
 * it is a font whose TypefaceName is empty.
 */
#include <mediagate/GlyphProperties.h>
#include <mediagate/StoredTypeface.h>

using juce::String;
using juce::XmlElement;

// As stored projects have always written numbers.
static String toText (double number)
{
    // Nine significant digits bring a float back unchanged, and whole numbers get no decimal
    // point: 12.0f becomes "12".
    return String::formatted ("%.9g", number);
}

template <typename Choice>
static Choice readChoice (const XmlElement& xml, const char* name)
{
    // Both enums run from 0 to 2. A stored 7 is read as 2, a missing attribute as 0.
    return Choice (juce::jlimit (0, 2, xml.getIntAttribute (name)));
}

std::unique_ptr<XmlElement> GlyphProperties::GetXml() const
{
    auto xml = std::make_unique<XmlElement> ("GlyphProperties");

    auto* font = xml->createNewChildElement ("FontProperties");
    font->setAttribute ("FontSize", toText (_fFont.getHeight()));
    StoredTypeface::write (_fFont, *font);

    // Must follow StoredTypeface::write, so that the empty name is the one that stays.
    if (_bIsCircle)
        font->setAttribute ("TypefaceName", String());

    auto* fill = xml->createNewChildElement ("FillProperties");
    fill->setAttribute ("IsEnabled", _FillStyle._bIsEnabled ? 1 : 0);
    fill->setAttribute ("Colour", _FillStyle._cColour.toString());

    const auto& style = _sStrokeStyle;
    juce::StringArray lengths;

    for (const auto length : style._fDashedLength)
        lengths.add (toText (length));

    auto* stroke = xml->createNewChildElement ("StrokeProperties");
    stroke->setAttribute ("IsEnabled", style._bIsEnabled ? 1 : 0);
    stroke->setAttribute ("Colour", style._cColour.toString());
    stroke->setAttribute ("Thickness", toText (style._strokeType.getStrokeThickness()));
    stroke->setAttribute ("JointStyle", (int) style._strokeType.getJointStyle());
    stroke->setAttribute ("EndCapStyle", (int) style._strokeType.getEndStyle());
    stroke->setAttribute ("StencilStrokeEnabled", style._bStencilStroke ? 1 : 0);
    stroke->setAttribute ("DashStrokeEnabled", style._bDashStroke ? 1 : 0);
    // Lengths of 4 and 2.5 are stored as "4,2.5".
    stroke->setAttribute ("DashStrokeValues", lengths.joinIntoString (","));
    return xml;
}

bool GlyphProperties::LoadFromXml (const XmlElement* xml)
{
    if (xml == nullptr || ! xml->getTagName().equalsIgnoreCase ("GlyphProperties"))
        return false;

    if (const auto* font = xml->getChildByName ("FontProperties"))
    {
        // A missing attribute reads as empty too, and so also makes a circle.
        _bIsCircle = font->getStringAttribute ("TypefaceName").isEmpty();
        _fFont.setHeight ((float) font->getIntAttribute ("FontSize"));
        StoredTypeface::read (_fFont, *font);
    }

    const auto* fill = xml->getChildByName ("FillProperties");

    // A section that is missing leaves its old values alone, while the others are still taken
    // over. So false from here doesn't mean that nothing changed.
    if (fill != nullptr)
    {
        _FillStyle._bIsEnabled = fill->getBoolAttribute ("IsEnabled", true);
        _FillStyle._cColour = juce::Colour::fromString (fill->getStringAttribute ("Colour"));
    }

    const auto* stroke = xml->getChildByName ("StrokeProperties");

    if (stroke != nullptr)
    {
        auto& style = _sStrokeStyle;
        style._bIsEnabled = stroke->getBoolAttribute ("IsEnabled", true);
        style._cColour = juce::Colour::fromString (stroke->getStringAttribute ("Colour"));
        style._strokeType = juce::PathStrokeType ((float) stroke->getDoubleAttribute ("Thickness"),
                                                  readChoice<juce::PathStrokeType::JointStyle> (*stroke, "JointStyle"),
                                                  readChoice<juce::PathStrokeType::EndCapStyle> (*stroke, "EndCapStyle"));
        style._bStencilStroke = stroke->getBoolAttribute ("StencilStrokeEnabled");
        style._bDashStroke = stroke->getBoolAttribute ("DashStrokeEnabled");
        // Without this, loading into an object already in use would append to its old dashes.
        style._fDashedLength.clear();

        // Empty pieces are skipped: "4,,2" gives two lengths, and an empty attribute gives none.
        for (const auto& length : juce::StringArray::fromTokens (stroke->getStringAttribute ("DashStrokeValues"), ",", {}))
            if (length.isNotEmpty())
                style._fDashedLength.push_back (length.getFloatValue());
    }

    return fill != nullptr && stroke != nullptr;
}
