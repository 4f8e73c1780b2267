// Walks an XML document and reports each element to the class derived from it, which reads one format.
#pragma once

#include <toolkit/toolkit.h>

// What a visit answers. Only Success lets the walk go on; any other answer ends it and becomes its result.
enum class ProcedureStatus { Invalid, LowDiskSpace, UserCanceld, Failed, Success };

class XMLParser
{
public:
    enum ElementType
    {
        kNull,
        kHasChildElements,      // text counts as a child
        kHasTextElement         // reported for the root only
    };

    explicit XMLParser (juce::XmlDocument* documentToWalk = nullptr) : _xmlDocument (documentToWalk) {}
    virtual ~XMLParser() = default;

    void SetXMLDocument (juce::XmlDocument* document)    { _xmlDocument = document; }
    juce::XmlDocument* GetXMLDocument() const            { return _xmlDocument; }

    // Parses the document and visits its elements in their order, each before its children. A document whose root has no
    // children answers Failed, although the root was visited.
    ProcedureStatus StartParsing();

protected:
    // An element that begins with text is visited as that text, under the element's own tag: GetElementText() gives it,
    // the element's attributes and further children are not seen.
    virtual ProcedureStatus ProcessElement (const juce::String& parentTag, const juce::String& tag, int numAttributes, ElementType) = 0;
    virtual void ExitElement (const juce::String& parentTag, const juce::String& tag) {}    // never for the root
    virtual void ParsingDone() {}
    virtual void ParseError (const juce::String& message)    { juce::Logger::outputDebugString (message); }

    // The element being visited. Without one each of these gives its neutral value.
    juce::String GetAttributeName (int index) const;
    juce::String GetAttributeValue (int index) const;
    int GetIntAttribute (int index) const;
    double GetDoubleAttribute (int index) const;
    bool GetBoolAttribute (int index) const;
    juce::String GetElementText() const;
    juce::XmlElement* GetCurrentXmlElement() const    { return _currXMLElement; }

private:
    ProcedureStatus ParseChild (juce::XmlElement&);

    juce::XmlDocument* _xmlDocument;
    juce::XmlElement* _currXMLElement = nullptr;
    std::unique_ptr<juce::XmlElement> _xmlDocElement;
};
