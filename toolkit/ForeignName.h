// What a document, an archive or a reply from outside calls a file or folder. It turns into no path by itself: it leads below a folder that
// the program has chosen, and nowhere else. Records that are read from outside hold their names in this type.
#pragma once

#include <juce_core/juce_core.h>

class ForeignName
{
public:
    enum Form { name, path };    // a path has several names, with "/" or "\" between them

    ForeignName() = default;
    explicit ForeignName (const juce::String& told, Form = name);

    // For a title or a number that is to become a file's name: with "-" for what can't stand in one.
    static ForeignName adapted (const juce::String& title);

    // Programs that the user calls with all names in a folder of his take these for orders, and some run commands then. And a shell takes
    // "~" and "*" for more than one file.
    static bool isOrder (const juce::String& name);
    static juce::String withoutOrder (const juce::String& name);    // with "_" where it would be one

    // False for an empty one, for what leads elsewhere, for hidden files, which are the settings of other programs, and for letters
    // that no list of names can hold.
    bool isUsable() const noexcept    { return usable; }

    // The file or folder of that name; none when it isn't usable.
    juce::File in (const juce::File& folder) const;

    // To show, to store and to compare. Whoever makes a path of it goes around all that this class is for.
    const juce::String& text() const noexcept    { return told; }

    bool isEmpty() const noexcept                          { return told.isEmpty(); }
    bool operator== (const ForeignName& other) const       { return told == other.told; }
    auto operator<=> (const ForeignName& other) const      { return told.compare (other.told) <=> 0; }

private:
    juce::String told;
    bool usable = false;
};
