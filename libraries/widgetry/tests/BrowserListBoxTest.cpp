/*
 * Drives a grid by keys, scrolling and mouse clicks, and looks at what it selects and what it
 * chooses, which are two different things here. The fixture hands the grid a factory that makes a
 * cell for an index, collects the chosen indices and passes a press of a cell's button on to the
 * test. Cells come and go with scrolling and with each new list, so the tests find them by index
 * when they need them.
 */
#include <widgetry/grid/RUiBrowserListBox.h>
#include <widgetry/grid/RUiThumbnailCell.h>
#include <widgetry/lists/ItemMenuPlace.h>
#include <testkit/TestKit.h>

using Ints = std::vector<int>;
using juce::KeyPress;

namespace
{
    struct Cell : RUiThumbnailCell
    {
        explicit Cell (std::function<void()> c) : clicked (std::move (c))    { ++alive; }
        ~Cell() override                                                     { --alive; }

        std::vector<Mark> getMarks() const override
        {
            const juce::Image icon (juce::Image::ARGB, 15, 13, true);
            // Only the first mark has a callback. A click on the second counts as one on the cell
            // itself, and chooses it.
            return { { icon, "Button", clicked }, { icon, "Only to look at" } };
        }

        const std::function<void()> clicked;
        static inline int alive = 0;
    };

    struct BrowserListBox : testing::Test
    {
        BrowserListBox()
        {
            grid.setSize (560, 400);
            grid.setView ({}, eSD);
            grid.getComponentMatrix().setAllowMultipleSelection (true);
            grid.onChosen = [this] (int index, auto) { chosen.push_back (index); };
        }

        // The cells call onButton through the fixture, so a test can set it after the list is
        // made. It must be set before a button is clicked, as an empty std::function throws.
        void list (int number)    { grid.setItems (number, [this] (int) { return std::make_unique<Cell> ([this] { onButton(); }); }); }

        void press (int key)
        {
            EXPECT_TRUE (grid.getComponentMatrix().keyPressed (KeyPress (key)) || grid.keyPressed (KeyPress (key)));
        }

        void clickMark (int index, size_t mark)
        {
            auto& cell = static_cast<Cell&> (*grid.findCell (index));
            const auto place = cell.placeMarks()[mark].area.getCentre();
            cell.mouseDown (test::mouseAt (cell, place.x, place.y));
            // Nothing may use the cell after this: the button's callback can have replaced the
            // list and deleted it.
            cell.mouseUp (test::mouseAt (cell, place.x, place.y));
        }

        RUiBrowserListBox grid;
        std::function<void()> onButton;
        Ints chosen;
    };
}

TEST_F (BrowserListBox, HasCellsForTheRowsInViewOnlyAndKeepsTheirSelection)
{
    list (50000);
    grid.selectItems ({ 1, 49999 });

    // The last position lies beyond the end and leaves the grid at its last row, so that item
    // 49999 has a cell below.
    for (const int y : { 100000, 700000, grid.getComponentMatrix().getHeight() })
    {
        grid.setViewPosition (0, y);
        test::pumpPosted();
        EXPECT_GT (Cell::alive, 8);
        EXPECT_LT (Cell::alive, 40);
    }

    EXPECT_EQ (grid.findCell (1), nullptr);
    EXPECT_TRUE (grid.findCell (49999)->isCellSelected());
    EXPECT_FALSE (grid.findCell (49998)->isCellSelected());
    EXPECT_EQ (grid.getSelection(), (Ints { 1, 49999 }));
}

TEST_F (BrowserListBox, KeysGoOnFromTheSelectedItemOfItsPage)
{
    grid.setPage ({ 100, 300 });
    list (1000);
    press (KeyPress::rightKey);
    grid.getComponentMatrix().deselectAll();
    grid.selectItems ({ 250 });
    press (KeyPress::rightKey);
    press (KeyPress::downKey);
    press (KeyPress::returnKey);
    // With nothing selected, right begins at the page's first item, 100. From 250 it goes to 251,
    // down goes one row of four on to 255, and return chooses 255 again. selectItems chooses
    // nothing.
    EXPECT_EQ (chosen, (Ints { 100, 251, 255, 255 }));
    EXPECT_NE (grid.findCell (255), nullptr);
}

TEST_F (BrowserListBox, TheKeyboardOpensTheMenuAtTheSelectedItem)
{
    list (10);
    grid.selectItems ({ 3 });
    Ints menus;
    grid.onMenu = [&] (int index)
    {
        menus.push_back (index);
        EXPECT_EQ (ItemMenuPlace::ofItem, grid.findCell (index)->getScreenBounds());
    };

    EXPECT_TRUE (grid.keyPressed (KeyPress (KeyPress::F10Key, juce::ModifierKeys::shiftModifier, 0)));
    EXPECT_FALSE (grid.keyPressed (KeyPress (KeyPress::F10Key)));    // opens the menu bar
    EXPECT_EQ (menus, Ints { 3 });
    // The place is known only while onMenu runs.
    EXPECT_EQ (ItemMenuPlace::ofItem, std::nullopt);
}

TEST_F (BrowserListBox, AButtonSelectsItsCellFirstAndDoesNotChooseIt)
{
    list (10);
    grid.selectItems ({ 0, 3 });
    Ints selectedThen;
    onButton = [&] { selectedThen = grid.getSelection(); };
    clickMark (3, 0);
    EXPECT_EQ (selectedThen, Ints { 3 });
    EXPECT_EQ (chosen, Ints());

    clickMark (2, 1);
    EXPECT_EQ (chosen, Ints { 2 });

    onButton = [&] { list (2); test::pumpPosted(); };    // the cell is gone when it returns
    clickMark (5, 0);
    EXPECT_EQ (grid.getSelection(), Ints());
}

TEST_F (BrowserListBox, ADoubleClickOpensWhatCannotBeSelected)
{
    struct WayOut : Cell
    {
        using Cell::Cell;
        bool isSelectedByClick() const override    { return false; }
    };

    grid.setItems (3, [] (int) { return std::make_unique<WayOut> ([] {}); });
    auto& cell = static_cast<Cell&> (*grid.findCell (0));
    const auto click = test::mouseAt (cell, 40, 30);
    cell.mouseDown (click);
    cell.mouseUp (click);
    EXPECT_EQ (chosen, Ints());
    cell.mouseDoubleClick (click);
    EXPECT_EQ (chosen, Ints { 0 });
    EXPECT_EQ (grid.getSelection(), Ints());
}
