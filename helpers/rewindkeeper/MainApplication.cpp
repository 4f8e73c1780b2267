/*
 * Decides from the command line between a backup and a roll-back, and leads the user through the
 * latter. A backup needs the installed version's number and the shipped script, and then runs in a
 * window of its own. A roll-back first looks for reasons to refuse, then asks its questions, and
 * only after the last answer starts K3RollBackThread. Korvane must not be running at either end of
 * the questions, and is started again whatever the outcome.
 */
#include <rewindkeeper/MainApplication.h>
#include <rewindkeeper/BackUpThread.h>
#include <rewindkeeper/RollBackThread.h>
#include <markuporders/XMLLogger.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/FullDriveWatch.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Programs.h>
#include <widgetry/dialogs/MessageDialog.h>

using desktop::Program;
using desktop::Programs;
using juce::String;

int MainApplication::carryOut (const String& commandLine)
{
    // The word anywhere in the line, in any case, rules out a roll-back. Whether the line is a
    // proper order for a backup is settled further down.
    if (! commandLine.containsIgnoreCase ("BackUp"))
        return StartRollback() ? 0 : 1;

    const auto option = [&] (const String& name)
    {
        // With -b "3.1" -c "3.2", the option -b gives 3.1: the text after the opening quote, up to
        // the next one. An option that isn't there gives an empty string, and its letter may be in
        // either case.
        return commandLine.fromFirstOccurrenceOf (name + " \"", false, true).upToFirstOccurrenceOf ("\"", false, false);
    };

    // Here the word must come first and stand alone. The && binds before the ?, so 0 needs both
    // the right word and a finished backup.
    return commandLine.trim().upToFirstOccurrenceOf (" ", false, false).equalsIgnoreCase ("BackUp")
        && StartBackUp (option ("-b"), option ("-c")) ? 0 : 1;
}

bool MainApplication::StartBackUp (const String& backUpVersion, const String& newVersion)
{
    K3XmlCommands commands;

    if (backUpVersion.isEmpty())    // only an update begins one. It takes the place of the version before, to which he could go back
        return false;

    // The new version may be empty; it is only recorded in the roll-back script. Without a backup
    // script no window opens.
    return UpdateFiles::backUpScript().existsAsFile() && K3BackUpThread (commands, backUpVersion, newVersion).runInWindow();
}

//---- Roll-back

namespace
{
    // The title chooses the picture; the title bar says the same in all of them.
    struct Dialog : TzDialog
    {
        explicit Dialog (const String& title) : TzDialog (title)    { setName (TzDialogNotification); }

        bool proceeds (const String& message, int height)
        {
            body.addButton ("Proceed", 1, juce::KeyPress (juce::KeyPress::returnKey));
            body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
            body.setMessage (message);
            // Only the Proceed button has the number 1, so any other result counts as a refusal.
            return run (390, height) == 1;
        }
    };

    // Gives the number of the answer. The callers here take 1 as Yes, and 0 as Cancel in the
    // dialog with Next.
    int show (const String& title, const String& message, Utilities::ButtonsType buttons = Utilities::kButtonsOK)
    {
        Dialog dialog (title);
        return Utilities::showMessageIn (dialog, message, buttons);
    }

    // Returns false so that a caller can show the reason and leave in one statement.
    bool refuse (const String& message)
    {
        show (TzDialogNotification, message);
        return false;
    }

    juce::StringArray GetRemovalProductsList()
    {
        juce::StringArray products;

        // Without a readable log the list stays empty, and IsRollBackConfirmed then asks its plain
        // question.
        if (const auto log = xml::parseForeign (UpdateFiles::productLog()))
            for (auto* product : log->getChildIterator())
                if (! xml::boolAttribute (*product, "isSupported"))
                    products.add (xml::attribute (*product, "displayName"));

        return products;
    }

    bool IsRollBackProceed()
    {
        return Dialog (InfoDialog).proceeds ("The Tessary Rollback Utility will attempt to return your Korvane to the previously installed "
                                             "version.\nIt is intended only as a last resort if you are having problems with the current "
                                             "version.", 160);
    }

    bool IsRollBackConfirmed (const String& backUpVersion)
    {
        // The products decide the form of the last regular question: a plain Yes or No when there
        // are none, otherwise a dialog that lists what will need re-installation.
        const auto products = GetRemovalProductsList();

        if (products.isEmpty())
            return show (TzDialogNotification, "Are you sure you want to rollback to Korvane version  " + backUpVersion + "?",
                         Utilities::kButtonsYesNo) == 1;

        Dialog dialog (InfoDialog);
        dialog.body.addListViewPortComponent (products);
        return dialog.proceeds ("The following products were either installed on your system after your last backup or are not supported "
                                "in the version of Korvane you are reverting to.\n\nThese products will require re-installation and may "
                                "require a later version of the Korvane.", 233);
    }

