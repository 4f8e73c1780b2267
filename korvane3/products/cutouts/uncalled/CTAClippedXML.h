// Where the user has put a cut-out on the work area of AdjustComp, for each item, in a file of his own. Message thread.
#pragma once

#include <toolkit/toolkit.h>

class CTAClippedXML
{
public:
    struct Place
    {
        double x = 0, y = 0, scale = 1;
    };

    static CTAClippedXML& GetInstance();

    explicit CTAClippedXML (const juce::File&);

    std::optional<Place> FindElement (const juce::String& itemId) const;
    void AddElement (const juce::String& itemId, const Place&);    // instead of the one before
    void RemoveElement (const juce::String& itemId);

private:
    juce::XmlElement* findChild (const juce::String& itemId) const;
    void SaveXML() const;

    const juce::File file;
    std::unique_ptr<juce::XmlElement> root;
};
