/*
 * Arranges the right side of the library browser around a view that belongs to someone else. The
 * setters exchange the view, the toggle and the way out of a folder, and resized() cuts the area
 * from the top down and then from the bottom, leaving the rest to the view. showToggle() and
 * setWayUp() do not lay out by themselves; their effect on the places comes with the next
 * resized(), which AddListBox() ends with.
 */
#include <korvane3/browser/library/TabsAndPages.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

//---- Tabs

void K4BrowserTabbedComponent::UpdateTabbedComponent (const std::vector<K4BaseProductBrowserController::Tab>& tabs)
{
    // Clearing and adding tabs can change the current one; the flag keeps currentTabChanged() from
    // reporting that as the user's choice. It is reset on leaving the function.
    const juce::ScopedValueSetter<bool> filling (isFilling, true);
    clearTabs();

    for (const auto& tab : tabs)
        addTab (tab.name, {}, -1);

    setVisible (! tabs.empty());
}

void K4BrowserTabbedComponent::currentTabChanged (int index, const juce::String&)
{
    if (! isFilling && index >= 0 && onTabChosen != nullptr)
        onTabChosen();
}

//---- All of it

K4BrowserAndPageCompHolder::K4BrowserAndPageCompHolder()
{
    folderButton.setImages ({ "cbk_folder_normal.png"_skin, "cbk_folder_over.png"_skin });
    folderButton.setClickingTogglesState (false);
    folderButton.setTooltip ("Up One Level");
    // The function is moved out of the member before it runs, because it may lead to setWayUp(),
    // which would otherwise replace it in the middle of its own call.
    folderButton.onClick = [this] { std::exchange (wayUp, nullptr)(); };    // it leads to another one

    addChildComponent (tabs);
    addAndMakeVisible (pages);
    addChildComponent (folderButton);
    addChildComponent (bottomBar);
}

void K4BrowserAndPageCompHolder::AddListBox (juce::Component& itemsView, bool hasPages)
{
    // The former view is taken out but not deleted. The pointer is null if its owner has deleted
    // it meanwhile.
    if (view != nullptr && view != &itemsView)
        removeChildComponent (view);

    view = &itemsView;
    showsPages = hasPages;
    pages.setVisible (hasPages);
    addAndMakeVisible (itemsView);
    resized();
}

void K4BrowserAndPageCompHolder::setMessage (const juce::String& text)
{
    message = text;
    repaint();
}

void K4BrowserAndPageCompHolder::setWayUp (std::function<void()> goUp, bool hasFolders)
{
    // In a line with folders the button stays in view at the top level, but disabled, so the pages
    // do not shift when a folder opens. Both tests must come before goUp is moved away.
    folderButton.setVisible (goUp != nullptr || hasFolders);
    folderButton.setEnabled (goUp != nullptr);
    wayUp = std::move (goUp);
}

void K4BrowserAndPageCompHolder::showToggle (juce::Component* shown)
{
    if (toggle != nullptr && toggle != shown)
        removeChildComponent (toggle);

    toggle = shown;

    // Added without making it visible, since its owner decides on that.
    if (shown != nullptr)
        addChildComponent (*shown);
}

void K4BrowserAndPageCompHolder::resized()
{
    auto area = getLocalBounds();

    if (tabs.isVisible())
        tabs.setBounds (area.removeFromTop (K4BrowserTabbedComponent::height));

    // Without a toggle the strip has no height, and paint() then draws nothing for it.
    strip = area.removeFromTop (toggle != nullptr ? 30 : 0);

    if (toggle != nullptr)
        toggle->setBounds (strip.getRight() - 150, strip.getY() + 5, 110, 25);

    if (showsPages || folderButton.isVisible())
    {
        // The height of the pages depends on their width, so the 25 pixels of a visible folder
        // button come off first: of 600 they get 575. The bar is there for the button even when
        // there are no pages.
        auto bar = area.removeFromTop (pages.getHeightFor (area.getWidth() - (folderButton.isVisible() ? 25 : 0)));

        if (folderButton.isVisible())
            folderButton.setBounds (bar.removeFromLeft (25).withHeight (25));

        pages.setBounds (bar);
    }

    if (bottomBar.isVisible())
        bottomBar.setBounds (area.removeFromBottom (BottomComp::height));

    if (view != nullptr && view->getParentComponent() == this)    // it may be lent to another page
        view->setBounds (area);
}

void K4BrowserAndPageCompHolder::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (background.value_or (skin.getBrowserPanelBackgroundColour()));
    g.setColour (skin.getBatchPanelBackgroundColour());
    g.fillRect (strip);
    g.setColour (skin.getVideoPlayerInBorderColour());
    // Works on a copy, since removeFromBottom() would shorten the strip itself.
    g.fillRect (juce::Rectangle (strip).removeFromBottom (1));
}

void K4BrowserAndPageCompHolder::paintOverChildren (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getHelpTextColour());
    g.setFont (skin.getFont (13));
    // Drawn over the children, or the view would cover it. An empty message draws nothing.
    g.drawFittedText (message, getLocalBounds().reduced (20), juce::Justification::centred, 3, 1.0f);
}
