// The layouts for cut-outs: packages in the folders of those who made them. The user looks into the folders, or sees all at once, or those
// that were made for a typeface.
#pragma once

#include <toolkit/toolkit.h>

class CTALayoutsModel
{
public:
    struct Entry
    {
        juce::String name;
        juce::File file;                                     // a package, or a folder
        bool isFolder = false, isWayBack = false;
    };

    enum Selection { folders = 1, all = 2, matching = 4 };

    void ShowItemOnSelection (Selection);
    void SetActiveTypeFace (const juce::String& name)        { typeface = name; }

    const std::vector<Entry>& getEntries() const             { return entries; }
    bool open (size_t index);                                // a folder, or the way back out of one. False: it is a layout
    void reload();                                           // as it is shown now

private:
    static std::vector<Entry> listCategories();
    void listFolder (const juce::File&);
    bool isWanted (const juce::File& package) const;

    std::vector<Entry> entries;
    juce::File openFolder;                                   // none: the categories
    juce::String typeface;
    Selection shown = folders;
};
