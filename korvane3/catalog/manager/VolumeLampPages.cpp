#include <korvane3/catalog/install/PausedInstall.h>
#include <korvane3/catalog/install/QuestionsBeforeInstall.h>
#include <korvane3/catalog/manager/VolumeLampPages.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::KeyPress;
using juce::String;

static int ask (const String& message, Utilities::ButtonsType buttons = Utilities::kButtonsOKCancel)
{
    return Utilities::showErrorMessageDialog (TzDialogNotification, message, buttons);
}

SortYourProductContent::SortYourProductContent (const String& text, const String& firstAnswer, const String& secondAnswer)
    : DialogContent (text), question (text), first (firstAnswer), second (secondAnswer)
{
    for (auto* answer : { &first, &second })
    {
        answer->setRadioGroupId (3);
        answer->setMouseClickGrabsKeyboardFocus (false);    // it would take Return away from "OK"
        addAndMakeVisible (answer);
    }
}

void SortYourProductContent::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    auto& skin = SkinSelector::getSkinInstance();
    juce::AttributedString text (question);
    text.setFont (skin.getFont (12.0f));
    text.setColour (skin.getDialogboxTextColour());
    text.draw (g, juce::Rectangle<int> (24, places.question, getWidth() - 48, places.first - places.question).toFloat());
}

void SortYourProductContent::resized()
{
    DialogContent::resized();
    first.setBounds (35, places.first, getWidth() - 55, 22);
    second.setBounds (35, places.second, getWidth() - 55, 22);
}

//---- Does the user own it?

static bool confirmRemoval (const String& name)
{
    auto& shouldAsk = KvUserPreferences::getInstance()->general().notifyOnRemoveMyProduct;
    bool isTicked = false;

    if (! shouldAsk)
        return true;

    const int answer = Utilities::showErrorMessageDialog (TzDialogNotification,
                                                          "Are you sure you want to mark " + name + " as product you don't own?",
                                                          Utilities::kButtonsOKCancelDontShow, &isTicked);
    shouldAsk = ! isTicked;
    return answer == 1;
}

SortYourProductContentCompOne::SortYourProductContentCompOne (const String& product, const String& volume, const String& version)
    : SortYourProductContent ("Would you like to mark this " + product + " : " + volume + " as a product you own ?",
                              "Yes, I own this product.", "No, I do not own this product."),
      productName (product), volumeName (volume), volumeVersion (version)
{
    auto& next = addButton ("OK", owned, KeyPress (KeyPress::returnKey));
    addButton ("Cancel", cancelled, KeyPress (KeyPress::escapeKey));
    next.onClick = [this] { goOn(); };
    first.onClick = second.onClick = [this, &next]
    {
        next.setButtonText (first.getToggleState() ? "Next" : "OK");
        next.repaint();
    };
    second.setToggleState (true, juce::dontSendNotification);
}

void SortYourProductContentCompOne::goOn()
{
    const bool isOwned = first.getToggleState(), isInstalled = KorvaneDB::isVolumeInstalled (volumeName, volumeVersion);

    if (! isOwned && isInstalled && ! confirmRemoval (productName + " " + volumeName))
        return;

    if (! isOwned && ! isInstalled && KorvaneDB::IsTzDVolume (volumeName, volumeVersion))
        ask ("The volume you are attempting to uninstall is installed as a Tz Download.\n"
             "Please uninstall the Tz Download using File > Uninstall Products.", Utilities::kButtonsOK);

    if (auto* window = getParentComponent())
        window->exitModalState (isOwned ? owned : notOwned);
}

//---- How do its previews play?

SortYourProductContentCompTwo::SortYourProductContentCompTwo()
    : SortYourProductContent ("How would you like to handle previews for this product",
                              "Install previews from product DVD locally on my hard drive.", "Preview from the Web.")
{
    addButton ("Back", back);
    addButton ("OK", chosen, KeyPress (KeyPress::returnKey)).setExplicitFocusOrder (1);    // it has the keyboard, not "Back"
    addButton ("Cancel", cancelled, KeyPress (KeyPress::escapeKey));
    first.setToggleState (true, juce::dontSendNotification);
    places = { 9, 45, 75 };
}

std::optional<PlayOption> SortYourProductContentCompTwo::ShowNotificationDialog (const String& product, const String& volume,
                                                                                 const String& version,
                                                                                 int volumeNumber, bool isDiscPresent) const
{
    if (second.getToggleState())
        return ask (product + " " + volume
                    + "  has now been marked as one of your MY PRODUCTS. Your previews will be accessed via the internet and "
                    "you will only be prompted for a disc upon render. If you'd like to change these options in the future, simply click "
                    "the blue product LED or use File > Catalog Manager.") == 1 ? std::optional (kPreviewsOnWeb) : std::nullopt;

    if (KorvaneDB::IsTzDVolume (volume, version))
    {
        ask (sayInstalledAsDownload (volume, version), Utilities::kButtonsOK);
        return {};
    }

    const bool isInstalled = KorvaneDB::isVolumeInstalled (volume, version);

    if (InstallSessionInfo::IsVolumeInstallationPaused (volume, version) > 0 || (isDiscPresent && ! isInstalled))
        return kPreviewsInstalled;

    TzDialog dialog (TzDialogInstallDisc);
    dialog.body.setProductNameAndVolumeID (ProductNames::getProductSpecificFolderNameOnProduct (product), volumeNumber);
    dialog.body.setMessage (isInstalled ? volume + " is already installed. Do you want to re-install?"
                                        : "Please Insert Tessary DVD " + volume);
    dialog.body.addButton ("OK", 1, KeyPress (KeyPress::returnKey));
    dialog.body.addButton ("Cancel", 0, KeyPress (KeyPress::escapeKey));
    return dialog.run() == 1 ? std::optional (kPreviewsInstalled) : std::nullopt;
}
