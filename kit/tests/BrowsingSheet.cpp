/*
 * Shows three browsing widgets on the test sheet, a tree, a grid of thumbnails and a list, each
 * filled with made-up entries. A static section holds the function that hands the sheet a factory
 * and a size for each widget. The widgets fill themselves and select an entry in their
 * constructors, so a factory has nothing to do but create one. What they draw takes its colours
 * and fonts from the shared skin, apart from the plain grey header of the list.
 */
#include <widgetry/grid/ComponentMatrix.h>
#include <widgetry/lists/JuceSimpleListBox.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/tree/KvMyTreeView.h>
#include <testkit/WidgetSheet.h>

using test::WidgetSheet;

static SkinSelector& skin()    { return SkinSelector::getSkinInstance(); }

namespace
{
    struct TreeRow : KvMyTreeViewItem
    {
        explicit TreeRow (juce::String t) : text (std::move (t)) {}
        // Answers from the children that are there, so a leaf such as "HD" isn't offered for
        // opening.
        bool mightContainSubItems() const override    { return getNumSubItems() > 0; }

        void paintItem (juce::Graphics& g, int width, int height) override
        {
            if (isSelected())
                g.fillAll (skin().getBrowserBackgroundHighlightColour());

            g.setColour (isSelected() ? skin().getBrowserSelectedTextColour() : skin().getBrowserNormalTextColour());
            g.setFont (skin().getFont (13.0f));
            g.drawText (text, 4, 0, width - 4, height, juce::Justification::centredLeft);
        }

        juce::String text;
    };

    struct Tree : KvMyTreeView
    {
        Tree()
        {
            setIndentWidth (15);
            setBackgroundColour (skin().getProductPanelBackgroundColour());
            setRootItemVisible (false);
            // Members are built before the constructor's body runs, so root exists here although
            // it is declared below.
            setRootItem (&root);

            for (auto* text : { "Volume 1", "Volume 2" })
            {
                auto& volume = root.addSubItem (std::make_unique<TreeRow> (text));

                // addSubItem gives back the item it has added, so the second call puts "HD" into
                // the category and not beside it.
                for (auto* category : { "Nature", "Abstract" })
                    volume.addSubItem (std::make_unique<TreeRow> (category)).addSubItem (std::make_unique<TreeRow> ("HD"));
            }

            // This has to follow the loop, as there is nothing to open or select before. With
            // Volume 1 and Nature open, the rows reach down to the deepest level.
            root.getSubItem (0)->setOpen (true);
            root.getSubItem (0)->getSubItem (0)->setOpen (true);
            root.getSubItem (0)->getSubItem (1)->setSelected (true, true);
        }

        TreeRow root { "root" };
    };

    struct Thumbnail : MatrixCell
    {
        void paint (juce::Graphics& g) override
        {
            g.setColour (isCellSelected() ? skin().getBrowserThumbnailPreviewSelectedColour()
                                          : skin().getBrowserThumbnailPreviewNormalColour());
            // The lowest 16 pixels stay free for the caption that is drawn below.
            g.drawRect (0, 0, getWidth(), getHeight() - 16, 2);
            g.setColour (isCellSelected() ? skin().getBrowserThumbnailPreviewSelectedColour()
                                          : skin().getBrowserThumbnailTextNormalColour());
            g.setFont (skin().getFont (12.0f));
            g.drawText ("ITEM_01", 4, getHeight() - 16, getWidth(), 16, juce::Justification::centredLeft);
        }
    };

    struct Grid : juce::Viewport
    {
        Grid()
        {
            matrix.setSettings ({ 5, 5, 5, 5, 5, 5, 0, 0, 56, 60 });
            // With false the viewport doesn't delete the matrix, which is a member.
            setViewedComponent (&matrix, false);

            for (int i = 0; i < 9; ++i)
                matrix.addCell (std::make_unique<Thumbnail>());

            matrix.selectCellsWithIndices ({ 1 });
        }

        ComponentMatrix matrix;
    };

    struct Header : ListBoxHeader
    {
        // Only the height counts, as the list box gives its header the width.
        Header()                                          { setSize (0, 19); }
        int getNumColumns() const override                { return 3; }
        // The splitters stand at 20, 90 and 160.
        int getSplitterXPos (int column) const override   { return 20 + 70 * column; }
        void paint (juce::Graphics& g) override           { g.fillAll (juce::Colours::dimgrey); }
    };

    struct SongList : JuceSimpleListBox
    {
        SongList() : JuceSimpleListBox ("Songs")
        {
            setRowHeight (17);
            setHeaderComponent (std::make_unique<Header>());
            // A list box selects only rows it knows of, so it has to count them first. Row 1 is
            // "Song 2".
            updateContent();
            selectRow (1);
        }

        int getNumRows() override    { return 4; }

        void paintListBoxItem (int row, juce::Graphics& g, int width, int height, bool isSelected) override
        {
            if (isSelected)
                g.fillAll (skin().getBrowserBackgroundHighlightColour());

            g.setColour (isSelected ? skin().getBrowserSelectedTextColour() : skin().getBrowserNormalTextColour());
            g.setFont (skin().getFont (13.0f));
            // The text begins 6 pixels to the right of the first splitter, at 20.
            g.drawText ("Song " + juce::String (row + 1), 26, 0, width, height, juce::Justification::centredLeft);
        }
    };
}

static const WidgetSheet::Section browsing ("Browsing", [] (WidgetSheet& sheet)
{
    sheet.states ("Tree", [] { return std::make_unique<Tree>(); }, 150, 110);
    sheet.states ("Component matrix", [] { return std::make_unique<Grid>(); }, 150, 110);
    sheet.states ("List", [] { return std::make_unique<SongList>(); }, 190, 100);
});
