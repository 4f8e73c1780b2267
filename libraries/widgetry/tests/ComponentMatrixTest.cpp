/*
 * Sends a matrix of cells the messages, keys and clicks of a user and compares what is selected,
 * where the cells lie and what is shown. Cells report presses, releases and drags by messages, and
 * the matrix turns these into a selection with the modifiers held at that moment. Most tests write
 * the selection as a string with one digit for each index, so "138" means the cells 1, 3 and 8.
 * The steps of a test build on each other, as a range starts from the cell that was used before.
 */
#include <widgetry/grid/ComponentMatrix.h>
#include <testkit/TestKit.h>

using juce::KeyPress;
using juce::ModifierKeys;

static constexpr int shift = ModifierKeys::shiftModifier, command = ModifierKeys::commandModifier,
    right = ModifierKeys::popupMenuClickModifier;

struct Cell : MatrixCell
{
    void select (bool isOneOfSeveral) override
    {
        MatrixCell::select (isOneOfSeveral);

        // Runs once only. The function is moved out before it is called, so it may even remove
        // this cell; nothing here touches the cell afterwards.
        if (whenSelected != nullptr)
            std::exchange (whenSelected, nullptr)();
    }

    void paint (juce::Graphics&) override    { ++paintings; }

    std::function<void()> whenSelected;
    static inline int paintings = 0;
};

// 10 cells in 4 columns; every second row is out of view.
struct MatrixTest : testing::Test
{
    MatrixTest()
    {
        // 436 less the scroll bar's 10 leaves 426. Four cells of 100 with gaps of 5 take 5 + 4 *
        // 105 = 425, so they fit with one pixel to spare.
        viewport.setScrollBarThickness (10);
        viewport.setViewedComponent (&matrix, false);
        matrix.setAllowMultipleSelection (true);
        viewport.setSize (436, 105);
        add (10);
    }

    // The modifiers are static in JUCE and would still be held in the next test.
    ~MatrixTest() override    { ModifierKeys::currentModifiers = {}; }

    void add (int number)
    {
        for (int i = 0; i < number; ++i)
            matrix.addCell (std::make_unique<Cell>());
    }

    Cell& cell (int i)    { return static_cast<Cell&> (*matrix.getAllCells()[(std::size_t) i]); }

    void send (int i, MatrixCellMessage::Kind kind, int modifiers = 0)
    {
        // Set before the message goes out, as the message itself carries none.
        ModifierKeys::currentModifiers = ModifierKeys (modifiers);
        cell (i).sendSynchronousChangeMessage ({ &cell (i), kind });
    }

    void click (int i, int modifiers = 0)
    {
        send (i, MatrixCellMessage::pressed, modifiers);
        send (i, MatrixCellMessage::released, modifiers);
    }

    juce::String selected()
    {
        juce::String text;

        for (int i : matrix.getSelectedIndices())
            text << i;

        // Holds only while the selected indices have one digit.
        EXPECT_EQ (matrix.getSelectedCell().size(), (std::size_t) text.length());
        return text;
    }

    juce::String press (int key, int modifiers = 0)
    {
        EXPECT_TRUE (matrix.keyPressed (KeyPress (key, ModifierKeys (modifiers), 0)));
        return selected();
    }

    // Declared before the viewport, which doesn't own it, and so destroyed after it.
    ComponentMatrix matrix;
    juce::Viewport viewport;
};

