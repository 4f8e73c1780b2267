#include <korvane3/downloads/community/CustomerAccount.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/downloads/community/PresetSharing.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <linkpipe/queue/DownloadedFile.h>
#include <netfetch/WebDownloads.h>
#include <netfetch/WebService.h>
#include <platform/SettingsFile.h>
#include <platform/desktop/Folders.h>
#include <toolkit/ForeignName.h>
#include <typeshelf/UploadManager.h>
#include <typeshelf/browser/CommunityBrowsers.h>
#include <typeshelf/queue/DownloadsPanel.h>
#include <widgetry/dialogs/TzDialog.h>

using juce::String;

namespace
{
    // Whose they are, and their addresses, for each customer. Those that he paused himself stay paused.
    juce::File getPausedBySigningOut()    { return desktop::Folders::settings().getChildFile ("PausedDownloads.txt"); }

    struct Watcher : GeneralUtils::AccountListener, DQConnection::Listener
    {
        Watcher()              { DQConnection::GetInstance().addListener (this); }
        ~Watcher() override    { DQConnection::removeListener (this); }

        void accountChanged() override
        {
            KvEventHandler::getInstance()->handleEvent (Event::refreshContent);

            if (! GeneralUtils::isUserLoggedIn())
                return;

            reportArrived();
            resumePaused (GeneralUtils::GetCustomerInstance()->GetCustomerId());
            DQConnection::GetInstance().LaunchDownloadManager();    // which goes on with what the end of the program stopped
        }

        static void resumePaused (const String& customer)
        {
            juce::StringArray others;
            bool isOthers = false;    // earlier versions didn't tell whose they are

            for (auto& line : juce::StringArray::fromLines (getPausedBySigningOut().loadFileAsString()))
            {
                const bool isAddress = WebService::isWebAddress (line);
                isOthers = isAddress ? isOthers : line != customer;

                if (isOthers)
                    others.add (line);
                else if (isAddress)
                    DQConnection::GetInstance().RequestResumeDownload (line);
            }

            others.removeEmptyStrings();
            others.isEmpty() ? getPausedBySigningOut().deleteFile()
                             : getPausedBySigningOut().replaceWithText (others.joinIntoString ("\n"));
        }

        void downloadCompleted (const DQConnection::Completion& done) override
        {
            if (done.purchaseType == DownloadDescription::kePurchased)
            {
                arrived.push_back (done.extraData);
                reportArrived();
            }

            if (done.purchaseType == DownloadDescription::keFree)
                juce::MessageManager::callAsync ([this, done, alive = std::weak_ptr (life)]    // after those who wait for it
                {
                    if (! alive.expired() && ! *done.isTaken)
                        PresetUtilities::takeLateArrival (done.file, done.url, reader);
                });
        }

        // The program may have ended while it read what had arrived. What is in the queue now will be told.
        void listsChanged() override
        {
            for (const auto& item : DQConnection::GetInstance().getQueue())
                known.insert (item.url);

            for (const auto& item : DQConnection::GetInstance().getDownloaded())
            {
                const bool isPreset = item.purchaseType == DownloadDescription::keFree && item.name.endsWithIgnoreCase (".zip");

                if (! known.insert (item.url).second || ! isPreset || ! item.destination.startsWithChar ('/'))
                    continue;

                if (const auto file = ForeignName (item.name).in (item.destination);
                    file.existsAsFile() && DownloadedFile::isFrom (item.url, file))
                    PresetUtilities::takeLateArrival (file, item.url, reader);
            }
        }

        // The queue goes on by itself at the start, maybe before its customer has signed in.
        void reportArrived()
        {
            const auto& customer = GeneralUtils::GetCustomerInstance();

            std::erase_if (arrived, [&] (auto& note)
            {
                if (! customer || WebDownloads::isOthers (note, *customer))
                    return false;

                reports.run ([service = WebDownloads (*customer), id = WebDownloads::productIn (note)]
                             { return service.SetDownloadStatus (id, "complete"); },
                             [] (bool isNoted)
                             {
                                 if (! isNoted)
                                     juce::Logger::writeToLog ("The service wasn't told of a finished download.");
                             });
                return true;
            });
        }

