// Reads a script. Each element below the root is an item; what stands inside an element called "item" is a sub-item of that.
#pragma once

#include <markuporders/ItemData.h>
#include <markupscan/XMLParser.h>
#include <deque>

class K3ItemParser : public XMLParser
{
public:
    std::vector<ItemData> GetItemsData();    // those of the top level, in the document's order

private:
    ProcedureStatus ProcessElement (const juce::String& parentTag, const juce::String& tag, int numAttributes, ElementType) override;
    void ExitElement (const juce::String& parentTag, const juce::String& tag) override;

    std::deque<ItemData> items;      // stay where they are while others are added
    std::vector<ItemData*> open;
};
