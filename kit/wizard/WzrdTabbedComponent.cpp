/*
 * Owns a wizard's pages and shows one at a time over its whole area; the first page hears
 * willSelect here, while later moves only switch what is visible.
 */
#include <kit/wizard/WzrdTabbedComponent.h>

void WzrdTabbedComponent::append (std::unique_ptr<WzrdTab> tab)
{
    auto& added = *tabs.emplace_back (std::move (tab));
    addChildComponent (added);

    if (getNumTabs() == 1)
    {
        added.willSelect();
        setCurrentTabIndex (0);
    }
}

bool WzrdTabbedComponent::setCurrentTabIndex (int index)
{
    if (getTab (index) == nullptr)
        return false;

    if (auto* before = getCurrentTab())
        before->setVisible (false);

    current = index;
    // Only the current page follows changes of size, so the new one gets its bounds before it
    // shows.
    resized();
    getCurrentTab()->setVisible (true);
    return true;
}

void WzrdTabbedComponent::resized()
{
    if (auto* tab = getCurrentTab())
        tab->setBounds (getLocalBounds());
}