    // One that an earlier version has made, or somebody else.
    bool isUnknownBackUpWanted()
    {
        const auto archive = UpdateFiles::backUpArchive();
        return show (TzDialogNotification, "Korvane can't tell whether this backup was made on your system:\n\n" + archive.getFullPathName()
                                               + "\nof " + archive.getLastModificationTime().toString (true, false)
                                               + "\n\nIt holds programs that will run in place of the present ones. Restore it only if "
                                                 "you backed up Korvane yourself on that day. Do you want to restore it?",
                     Utilities::kButtonsYesNoClicked) == 1;
    }
}

bool MainApplication::StartRollback()
{
    constexpr auto* KZipFileDoesNotExists = "Sorry, there was no backup found on your system. You will not be able to return to previous "
                                            "version using the Rollback Utility.";
    constexpr auto* KQuitKorvane = "Korvane 3 is currently running. Please quit Korvane 3 and retry.";
    constexpr auto* notRestored = "The backup could not be restored. The installed version and the backup were left as they were.";

    auto script = xml::parseForeign (UpdateFiles::rollBackScript());

    // Tested before settleBackUp() is reached, so a backup that belongs to others isn't touched.
    // The user hears the same as if there were none.
    if (script != nullptr && UpdateFiles::isBackUpOfOthers (*script))
        return refuse (KZipFileDoesNotExists);

    // An empty File means that nothing stands in the way. With no script there is nothing to
    // restore, so the user hears that and not which folder is closed to him.
    if (const auto obstacle = desktop::Installation::findObstacle(); obstacle != juce::File())
        return refuse (script == nullptr ? KZipFileDoesNotExists
                                         : notRestored + String (" You may not change ") + obstacle.getFullPathName() + ".");

    // An update that is about to be installed may still fail: until then the earlier backup lies beside the new one.
    if (! Programs::isRunning (Program::updates) && ! UpdateFiles::settleBackUp())
        return refuse (notRestored);

    // Looked for only after settling, which may have brought an earlier archive back.
    if (! UpdateFiles::backUpArchive().exists())
        return refuse (KZipFileDoesNotExists);

    script = xml::parseForeign (UpdateFiles::rollBackScript());    // it may be that of an earlier backup now
    // A script that can't be read leaves the version empty. That doesn't end the roll-back here,
    // but K3RollBackThread refuses to restore without one.
    const auto backUpVersion = script != nullptr ? xml::attribute (*script, UpdateFiles::backUpVersion) : String();

    if (Programs::isRunning (Program::korvane))
        return refuse (KQuitKorvane);

    const auto versions = "Current Version : Korvane " + desktop::Installation::version() + "\nVersion after rollback : Korvane "
                        + backUpVersion;

    // The questions stop at the first refusal, while nothing has been restored and no program
    // asked to end. The last one comes only for a backup that isn't noted. Even after a Yes to it,
    // K3RollBackThread accepts just a script that unpacks the backup and copies it into the
    // installation.
    if (! IsRollBackProceed() || show (InfoDialog, versions, Utilities::kButtonsNextCancel) == 0 || ! IsRollBackConfirmed (backUpVersion)
         || (! UpdateFiles::isBackUpNoted() && ! isUnknownBackUpWanted()))
        return false;

    if (Programs::isRunning (Program::korvane))    // started while the questions stood
        return refuse (KQuitKorvane);

    // Asked only now, so that a refusal or a Cancel leaves the downloads running.
    Programs::askToEnd (Program::downloads);
    K3XmlCommands commands;
    // Has to exist before the restore begins: after a failure, adviceAfter draws on it together
    // with the logged reason.
    const desktop::FullDriveWatch drives;
    const bool isRestored = K3RollBackThread (commands).runInWindow();
    // The version was read before the run, since a successful restore uses the backup up.
    show (InfoDialog, isRestored ? "The Tessary rollback Utility has successfully returned the Korvane back to version " + backUpVersion
                                 : notRestored + UpdateFiles::adviceAfter (drives, XMLLogger::getReason()));
    // Started after a failure too, as the installed version is then still in place.
    Programs::start (Programs::file (Program::korvane), {});    // which has messages of its own
    return isRestored;
}
