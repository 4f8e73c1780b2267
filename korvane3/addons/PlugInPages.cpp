/*
 * The pages of the install wizard, drawn from descriptions that come with the package. The
 * introduction turns the user's choice into a number in the data model, and the progress page runs
 * the install thread. A timer on the message thread looks at that thread, shows how far it is,
 * puts its requests for discs to the user and notices its end. A plug-in then gets a closing page,
 * while templates close the window.
 */
#include <korvane3/addons/PlugInPages.h>
#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/data/state/KvDataModel.h>
#include <kit/wizard/WzrdDialogContent.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;

//---- What all have in common

PlugInPage::PlugInPage (const AddOnPackage& p, const PlugInUIData& description)
    : package (p), page (description), picture (std::make_unique<PlugInXmlComponent> (p.reader, description))
{
    addAndMakeVisible (*picture);
}

void PlugInPage::resized()    { picture->setBounds (getLocalBounds()); }

void PlugInPage::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto area = getLocalBounds();

    if (package.isTemplate)
    {
        g.setColour (skin.getBrowserBackgroundColour());
        g.fillRect (area.withTrimmedLeft (16).withTrimmedRight (16).withTrimmedTop (1).withTrimmedBottom (46));
        return;
    }

    // The same rectangle is drawn twice, one pixel apart, which gives the frame its double edge.
    g.fillAll (skin.getBackgroundColour());
    g.setColour (skin.getPrefTabComInnerLineColour());
    g.drawRect (6, 7, area.getWidth() - 12, area.getHeight() - 17);
    g.setColour (skin.getPrefTabComOuterLineColour());
    g.drawRect (5, 6, area.getWidth() - 12, area.getHeight() - 17);

    const juce::Rectangle<int> inner (14, 14, area.getWidth() - 29, area.getHeight() - 33);
    g.setColour (skin.getBrowserBackgroundColour());
    g.fillRect (inner);
    g.setColour (skin.getPrefTabComOuterLineColour());
    g.drawRect (inner);
}

// The page only shows the button; the caller owns it and has to keep it.
static std::unique_ptr<juce::ToggleButton> addTo (juce::Component& page, const PlugInUIData& item)
{
    auto button = std::make_unique<CheckButton> (item.caption);
    button->setBounds (item.bounds);
    page.addAndMakeVisible (*button);
    return button;
}

//---- Introduction

PlugInIntroTab::PlugInIntroTab (const AddOnPackage& p, const PlugInUIData& description) : PlugInPage (p, description)    { addChoices(); }

// Boxes and ways are made only if the description has enough of them. Otherwise the pointers stay
// null, which the code that uses them tests for.
void PlugInIntroTab::addChoices()
{
    const auto items = page.findAll (PlugInUIData::checkBox), radios = page.findAll (PlugInUIData::radioButton);

    if (items.size() >= boxes.size())
    {
        const bool hasLayers = KvDataModel::getInstance()->GetPreviewsTypeToInstall() == 1;
        int offset = 0;

        // Without layers the first two boxes are left out and stay null. The others start
        // disabled, as the first way is chosen and needs none of them.
        for (size_t i = hasLayers ? 0 : 2; i < boxes.size(); ++i)
            (boxes[i] = addTo (*this, *items[i]))->setEnabled (false);

        if (! hasLayers)    // the others move up to the first text
            for (const auto* text : page.findAll (PlugInUIData::text))
                offset = text->bounds.getY() - offset;

        // With texts at 120 and 180 the offset goes from 0 to 120 and then to 60, so the boxes
        // move up by 60. With layers it is 0 and they stay.
        for (size_t i = 2; i < boxes.size(); ++i)
            boxes[i]->setTopLeftPosition (boxes[i]->getX(), boxes[i]->getY() - offset);
    }

    // With too few radio buttons not even one is made. The group lets only one be on at a time,
    // and the boxes can be used only while the second way is chosen.
    for (size_t i = 0; radios.size() >= ways.size() && i < ways.size(); ++i)
    {
        ways[i] = addTo (*this, *radios[i]);
        ways[i]->setRadioGroupId (25);
        ways[i]->setToggleState (i == 0, juce::dontSendNotification);
        ways[i]->onClick = [this]
        {
            for (auto& box : boxes)
                if (box != nullptr)
                    box->setEnabled (ways[1]->getToggleState());
        };
    }
}

// Writes the choice into the data model as a sum of bits and always lets the page go. Boxes 0 and
// 3 alone give 16 + 2 = 18.
bool PlugInIntroTab::willDeSelect (bool)
{
    static constexpr int bits[] { 16, 32, 1, 2, 8, 4 };
    auto& model = *KvDataModel::getInstance();
    // 63 is the sum of all six bits, and it stands unless the second way is chosen. A setting of 2
    // gives 0 instead.
    int types = model.GetPreviewsTypeToInstall() == 2 ? 0 : 63;

    if (ways[1] != nullptr && ways[1]->getToggleState())
    {
        types = 0;

        for (size_t i = 0; i < boxes.size(); ++i)
            if (boxes[i] != nullptr && boxes[i]->getToggleState())
                types |= bits[i];
    }

    model.SetPreviewsTypeToInstall (types);
    return true;
}