TEST_F (MatrixTest, arrangesCells)
{
    EXPECT_EQ (matrix.getSettings().cols, 4);
    EXPECT_EQ (matrix.getSettings().rows, 3);
    EXPECT_EQ (matrix.getHeight(), 3 * 105 + 5);
    EXPECT_EQ (cell (5).getPosition(), juce::Point<int> (110, 110));

    viewport.setSize (435, 105);              // four cells would touch the edge
    EXPECT_EQ (matrix.getSettings().cols, 3);
    // Three cells take 5 + 3 * 105 = 320 of the 425. Half of the 105 left over, 52, goes before
    // the first, which thus lies at 57.
    EXPECT_EQ (cell (0).getX(), 5 + (425 - 320) / 2);
    matrix.setAlignment (ComponentMatrix::left);
    EXPECT_EQ (cell (0).getX(), 5);

    auto settings = matrix.getSettings();
    settings.cellWidth = 50;
    matrix.setSettings (settings);
    EXPECT_EQ (cell (1).getX(), 60);
    matrix.removeAllCells (true);
    EXPECT_EQ (matrix.getHeight(), 105);      // what can be seen belongs to it
}

TEST_F (MatrixTest, selectsWithTheMouse)
{
    // Each click goes on from the one before. Shift replaces the selection by the range from the
    // last cell clicked without it: from 3, first to 6, then back to 1. Command adds a cell or
    // takes it out. The right button leaves a selection alone if its cell belongs to it. Shift
    // with command adds the range, here 8 to 9, to the 7.
    const struct { int cell, modifiers; const char* selected; } clicks[] =
    {
        { 3, shift, "3" }, { 6, shift, "3456" }, { 1, shift, "123" }, { 8, command, "1238" }, { 2, command, "138" }, { 3, right, "138" },
            { 3, right | command, "138" }, { 3, 0, "3" },
        { 3, command, "" }, { 5, 0, "5" }, { 7, right, "7" }, { 9, command, "79" }, { 8, shift | command, "789" }
    };

    for (auto& c : clicks)
    {
        click (c.cell, c.modifiers);
        EXPECT_EQ (selected(), c.selected) << c.cell;
    }

    // This lies in the margin of 5 before the first cell.
    matrix.mouseDown (test::mouseAt (matrix, 2, 2));
    EXPECT_EQ (selected(), "");
    matrix.setAllowMultipleSelection (false);
    click (1);
    click (2, command);
    EXPECT_EQ (selected(), "2");
}

// Items are added and moved in this order.
TEST_F (MatrixTest, selectsRangesInTheOrderShown)
{
    const auto order = [this]
    {
        juce::String text;

        for (const int i : matrix.getSelection())
            text << i;

        return text;
    };

    click (6);
    click (3, shift);
    EXPECT_EQ (order(), "3456");
    click (8, shift);
    EXPECT_EQ (order(), "678");
    click (2, command);
    click (4, command);
    EXPECT_EQ (order(), "67824") << "one by one as they were chosen";
    // The range runs from 4, the last one clicked, to 1, but is added in ascending order. 2 and 4
    // move to its place at the end and aren't listed twice.
    click (1, shift | command);
    EXPECT_EQ (order(), "6781234");
    press ('a', command);
    EXPECT_EQ (order(), "0123456789");
}

// A click on one of several changes only what is shown, and a player may also want the keys by which it scrolls.
TEST_F (MatrixTest, libraryKeepsWhatIsSelected)
{
    matrix.isLibrary = true;
    click (1);
    click (3, shift);
    click (2);
    EXPECT_EQ (selected(), "123");
    click (5);
    EXPECT_EQ (selected(), "5");
    click (7, shift | command);
    EXPECT_EQ (selected(), "567");
    click (4, shift | command);    // only the range, whatever else is held
    EXPECT_EQ (selected(), "45");
    // The matrix scrolls to the end and still passes the key on.
    EXPECT_FALSE (matrix.keyPressed (KeyPress (KeyPress::endKey)));
    EXPECT_GT (viewport.getViewPositionY(), 0);
    EXPECT_TRUE (matrix.keyPressed (KeyPress (KeyPress::rightKey)));
}

TEST_F (MatrixTest, dragsWhatIsSelected)
{
    click (1);
    click (3, shift);
    send (2, MatrixCellMessage::pressed);
    send (2, MatrixCellMessage::dragStarted);
    // Without the drag, this release would leave only cell 2 selected.
    send (2, MatrixCellMessage::released);
    EXPECT_EQ (selected(), "123");
    send (7, MatrixCellMessage::dragStarted);
    EXPECT_EQ (selected(), "7");
}

