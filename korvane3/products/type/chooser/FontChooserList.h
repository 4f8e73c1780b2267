// What a chooser of fonts or layouts lists at the moment, and the way through their folders.
#pragma once

#include <korvane3/products/type/FontLists.h>

class FontChooserListBoxModel
{
public:
    // Of layouts. The numbers are those of the chooser's entries.
    enum View : int { byFolders = 1, matchingLayouts = 4 };

    juce::StringArray GetInstalledVolumeNames() const;           // "Show All", then each

    void LoadFontData (const juce::String& volume);              // of a font volume, or "Show All". Empty without such a volume
    bool LoadSelectedFontData (const LettrifyProductData&);      // the folder around it. False when it isn't listed
    void ShowItemOnSelection (const juce::String& library, View);
    void reload();                                               // the packages may be others

    bool open (const LettrifyProductData&);                      // a folder, or the way back; false for anything else

    const std::shared_ptr<const KvBatchItems>& getItems() const  { return items; }    // never null

    const LettrifyProductData& getRecord (int index) const
    {
        return static_cast<const LettrifyProductData&> (*(*items)[index]->productData);
    }

    int getIndexOf (const LettrifyProductData&) const;           // -1: it isn't shown
    juce::String getVolumeName() const;                          // of what is shown; "Show All" where volumes are

    juce::String activeTypeface;                                 // of the edited text

private:
    void list();
    void listPackages();

    FontFolders folders;
    juce::String library;                                        // while packages are shown without their folders
    View view = byFolders;
    std::shared_ptr<const KvBatchItems> items = std::make_shared<KvBatchItems>();
};
