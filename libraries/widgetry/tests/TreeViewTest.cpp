/*
 * Drives a tree view with made-up clicks and key presses and checks what its rows are told. The
 * rows write openness, click and selection callbacks into one string list that belongs to the
 * fixture, and taken() returns that list as text and empties it, so a test compares only what
 * happened since the last call. Tests of the keyboard go through press(), which sends keys to the
 * view and returns the name of the row selected afterwards. The remaining tests look at the
 * children of the content component and at the saved openness.
 */
#include <testkit/TestKit.h>
#include <widgetry/tree/KvMyTreeView.h>

using juce::KeyPress;

struct Row : KvMyTreeViewItem
{
    Row (const char* n, juce::StringArray& c, int h = 20) : name (n), calls (c), height (h) {}
    bool mightContainSubItems() const override                            { return getNumSubItems() > 0; }
    juce::String getUniqueName() const override                           { return name; }
    int getItemHeight() const override                                    { return height; }
    void itemOpennessChanged (bool isNowOpen) override                    { calls.add (name + (isNowOpen ? " opens" : " closes")); }
    // The x is counted from the row's own indent: with 15 pixels for a level, a click at 40 is 25
    // in c and 10 in a1, which lies one level deeper.
    void itemClicked (const juce::MouseEvent& e) override                 { calls.add (name + " clicked at " + juce::String (e.x)); }

    void itemSelectionChanged (bool isNowSelected) override
    {
        calls.add ((isNowSelected ? "+" : "-") + name);

        // This comes last, as the callback may clear the tree and this row with it. Nothing of the
        // row is touched afterwards.
        if (isNowSelected && whenSelected != nullptr)
            whenSelected();
    }

    std::unique_ptr<juce::Component> createItemComponent() override
    {
        return hasComponent ? std::make_unique<juce::Component>() : nullptr;
    }

    juce::String name;
    juce::StringArray& calls;
    int height;
    bool hasComponent = false;
    std::function<void()> whenSelected;
};

// A hidden root with the rows a (with a1 and a2 below it), b, which has no height, and c.
struct TreeViewTest : testing::Test
{
    TreeViewTest()
    {
        view.setIndentWidth (15);
        view.setRootItemVisible (false);
        view.setRootItem (&root);
        view.setSize (200, 100);
        // Whatever the setup has recorded is dropped, so that a test sees only its own calls.
        calls.clear();
    }

    juce::Component& content()    { return *view.getViewport().getViewedComponent(); }

    // The position is one in the content component, so y counts from the top of the first row,
    // however far the view is scrolled.
    void click (float x, float y)
    {
        for (auto handler : { &juce::Component::mouseDown, &juce::Component::mouseUp })
            (content().*handler) (test::mouseAt (content(), x, y));
    }

    juce::String taken()
    {
        const auto text = calls.joinIntoString (", ");
        calls.clear();
        return text;
    }

    juce::String press (std::initializer_list<int> keys)
    {
        for (int key : keys)
            EXPECT_TRUE (view.keyPressed (KeyPress (key)));

        auto* selected = static_cast<Row*> (view.getSelectedItem (0));
        return selected != nullptr ? selected->name : juce::String();
    }

    // The order matters: the rows keep a reference to calls, and view comes last so that it is
    // destroyed while its root still exists.
    juce::StringArray calls;
    Row root { "root", calls };
    Row& a = root.addSubItem (std::make_unique<Row> ("a", calls));
    Row& a1 = a.addSubItem (std::make_unique<Row> ("a1", calls));
    Row& a2 = a.addSubItem (std::make_unique<Row> ("a2", calls));
    Row& b = root.addSubItem (std::make_unique<Row> ("b", calls, 0));
    Row& c = root.addSubItem (std::make_unique<Row> ("c", calls));
    KvMyTreeView view;
};

TEST_F (TreeViewTest, opensAtTheBoxAndSelectsBesideIt)
{
    // The first level's indent covers x = 0 to 14, which opens and closes. At 15 the row itself
    // begins and is selected.
    click (14, 5);
    EXPECT_EQ (taken(), "a opens");
    click (15, 5);
    click (40, 25);
    EXPECT_EQ (taken(), "+a, a clicked at 0, -a, +a1, a1 clicked at 10");
    click (40, 25);
    EXPECT_EQ (taken(), "-a1, +a1, a1 clicked at 10");
    // Closing a leaves the hidden a1 selected. It is told "-a1" only when c, which has moved up to
    // y = 20, is clicked.
    click (14, 5);
    click (40, 25);
    EXPECT_EQ (taken(), "a closes, -a1, +c, c clicked at 25");
    // With a closed, c ends at y = 40, so this click hits no row.
    click (40, 45);
    view.setEnabled (false);
    click (40, 5);
    EXPECT_EQ (taken(), "");
}