PlugInBrowseTab::PlugInBrowseTab (const AddOnPackage& p, const PlugInUIData& description) : PlugInPage (p, description)
{
    if (const auto* item = page.find (PlugInUIData::checkBox))
        choice = addTo (*this, *item);
}

//---- Progress

PlugInProgressTab::PlugInProgressTab (const AddOnPackage& p, const PlugInUIData& during, const PlugInUIData& after, bool closes)
    : PlugInPage (p, during), afterwards (after), closesWhenDone (closes)
{
    // The percentage is drawn beside the bar by paintOverChildren().
    bar.setPercentageDisplay (false);

    if (const auto* item = page.find (PlugInUIData::progressBar))
    {
        bar.setBounds (item->bounds);
        addAndMakeVisible (bar);
    }

    if (const auto* item = page.find (PlugInUIData::checkBox))
    {
        guide = addTo (*this, *item);
        guide->setToggleState (true, juce::dontSendNotification);
    }
}

void PlugInProgressTab::StartInstallation()
{
    constexpr double gigabyte = 1 << 30;

    // The required space is in units of 1 << 30 bytes: 2.5 needs 2684354560 bytes free. With 0 or
    // less the drive isn't looked at.
    if (requiredSpace > 0 && requiredSpace > (double) place.folder.getBytesFreeOnVolume() / gigabyte)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "There is not enough disk space.");
        return close (0);
    }

    if (package.isTemplate && ! canKeepDocuments (true))
        return close (0);

    // The place has to be set by now, as the thread takes its own copy. From here on the timer
    // looks at it 25 times a second.
    thread = std::make_unique<PlugInInstallThread> (package, place);
    thread->startThread();
    startTimer (40);
}

void PlugInProgressTab::timerCallback()
{
    progress = thread->getProgress();
    // The 60 pixels more are the gap of 10 and the 50 for the text of the percentage.
    repaint (bar.getBounds().withWidth (bar.getWidth() + 60));

    // Asked before the thread's end, as a thread that waits for a disc is still running.
    if (const auto request = thread->getDiscRequest(); request.isNotEmpty())
        askForDisc (request);
    else if (! thread->isThreadRunning())
        end();
}

void PlugInProgressTab::askForDisc (const String& request)
{
    // The dialog lets other messages through, so a running timer would ask for the same disc
    // again. The guard starts it anew on both ways out.
    stopTimer();
    const juce::ScopeGuard goOn { [this] { startTimer (40); } };

    // If a drive already stands for the disc, the thread may look again without a question.
    if (const auto disc = thread->getWantedDisc(); Utilities::getRootDriveForDisc (disc).isNotEmpty() && mayStandForDisc (disc))
        return thread->answer (PlugInInstallThread::isInserted);

    TzDialog dialog (TzDialogInstall);
    dialog.body.setMessage (request);
    dialog.body.addButton ("OK", PlugInInstallThread::isInserted, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Skip", PlugInInstallThread::skipped);
    dialog.body.addButton ("Cancel", PlugInInstallThread::cancelled, juce::KeyPress (juce::KeyPress::escapeKey));
    // The buttons have the numbers of DiscState, so the result can be cast.
    thread->answer ((PlugInInstallThread::DiscState) dialog.run (435, 140));
}

void PlugInProgressTab::end()
{
    // Stopped before the message is shown, or the timer would come here again while that is open.
    stopTimer();

    if (const auto message = thread->getMessage(); message.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, message);

    // The message doesn't decide the outcome, as there may be one after a success. hasInstalled()
    // does.
    if (closesWhenDone || ! hasInstalled())
        return close (hasInstalled() ? 1 : 0);

    // The new picture goes to the back, so that the bar and the check box stay visible. The page
    // keeps its size, so resized() has to be called by hand to give the picture its bounds.
    picture = std::make_unique<PlugInXmlComponent> (package.reader, afterwards);
    addAndMakeVisible (*picture, 0);
    progress = 1;

    if (guide != nullptr)
        guide->toFront (false);

    resized();
    findParentComponentOfClass<WzrdDialogContent>()->updateButtonNames();
}

void PlugInProgressTab::paintOverChildren (juce::Graphics& g)
{
    if (bar.getWidth() == 0)    // the page has none
        return;

    g.setColour (SkinSelector::getSkinInstance().getDialogboxTextColour());
    g.setFont (SkinSelector::getSkinInstance().getFont (12.0f));
    // The cast cuts off the fraction: 0.996 is shown as 99%, and 100% appears only at 1.
    g.drawText (String ((int) (progress * 100)) + "%", bar.getBounds().translated (bar.getWidth() + 10, 0).withWidth (50),
                juce::Justification::centredLeft);
}
