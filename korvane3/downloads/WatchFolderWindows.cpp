#include <korvane3/downloads/WatchFolderWindows.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/downloads/WatchFolderDownloads.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/downloads/PackageInstaller.h>
#include <kit/KvEventHandler.h>
#include <kit/web/WebLinks.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/UsersLinks.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::KeyPress;
using juce::String;

static TzDPreferences& preferences()    { return *TzDPreferences::GetInstance(); }

namespace
{
    class WatchFolderList : juce::TableListBoxModel
    {
    public:
        enum Answer { close, add, remove, move, makeDefault };

        WatchFolderList()
        {
            for (const auto& folder : folders)
                places.add (desktop::usersLinks::tellPlace (folder));

            auto& body = dialog.body;
            body.setMessage ("Korvane looks for downloaded files in these folders.");
            auto& header = body.addTableListBoxComponent (*this);
            header.addColumn ("Watch Folder", 1, 360);
            header.setStretchToFitActive (true);
            body.addCheckButton ("Install new downloads automatically", preferences().installsNewPackages);
            body.addButton ("Add...", add).setEnabled ((int) folders.size() <= TzDPreferences::mostWatchFolders);
            removeButton = &body.addButton ("Remove", remove);
            body.addButton ("Move...", move).setEnabled (! NewDownloads::getInstance()->GetIsThreadIsRunning());
            defaultButton = &body.addButton ("Make Default", makeDefault);
            body.addButton ("Close", close, KeyPress (KeyPress::returnKey), KeyPress (KeyPress::escapeKey));
            selectedRowsChanged (0);
            header.findParentComponentOfClass<juce::TableListBox>()->selectRow (0);
        }

        Answer run()
        {
            const auto answer = (Answer) dialog.run (600, 300);
            preferences().installsNewPackages = dialog.body.getCheckButtonStatus();
            return answer;
        }

        File getChosen() const    { return folders[chosen]; }

    private:
        int getNumRows() override    { return (int) folders.size(); }

        void selectedRowsChanged (int row) override
        {
            chosen = (size_t) juce::jmax (0, row);
            removeButton->setEnabled (row > 0);
            defaultButton->setEnabled (row > 0);
        }

        void paintRowBackground (juce::Graphics& g, int, int, int, bool isSelected) override
        {
            auto& skin = SkinSelector::getSkinInstance();
            g.fillAll (isSelected ? skin.getBrowserBackgroundHighlightColour() : skin.getBrowserBackgroundColour());
        }

        void paintCell (juce::Graphics& g, int row, int, int width, int height, bool) override
        {
            auto& skin = SkinSelector::getSkinInstance();
            juce::Rectangle<int> area (4, 0, width - 8, height);
            g.setColour (skin.getDialogboxTextColour());
            g.setFont (skin.getFont (13));

            if (row == 0)
                g.drawText ("Default", area.removeFromRight (56), juce::Justification::centredRight);

            g.drawText (places[row], area, juce::Justification::centredLeft);
        }

        String getCellTooltip (int row, int) override
        {
            return places[row];
        }

        const std::vector<File> folders = preferences().GetAllWatchFolders();
        juce::StringArray places;    // with where they lead
        size_t chosen = 0;
        juce::Button *removeButton = nullptr, *defaultButton = nullptr;
        TzDialog dialog { "Korvane 3 - Watch Folders" };
    };
}

juce::File chooseWatchFolder()
{
    const auto chosen = Utilities::chooseFolder ("Choose Watch folder location");

    if (desktop::leadsAmongSettings (chosen))
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, desktop::tellSettings (chosen));
        return {};
    }

    if (const auto own = desktop::Folders::installation(); chosen == own || chosen.isAChildOf (own))
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, chosen.getFullPathName() + " belongs to Korvane itself. Please choose another "
                                                                 "folder.");
        return {};
    }

    desktop::noteDriveOf (chosen, desktop::Drive::chosenAlone);
    noteWatchFolder (chosen, ! preferences().isWatchFolder (chosen) && KorvaneDB::GetContentsOnWatchFolderPath (chosen).isEmpty());
    return chosen;
}

