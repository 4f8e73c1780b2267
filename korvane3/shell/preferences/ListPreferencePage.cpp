/*
 * Carries what such a page needs around its subclass: three buttons, the list of kinds, a movable
 * bar and the content beside it. A click on a button goes through change(), which notes that
 * something may have changed and then calls the subclass's action. When the dialog ends,
 * okPressed() reads that note to decide whether the browser is concerned. setContent() must be
 * called before the page is painted, because paint() uses the content without checking it.
 */
#include <korvane3/shell/preferences/ListPreferencePage.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/lists/EmptyScrollBar.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/TypedText.h>

using juce::String;

ListPreferencePage::ListPreferencePage (int leastWidthOfContent)
{
    // Each row gives the least, greatest and preferred width in pixels. The bar's three equal
    // values keep it 7 wide while the columns beside it stretch.
    columns.setItemLayout (0, 153, 250, 160);
    columns.setItemLayout (1, 7, 7, 7);
    columns.setItemLayout (2, leastWidthOfContent, 400, 340);
    bar.setNormal (true);
    typeList.setRowHeight (18);
    typeList.setColour (juce::ListBox::backgroundColourId, juce::Colours::transparentBlack);

    renameButton.onClick = [this] { change (&ListPreferencePage::renameSelected); };
    duplicateButton.onClick = [this] { change (&ListPreferencePage::duplicateSelected); };
    deleteButton.onClick = [this] { change (&ListPreferencePage::deleteSelected); };
}

// A new name that is still being typed belongs to what is listed.
void ListPreferencePage::change (void (ListPreferencePage::*action) ())
{
    TypedText::takeIn (*this);
    // Set whatever the action then does, so true means only that something may have changed.
    areChanged = true;
    (this->*action)();
}

void ListPreferencePage::setContent (juce::Component& shown)
{
    content = &shown;
    // Setting the model makes the list ask for its rows at once, hence the subclass must be able
    // to answer by now.
    typeList.setModel (this);

    for (auto* child : std::initializer_list<juce::Component*> { &typeList, &bar, content, &renameButton, &duplicateButton, &deleteButton })
        addAndMakeVisible (child);
}

void ListPreferencePage::enableButtons (int numSelected)
{
    // A typed name can go to one thing only, while copying and deleting take several.
    renameButton.setEnabled (numSelected == 1);
    duplicateButton.setEnabled (numSelected > 0);
    deleteButton.setEnabled (numSelected > 0);
}

void ListPreferencePage::tell (const String& message)    { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

bool ListPreferencePage::mayDelete()
{
    // Only the result 1 is consent; any other leaves the items alone.
    return Utilities::showErrorMessageDialog (TzDialogNotification,
                                              "You are about to delete items from list. Are you sure you want to do this?",
                                                  Utilities::kButtonsOKCancel) == 1;
}

String ListPreferencePage::getNameOfCopy (const String& original, const juce::StringArray& taken)
{
    auto name = "copy of " + original;

    // Case is ignored. For "Warm", if "Copy of Warm" is taken, the next tries are "copy(1) of
    // Warm", "copy(2) of Warm" and so on until one is free.
    for (int number = 1; taken.contains (name, true); ++number)
        name = "copy(" + String (number) + ") of " + original;

    return name;
}

bool ListPreferencePage::keyPressed (const juce::KeyPress& key)
{
    // False lets the key travel on to the parent component. Delete pressed in the list of kinds
    // arrives here by way of deleteKeyPressed().
    if (! key.isKeyCode (juce::KeyPress::deleteKey) && ! key.isKeyCode (juce::KeyPress::backspaceKey))
        return false;

    areChanged = true;
    deleteSelected();
    return true;
}

// The browser lists presets of type among its items.
void ListPreferencePage::okPressed()
{
    if (! areChanged || ! ProductLine::of (KvDataModel::getInstance()->getCurrentViewedProduct()).settings.editsItem)
        return;

    // The tree is redrawn now if the browser is in front; otherwise only a flag is left in the
    // shared state.
    if (auto& state = *KvStateManager::getInstance(); state.getActiveWindowState() == kBrowserCard)
        KvEventHandler::getInstance()->handleEvent (Event::redrawProductTree);
    else
        state.hasNewPresets = true;
}

//---- Look

void ListPreferencePage::resized()
{
    constexpr int buttonWidth = 87, gap = 10;
    auto area = getLocalBounds().reduced (6, 6);
    auto buttons = area.removeFromBottom (KvImageButton::usualHeight);
    area.removeFromBottom (gap);

    // Placed from the right, so Delete is outermost. In a page 600 wide it spans 507 to 594,
    // Duplicate 410 to 497 and Rename 313 to 400.
    for (auto* button : { &deleteButton, &duplicateButton, &renameButton })
    {
        button->setBounds (buttons.removeFromRight (buttonWidth));
        buttons.removeFromRight (gap);
    }

    juce::Component* parts[] { &typeList, &bar, content };
    columns.layOutComponents (parts, (int) std::size (parts), area.getX(), area.getY(), area.getWidth(), area.getHeight(), false, true);
    // The frames lie outside the children's bounds, so moving the children alone would leave old
    // lines behind.
    repaint();
}

void ListPreferencePage::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    drawLowerEdge (g);

    for (auto* part : std::initializer_list<juce::Component*> { &typeList, content })
    {
        // Two pixels on each side: the outer line takes the first, the inner line the second, and
        // the child covers neither.
        const auto frame = part->getBounds().expanded (2);
        g.setColour (skin.getPrefContentBgColour());
        g.fillRect (frame);
        g.setColour (skin.getPrefContentOuterLineColour());
        g.drawRect (frame);
        g.setColour (skin.getPrefContentInnerLineColour());
        g.drawRect (frame.reduced (1));
    }
}

void ListPreferencePage::paintOverChildren (juce::Graphics& g)
{
    // The content need not be a viewport; the cast then gives null and it is passed over.
    for (auto* list : { typeList.getViewport(), dynamic_cast<juce::Viewport*> (content) })
        if (list != nullptr && ! list->getVerticalScrollBar().isVisible())
            drawEmptyScrollBar (g, getLocalArea (list, list->getLocalBounds().removeFromRight (list->getScrollBarThickness())));
}

void ListPreferencePage::paintType (juce::Graphics& g, const String& name, juce::Rectangle<int> place, bool isSelected)
{
    auto& skin = SkinSelector::getSkinInstance();

    // fillAll() ignores `place` and fills the whole clip region, so `g` must be clipped to the
    // row.
    if (isSelected)
        g.fillAll (skin.getBrowserBackgroundHighlightColour());

    g.setColour (isSelected ? skin.getBrowserSelectedTextColour() : skin.getBrowserNormalTextColour());
    g.setFont (skin.getFont (12));
    g.drawText (name, place.withTrimmedLeft (6).withTrimmedRight (2), juce::Justification::centredLeft);
}
