#include <korvane3/shell/AccountArea.h>
#include <korvane3/downloads/community/CustomerAccount.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/shell/ProgramVersion.h>
#include <linkpipe/Linkpipe.h>
#include <netfetch/WebService.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Documents.h>
#include <typeshelf/CustomerSession.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

static const ProgramStep namingTheBuild { ProgramStep::beforeWindow, []
{
    WebService::setBuild ("Build " + ProgramVersion::getText().replace ("  Build ", "0"));
} };

AccountArea::AccountArea()
{
    setInterceptsMouseClicks (false, true);
    addAndMakeVisible (userNameLabel);
    addAndMakeVisible (accountButton);
    addAndMakeVisible (signInButton);
    userNameLabel.setBorderSize ({});
    userNameLabel.setInterceptsMouseClicks (false, false);

    accountButton.onClick = []
    {
        if (! desktop::openAddress (Linkpipe::addressOfHost (installation::storeHost()) + "/shopcart/customer/my_products.asp"))
            Utilities::showErrorMessageDialog (TzDialogNotification, "There seems to be a problem accessing your internet connection.");
    };
    signInButton.onClick = [this]
    {
        if (isSignedIn)
            CustomerAccount::signOut();
        else
            GeneralUtils::SignIn();
    };

    lookAndFeelChanged();
    refresh();
}

void AccountArea::refresh()
{
    const auto name = CustomerAccount::getName();
    isSignedIn = GeneralUtils::isUserLoggedIn();
    userNameLabel.setText (isSignedIn ? "Welcome, " + name + " " : juce::String(), juce::dontSendNotification);
    signInButton.setButtonText (isSignedIn ? "Sign Out" : "Sign-In");
    resized();
    repaint();
}

juce::Font AccountArea::getFont() const    { return SkinSelector::getSkinInstance().getFont (13.0f); }

int AccountArea::getWidthNeeded() const
{
    return widthOf (userNameLabel.getText()) + widthOf (accountButton.getName()) + 5 + widthOf (signInButton.getButtonText());
}

void AccountArea::resized()
{
    auto area = getLocalBounds();
    signInButton.setBounds (area.removeFromRight (widthOf (signInButton.getButtonText())));
    area.removeFromRight (5);
    accountButton.setBounds (area.removeFromRight (widthOf (accountButton.getName())));
    userNameLabel.setBounds (area);
}

// Lines frame the button between its neighbours.
void AccountArea::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getScrollBarBackgroundColour());

    for (const int x : { accountButton.getX() - 4, accountButton.getRight() + 2 })
        g.fillRect (x, 1, 2, 13);
}

void AccountArea::lookAndFeelChanged()
{
    auto& skin = SkinSelector::getSkinInstance();
    const SkinStrip invisible { "pie_tran.png"_skin, "pie_tran.png"_skin, "pie_tran.png"_skin };

    for (auto* button : { &accountButton, &signInButton })
    {
        button->setFont (getFont());
        button->setButtonImages (invisible, invisible);
        button->setButtonTextColours (skin.getSettingsHeadingSelectedTextBgColour(), skin.getBatchItemBorderSelectedColour(),
                                      skin.getSettingsHeadingSelectedTextBgColour(), skin.getSettingsHeadingSelectedTextColour());
    }

    userNameLabel.setFont (getFont());
    userNameLabel.setColour (juce::Label::textColourId, skin.getLabelHighlightTextColour());
}
