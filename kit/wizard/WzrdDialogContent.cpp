/*
 * Leads through the pages of a wizard and keeps heading, hints and buttons in step with the
 * current one. A move first goes through announceMove and the page's canSwitchTab; if neither
 * objects, the tabs switch and showPage fetches the new texts. Buttons and keys take the same way,
 * since a key only triggers a click. Moving on from the last page, or cancelling, leads to end,
 * which asks mayClose and then ends the modal state of the parent window.
 */
#include <kit/wizard/WzrdDialogContent.h>
#include <widgetry/ProgramState.h>
#include <widgetry/skin/SkinSelector.h>

static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

WzrdDialogContent::WzrdDialogContent()
{
    setWantsKeyboardFocus (true);    // at first nothing on the page has the keys, and Return leads on
    nextButton.onClick = [this] { next(); };
    previousButton.onClick = [this] { previous(); };
    cancelButton.onClick = [this] { cancel(); };
    addAndMakeVisible (tabs);
    addAndMakeVisible (nextButton);
    addChildComponent (previousButton);
    addAndMakeVisible (cancelButton);

    // Their mouse events arrive in mouseDown and mouseUp here as well.
    for (auto* button : { &nextButton, &previousButton })
        button->addMouseListener (this, false);
}

//---- Moving between the pages

// Who clicks twice on "Next" hasn't seen the page that the second click would leave, or finish the wizard from.
void WzrdDialogContent::mouseDown (const juce::MouseEvent& e)    { isSecondClick = e.getNumberOfClicks() == 2; }
// The button handles the release before its listeners do, so next and previous still see the flag
// during the click.
void WzrdDialogContent::mouseUp (const juce::MouseEvent&)        { isSecondClick = false; }

// Tells the page that is left and the one that comes; false when the former wants to stay.
bool WzrdDialogContent::announceMove (bool forward)
{
    const int index = tabs.getCurrentTabIndex();
    auto* page = tabs.getCurrentTab();
    auto* other = tabs.getTab (index + (forward ? 1 : -1));

    // Forward, the page is asked before the other one is told, so a refusal leaves no trace there.
    // It also learns whether it is the last.
    if (forward && page != nullptr && ! page->willDeSelect (index == tabs.getNumTabs() - 1))
        return false;

    if (other != nullptr)
        other->willSelect();

    // Backward its answer doesn't count; only canSwitchTab can hold it then.
    if (! forward && page != nullptr)
        page->willDeSelect (false);

    return true;
}

void WzrdDialogContent::next()
{
    if (isSecondClick)
        return;

    auto* page = tabs.getCurrentTab();

    if (page == nullptr || ! announceMove (true) || ! page->canSwitchTab (true))
        return;

    // Kept from before the page acts, as the captions may change with it; mayClose gets the one
    // that was clicked.
    const auto caption = nextButton.getName();
    page->DoHandleButtonClick (caption);

    // No further page means that the wizard is finished.
    if (! tabs.GotoNext())
    {
        juce::Logger::writeToLog ("\t 'ADD TO BATCHLIST BUTTON' is CLICKED ");
        return end (caption, 1);
    }

    // Only this way forward initializes a page; going back shows it as it was left.
    tabs.getCurrentTab()->Initialize();
    showPage();
    early.emplace (*getTopLevelComponent());
}

void WzrdDialogContent::previous()
{
    if (isSecondClick)
        return;

    auto* page = tabs.getCurrentTab();
    announceMove (false);

    if (page != nullptr && page->canSwitchTab (false) && tabs.GotoPrev())
        showPage();
}

void WzrdDialogContent::cancel()
{
    const auto caption = cancelButton.getName();

    if (auto* page = tabs.getCurrentTab())
        page->DoHandleButtonClick (caption);

    // On a page whose cancel button says "Done", it finishes the wizard with 1 instead of
    // cancelling it.
    end (caption, caption.equalsIgnoreCase ("Done") ? 1 : 0);
}

// Goes page by page, so that each one in between hears of the move and can stop it; the wizard
// then stays where it has got to. canSwitchTab is asked of the page on which the jump began.
void WzrdDialogContent::GoToTabNumber (int index)
{
    auto* asked = tabs.getCurrentTab();
    const int steps = index - tabs.getCurrentTabIndex();

    for (int i = 0; i < std::abs (steps) && asked != nullptr; ++i)
    {
        if (! announceMove (steps > 0) || ! asked->canSwitchTab (steps > 0))
            return;

        // An index behind the last page finishes the wizard, as "Next" would there.
        if (steps > 0 && ! tabs.GotoNext())
            return end (nextButton.getName(), 1);

        if (steps < 0 && ! tabs.GotoPrev())
            return;

        showPage();
    }

    // What was clicked has gone with its page, and Return is to lead on.
    if (nextButton.isShowing())
        nextButton.grabKeyboardFocus();
}

