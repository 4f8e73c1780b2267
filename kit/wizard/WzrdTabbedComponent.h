// The pages of a wizard, of which one is shown.
#pragma once

#include <kit/wizard/WzrdTab.h>

class WzrdTabbedComponent : public juce::Component
{
public:
    template <typename Tab>
    Tab& addTab (std::unique_ptr<Tab> tab)
    {
        auto& added = *tab;
        append (std::move (tab));
        return added;
    }

    int getNumTabs() const                 { return (int) tabs.size(); }
    int getCurrentTabIndex() const         { return current; }             // -1 without pages

    WzrdTab* getTab (int index) const
    {
        return juce::isPositiveAndBelow (index, getNumTabs()) ? tabs[(std::size_t) index].get() : nullptr;
    }

    WzrdTab* getCurrentTab() const         { return getTab (current); }

    // They only show another page. False when there is none.
    bool GotoNext()                        { return setCurrentTabIndex (current + 1); }
    bool GotoPrev()                        { return setCurrentTabIndex (current - 1); }
    bool setCurrentTabIndex (int);

    void resized() override;

private:
    void append (std::unique_ptr<WzrdTab>);

    std::vector<std::unique_ptr<WzrdTab>> tabs;
    int current = -1;
};