TEST_F (TreeViewTest, survivesRowsThatRebuildItWhenSelected)
{
    bool byMouse = false;
    c.whenSelected = [&]
    {
        byMouse = KvMyTreeViewItem::selectingByMouse;
        root.clearSubItems();
    };
    click (40, 25);
    EXPECT_TRUE (byMouse);
    EXPECT_FALSE (KvMyTreeViewItem::selectingByMouse);
    // The row is told of its selection but not of the click, as it has left the tree by then.
    EXPECT_EQ (taken(), "+c");
    EXPECT_EQ (view.getNumSelectedItems(), 0);
}

TEST_F (TreeViewTest, isWalkedByKeys)
{
    EXPECT_EQ (press ({ KeyPress::downKey }), "a");
    EXPECT_EQ (press ({ KeyPress::downKey }), "c");              // over the row without height
    EXPECT_EQ (press ({ KeyPress::downKey }), "c");
    // Home selects a, the first right key opens it, the second goes to a1, and down reaches a2.
    EXPECT_EQ (press ({ KeyPress::homeKey, KeyPress::rightKey, KeyPress::rightKey, KeyPress::downKey }), "a2");
    EXPECT_EQ (press ({ KeyPress::leftKey }), "a");
    // The first left key closes a. The second finds only the hidden root above and stays.
    EXPECT_EQ (press ({ KeyPress::leftKey, KeyPress::leftKey }), "a");
    EXPECT_FALSE (a.isOpen());
    EXPECT_EQ (press ({ KeyPress::returnKey, KeyPress::endKey }), "c");
    EXPECT_TRUE (a.isOpen());
    EXPECT_FALSE (view.keyPressed (KeyPress ('x')));
}

TEST_F (TreeViewTest, keepsTheComponentOfARowThatScrollsOut)
{
    std::vector<Row*> rows;

    for (int i = 0; i < 50; ++i)
    {
        rows.push_back (&root.addSubItem (std::make_unique<Row> ("r", calls)));
        rows.back()->hasComponent = true;
    }

    // Row a and row c take 20 pixels each and b none, so rows[0] starts at y = 40.
    view.scrollToKeepItemVisible (rows[0]);
    auto* first = rows[0]->getItemComponent();
    EXPECT_TRUE (first->isVisible());
    EXPECT_EQ (first->getBounds(), juce::Rectangle<int> (15, 40, 200 - 15 - view.getViewport().getScrollBarThickness(), 20));
    // A view of 100 pixels has room for about five rows, so the 50 rows must not all have their
    // components in it.
    EXPECT_LT (content().getNumChildComponents(), 8);

    view.scrollToKeepItemVisible (rows[49]);
    EXPECT_FALSE (first->isVisible());
    view.scrollToKeepItemVisible (rows[0]);
    EXPECT_TRUE (first->isVisible());
    EXPECT_EQ (rows[0]->getItemComponent(), first);

    const int before = content().getNumChildComponents();
    // Index 3 is rows[0], after a, b and c. Its component has to leave the content together with
    // it.
    root.removeSubItem (3);
    EXPECT_EQ (content().getNumChildComponents(), before - 1);
}

TEST_F (TreeViewTest, remembersWhatIsOpen)
{
    a.setOpen (true);
    a1.setOpen (false);
    const auto state = view.getOpennessState (true);
    // Only open rows are listed, by their unique names: a1, which was closed explicitly, is left
    // out like b and c.
    EXPECT_EQ (state->toString (juce::XmlElement::TextFormat().singleLine().withoutHeader()),
               "<OPEN id=\"root\" scrollPos=\"0\"><OPEN id=\"a\"/></OPEN>");
    a.setOpen (false);
    view.restoreOpennessState (*state);
    EXPECT_TRUE (a.isOpen());

    // A root belongs to one view at a time: handing it to another takes it from the first.
    KvMyTreeView other;
    other.setRootItem (&root);
    EXPECT_EQ (view.getRootItem(), nullptr);
}
