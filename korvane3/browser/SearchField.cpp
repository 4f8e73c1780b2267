/*
 * Opens and closes the keyword search line, sends its searches, keeps their history and draws a
 * hint in the empty field. The opener's toggle state decides the height and the field's visibility
 * tells whether the line is open; SetSearchSelection keeps the two in step. The Return key, "Go"
 * and a choice from the history all end in search(), which takes its text from the field's editor.
 */
#include <korvane3/browser/SearchField.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <widgetry/ToolTips.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

static KvStateManager& state()                             { return *KvStateManager::getInstance(); }
static void send (Event::Id event, EventData data = {})    { KvEventHandler::getInstance()->handleEvent (event, data); }

KvSearchComponent::KvSearchComponent()
{
    auto& skin = SkinSelector::getSkinInstance();
    setInterceptsMouseClicks (false, true);    // the View Options button lies below

    for (auto* button : { &opener, &go })
        button->setButtonTextColours (skin.getSearchBtnNormalTextBgColour(), skin.getSearchBtnNormalTextColour(),
                                      skin.getSearchBtnOverTextBgColour(), skin.getSearchBtnOverTextColour());

    opener.useToggleLook = true;
    // The button flips before onClick is called, so openerClicked reads the new state from it.
    opener.setClickingTogglesState (true);
    opener.setTooltip ("Find items by their keywords");
    ToolTips::explainDisabled (opener, "What is chosen in the tree isn't searched by keywords. Close all sections to search all products.");
    opener.onClick = [this] { openerClicked(); };
    addAndMakeVisible (opener);

    field.setEditable (true);
    field.setColour (juce::Label::backgroundColourId, skin.getSearchBackgroundColour());
    field.setColour (juce::Label::textColourId, skin.getSearchTextColour());
    field.setColour (juce::Label::outlineColourId, skin.getSearchBorderColour());
    field.onReturn = [this] { search(); };
    addChildComponent (field);

    history.setImages ({ "batch_arrow_normal.png"_skin, {}, "batch_arrow_over.png"_skin }, { "batch_arrow_down.png"_skin });
    history.setTooltip ("Search History");
    history.onClick = [this] { showHistory(); };
    addChildComponent (history);

    go.onClick = [this]
    {
        // "Go" does nothing for the text that was searched last, whereas Return and the history
        // search for it again.
        if (field.getEditorText() != state().previousSearch)
            search();
    };
    addChildComponent (go);
}

void KvSearchComponent::Field::textEditorReturnKeyPressed (juce::TextEditor& editor)
{
    KvLabel::textEditorReturnKeyPressed (editor);
    onReturn();
}

// What a search looks through, and for.
static juce::String getHint()
{
    const auto& model = *KvDataModel::getInstance();
    const auto volume = model.getActiveVolume();
    const auto line = ProductNames::getProductNameOnProductType (model.getCurrentViewedProduct());
    // The narrowest name that isn't empty wins: the volume, then the product line. With neither,
    // the hint reads "Keywords in all products, joined by +".
    return "Keywords in " + (volume.isNotEmpty() ? volume : line.isNotEmpty() ? line : juce::String ("all products")) + ", joined by +";
}

void KvSearchComponent::Field::textEditorTextChanged (juce::TextEditor& editor)
{
    KvLabel::textEditorTextChanged (editor);
    // The hint is drawn by the parent and not by the field, so the parent has to be painted again
    // as text comes and goes.
    getParentComponent()->repaint();
}

// An editor shows no hint while one types in it, and it is open most of the time.
void KvSearchComponent::paintOverChildren (juce::Graphics& g)
{
    const auto* editor = field.getCurrentTextEditor();

    // While an editor is open its text counts, since the label may still hold what was there
    // before the typing.
    if (! field.isVisible() || (editor != nullptr ? ! editor->isEmpty() : field.getText().isNotEmpty()))
        return;

    g.setFont (field.getFont());
    g.setColour (field.findColour (juce::Label::textColourId).withMultipliedAlpha (0.5f));
    g.drawText (getHint(), field.getBounds().reduced (6, 0), juce::Justification::centredLeft);
}

void KvSearchComponent::clearSearchText()
{
    // The editor's content is discarded, otherwise closing it would put the old text into the
    // label.
    field.hideEditor (true);
    field.setText ({}, juce::dontSendNotification);
    field.setEditorText ({});
}

