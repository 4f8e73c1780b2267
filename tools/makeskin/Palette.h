// The skin's colours: those that the program reads from Skin.xml, and those that only the images are drawn with ("art.").
#pragma once

#include <makeskin/Table.h>

class Palette
{
public:
    // Refuses a table in which a text can't be read on what it is drawn on.
    explicit Palette (const juce::File& table);

    juce::Colour operator[] (const juce::String& name) const;
    // Takes "name.state" where the table has it, else "name".
    juce::Colour withState (const juce::String& name, const juce::String& state) const;
    const juce::String& typeface() const    { return font; }

    std::unique_ptr<juce::XmlElement> toXml() const;

private:
    void checkContrast (const TableRow&) const;

    std::map<juce::String, juce::Colour> colours;
    juce::StringArray settings;                       // in the table's order
    juce::String font;
};
