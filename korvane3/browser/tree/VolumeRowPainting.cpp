/*
 * Draws the rows and says what their light means. paintItem() chooses by the kind of row between a
 * framed box, a bar for a disc, a tab for a volume, and a picture with text for the rows below.
 * The first three take their width from the view and keep a margin free at its right, while the
 * last uses the width it is given. getLight() serves both the painting and the click on the light,
 * so the two can't drift apart. Painting only reads the state that was set when the rows were made
 * or the light was clicked.
 */
#include <korvane3/browser/tree/VolumeRow.h>
#include <korvane3/data/state/KvDataModel.h>
#include <kit/ProductNumbers.h>
#include <widgetry/grid/Lamp.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/tree/KvMyTreeView.h>

using juce::String;

static constexpr int rightMargin = 20;

juce::Rectangle<int> VolumeRow::getLight() const
{
    const juce::Image light = "butlet_nor.png"_skin;
    // A row that is in no view counts as 0 wide, which puts the light at x = -34, outside the row.
    const int width = getOwnerView() != nullptr ? getOwnerView()->getWidth() : 0;
    // In a view 300 wide, a light 9 high lies at x = 300 - 20 - 14 = 266 and y = (21 - 9) / 2 = 6.
    // The 21 is the height that getShownHeight() gives a volume.
    return light.getBounds().withPosition (width - rightMargin - 14, (21 - light.getHeight()) / 2);
}

String VolumeRow::getTooltip() const
{
    // Rows without a light say nothing: those that are no volumes, and lists without a version.
    if (treeItemType != kVolumeRow || ! isVolume())
        return {};

    // The missing package must be asked for first, since a downloaded volume is marked as owned
    // and would otherwise be called installed.
    const String state (isPackageMissing ? "Its package is missing." : owned ? "Installed." : "Not installed.");
    return style.changesOwnership ? state + " A click on the dot changes that." : state;
}

// Plug-ins that belong to no numbered volume.
static void paintNewContent (juce::Graphics& g, juce::Rectangle<int> box, const String& name, bool isSelected)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getBrowserBackgroundColour());
    g.fillRect (box);
    g.setColour (juce::Colours::black);
    g.drawRect (box);
    // removeFromLeft() also shortens box, so the name below starts right after these 22 pixels.
    g.drawImage ("new_downloaded_cont_icon.png"_skin, box.removeFromLeft (22).toFloat(), juce::RectanglePlacement::doNotResize);
    g.setFont (skin.getFont (12));
    g.setColour (isSelected ? skin.getProductSelectedTextColour() : skin.getProductNormalTextColour());
    g.drawText (name, box.withTrimmedRight (4), juce::Justification::centredLeft);
}

void VolumeRow::paintItem (juce::Graphics& g, int width, int height)
{
    // The order matters: isTab() is true for the first two kinds as well and would draw them as
    // common volumes.
    if (treeItemType == kVolumeRow && productType == kPlugIns && volumeNumber == -1)
        paintNewContent (g, { 0, 1, getOwnerView()->getWidth() - rightMargin, 20 }, volumeDisplayName, isSelected());
    else if (treeItemType == kMasterDiscRow)
        paintMasterDisc (g, height);
    else if (isTab())
        paintVolume (g);
    else
        paintSubRow (g, width, height);
}

// A bar above its volumes
void VolumeRow::paintMasterDisc (juce::Graphics& g, int height)
{
    auto& skin = SkinSelector::getSkinInstance();
    // At a height of 20 the black line lies at 19 if the disc is open, and so touches its first
    // volume. Closed, it lies at 18 and leaves a pixel free before the next row.
    const int width = getOwnerView()->getWidth() - rightMargin, bottom = isOpen() ? height - 1 : height - 2;
    g.setColour (isSelected() ? skin.getComboboxPopupHighlightBackgroundColour() : skin.getVastshelfTextColor());
    g.fillRect (0, 0, width, bottom);
    g.setColour (juce::Colours::black);
    g.fillRect (0, bottom, width, 1);
    g.drawImageAt (isOpen() ? "arrow_down.png"_skin : "arrow_normal.png"_skin, isOpen() ? 18 : 22, isOpen() ? 8 : 6);
    g.setFont (skin.getFont (12));
    g.setColour (isSelected() ? skin.getProductSelectedTextColour() : skin.getProductNormalTextColour());
    g.drawText (name, 33, 0, width - 33, bottom, juce::Justification::centredLeft);
}