//---- Opening

void KvSearchComponent::SetSearchSelection (bool open)
{
    clearSearchText();
    // Has to be read before the controls change their visibility below.
    const bool wasOpen = field.isVisible();
    opener.setToggleState (open, juce::dontSendNotification);

    for (auto* control : std::initializer_list<juce::Component*> { &field, &history, &go })
        control->setVisible (open);

    // Takes the new height from the opener's toggle state, which must therefore be set by now.
    resized();

    if (open != wasOpen)
        send (Event::layOutCard);    // the page below moves
}

void KvSearchComponent::open()
{
    if (! isEnabled())
        return;

    // SetSearchSelection clears the text, so it is left out when the line is open already.
    if (! field.isVisible())
        SetSearchSelection (true);

    field.showEditor();
}

void KvSearchComponent::openerClicked()
{
    const bool open = opener.getToggleState();
    SetSearchSelection (open);

    if (open)
    {
        field.showEditor();
    }
    else if (state().isSearchOn())
    {
        // Closing the line ends a search that is on. The flag goes off first, so that whoever
        // handles the event no longer finds a search.
        state().setSearchOn (false);
        send (Event::categoryChosen);
    }
}

//---- Searching

void KvSearchComponent::search()
{
    auto text = field.getEditorText();

    if (text.isEmpty())
        return;

    auto& preferences = *KvUserPreferences::getInstance();

    // Case is ignored: "Piano" isn't added if "piano" is there. Text of spaces alone is searched
    // for but not remembered.
    if (auto searches = preferences.getSearchHistory(); text.trim().isNotEmpty() && ! searches.contains (text, true))
    {
        searches.add (text);
        preferences.setSearchHistory (searches);
    }

    state().setSearchOn (false);    // or it would look through the result of the last one only
    // The event refers to a local variable, so a handler that needs the text later has to copy it.
    send (Event::search, &text);
    state().previousSearch = text;
}

void KvSearchComponent::tellThatNothingWasFound()
{
    auto& shouldTell = KvUserPreferences::getInstance()->general().notifyOnEmptySearch;

    if (bool isTicked = false; shouldTell)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "No media files were found that matched your keyword search.",
                                           Utilities::kButtonsOKDontShow, &isTicked);
        shouldTell = ! isTicked;
    }
}

void KvSearchComponent::showHistory()
{
    const auto searches = KvUserPreferences::getInstance()->getSearchHistory();
    juce::PopupMenu menu;

    for (int i = 0; i < searches.size(); ++i)
        menu.addItem (i + 1, searches[i]);

    // The ids are one above the indices, because 0 means that the menu was closed: id 1 stands for
    // searches[0].
    const int chosen = menu.showAt (&history);
    history.switchOff();

    if (chosen == 0)
        return;

    // The entry for clearing is one of the stored texts and is recognised by its wording, so the
    // two have to match exactly.
    if (const auto text = searches[chosen - 1]; text == "Clear search history")
    {
        send (Event::clearSearchHistory);
    }
    else
    {
        // Label and editor both get the text, after any typing is dropped, because search() reads
        // the editor's.
        field.hideEditor (true);
        field.setText (text, juce::dontSendNotification);
        field.setEditorText (text);
        search();
    }
}

//---- Look

void KvSearchComponent::paint (juce::Graphics& g)
{
    if (field.isVisible())
    {
        g.setColour (SkinSelector::getSkinInstance().getBrowserPanelBackgroundColour());
        g.fillRect (0, stripHeight, getWidth(), getHeight() - stripHeight);
    }
}

void KvSearchComponent::resized()
{
    // Forces the height that fits the open or shut line, 50 or 23, whatever the parent gave. A
    // changed size calls resized() once more, and that call finds the height right, so it goes no
    // deeper.
    setSize (getWidth(), GetHeight());
    opener.setBounds (getWidth() - 83, 2, 60, 17);
    // At a width of 300 the field ends at 220, the history button takes 222 to 237 and "Go" 242 to
    // 294.
    field.setBounds (6, 28, getWidth() - 86, 17);
    history.setBounds (getWidth() - 78, 28, 15, 17);
    go.setBounds (getWidth() - 58, 28, 52, 17);
}
