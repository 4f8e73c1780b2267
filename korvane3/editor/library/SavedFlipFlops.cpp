/*
 * Shows the thumbnail of whichever .tzcolorff package is chosen in the browser, which reports each
 * choice through a callback, and starts every refresh with an empty picture.
 */
#include <korvane3/editor/library/SavedFlipFlops.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>

LYEditTzFontBrowseComp::LYEditTzFontBrowseComp (const juce::String& name) : EffectPage (name.equalsIgnoreCase (gFontLayoutFolderName)
                                                                                            ? "Open" : "Apply")
{
    setName (name);
    // Negative sizes are shares of the whole height, positive ones are pixels: the picture starts
    // at 40 % and can't be dragged below 20 %, and the list keeps at least 10 %. Item 1 is the
    // bar, which is made with that same index.
    rows.setItemLayout (0, -0.2, -1.0, -0.4);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, -0.1, -1.0, -1.0);
    browser.onChosen = [this] (const juce::File& package)
    {
        preview.SetPreviewImage (TextureImporter (package).GetThumbnailImageForTzX());
    };

    for (auto* child : std::initializer_list<Component*> { &preview, &bar, &browser })
        addAndMakeVisible (child);
}

void LYEditTzFontBrowseComp::RefreshComponent()
{
    refreshSwitch();
    preview.SetPreviewImage ({});
    browser.show ({ .folder = PresetUtilities::GetPathOnExtension ("tzcolorff"), .extension = ".tzcolorff" });
}

void LYEditTzFontBrowseComp::resized()
{
    const auto area = placeButtons();
    Component* stack[] { &preview, &bar, &browser };
    rows.layOutComponents (stack, (int) std::size (stack), 0, 0, area.getWidth(), area.getHeight(), true, true);
}