        void downloadFailed (const String& message) override    { GeneralUtils::tellUser (message); }

        const std::shared_ptr<bool> life = std::make_shared<bool>();
        std::vector<String> arrived;    // purchases of which the service is to be told
        std::set<String> known;         // addresses that have been in a list since the start
        ServiceWorker reports, reader;
    };

    std::unique_ptr<Watcher> watcher;

    bool confirmSigningOut()
    {
        TzDialog dialog (TzDialogConfirmation);
        dialog.body.addButton ("SignOut", 1, juce::KeyPress (juce::KeyPress::returnKey));
        dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
        dialog.body.setMessage ("Korvane is currently downloading the content you have purchased from your Tessary Online Account. "
                                "Selecting Sign Out will pause all the current downloads and will automatically resume them next time you "
                                "log-in to your account");
        return dialog.run (390, 190) == 1;
    }

    juce::StringArray findOwnPurchasesUnderWay()
    {
        const auto& customer = *GeneralUtils::GetCustomerInstance();
        juce::StringArray urls;

        for (auto& item : DQConnection::GetInstance().getQueue())
            if (item.purchaseType == DownloadDescription::kePurchased && item.state != DownloadDescription::kePause
                 && ! WebDownloads::isOthers (item.extraData, customer))
                urls.add (item.url);

        return urls;
    }
}

void CustomerAccount::start()
{
    const auto& preferences = KvUserPreferences::getInstance()->general();
    GeneralUtils::browsing().sortOption = preferences.sortByOption;
    GeneralUtils::browsing().itemsPerPage = preferences.itemsPerPageOption;

    watcher = std::make_unique<Watcher>();
    DQController::ChangeNoOfDownloads (TzDPreferences::GetInstance()->downloadsAtOnce);
    DQConnection::GetInstance().connectIfRunning();
    GeneralUtils::AutoSignIn();
}

void CustomerAccount::end()
{
    if (std::exchange (watcher, nullptr) != nullptr)
    {
        auto& preferences = KvUserPreferences::getInstance()->general();
        preferences.sortByOption = GeneralUtils::browsing().sortOption;
        preferences.itemsPerPageOption = GeneralUtils::browsing().itemsPerPage;
    }

    UploadManager::DeleteInstance();
    deleteCommunityBrowsers();
    GeneralUtils::endSession();
    DQConnection::DeleteInstance();
}

String CustomerAccount::getName()
{
    if (! GeneralUtils::isUserLoggedIn())
        return {};

    const auto& info = GeneralUtils::GetCustomerInstance()->GetCustomerInfoObject();
    const auto name = (info.firstName + " " + info.lastName).trim();
    return name.isNotEmpty() ? name : info.email;
}

void CustomerAccount::signOut()
{
    if (! findOwnPurchasesUnderWay().isEmpty() && ! confirmSigningOut())
        return;

    const auto urls = findOwnPurchasesUnderWay();

    for (auto& url : urls)
        DQConnection::GetInstance().RequestPauseDownload (url);

    const auto paused = "\n" + GeneralUtils::GetCustomerInstance()->GetCustomerId() + "\n" + urls.joinIntoString ("\n");

    if (! urls.isEmpty() && ! desktop::append (getPausedBySigningOut(), paused))
        juce::Logger::writeToLog ("The paused downloads won't go on by themselves: " + getPausedBySigningOut().getFullPathName()
                                  + " can't be written.");

    GeneralUtils::SignOutClicked();
}

static const ProgramStep starting { ProgramStep::windowShown, CustomerAccount::start };
static const ProgramStep ending { ProgramStep::stopWork, CustomerAccount::end };
