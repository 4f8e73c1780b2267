#include <typeshelf/forms/RUiLoginComponent.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Documents.h>
#include <typeshelf/CustomerSession.h>
#include <widgetry/skin/SkinImage.h>

using juce::KeyPress;
using juce::String;

RUiLoginComponent::RUiLoginComponent (const String& message, const LoginEntries& entries)
    : FormContent ("Sign-In", DialogButtons::ofForm (87, 25), 13), heading ({}, message)
{
    icon = "icon_skin.png"_skin;
    heading.setJustificationType (juce::Justification::topLeft);
    heading.setMinimumHorizontalScale (1);
    addWideRow (heading, message.length() > 55 ? 34 : 18);
    addField ("Email:", emailField, entries.email);
    addField ("Password:", passwordField, entries.password);
    addRow ({}, forgotLink, 15, &registerLink);
    addRow ({}, rememberMeBox, 15);
    addRow ({}, autoConnectBox, 15);

    passwordField.setSelectAllWhenFocused (true);

    if (entries.email.isNotEmpty())    // after a wrong password only that is missing: it comes first, and the address after the buttons
        emailField.setExplicitFocusOrder (3);

    forgotLink.onClick = [] { desktop::openAddress (installation::passwordResetPage()); };
    registerLink.onClick = [] { desktop::openAddress (installation::registrationPage()); };
    rememberMeBox.setToggleState (entries.rememberMe, juce::dontSendNotification);
    autoConnectBox.setToggleState (entries.autoConnect, juce::dontSendNotification);
    autoConnectBox.onClick = [this] { followAutoConnect(); };
    followAutoConnect();

    signInButton = &addButton ("Sign-In", 1, KeyPress (KeyPress::returnKey));
    signInButton->onClick = [this] { signIn(); };
    addButton ("Cancel", 0, KeyPress (KeyPress::escapeKey));
}

LoginEntries RUiLoginComponent::getEntries() const
{
    return { emailField.getText(), passwordField.getText(), rememberMeBox.getToggleState(), autoConnectBox.getToggleState() };
}

void RUiLoginComponent::followAutoConnect()
{
    if (autoConnectBox.getToggleState())
        rememberMeBox.setToggleState (true, juce::dontSendNotification);

    rememberMeBox.setEnabled (! autoConnectBox.getToggleState());
}

void RUiLoginComponent::signIn()
{
    if (emailField.isEmpty() || passwordField.isEmpty())
    {
        GeneralUtils::showMessage ("Required field cannot be left blank.", Utilities::kButtonsOK, FormNotification);
        return;
    }

    if (onSignIn == nullptr)
        return accept();

    heading.setText ("Signing in...", juce::dontSendNotification);
    signInButton->setEnabled (false);
    emailField.setReadOnly (true);
    passwordField.setReadOnly (true);

    onSignIn (getEntries(), [form = SafePointer (this)]
    {
        if (form != nullptr)
            form->accept();
    });
}

bool RUiAlertWindowManager::ShowLogInDialog (const String& title, const String& message, LoginEntries& entries,
                                             decltype (RUiLoginComponent::onSignIn) onSignIn)
{
    auto form = std::make_unique<RUiLoginComponent> (message, entries);
    form->onSignIn = std::move (onSignIn);
    return FormContent::run (title, std::move (form), 460, 230, [&] (auto& shown) { entries = shown.getEntries(); });
}
