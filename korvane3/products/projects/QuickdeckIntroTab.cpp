/*
 * Lets the user pick easy projects, advanced ones or both, and passes the choice on as a mask of
 * host bits. narrow turns the index of a button into that mask; canSwitchTab hands it to the
 * project page, and getSpaceFor uses it to size the projects it would select. The order of the
 * buttons must therefore match the lists in narrow.
 */
#include <korvane3/products/projects/QuickdeckIntroTab.h>
#include <widgetry/skin/SkinSelector.h>

QuickdeckIntroTab::QuickdeckIntroTab (int hostBits, ProjectChoosingComp& page)
    : appTypeMask (hostBits), projectPage (page), picture (loadProjectPicture ("AE_projects.png"))
{
    for (int i = 0; const auto* text : { "Easy version of the Template", "Advanced version of the Template",
                                         "Both Advanced and Easy version of the Template " })
    {
        auto& choice = versionChoices[i++];
        choice.setButtonText (text);
        choice.setRadioGroupId (3);
        addAndMakeVisible (choice);
    }

    versionChoices[0].setToggleState (true, juce::dontSendNotification);
}

int QuickdeckIntroTab::narrow (int hostBits, int choice)
{
    using namespace HostBits;
    // The first listed bit that the mask holds wins: with motion and premiere set, choice 0 gives
    // motion alone. Choice 2 has an empty list and keeps the whole mask, as does a choice none of
    // whose bits are set.
    static const std::vector<int> wanted[] { { afterEffects, motion, vegas, premiere }, { advancedAfterEffects, advancedMotion }, {} };

    for (const int bit : wanted[choice])
        if ((hostBits & bit) != 0)
            return bit;

    return hostBits;
}

bool QuickdeckIntroTab::canSwitchTab (bool)
{
    for (int i = 0; i < 3; ++i)
        if (versionChoices[i].getToggleState())
            projectPage.SetSelectedAppType (narrow (appTypeMask, i));

    return true;
}

juce::String QuickdeckIntroTab::getSpaceFor (int choice) const
{
    // The largest matching project counts, not the sum. A size of 1610612736 gives "1.5"; no match
    // gives "0.0".
    double largest = 0;

    for (const auto& project : projectPage.getPackage().projects)
        if ((project.appType & narrow (appTypeMask, choice)) != 0)
            largest = std::max (largest, projectPage.SizeOfSources (project));

    return juce::String (largest / (1 << 30), 1);
}

void QuickdeckIntroTab::resized()
{
    for (int i = 0; i < 3; ++i)
        versionChoices[i].setBounds (picture.getWidth() + 60, 55 + 40 * i, 600, 25);
}

void QuickdeckIntroTab::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getBackgroundColour());
    drawProjectPicture (g, picture);

    const int x = picture.getWidth() + 40;
    g.setColour (skin.getBrowserHeadingNormalTextColour());
    g.setFont (skin.getFont (13));
    g.drawText ("Choose Template Type", x, 20, 300, 20, juce::Justification::centredLeft);
    g.setFont (skin.getFont (12));
    g.setOpacity (0.5f);

    // Rows are 40 apart as in resized, which keeps each line under its button. The third choice
    // has none.
    for (int i = 0; i < 2; ++i)
        g.drawText ("Requires " + getSpaceFor (i) + " GB of free disk space", x + 47, 78 + 40 * i, 400, 16,
                    juce::Justification::centredLeft);
}
