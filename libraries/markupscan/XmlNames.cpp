/*
 * Compares names without regard to case by going through children or attributes one by one. The
 * typed getters share findAttribute() and differ in how they convert the text it finds.
 */
#include <markupscan/XmlNames.h>

namespace xml
{
    using juce::String;
    using juce::StringRef;
    using juce::XmlElement;

    bool hasTag (const XmlElement& element, StringRef tag)    { return element.getTagName().equalsIgnoreCase (tag); }

    // Looks at direct children, not at the element itself or at deeper levels.
    XmlElement* child (const XmlElement& parent, StringRef tag)
    {
        for (auto* e : parent.getChildIterator())
            if (hasTag (*e, tag))
                return e;

        return nullptr;
    }

    // The result points into the element, so it must not be used after the element is gone or its
    // attributes have changed.
    const String* findAttribute (const XmlElement* element, StringRef name)
    {
        for (int i = 0; element != nullptr && i < element->getNumAttributes(); ++i)
            if (element->getAttributeName (i).equalsIgnoreCase (name))
                return &element->getAttributeValue (i);

        return nullptr;
    }

    String attribute (const XmlElement& e, StringRef name, const String& valueIfMissing)
    {
        const auto* text = findAttribute (&e, name);
        return text != nullptr ? *text : valueIfMissing;
    }

    int intAttribute (const XmlElement& e, StringRef name, int valueIfMissing)
    {
        const auto* text = findAttribute (&e, name);
        // The substitute is for a missing attribute. One that is present without a number gives 0,
        // and "12 kB" gives 12.
        return text != nullptr ? text->getIntValue() : valueIfMissing;
    }

    double doubleAttribute (const XmlElement& e, StringRef name, double valueIfMissing)
    {
        const auto* text = findAttribute (&e, name);
        return text != nullptr ? text->getDoubleValue() : valueIfMissing;
    }

    bool boolAttribute (const XmlElement& e, StringRef name, bool valueIfMissing)
    {
        const auto* text = findAttribute (&e, name);
        return text != nullptr ? toBool (*text) : valueIfMissing;
    }

    bool toBool (const String& text)
    {
        // " Yes" gives "Y" and is true, while "on" is false. An empty text gives its terminating
        // null, which isn't one of the five characters.
        const auto first = *text.getCharPointer().findEndOfWhitespace();
        return juce::String ("1tTyY").containsChar (first);
    }
}
