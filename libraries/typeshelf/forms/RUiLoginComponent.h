// The form with which the customer signs in.
#pragma once

#include <typeshelf/forms/FormContent.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/text/KvTextEditor.h>

struct LoginEntries
{
    juce::String email, password;
    bool rememberMe = false, autoConnect = false;
};

class RUiLoginComponent : public FormContent
{
public:
    RUiLoginComponent (const juce::String& message, const LoginEntries&);

    LoginEntries getEntries() const;

    // If set, the form stays, and can only be cancelled, until the function that this is given is called.
    std::function<void (const LoginEntries&, std::function<void()> done)> onSignIn;

protected:
    FormCheckButton rememberMeBox { "Remember Me" }, autoConnectBox { "Auto Connect when Korvane launches" };
    KvTextEditor emailField { "emailcontents" }, passwordField { "pwdcontents", 0x2022 };
    LinkButton forgotLink { "Forgot password?" }, registerLink { "Create a new account" };

private:
    void signIn();
    void followAutoConnect();

    juce::Label heading;
    juce::Button* signInButton = nullptr;
};

namespace RUiAlertWindowManager
{
    // True: "Sign-In", with both fields filled. What was entered comes back either way.
    bool ShowLogInDialog (const juce::String& title, const juce::String& message, LoginEntries&,
                          decltype (RUiLoginComponent::onSignIn) = {});
}