void VolumeRow::paintVolume (juce::Graphics& g)
{
    // The arrow is left out if nothing can be below the volume. This is tested before isOpen(), so
    // such a row never gets an arrow, even if it is open.
    const auto strip = [&] (SkinImage closed, SkinImage open, SkinImage leaf, SkinImage tile, SkinImage end)
    {
        return SkinStrip { ! mightContainSubItems() ? leaf : isOpen() ? open : closed, tile, end };
    };

    const auto tab = isSelected()
                         ? strip ("volume_tab_over.png"_skin, "volume_tab_down_over.png"_skin, "volume_tab_without_arrow_over.png"_skin,
                                  "volume_tab_tile_over.png"_skin, "volume_tab_end_over.png"_skin)
                                  : strip ("volume_tab_nor.png"_skin, "volume_tab_down_nor.png"_skin,
                                           "volume_tab_without_arrow_nor.png"_skin,
                                           "volume_tab_tile_nor.png"_skin, "volume_tab_end_nor.png"_skin);
    const int width = getOwnerView()->getWidth();
    // Begins with the tile instead of the arrow picture. It is drawn first and over the full
    // width, so that the part left of style.tabLeft is filled too.
    const SkinStrip background { tab.tile, tab.tile, tab.end };
    background.drawAcross (g, { 0, 0, width - rightMargin, 21 });
    tab.drawAcross (g, { style.tabLeft, 0, width - rightMargin - style.tabLeft, 21 });

    auto& skin = SkinSelector::getSkinInstance();
    // Ends just before the light: in a view 300 wide with nameLeft 22, the text is 300 - 35 - 22 =
    // 243 wide and reaches to 265, and the light starts at 266.
    const juce::Rectangle<int> text (style.nameLeft, 3, width - 35 - style.nameLeft, 14);
    g.setFont (skin.getFont (12));
    g.setColour (isSelected() ? skin.getProductSelectedTextBgColour() : skin.getProductNormalTextBgColour());
    // A shadow one pixel to the right and below, so it has to be drawn before the name.
    g.drawText (volumeDisplayName, text.translated (1, 1), juce::Justification::centredLeft);
    g.setColour (isSelected() ? skin.getProductSelectedTextColour() : skin.getProductNormalTextColour());
    g.drawText (volumeDisplayName, text, juce::Justification::centredLeft);

    if (! isVolume())
        return;

    // With only the user's volumes in view, all of them shine.
    const auto lamp = isPackageMissing || (! owned && showsAllProducts()) ? eDisable
                    : style.isAmber || hasInstalledSources()              ? eAmber : eActive;
    // A missing package outweighs all else, even in a line whose lights are amber. Otherwise
    // installed sources turn eActive into eAmber.
    Lamp::paint (g, lamp, getLight());
}

void VolumeRow::paintSubRow (juce::Graphics& g, int width, int height)
{
    auto& skin = SkinSelector::getSkinInstance();
    // Rows further down carry the category names of their parent, so they follow the same rule as
    // the category itself.
    const bool isOfSounds = categoryName == "NWX" || categoryDisplayName == "Noisewell";
    const bool isFolder = treeItemType == kFolderRow || below == RowsBelowVolume::folders || (style.categoriesAreFolders && ! isOfSounds);
    const juce::Image icon = isFolder ? (isSelected() ? "mylist_folder_over.png"_skin : "mylist_folder_nor.png"_skin)
                                      : (isSelected() ? "categoryOpenIcon.png"_skin : "categoryCloseIcon.png"_skin);
    const auto font = skin.getFont (12);
    // Each picture is centred in this column, so the names line up whatever its width: one 14 wide
    // is drawn at x = 2.
    constexpr int iconWidth = 18;                     // of the widest
    constexpr int bandStart = iconWidth + 2, textStart = iconWidth + 8;
    g.drawImageAt (icon, (iconWidth - icon.getWidth()) / 2, (height - icon.getHeight()) / 2);

    if (isSelected())
    {
        g.setColour (skin.getProductBackgroundTextColour());
        // The band starts 6 pixels before the text and is 10 wider than it, which leaves 4 behind
        // it. At a height of 17 it covers 14 pixels, from y = 2. It must be there before the text
        // is drawn.
        g.fillRect (bandStart, 2, font.getStringWidth (shownName) + 10, height - 3);
    }

    g.setFont (font);
    g.setColour (isSelected() ? skin.getProductCategorySelectedTextColour() : skin.getProductCategoryNormalTextColour());
    g.drawText (shownName, textStart, 0, width - textStart - 3, height, juce::Justification::centredLeft);
}
