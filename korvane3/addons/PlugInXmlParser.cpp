/*
 * Reads a package's XML description into a tree of items, and finds items in it by their type.
 * Reading goes down from the root by recursion and limits numbers, texts and children on the way,
 * as they come from outside. One count of letters is passed along by reference, so it holds for
 * the whole tree.
 */
#include <korvane3/addons/PlugInXmlParser.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>

using juce::XmlElement;

// Limited while it is still a double, since the conversion of one that an int can't hold is
// undefined.
static int pixels (const XmlElement& element, const char* attribute)
{
    return (int) std::clamp (xml::doubleAttribute (element, attribute), -4000.0, 4000.0);
}

static PlugInUIData read (const XmlElement& element, int& lettersLeft)
{
    PlugInUIData item;
    item.type = xml::intAttribute (element, "ItemType");
    // Counted in the order of reading, a parent before its children. With 10 letters left, a
    // caption of 50 keeps its first 10, and those after it are empty.
    item.caption = xml::attribute (element, "Text").substring (0, lettersLeft);
    lettersLeft -= item.caption.length();
    item.fileName = xml::attribute (element, "FileName");
    item.fontName = xml::attribute (element, "FontName");
    item.link = xml::attribute (element, "Link");
    item.contentType = (QFFContentType) xml::intAttribute (element, "Type");
    item.fontSize = (float) std::clamp (xml::doubleAttribute (element, "FontSize"), 0.0, 200.0);
    item.bounds = { pixels (element, "X"), pixels (element, "Y"), pixels (element, "Width"), pixels (element, "Height") };

    const int red = xml::intAttribute (element, "Red", -1), green = xml::intAttribute (element, "Green", -1),
        blue = xml::intAttribute (element, "Blue", -1);

    // A missing part is -1, and then the item has no colour at all. 300 counts as 255.
    if (red >= 0 && green >= 0 && blue >= 0)
        item.colour = juce::Colour ((juce::uint8) std::min (red, 255), (juce::uint8) std::min (green, 255),
                                    (juce::uint8) std::min (blue, 255));

    constexpr size_t mostItems = 1000;    // the window waits for the controls

    // The limit holds for the children of one element. Elements with another tag are passed over
    // together with what is below them.
    for (const auto* child : element.getChildIterator())
        if (item.children.size() < mostItems && (xml::hasTag (*child, "Component") || xml::hasTag (*child, "Item")))
            item.children.push_back (read (*child, lettersLeft));

    return item;
}

std::optional<PlugInUIData> PlugInXmlParser::read (const juce::String& description)
{
    int mostLetters = 100'000;    // on all pages. The window measures each whenever it is painted
    const auto root = xml::parseForeign (description);
    return root != nullptr ? std::optional (::read (*root, mostLetters)) : std::nullopt;
}

// Looks at the direct children, not further down. The pointers lead into this item, so they hold
// as long as it stays and its children don't change.
std::vector<const PlugInUIData*> PlugInUIData::findAll (ItemType wanted) const
{
    std::vector<const PlugInUIData*> found;

    for (const auto& item : children)
        if (item.type == wanted)
            found.push_back (&item);

    return found;
}

const PlugInUIData* PlugInUIData::find (ItemType wanted) const
{
    const auto found = findAll (wanted);
    return found.empty() ? nullptr : found.front();
}
