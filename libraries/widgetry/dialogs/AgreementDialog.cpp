#include <widgetry/dialogs/AgreementDialog.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;

class AgreementPage : public DialogContent
{
public:
    AgreementPage (const String& h, const String& f, const String& termsText) : DialogContent ("Agreement"), header (h), footer (f)
    {
        terms.setMultiLine (true);
        terms.setReadOnly (true);
        terms.setCaretVisible (false);
        terms.setFont (SkinSelector::getSkinInstance().getFont (13.0f));
        terms.setText (termsText, false);
        addAndMakeVisible (terms);
        addAndMakeVisible (isAccepted);

        auto& goOn = addButton ("Continue", 1);
        addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
        goOn.setEnabled (false);
        isAccepted.setExplicitFocusOrder (1);
        isAccepted.onClick = [this, &goOn] { goOn.setEnabled (isAccepted.getToggleState()); };
    }

    void paint (juce::Graphics& g) override
    {
        DialogContent::paint (g);
        layOut (header).draw (g, getArea().toFloat());
        layOut (footer).draw (g, getArea().withTop (terms.getBottom() + gap).toFloat());
    }

    void resized() override
    {
        DialogContent::resized();
        auto area = getArea();
        isAccepted.setBounds (area.removeFromBottom (20));
        area.removeFromTop (heightOf (header) + gap);
        area.removeFromBottom (heightOf (footer) + 2 * gap);
        terms.setBounds (area);
    }

private:
    static constexpr int gap = 8;

    juce::Rectangle<int> getArea() const    { return getLocalBounds().withTrimmedBottom (buttonRow + gap).reduced (24, 0).withTrimmedTop (14); }

    juce::TextLayout layOut (const String& text) const
    {
        auto& skin = SkinSelector::getSkinInstance();
        juce::AttributedString attributed;
        attributed.append (text, skin.getFont (13.0f), skin.getDialogboxTextColour());
        juce::TextLayout layout;
        layout.createLayout (attributed, (float) getArea().getWidth());
        return layout;
    }

    int heightOf (const String& text) const    { return juce::roundToInt (std::ceil (layOut (text).getHeight())); }

    const String header, footer;
    juce::TextEditor terms;
    juce::ToggleButton isAccepted { "I Agree" };
};

bool RUiAlertWindowManager::ShowAgreement (const String& title, const String& header, const String& footer, const String& terms)
{
    FakeWindow window (title, false);
    window.setContentComponent (std::make_unique<AgreementPage> (header, footer, terms));
    window.setBounds (Utilities::getXY (800, 440));
    const MenuBarLock lock;
    return window.runModalLoop() == 1;
}
