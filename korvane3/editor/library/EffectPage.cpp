#include <korvane3/editor/library/EffectPage.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>

EffectPage::EffectPage (const juce::String& applyCaption) : applyButton (applyCaption)
{
    for (auto* child : std::initializer_list<Component*> { &applyButton, &cancelButton, &bottomBar })
        addAndMakeVisible (child);

    applyButton.onClick = [this] { finish (true); };
    applyButton.setTooltip (applyTip);
    cancelButton.onClick = [this] { finish (false); };

    bottomBar.onToggle = [this]
    {
        getPreviewSwitch() = showsAtOnce();
        switched();
    };
}

bool& EffectPage::getPreviewSwitch()    { return KvUserPreferences::getInstance()->general().previewInEditWindowForBrowser; }

void EffectPage::finish (bool applies)
{
    if (applies ? ! Apply() : isWorkedOn() && undoVisit != nullptr && undoVisit())
        return;

    if (! applies)
        Cancel();

    const bool isApplied = applies && keep();
    ResetBatchItemData();
    juce::NullCheckedInvocation::invoke (std::function (onFinished), isApplied);
}

juce::Rectangle<int> EffectPage::placeButtons()
{
    auto area = getLocalBounds();
    auto foot = area.removeFromBottom (72);
    auto buttons = foot.removeFromTop (KvImageButton::largeHeight).withSizeKeepingCentre (170, KvImageButton::largeHeight);
    applyButton.setBounds (buttons.removeFromLeft (80));
    cancelButton.setBounds (buttons.removeFromRight (80));
    bottomBar.setBounds (foot.withTrimmedTop (5).withHeight (SettingsBottomComp::usualHeight));
    contentHeight = area.getHeight();
    return area;
}

void EffectPage::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getBatchPanelBackgroundColour());
    g.setColour (skin.getPlayerBackgroundColour());
    g.fillRect (getLocalBounds().withTop (contentHeight));
}

void EffectPage::runInWindow (EffectPage* page, const juce::String& title, std::function<void()> onChange,
                              const std::function<void()>& begin)
{
    FakeWindow window ("Korvane 3 - " + title, true);
    window.setContentComponent (std::unique_ptr<EffectPage> (page));
    page->onEffectChanged = std::move (onChange);
    page->onFinished = [&] (bool) { window.exitModalState (0); };
    window.setBounds (Utilities::getXY (460, 640).translated (-300, 0));    // beside the canvas, which shows each choice
    begin();

    const MenuBarLock lock;
    window.runModalLoop();
    page->Cancel();                // the window was closed, unless the visit has ended
    page->ResetBatchItemData();
}
