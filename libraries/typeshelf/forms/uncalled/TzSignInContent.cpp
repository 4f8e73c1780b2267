#include <typeshelf/forms/uncalled/TzSignInContent.h>

TzSignInContent::TzSignInContent()
    : RUiLoginComponent ("Sign-in to your Tessary Online Account to automatically download the Tz Downloads content you have purchased.",
                         {})
{
    rememberMeBox.setVisible (false);
    autoConnectBox.setButtonText ("Auto connect when Korvane launches");
    forgotLink.setButtonText ("Forgot Password?");
    registerLink.setButtonText ("Create a new Account");
    passwordField.setPasswordCharacter ('*');

    emailField.onReturnKey = emailField.onEscapeKey = [this]
    {
        if (! juce::URL::isProbablyAnEmailAddress (emailField.getText()))
            emailField.clear();
    };
}
