/*
 * Builds the two forms for sharing a preset and for commenting on one, and runs each as a modal
 * dialog. The constructors only add rows and buttons; FormContent lays them out and ends the
 * dialog. When it has closed, a function given to run copies the fields into the caller's strings,
 * which also supplied the first texts.
 */
#include <typeshelf/forms/CommunityForms.h>
#include <typeshelf/CustomerSession.h>
#include <typeshelf/forms/FormContent.h>
#include <widgetry/ToolTips.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/dialogs/AgreementDialog.h>
#include <widgetry/text/KvTextEditor.h>

using juce::KeyPress;
using juce::String;

// Upload is enabled only while the box is ticked, and the form closes with success only if the
// name has more than blanks in it. The rows of FormContent point to the fields declared here and
// don't own them.
struct RUiUploadPresetComponent : FormContent
{
    RUiUploadPresetComponent (const String& fontName, const String& description, const String& keywords, const juce::File& agreement)
            : FormContent ("Upload", DialogButtons::ofForm (87, KvImageButton::usualHeight), 14)
    {
        addField ("Font Name:", nameField, fontName);
        addField ("Description:", descriptionField, description, 3);
        addField ("Keywords:", keywordsField, keywords);
        addWideRow (agreeBox, 17);
        addWideRow (viewAgreement, 15, 20);    // below the words beside the box

        auto& upload = addButton ("Upload", 1);
        addButton ("Cancel", 0, KeyPress (KeyPress::escapeKey));
        upload.setEnabled (false);
        ToolTips::explainDisabled (upload, "Agree to the terms and conditions first");
        agreeBox.onClick = [this, &upload] { upload.setEnabled (agreeBox.getToggleState()); };

        upload.onClick = [this]
        {
            // Without accept the form stays open, so the user can correct the name and loses
            // nothing.
            if (nameField.getText().trim().isEmpty())
                GeneralUtils::showMessage ("Please enter a valid font name.", Utilities::kButtonsOK, FormNotification);
            else
                accept();
        };

        // The file is captured by value, since the constructor's argument may be gone by the time
        // the link is clicked.
        viewAgreement.onClick = [this, agreement]
        {
            bool agrees = agreeBox.getToggleState();
            RUiAlertWindowManager::ShowTerms ("Korvane 3 - Terms and Conditions", agreement.loadFileAsString(),
                                              "I Always agree to abide to this terms and conditions", agrees);
            // The notification runs agreeBox.onClick, which enables or disables Upload. Without
            // it, agreeing in the terms window would tick the box and leave the button as it was.
            agreeBox.setToggleState (agrees, juce::sendNotificationSync);
        };
    }

    KvTextEditor nameField { "presetcontents" }, descriptionField { "desccontents" }, keywordsField { "keywordscontents" };
    FormCheckButton agreeBox { "I agree to abide by the terms and conditions" };
    LinkButton viewAgreement { "View Agreement" };
};

// Shows the preset and its family as labels, so only the comment can be edited. Blank comments are
// accepted here; BaseController::UploadComments drops them.
struct RUIUserCommentsComp : FormContent
{
    RUIUserCommentsComp (const String& presetName, const String& familyName, const String& comments)
        : FormContent ("Comment", DialogButtons::ofForm (87, KvImageButton::usualHeight), 14), name ({}, presetName),
            family ({}, familyName)
    {
        addRow ("Font Name:", name, 18);
        addRow ("Font Family:", family, 18);
        addField ("Enter Comments:", commentsField, comments, 8);
        addButton ("Post Comment", 1).setSize (100, KvImageButton::usualHeight);
        addButton ("Cancel", 0, KeyPress (KeyPress::escapeKey));
    }

    juce::Label name, family;
    KvTextEditor commentsField { "Comments" };
};

bool RUiAlertWindowManager::ShowUploadPresetDialog (const String& title, String& fontName, String& description, String& keywords,
                                                    const juce::File& agreement)
{
    return FormContent::run (title, std::make_unique<RUiUploadPresetComponent> (fontName, description, keywords, agreement), 390, 270,
                             [&] (auto& form)
    {
        fontName = form.nameField.getText();
        description = form.descriptionField.getText();
        keywords = form.keywordsField.getText();
    });
}

bool RUiAlertWindowManager::ShowCommentsDialog (const String& title, const String& presetName, String& comments, const String& familyName)
{
    // The form takes the family before the comment, this function the other way round. All are
    // strings, so the compiler wouldn't notice a mix-up.
    return FormContent::run (title, std::make_unique<RUIUserCommentsComp> (presetName, familyName, comments), 390, 270,
                             [&] (auto& form) { comments = form.commentsField.getText(); });
}
