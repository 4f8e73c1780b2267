// The preferences' page "Catalog": moves the catalog's previews and the library of textures, for instance to a larger drive. A move is
// made at once, whatever ends the dialog.
#pragma once

#include <korvane3/shell/preferences/KvPreferenceDialog.h>
#include <korvane3/shell/preferences/MoveToNewLocComponent.h>

class KvPrefCatalogComponent : public KvPrefBaseComponent
{
public:
    KvPrefCatalogComponent();

    void paint (juce::Graphics& g) override    { drawLowerEdge (g); }
    void resized() override;

private:
    enum Folder { catalog, textures };
    void move (Folder, const juce::File& chosen);
    void findAgain (Folder, const juce::File& chosen);
    void show (Folder, const juce::File& place);
    void tellPlace (Folder, const juce::File& place, const juce::String& whatStayed = {});

    MoveToNewLocComponent movers[2];
};
