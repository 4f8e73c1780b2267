/*
 * Checks the bar with which a user goes through pages: which numbers it shows, what it reports,
 * and how its height follows its width. The fixture works on the bar's child buttons as a user
 * sees them, finding them by caption and passing over hidden ones. onPageChosen stores the page in
 * chosen, and UpdatePageComponent sets the number of pages and the current one.
 */
#include <widgetry/grid/RUiPageComponent.h>
#include <testkit/TestKit.h>

struct Pages : testing::Test
{
    Pages()
    {
        bar.setSize (900, 25);
        bar.onPageChosen = [this] (int page) { chosen = page; };
    }

    juce::Button* find (const juce::String& caption)
    {
        for (auto* child : bar.getChildren())
            if (auto* button = dynamic_cast<juce::Button*> (child); button != nullptr && button->getButtonText() == caption
                 && button->isVisible())
                return button;

        return nullptr;
    }

    // As "2 3 [4] 5 6".
    std::string numbers()
    {
        // Arrows such as ">" have the integer value 0 and are left out. The toggle state marks the
        // current page, and the order is that of the child components.
        juce::StringArray texts;

        for (auto* child : bar.getChildren())
            if (auto* button = dynamic_cast<juce::Button*> (child); button != nullptr && button->isVisible()
                 && button->getButtonText().getIntValue() > 0)
                texts.add (button->getToggleState() ? "[" + button->getButtonText() + "]" : button->getButtonText());

        return texts.joinIntoString (" ").toStdString();
    }

    int press (const juce::String& caption)
    {
        // Pages count from 1, so 0 means that nothing was reported. That is also the result for a
        // button that is hidden, disabled or not there.
        chosen = 0;

        if (auto* button = find (caption); button != nullptr && button->isEnabled())
            button->onClick();

        return chosen;
    }

    RUiPageComponent bar;
    int chosen = 0;
};

TEST_F (Pages, TheNumbersFollowThePageInView)
{
    // Up to five numbers are shown, two on each side of the current one where possible: 4 of 10
    // gives 2 to 6. Near an end the window is moved, not shortened, so 9 of 10 gives 6 to 10. Page
    // 9 of 2 becomes 2, and no pages at all count as one.
    struct { int total, current; const char* numbers; } cases[]
    {
        { 1, 1, "[1]" }, { 3, 1, "[1] 2 3" }, { 3, 3, "1 2 [3]" }, { 10, 4, "2 3 [4] 5 6" }, { 10, 9, "6 7 8 [9] 10" },
            { 10, 10, "6 7 8 9 [10]" },
        { 6, 5, "2 3 4 [5] 6" }, { 2, 9, "1 [2]" }, { 0, 1, "[1]" }
    };

    for (auto& c : cases)
    {
        bar.UpdatePageComponent (c.total, c.current);
        EXPECT_EQ (numbers(), c.numbers) << c.total << ", " << c.current;
    }

    bar.UpdatePageComponent (10, 5);
    // At full width page 5 would show 3 to 7. When space is short the outer numbers go first, and
    // the current page must stay.
    bar.setSize (280, 50);
    EXPECT_NE (numbers().find ("[5]"), std::string::npos) << numbers();    // the narrower, the fewer
    EXPECT_EQ (numbers().find ("7"), std::string::npos) << numbers();
}

TEST_F (Pages, TellsOnlyOfOtherPages)
{
    bar.UpdatePageComponent (10, 1);
    EXPECT_EQ (press ("<"), 0);
    EXPECT_EQ (press ("1"), 0);
    // The bar itself moves on to a chosen page: after ">|" has led to 10, ">" has nothing left to
    // report.
    EXPECT_EQ (press (">"), 2);
    EXPECT_EQ (press ("4"), 4);
    EXPECT_EQ (press (">|"), 10);
    EXPECT_EQ (press (">"), 0);
    EXPECT_EQ (press ("|<"), 1);
}

TEST_F (Pages, HasAllItemsOnOnePageUntilTheUserWantsFewer)
{
    // 0 stands for all items on one page.
    EXPECT_EQ (bar.getItemsPerPage(), 0);
    int told = 0;
    bar.onItemsPerPageChosen = [&] { ++told; };
    auto& choice = *test::find<juce::ComboBox> (bar);
    choice.setText ("10", juce::sendNotificationSync);
    EXPECT_EQ (bar.getItemsPerPage(), 10);
    EXPECT_EQ (told, 1);

    EXPECT_LT (bar.getHeightFor (900), bar.getHeightFor (300));
}

TEST_F (Pages, GetASecondRowAsSoonAsThereAreTooManyForOne)
{
    struct Owner : juce::Component
    {
        explicit Owner (RUiPageComponent& b) : bar (b)    { addAndMakeVisible (bar); }
        // The bar's height depends on its width, so the owner asks for it whenever it lays out the
        // bar.
        void resized() override                           { bar.setBounds (0, 0, getWidth(), bar.getHeightFor (getWidth())); }
        RUiPageComponent& bar;
    };

    bar.UpdatePageComponent (1, 1);
    Owner owner (bar);
    int width = 200;

    // Finds the narrowest width at which the bar is as low as at 2000, where one row surely is
    // enough. More pages then need more room than there is.
    while (bar.getHeightFor (width) > bar.getHeightFor (2000))
        ++width;    // the least for one row

    owner.setSize (width, 100);
    const int oneRow = bar.getHeight();
    // The owner isn't resized here, so the bar can only become higher if the update itself brings
    // that about. Going back to one page has to undo it.
    bar.UpdatePageComponent (5, 1);
    EXPECT_GT (bar.getHeight(), oneRow);
    const auto choice = test::find<juce::ComboBox> (bar)->getBounds();
    EXPECT_TRUE (bar.getLocalBounds().contains (choice));

    for (auto* child : bar.getChildren())
        if (auto* button = dynamic_cast<juce::Button*> (child); button != nullptr && button->isVisible())
            EXPECT_LE (button->getBottom(), choice.getY()) << button->getButtonText();

    bar.UpdatePageComponent (1, 1);
    EXPECT_EQ (bar.getHeight(), oneRow);
}