TEST_F (MatrixTest, isWalkedByKeys)
{
    EXPECT_EQ (press (KeyPress::rightKey), "0");
    EXPECT_EQ (press (KeyPress::downKey), "4");
    EXPECT_EQ (press (KeyPress::leftKey), "3");
    // Shift goes down from 3 to 7 and takes all between. Below 7 would be 11, which doesn't exist,
    // so the next press changes nothing.
    EXPECT_EQ (press (KeyPress::downKey, shift), "34567");
    EXPECT_EQ (press (KeyPress::downKey, shift), "34567");     // nothing there
    EXPECT_EQ (press (KeyPress::leftKey, shift), "3456");
    // Moves from 6 to 5 and takes that out, as a click with command would.
    EXPECT_EQ (press (KeyPress::leftKey, command), "346");
    click (9);
    EXPECT_EQ (press (KeyPress::upKey), "5");
    // The second row begins at 5 + 105 = 110.
    EXPECT_EQ (viewport.getViewPositionY(), 110);
    EXPECT_EQ (press ('a', command), "0123456789");
    matrix.isLeftOutOfAll = [] (int index) { return index == 0; };
    EXPECT_EQ (press ('a', command), "123456789");
}

TEST_F (MatrixTest, staysAtTheEndWhileCellsAreAdded)
{
    press (KeyPress::endKey);
    add (4);
    // 14 cells need four rows, 425 high. Less the 105 in view, the end is at 320.
    EXPECT_EQ (viewport.getViewPositionY(), 4 * 105 + 5 - 105);
    press (KeyPress::pageUpKey);
    const int y = viewport.getViewPositionY();
    add (8);
    EXPECT_EQ (viewport.getViewPositionY(), y);
}

TEST_F (MatrixTest, keepsNoTraceOfRemovedCells)
{
    click (8);
    matrix.selectCellsWithIndices ({ 0, 1, 2, 3, 4, 5, 6, 7, 9 });
    EXPECT_EQ (matrix.removeSelectedCells (false).size(), 9u);
    EXPECT_EQ (matrix.getNumCells(), 1);
    // Cell 8 is now cell 0. A range that still started from the old index would reach beyond the
    // end.
    click (0, shift);
    EXPECT_EQ (selected(), "0");
    add (3);
    // With false the selected cell stays, so three of the four go.
    EXPECT_EQ (matrix.removeAllCells (false).size(), 3u);
    EXPECT_EQ (selected(), "0");
}

TEST_F (MatrixTest, survivesCellsThatRefreshThePage)
{
    cell (2).whenSelected = [this] { matrix.removeAllCells (true); };
    click (4);
    // The range from 4 to 1 contains cell 2, which empties the matrix while it is still being
    // selected. Only the press is sent, as there is no cell 1 left to be released.
    send (1, MatrixCellMessage::pressed, shift);
    EXPECT_EQ (matrix.getNumCells(), 0);
    EXPECT_EQ (selected(), "");
}

TEST_F (MatrixTest, showsOnlyWhatIsInView)
{
    add (1990);
    const auto numVisible = [this] { return std::count_if (matrix.getAllCells().begin(), matrix.getAllCells().end(),
                                                           [] (auto& c) { return c->isVisible(); }); };
    EXPECT_LE (numVisible(), 12);

    // Rows are 105 apart and the view is 105 high. At 5000 it cuts two rows, so 8 cells are
    // painted; at 5040 it holds exactly one, from 5045 to 5145, so 4 are.
    for (int y : { 5000, 5040, 52000, 0 })
    {
        viewport.setViewPosition (0, y);
        EXPECT_LE (numVisible(), 16);
        Cell::paintings = 0;
        test::picture (viewport);
        EXPECT_GE (Cell::paintings, 4);
        EXPECT_LE (Cell::paintings, 8);
    }
}