void WzrdDialogContent::end (const juce::String& caption, int result)
{
    auto* window = getParentComponent();

    // The owner can refuse by mayClose, depending on the caption, and the wizard stays open.
    // Without mayClose it closes.
    if (window != nullptr && (mayClose == nullptr || mayClose (caption)))
    {
        juce::Logger::writeToLog ("WIZARD is Closed");
        window->exitModalState (result);
    }
}

bool WzrdDialogContent::keyPressed (const juce::KeyPress& key)
{
    // These match only without modifiers, so Shift and Return is left to others.
    const bool isReturn = key == juce::KeyPress (juce::KeyPress::returnKey), isEscape = key == juce::KeyPress (juce::KeyPress::escapeKey);
    const bool endsWithReturn = ! nextButton.isShowing() && ! cancelButton.getName().equalsIgnoreCase ("Cancel");    // "Done", "Ok"
    // Return does nothing when the one button left says "Cancel", so that nobody cancels by it
    // unawares.
    auto* button = isEscape || (isReturn && endsWithReturn) ? &cancelButton : isReturn && nextButton.isShowing() ? &nextButton : nullptr;

    if (button == nullptr || ! button->isEnabled())
        return false;

    // The click comes a moment later. On a busy machine a second press can come before it, and would leave the page that this one leads to.
    if (! std::exchange (isClickComing, true))
    {
        button->triggerClick();
        // Posted after the click and so handled after it: the flag falls once the page has
        // changed. Until then further presses are swallowed.
        juce::MessageManager::callAsync ([content = SafePointer (this)] { if (content != nullptr) content->isClickComing = false; });
    }

    return true;
}

//---- What stands around the page

void WzrdDialogContent::showPage()
{
    updateButtonNames();
    updateInfo();
}

void WzrdDialogContent::updateInfo()
{
    if (auto* page = tabs.getCurrentTab())
    {
        header = page->getHeader();
        info = page->getInfo();
        repaint();
    }
}

void WzrdDialogContent::updateButtonNames()
{
    auto* page = tabs.getCurrentTab();

    if (page == nullptr)
        return;

    const auto setCaption = [] (KvImageButton& button, const juce::String& caption)
    {
        // The name is set too because the rest of the code reads the caption from there, for
        // measuring and for mayClose.
        button.setName (caption);
        button.setButtonText (caption);
    };
    const auto nextName = page->getNextButtonName(), backName = page->getBackButtonName();
    setCaption (nextButton, nextName);
    setCaption (previousButton, backName);
    setCaption (cancelButton, page->getCancelButtonName());
    const bool isRefused = ! ProgramState::get().batchTakesItems && nextName.equalsIgnoreCase ("Add to Batch List");
    nextButton.setEnabled (! isRefused);
    nextButton.setTooltip (isRefused ? "The batch panel shows discs. Choose another view of it first." : "");

    if (nextName.isEmpty() || nextName.equalsIgnoreCase ("DontShow"))
        nextButton.setVisible (false);

    previousButton.setVisible (backName.isNotEmpty() && tabs.getCurrentTabIndex() > 0);
    // The widths depend on the captions.
    resized();
}

void WzrdDialogContent::resized()
{
    constexpr int gap = 10, usualWidth = 87, widestUsualCaption = 86, buttonHeight = 25;
    const juce::Font measure;    // not their own: it leaves some room
    tabs.setBounds (10, 37, getWidth() - 20, getHeight() - 130);
    int right = getWidth() - 20;

    for (auto* button : { &cancelButton, &nextButton, &previousButton })
    {
        // A caption of 100 pixels makes a button of 130, one of up to 86 the usual 87. From right
        // to left in a width of 700, usual buttons start at 593, 496 and 399. A hidden one keeps
        // its place.
        const int caption = measure.getStringWidth (button->getName()), width = caption > widestUsualCaption ? caption + 30 : usualWidth;
        button->setBounds (right - width, getHeight() - 70, width, buttonHeight);
        button->repaint();
        right -= width + gap;
    }
}

void WzrdDialogContent::paint (juce::Graphics& g)
{
    g.setColour (theSkin().getBrowserHeadingNormalTextColour());
    g.setFont (theSkin().getFont (13.0f));
    g.drawText (header, 12, 0, getWidth() - 24, 21, juce::Justification::centredLeft);

    // The hints end 10 pixels before the leftmost visible button: with that at 399 they are 371
    // wide and reach from 18 to 389.
    const int right = previousButton.isVisible() ? previousButton.getX() : nextButton.isVisible() ? nextButton.getX() : cancelButton.getX();
    juce::AttributedString text;
    text.append (info, theSkin().getFont (12.0f), theSkin().getLabelTextColour());
    text.draw (g, juce::Rectangle<int> (18, getHeight() - 82, right - 28, 45).toFloat());
}
