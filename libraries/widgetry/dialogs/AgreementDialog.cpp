#include <widgetry/dialogs/AgreementDialog.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/LongText.h>

using juce::String;

static juce::Font fontOf (const AgreementText::PlacedText& placed)
{
    const float size = placed.fontSize > 0 ? juce::jlimit (6.0f, 72.0f, placed.fontSize) : 13.0f;
    return juce::Font::findAllTypefaceNames().contains (placed.fontName) ? juce::Font (placed.fontName, size, juce::Font::plain)
                                                                         : SkinSelector::getSkinInstance().getFont (size);
}

class AgreementPage : public DialogContent
{
public:
    explicit AgreementPage (const AgreementText& t) : DialogContent ("Agreement", DialogButtons::ofForm (100, 25)), texts (t)
    {
        terms.setMultiLine (true);
        terms.setReadOnly (true);
        terms.setCaretVisible (false);
        terms.setFont (texts.placedFile ? fontOf (*texts.placedFile) : SkinSelector::getSkinInstance().getFont (13.0f));
        terms.setText (asMuchAsCanBeShown (texts.text), false);
        addChildComponent (terms);
        terms.setVisible (texts.text.isNotEmpty() || texts.placedTexts.empty());
        addChildComponent (isAccepted);
        isAccepted.setExplicitFocusOrder (1);
    }

    juce::TextEditor terms;
    FormCheckButton isAccepted { "I Agree" };

    void paint (juce::Graphics& g) override
    {
        DialogContent::paint (g);
        layOut (texts.header).draw (g, getArea().toFloat());
        layOut (texts.footer).draw (g, getArea().withTop (terms.getBottom() + gap).toFloat());
        g.setColour (SkinSelector::getSkinInstance().getLabelTextColour());

        for (const auto& placed : texts.placedTexts)
        {
            const auto place = placed.place + getArea().getPosition();
            g.setFont (fontOf (placed));
            g.drawMultiLineText (placed.text, place.getX(), place.getY(), place.getWidth());
        }
    }

    void resized() override
    {
        DialogContent::resized();
        auto area = getArea();
        isAccepted.setBounds (area.removeFromBottom (isAccepted.isVisible() ? 20 : 0));
        area.removeFromTop (heightOf (texts.header) + gap);
        area.removeFromBottom (heightOf (texts.footer) + 2 * gap);

        if (texts.placedFile)
            area = (texts.placedFile->place + getArea().getPosition()).getIntersection (getArea().withBottom (isAccepted.getY()));

        terms.setBounds (area);
    }

private:
    static constexpr int gap = 8;

    juce::Rectangle<int> getArea() const
    {
        return getLocalBounds().withTrimmedBottom (buttons.toEdge + gap).reduced (24, 0).withTrimmedTop (14);
    }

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

    const AgreementText texts;
};

namespace
{
    struct AgreementWindow : FakeWindow
    {
        AgreementWindow (const String& title, const AgreementText& texts) : FakeWindow (title, false),
            page (setContentComponent (std::make_unique<AgreementPage> (texts))) {}

        bool run (int width = 460, int height = 345)
        {
            setBounds (Utilities::getXY (width, height));
            const MenuBarLock lock;
            return runModalLoop() == 1;
        }

        AgreementPage& page;
    };

    juce::KeyPress escape()    { return juce::KeyPress (juce::KeyPress::escapeKey); }
}

bool RUiAlertWindowManager::ShowAgreement (const String& title, const String& header, const String& footer, const String& terms)
{
    return ShowAgreement (title, { header, footer, terms }, 460, 345);
}

bool RUiAlertWindowManager::ShowAgreement (const String& title, const AgreementText& texts, int width, int height)
{
    AgreementWindow window (title, texts);
    auto& box = window.page.isAccepted;
    auto& goOn = window.page.addButton ("Continue", 1);
    window.page.addButton ("Cancel", 0, escape());
    goOn.setEnabled (false);
    box.setVisible (true);
    box.onClick = [&]
    {
        goOn.setEnabled (box.getToggleState());

        if (goOn.isEnabled() && goOn.isShowing())
            goOn.grabKeyboardFocus();    // so that Return goes on
    };
    return window.run (width, height) && box.getToggleState();
}

bool RUiAlertWindowManager::ShowAgreementWithCloseButton (const String& title, const String& header, const String& footer,
                                                          bool withCheckBox, const juce::File& terms)
{
    AgreementWindow window (title, { header, footer, terms.loadFileAsString() });
    window.page.addButton ("Close", 1, escape(), juce::KeyPress (juce::KeyPress::returnKey));
    window.page.isAccepted.setVisible (withCheckBox);
    return window.run() && window.page.isAccepted.getToggleState();
}

void RUiAlertWindowManager::ShowTerms (const String& title, const String& terms, const String& caption, bool& agrees)
{
    AgreementWindow window (title, { .text = terms });
    auto& box = window.page.isAccepted;
    window.page.addButton ("Close", 1, escape(), juce::KeyPress (juce::KeyPress::returnKey));
    box.setButtonText (caption);
    box.setToggleState (agrees, juce::dontSendNotification);
    box.setVisible (true);
    window.run (460, 425);
    agrees = box.getToggleState();
}

bool RUiAlertWindowManager::ShowTermsOfContent (const String& title, TermsOccasion occasion, const String& terms)
{
    AgreementWindow window (title, { "Please review the license terms before "
                                     + String (occasion == TermsOccasion::downloading ? "Downloading" : "using") + " the content",
                                     "If you accept the terms of the agreement, click I agree to Continue.\nYou must accept the agreement "
                                     "to use the content.", terms });
    window.page.addButton ("I Agree", 1, juce::KeyPress (juce::KeyPress::returnKey));
    window.page.addButton ("Cancel", 0, escape());
    window.page.terms.setEscapeAndReturnKeysConsumed (false);
    return window.run();
}

bool RUiAlertWindowManager::ShowSuggestionDialog (const String& title, const String& header, const String& footer, String& text)
{
    AgreementWindow window (title, { header, footer, text });
    auto& editor = window.page.terms;
    editor.setReadOnly (false);
    editor.setCaretVisible (true);
    editor.setReturnKeyStartsNewLine (true);
    editor.setExplicitFocusOrder (1);    // before the buttons
    editor.onEscapeKey = [&] { window.exitModalState (0); };
    window.page.addButton ("Send", 1);
    window.page.addButton ("Cancel", 0, escape());

    const bool isSent = window.run();
    text = editor.getText();
    return isSent;
}
