/*
 * Draws a section of the product tree and holds the tree of its lines. That tree hangs under
 * rootItem, a hidden row with the section's own node, which adds the lines when it is opened. The
 * layout in resized() and the frame in paint() use the same heading and bottom heights, so a
 * change to one must be matched in the other.
 */
#include <korvane3/browser/tree/TreeSection.h>
#include <korvane3/data/state/KvDataModel.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int bottomHeight = 16;

MainGroupTreeItemComp::MainGroupTreeItemComp (KvProductTreeItem& r) : row (r), rootItem (KvProductTreeItem::sectionRoot, r.getTabInfo())
{
    setInterceptsMouseClicks (false, true);    // the heading belongs to the row below
    tree.getViewport().setScrollBarsShown (true, false);
    // The view draws an empty bar by default; within a section there is none when the lines fit.
    tree.SetScrollBarToDraw (false);
    tree.setRootItemVisible (false);
    tree.setRootItem (&rootItem);
    addAndMakeVisible (tree);
}

void MainGroupTreeItemComp::resized()
{
    const auto rows = getLocalBounds().withTrimmedTop (headingHeight - 1).withTrimmedBottom (bottomHeight);
    // In a width of 200 the tree spans 5 to 182, inside the frame that paint() draws from 4 to
    // 187.
    tree.setBounds (rows.withTrimmedLeft (5).withTrimmedRight (18));
    // Visibility is set only here, so it follows the row's openness once the changed height leads
    // to a new layout.
    tree.setVisible (row.isOpen());
}

void MainGroupTreeItemComp::paint (juce::Graphics& g)
{
    enum Look { closed, behind, open };    // behind: another section is open
    const auto& sections = KvDataModel::getInstance()->rootTabInfo->childTabs;
    // Whether another section is open is read from the nodes, which itemOpennessChanged() keeps up
    // to date.
    const auto look = row.isOpen() ? open
                    : std::any_of (sections.begin(), sections.end(), [] (auto& s) { return s->isOpen; }) ? behind : closed;

    static constexpr SkinStrip headings[] { { "catego_left_normal.png"_skin,   "catego_tile_normal.png"_skin,
                                              "catego_right_normal.png"_skin },
                                            { "catego_left_disable.png"_skin,  "catego_tile_disable.png"_skin,
                                              "catego_right_disable.png"_skin },
                                            { "catego_left_selected.png"_skin, "catego_tile_selected.png"_skin,
                                              "catego_right_selected.png"_skin } };
    const auto area = getLocalBounds().withTrimmedLeft (4).withTrimmedRight (13);
    // The enum's order is that of the table: behind is 1 and takes the second set of images.
    headings[look].drawAcross (g, area);

    if (look == open)
    {
        // The sides begin one pixel inside the heading and end where the bottom strip starts.
        const auto sides = area.withTrimmedTop (headingHeight - 1).withTrimmedBottom (bottomHeight);
        const juce::Image left = "catego_left_tile_selected.png"_skin, right = "catego_right_tile_selected.png"_skin;
        drawTiled (g, left, sides.withWidth (left.getWidth()));
        drawTiled (g, right, sides.withLeft (sides.getRight() - right.getWidth()));
        SkinStrip { "catego_left_bottom_selected.png"_skin, "catego_tile_bottom_selected.png"_skin, "catego_right_bottom_selecte.png"_skin }
            .drawAcross (g, area.withTop (area.getBottom() - bottomHeight));
    }

    const auto& node = *row.getTabInfo();
    const auto icon = skinImage (node.productName + "_icon.png");
    // A closed section keeps its icon at full strength while no other is open, though its name is
    // drawn at half.
    g.setOpacity (look == behind ? 0.5f : 1.0f);
    g.drawImageAt (icon, 16, 0);

    auto& skin = SkinSelector::getSkinInstance();

    if (row.isSelected() && look != open)    // the arrow keys have led here
    {
        g.setColour (skin.getBrowserThumbnailPreviewSelectedColour());
        g.drawRect (area.withHeight (headingHeight - 1));
    }

    const auto text = [&] (juce::Colour colour, int offset)
    {
        g.setColour (colour.withMultipliedAlpha (look == open ? 1.0f : 0.5f));
        g.drawText (node.displayName, 48 + offset, 1 + offset, getWidth() - 70, headingHeight - 1, juce::Justification::centredLeft);
    };
    g.setFont (skin.getFont (12, juce::Font::bold));
    // The shadow, one pixel to the right and down, must come first so that the name lies over it.
    text (look == open ? skin.getProductSelectedTextBgColour() : skin.getProductNormalTextBgColour(), 1);
    text (look == open ? skin.getProductSelectedTextColour() : skin.getProductNormalTextColour(), 0);
}
