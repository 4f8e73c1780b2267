/*
 * Checks a list's selection, clicks and keys, and a viewport that keeps its scroll bars.
 * NumberList writes each callback into a string array, which the fixture owns; a test sends mouse
 * or key events to the list and then compares what taken() returns. As taken() also empties the
 * record, a comparison covers only what has happened since the call before.
 */
#include <widgetry/lists/JuceSimpleListBox.h>
#include <widgetry/lists/uncalled/JuceShownViewport.h>
#include <testkit/TestKit.h>

using juce::KeyPress;
using juce::ModifierKeys;

struct NumberList : JuceSimpleListBox
{
    explicit NumberList (juce::StringArray& c) : JuceSimpleListBox ("Numbers"), calls (c) {}

    int getNumRows() override                                                      { return numRows; }
    void paintListBoxItem (int, juce::Graphics&, int, int, bool) override          {}
    void spaceBarKeyPressed (int row) override                                     { calls.add ("space " + juce::String (row)); }
    void selectedRowsChanged (int row) override                                    { calls.add ("select " + juce::String (row)); }

    void listBoxItemClicked (int row, const juce::MouseEvent&) override
    {
        // The click is recorded before whenClicked runs, because that may delete this list.
        calls.add ("click " + juce::String (row));

        if (whenClicked != nullptr)
            whenClicked();
    }

    int numRows = 30;
    juce::StringArray& calls;
    std::function<void()> whenClicked;
};

struct ListBoxTest : testing::Test
{
    ListBoxTest()
    {
        list->setMultipleSelectionEnabled (true);
        list->setRowHeight (20);
        list->setSize (100, 100);
    }

    juce::Component& row (int number)    { return *list->getComponentForRowNumber (number); }

    juce::String taken()
    {
        const auto text = calls.joinIntoString (", ");
        calls.clear();
        return text;
    }

    // Declared before the list, which holds a reference to it, so that it is destroyed later. It
    // must also outlast a list that is deleted in the middle of a test.
    juce::StringArray calls;
    std::unique_ptr<NumberList> list = std::make_unique<NumberList> (calls);
};

TEST_F (ListBoxTest, selectsAtOnceOrWhenAPressWasNoDrag)
{
    const ModifierKeys left (ModifierKeys::leftButtonModifier), right (ModifierKeys::rightButtonModifier),
        shift (ModifierKeys::leftButtonModifier | ModifierKeys::shiftModifier);
    // Row 1 isn't selected yet, so the press alone selects and clicks it, without waiting for the
    // release.
    row (1).mouseDown (test::mouseAt (row (1), 5, 5, left));
    EXPECT_EQ (taken(), "select 1, click 1");
    // Shift extends the selection from row 1 to row 3, which makes three rows.
    row (3).mouseDown (test::mouseAt (row (3), 5, 5, shift));
    EXPECT_EQ (list->getNumSelectedRows(), 3);
    taken();

    // A menu is for all of them, also while Ctrl is still held.
    for (const auto mods : { right, right.withFlags (ModifierKeys::commandModifier) })
    {
        // Ctrl would normally toggle the row, and a plain press would select it alone. With the
        // right button neither happens: all three rows stay selected, and press and release
        // together give one click.
        row (2).mouseDown (test::mouseAt (row (2), 5, 5, mods));
        row (2).mouseUp (test::mouseAt (row (2), 5, 5, mods));
        EXPECT_EQ (taken(), "click 2");
        EXPECT_EQ (list->getNumSelectedRows(), 3);
    }

    // Row 2 is one of the selected rows, and the press may begin a drag of all three. Only the
    // release shows that it was none, and then row 2 alone is selected.
    row (2).mouseDown (test::mouseAt (row (2), 5, 5, left));
    EXPECT_EQ (taken(), "");
    row (2).mouseUp (test::mouseAt (row (2), 5, 5, left));
    EXPECT_EQ (taken(), "select 2, click 2");
    EXPECT_EQ (list->getNumSelectedRows(), 1);

    EXPECT_TRUE (list->keyPressed (KeyPress (KeyPress::spaceKey)));
    EXPECT_EQ (taken(), "space 2");
    list->deselectAllRows();
    // With nothing selected there is no row to report, so the key is left to others.
    EXPECT_FALSE (list->keyPressed (KeyPress (KeyPress::spaceKey)));
}

TEST_F (ListBoxTest, mayBeDeletedByAClick)
{
    list->whenClicked = [this] { list.reset(); };
    // Fetched once, since list is null after the press. The row goes with its list, so only the
    // fixture's own record is read afterwards.
    auto& pressed = row (1);
    pressed.mouseDown (test::mouseAt (pressed, 5, 5));
    EXPECT_EQ (taken(), "select 1, click 1");
}

TEST_F (ListBoxTest, goesOnWhereRowsWereRemoved)
{
    list->selectRow (29);
    list->numRows = 20;
    list->updateContent();
    EXPECT_EQ (list->getNumSelectedRows(), 0);
    // Row 29 is gone and nothing is selected, yet the list goes on from where it was: the row
    // after 29 is brought back to the last one, 19.
    list->keyPressed (KeyPress (KeyPress::downKey));
    EXPECT_EQ (list->getLastRowSelected(), 19);
}

TEST_F (ListBoxTest, showsOnlyRowsThatExist)
{
    list->numRows = 2;
    list->updateContent();
    EXPECT_NE (list->getComponentForRowNumber (1), nullptr);
    // The list is 100 high and has room for five rows of 20, but rows beyond the second get no
    // component.
    EXPECT_EQ (list->getComponentForRowNumber (2), nullptr);
}

TEST (JuceShownViewport, keepsItsBarsAndTakesItsKeys)
{
    JuceShownViewport viewport;
    juce::Component content;
    content.setSize (50, 500);
    viewport.setViewedComponent (&content, false);
    viewport.setSize (200, 100);
    // The vertical bar takes 18 of the width. The horizontal one is visible too, although content
    // of 50 would fit easily into the remaining 182.
    EXPECT_EQ (viewport.getMaximumVisibleWidth(), 200 - 18);
    EXPECT_TRUE (viewport.getHorizontalScrollBar().isVisible());

    // The viewport scrolls although it reports the key as not used. The movement comes later, so
    // the test has to pump messages for it.
    EXPECT_FALSE (viewport.keyPressed (KeyPress (KeyPress::pageDownKey)));    // goes on to the parent
    EXPECT_TRUE (test::pumpUntil ([&] { return viewport.getViewPositionY() > 0; }));
    EXPECT_TRUE (viewport.keyPressed (KeyPress (KeyPress::tabKey)));
}
