// The customer's account, at the top right of the main window: his name, the way to what he bought, and signing in and out.
#pragma once

#include <widgetry/buttons/KvImageButton.h>

class AccountArea : public juce::Component
{
public:
    AccountArea();

    void refresh();                                      // after the customer signed in or out
    int getWidthNeeded() const;

    void paint (juce::Graphics&) override;
    void resized() override;
    void lookAndFeelChanged() override;

private:
    juce::Font getFont() const;
    int widthOf (const juce::String& text) const    { return getFont().getStringWidth (text) + 10; }

    juce::Label userNameLabel { "UserName" };
    KvImageButton accountButton { "My Account" }, signInButton { "Sign-In" };
    bool isSignedIn = false;
};
