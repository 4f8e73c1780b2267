#include <widgetry/buttons/KvJuceComboBox.h>

KvJuceComboBox::KvJuceComboBox (const juce::String& name) : ComboBox (name)
{
    lookAndFeelChanged();        // asks for the text part, which the base class couldn't do yet
}

std::unique_ptr<juce::Label> KvJuceComboBox::createTextBox()
{
    auto text = makeText();
    number = dynamic_cast<KvDraggableLabel*> (text.get());
    text->setColour (juce::Label::outlineColourId, juce::Colours::transparentBlack);
    text->addChangeListener (this);
    return text;
}

void KvJuceComboBox::setTextBox (std::function<std::unique_ptr<KvMyLabel>()> maker)
{
    makeText = std::move (maker);
    lookAndFeelChanged();
    setEditableText (true);
}

void KvJuceComboBox::setInputRestriction (int maxTextLength, const juce::String& allowedCharacters)
{
    setTextBox ([=]
    {
        auto text = std::make_unique<KvMyLabel> ("", "");
        text->setInputRestriction (maxTextLength, allowedCharacters);
        return text;
    });
}

void KvJuceComboBox::SetValueRange (double minimum, double maximum, double step, int numDecimalPlaces, int dragRatio)
{
    setTextBox ([=, this]
    {
        auto text = std::make_unique<KvDraggableLabel> ("", minimum);
        text->setMinimum (minimum);
        text->setMaximum (maximum);
        text->setDelta (step);
        text->setNumOfDecimalPlaces (numDecimalPlaces);
        text->SetDragRatio (dragRatio);
        text->sendChangeMessageOnMouseUpOnly (silentWhileDragged);
        return text;
    });
    setWantsKeyboardFocus (true);        // for the arrow keys
}

juce::String KvJuceComboBox::getText() const
{
    return number != nullptr && number->isBeingEdited() ? number->getTextFromValue (number->getValue()) : ComboBox::getText();
}

void KvJuceComboBox::setText (const juce::String& text, juce::NotificationType notification)
{
    if (number == nullptr || ! number->isBeingEdited() || text != getText())
        ComboBox::setText (text, notification);
}

// Delete that was meant for its text must reach nothing that a panel or the window would delete.
bool KvJuceComboBox::keyPressed (const juce::KeyPress& key)
{
    using juce::KeyPress;

    if (key.isKeyCode (KeyPress::deleteKey) || key.isKeyCode (KeyPress::backspaceKey))
        return true;

    if (number == nullptr || ! (key.isKeyCode (KeyPress::upKey) || key.isKeyCode (KeyPress::downKey) || key.isKeyCode (KeyPress::leftKey)
                                 || key.isKeyCode (KeyPress::rightKey)))
        return ComboBox::keyPressed (key);

    if (key.isKeyCode (KeyPress::upKey))
        UpArrowPressed();
    else if (key.isKeyCode (KeyPress::downKey))
        DownArrowPressed();

    return true;
}

void KvJuceComboBox::SetToSendMessageOnMouseUpOnly (bool b)
{
    silentWhileDragged = b;
    lookAndFeelChanged();
}

// A drag of the number doesn't open the menu.
void KvJuceComboBox::mouseDrag (const juce::MouseEvent& e)
{
    if (e.eventComponent == this || ! isTextEditable())
        ComboBox::mouseDrag (e);
}

void KvJuceComboBox::changeListenerCallback (juce::ChangeBroadcaster* source)
{
    setText (getText(), juce::dontSendNotification);

    if (auto* text = dynamic_cast<juce::Label*> (source); text != nullptr && text->onTextChange != nullptr)
        text->onTextChange();
}
