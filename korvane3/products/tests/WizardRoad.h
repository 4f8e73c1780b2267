// The program with all its lines, and hands for its wizards.
#pragma once

#include <korvane3/batch/BatchPanel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/shell/tests/TestProgram.h>
#include <kit/wizard/WzrdDialog.h>

// Sets the product lines from its constructor, so that a fixture can have this done by naming it
// as a base.
struct AllLines
{
    AllLines()    { KvFacadeFactory::setLines (ProductLine::all()); }
};

// Bases are constructed in the order written, so the lines are set before Program's constructor
// runs. Keep AllLines first.
struct WizardRoad : AllLines, Program
{
    static KvBatchComponent& panel()    { return *KvBatchComponent::getPanel(); }

    // Picks the entry whose whole text matches. A failed ASSERT leaves only this function, so the
    // calling test goes on.
    static void choose (juce::Component& wizard, const char* box, const char* entry)
    {
        const auto findShown = [&] (const char* name) { return test::findComponent (wizard, [=] (auto& c) { return c.getName() == name
                                                                                                             && c.isShowing(); }); };

        // A box that is not showing may be folded away, so the settings are opened and the box is
        // looked up again below.
        if (findShown (box) == nullptr)
            if (auto* arrow = dynamic_cast<juce::Button*> (findShown ("Show Settings")))
                arrow->setToggleState (true, juce::sendNotification);

        auto* choices = dynamic_cast<juce::ComboBox*> (findShown (box));
        ASSERT_NE (choices, nullptr) << box;

        for (int i = 0; i < choices->getNumItems(); ++i)
            if (choices->getItemText (i) == entry)
                return choices->setSelectedItemIndex (i, juce::sendNotificationSync);

        ADD_FAILURE() << box << " lacks " << entry;
    }

    // Compares a label's whole text, so "720 X 576" is not found inside a longer preset name.
    static bool shows (juce::Component& wizard, const juce::String& text)
    {
        return test::findComponent (wizard, [&] (auto& c)
        {
            auto* label = dynamic_cast<juce::Label*> (&c);
            return label != nullptr && label->getText() == text;
        }) != nullptr;
    }
};