// False: the user is done.
static bool changeWatchFolders()
{
    auto list = std::make_unique<WatchFolderList>();
    const auto answer = list->run();
    const auto chosen = list->getChosen();
    list.reset();

    const bool needsFolder = answer == WatchFolderList::add || answer == WatchFolderList::move;
    const auto other = needsFolder ? chooseWatchFolder() : File();

    const auto keepPlace = [&]
    {
        preferences().replaceWatchFolder (chosen, other);
        preferences().WritePreferenceToXML (TzDPreferences::getFile());
    };

    if (answer == WatchFolderList::remove)
        preferences().RemoveWatchFolder (chosen);
    else if (answer == WatchFolderList::makeDefault)
        preferences().ChangeDefaultWatchFolder (chosen);
    else if (answer == WatchFolderList::add && other != File())
        preferences().AddWatchFolder (other);
    else if (other != File() && other != chosen && TzDownloadInstaller::RelocateWatchFolder (chosen, other, keepPlace))
        KvEventHandler::getInstance()->handleEvent (Event::refreshDownloads);

    if (! preferences().WritePreferenceToXML (TzDPreferences::getFile()))
        Utilities::showErrorMessageDialog (TzDialogNotification, "The watch folders could not be saved.");

    return answer != WatchFolderList::close;
}

void showWatchFolders()
{
    preferences().takeOthersChanges();

    while (changeWatchFolders())
    {}

    NewDownloads::getInstance()->ScanAndInstall (false);    // a new one may hold packages
}

// The links of the web may lead elsewhere, and customers enter their password here.
static String getDownloadsPage()
{
    const auto siteOf = [] (const String& address) { return address.fromFirstOccurrenceOf ("://", false, false)
                                                                   .upToFirstOccurrenceOf ("/", false, false); };
    const auto page = installation::downloadsPage(), link = KvPathsManager::getInstance()->TzDownloadContentURL;
    const juce::StringArray ownSites { siteOf (page), installation::storeHost(), installation::makerSite() };
    return ownSites.contains (siteOf (link), true) ? link : page;
}

static String describeScan (bool hasDownloads)
{
    for (const auto& folder : preferences().GetAllWatchFolders())
        if (! desktop::answers (folder))
            return "The drive of " + folder.getFullPathName() + " doesn't answer. Its downloads have not been looked for.";

    return hasDownloads ? "No new downloaded items have been found to install." : "You currently have no downloaded items";
}

void showWebLinkDialog (bool hasDownloads)
{
    enum Answer { cancel, visit, watchFolders };
    const auto address = getDownloadsPage();

    auto dialog = std::make_unique<TzDialog> ("Korvane 3 - Install Downloads");
    dialog->body.setMessage (describeScan (hasDownloads)
                               + "\n\nDownloaded files should be placed in one of your Tz Download Watch Folders.\n\nVisit");
    dialog->body.setIcon ("icon_error.png"_skin);
    dialog->body.addWebLink (address, address, true);
    dialog->body.addButton ("Tz Download Watch Folders", watchFolders);
    auto& ok = dialog->body.addButton ("OK", visit, KeyPress (KeyPress::returnKey));
    ok.setTooltip ("Opens the downloads page");
    ok.setExplicitFocusOrder (1);    // the button that has the keyboard takes Return
    dialog->body.addButton ("Cancel", cancel, KeyPress (KeyPress::escapeKey));
    const int answer = std::exchange (dialog, nullptr)->run (440, 220);

    if (answer == watchFolders)
        showWatchFolders();
    else if (answer == visit && ! desktop::openAddress (address))
        Utilities::showErrorMessageDialog ("URL Error", "URL can not be opened!!");
}
