// Which column of the items' table holds which key. A line has one such list, or one for each category. It grows with the keys that
// volumes bring. A key leaves its column only when there is none left and no line asks for it. Any thread; changes belong inside a
// transaction.
#pragma once

#include <toolkit/toolkit.h>

class ItemColumns
{
public:
    ItemColumns (int productIdentifier, const juce::String& categoryId, const juce::String& volumeType = {});
    static ItemColumns ofItem (int itemIdentifier);

    bool serve (int line, const juce::String& categoryId) const
    {
        return line == product && (! dependOnCategory || categoryId == category);
    }

    const juce::StringArray& getKeys() const    { return keys; }     // of field1, field2 and so on
    std::string columnOf (const juce::String& key) const;            // "field7"; empty: there is no such key

    // Those that are new get the next free columns, and once there are none, those of keys that no line asks for. False: there are too few,
    // or the catalog can't be written.
    bool add (const juce::StringArray& keys);

    // One value of an item that is stored already.
    bool setValue (int itemIdentifier, const juce::String& key, const juce::String& value);

    static std::string nameOf (int place)       { return "field" + std::to_string (place + 1); }

private:
    int findPlaceFor (const juce::String& key);                      // -1: none is needed
    bool clear (int place) const;

    const int product;
    const juce::String category, volumeType;
    bool dependOnCategory = false;
    int row = 0;                                // in the table of the categories' keys
    juce::StringArray keys;
};
