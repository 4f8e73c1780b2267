/*
 * Tests that an item's menu lets the wizard be chosen only while its line offers one. A facade
 * made for the test answers from a static flag, the menu is worked by keys as a user would, and
 * counters show which event the choice has sent.
 */
#include <korvane3/browser/ItemMenu.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/shell/tests/TestProgram.h>
#include <kit/ProductNumbers.h>

using ItemMenu = Program;

// Static, because the factory makes the facade and the test holds no pointer to it.
static bool hasWizard = false;

struct LineWithWizard : TestFacade
{
    using TestFacade::TestFacade;

    static std::unique_ptr<KvFacade> create (const ProductLine& row)
    {
        return std::make_unique<LineWithWizard> (row.type, row.facadeName);
    }

    bool offersWizard() override                                        { return hasWizard; }
};

// The wizard is the menu's last entry. While there is none it can't be chosen.
TEST_F (ItemMenu, OffersTheWizardWhileThereIsOne)
{
    KvFacadeFactory::deleteInstance();
    KvFacadeFactory::setLines ({ { .type = kSwoopets, .facadeName = "Swoopets", .create = LineWithWizard::create,
                                   .browse = { .wizard = { .item = "Open in Wizard..." } } } });
    const auto item = makeItem ("A");
    item->productData->detailsLoaded = true;
    int opened = 0, informed = 0;

    const auto chooseLast = [&]
    {
        test::ModalAnswers answers { { [] (juce::Component& menu)
        {
            // From a fresh menu, Up goes to the last entry that can be chosen, skipping a disabled
            // one.
            menu.keyPressed (juce::KeyPress (juce::KeyPress::upKey));
            menu.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
        } } };
        showItemMenu (item.get(), 1, "test");
        // What the choice has posted must run before the counters are read.
        test::pumpPosted();
    };

    // Stays registered during the second choice, which must not raise `informed` again.
    const EventActions info { { Event::browserSongInfo, [&] { ++informed; } } };
    chooseLast();
    EXPECT_EQ (informed, 1);

    const EventActions wizard { { Event::showWizard, [&] { ++opened; } } };
    hasWizard = true;
    chooseLast();
    EXPECT_EQ (opened, 1);
    EXPECT_EQ (informed, 1);
    KvFacadeFactory::deleteInstance();
    KvFacadeFactory::setLines ({});
}
