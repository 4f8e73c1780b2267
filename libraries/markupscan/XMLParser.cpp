/*
 * Walks the parsed tree depth first and hands each element to ProcessElement(). StartParsing()
 * parses the document and visits the root, then ParseChild() calls itself for each level below.
 * Both move _currXMLElement before a visit, and the attribute getters read from there.
 */
#include <markupscan/XMLParser.h>
#include <markupscan/XmlNames.h>

ProcedureStatus XMLParser::StartParsing()
{
    // The pointer is cleared before the tree of an earlier run is replaced, as it may point into
    // that tree.
    _currXMLElement = nullptr;
    _xmlDocElement = _xmlDocument != nullptr ? _xmlDocument->getDocumentElement() : nullptr;

    if (_xmlDocument != nullptr && _xmlDocument->getLastParseError().isNotEmpty())
    {
        _xmlDocElement.reset();
        ParseError (_xmlDocument->getLastParseError());
        return ProcedureStatus::Failed;
    }

    if (_xmlDocElement == nullptr)
        return ProcedureStatus::Failed;

    auto& root = *_xmlDocElement;
    // Set before the type is found, because GetElementText() reads the current element.
    _currXMLElement = &root;
    const auto type = root.getFirstChildElement() != nullptr ? kHasChildElements : GetElementText().isNotEmpty() ? kHasTextElement : kNull;

    // A root that isn't answered with Success ends the walk without ParsingDone(). When the walk
    // stops further down, ParsingDone() is still called.
    if (const auto status = ProcessElement ({}, root.getTagName(), root.getNumAttributes(), type); status != ProcedureStatus::Success)
        return status;

    const auto status = ParseChild (root);
    ParsingDone();
    return status;
}

ProcedureStatus XMLParser::ParseChild (juce::XmlElement& parent)
{
    // Stays Failed when there are no children. That can happen for the root only, as the call
    // below is made for elements that have some.
    auto status = ProcedureStatus::Failed;

    for (auto* child : parent.getChildIterator())
    {
        auto* visited = child;

        // For "<b>word<c/></b>" the text node is visited in place of b. It has no children, so c
        // isn't reached.
        if (auto* first = child->getFirstChildElement(); first != nullptr && first->isTextElement())
            visited = first;

        const bool hasChildren = visited->getFirstChildElement() != nullptr;
        const auto& tag = child->getTagName();
        _currXMLElement = visited;
        status = ProcessElement (parent.getTagName(), tag, visited->getNumAttributes(), hasChildren ? kHasChildElements : kNull);

        if (status == ProcedureStatus::Success && hasChildren)
            status = ParseChild (*visited);

        if (status != ProcedureStatus::Success)
            return status;

        // The tags are passed along because _currXMLElement may by now be a descendant of the
        // element that is left. After a stop, the elements still open get no such call.
        ExitElement (parent.getTagName(), tag);
    }

    return status;
}

juce::String XMLParser::GetAttributeName (int index) const
{
    return _currXMLElement != nullptr ? _currXMLElement->getAttributeName (index) : juce::String();
}

juce::String XMLParser::GetAttributeValue (int index) const
{
    return _currXMLElement != nullptr ? _currXMLElement->getAttributeValue (index) : juce::String();
}

int XMLParser::GetIntAttribute (int index) const          { return GetAttributeValue (index).getIntValue(); }
double XMLParser::GetDoubleAttribute (int index) const    { return GetAttributeValue (index).getDoubleValue(); }
bool XMLParser::GetBoolAttribute (int index) const        { return xml::toBool (GetAttributeValue (index)); }

// A text node keeps its text as an attribute of this name.
juce::String XMLParser::GetElementText() const
{
    return _currXMLElement != nullptr ? _currXMLElement->getStringAttribute ("text") : juce::String();
}
