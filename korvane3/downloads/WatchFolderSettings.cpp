#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/ProgramFolders.h>
#include <kit/files/SettingsDocument.h>
#include <markupscan/XmlNames.h>
#include <platform/SettingsFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/PlacesOfUser.h>

using juce::File;

TzDPreferences* TzDPreferences::instance = nullptr;

static const ProgramStep saving { ProgramStep::saveSettings, []
{
    if (! TzDPreferences::GetInstance()->saveChanges())
        juce::Logger::writeToLog ("The settings of downloads could not be saved");

    TzDPreferences::DeleteInstance();
} };

static KeptWatchSettings usualSettings()    { return { File (Utilities::GetPreferenceFilePath()).getChildFile ("TzDownloads"), {} }; }

TzDPreferences::TzDPreferences() : KeptWatchSettings (usualSettings())
{
    LoadPreferenceFromXML (getFile());
    known = *this;
    prepareFolders();
}

void TzDPreferences::prepareFolders() const
{
    if (! Utilities::isOnMissingDrive (defaultFolder))
        defaultFolder.createDirectory();

    for (const auto& folder : GetAllWatchFolders())    // chosen with an earlier version
    {
        desktop::noteDriveOf (folder, desktop::Drive::inUse);
        noteWatchFolder (folder, false);
    }
}

TzDPreferences::~TzDPreferences()    { instance = nullptr; }

TzDPreferences* TzDPreferences::GetInstance()
{
    if (instance == nullptr)
        instance = new TzDPreferences();

    return instance;
}

void TzDPreferences::DeleteInstance()    { delete instance; }

//---- File

File TzDPreferences::getFile()    { return File (Utilities::GetPreferenceFilePath()).getChildFile ("TzDPreference.xml"); }

static const char *const defaultTag = "DefaultWatchFolder", *const userTag = "UserDefinedWatchFolder", *const locationName = "location";

bool TzDPreferences::LoadPreferenceFromXML (const File& file)
{
    const auto root = readSettingsDocument (file);

    if (root == nullptr)
        return false;

    for (const auto* element : root->getChildIterator())
    {
        const auto location = xml::attribute (*element, locationName);

        if (xml::hasTag (*element, defaultTag) && File::isAbsolutePath (location))
            defaultFolder = location;
        else if (xml::hasTag (*element, userTag) && File::isAbsolutePath (location))
            AddWatchFolder (location);
        else if (xml::hasTag (*element, "AutoInstall"))
        {
            installsNewPackages = xml::attribute (*element, "Toinstall").equalsIgnoreCase ("true");
            installsFonts = xml::attribute (*element, "TrueTypeFont").equalsIgnoreCase ("true");
        }
        else if (xml::hasTag (*element, "DownloadQueue"))
            downloadsAtOnce = xml::intAttribute (*element, "EnableSimultaneousDownload") != 0;
    }

    return true;
}

juce::String TzDPreferences::toText() const
{
    juce::XmlElement root ("TzPreferenceFile");
    root.createNewChildElement (defaultTag)->setAttribute (locationName, defaultFolder.getFullPathName());

    for (const auto& folder : userFolders)
        root.createNewChildElement (userTag)->setAttribute (locationName, folder.getFullPathName());

    auto& install = *root.createNewChildElement ("AutoInstall");
    install.setAttribute ("Toinstall", installsNewPackages ? "true" : "false");
    install.setAttribute ("TrueTypeFont", "false");    // the answer holds for one run
    root.createNewChildElement ("DownloadQueue")->setAttribute ("EnableSimultaneousDownload", downloadsAtOnce ? 1 : 0);
    desktop::PlacesOfUser::noteHomeIn (root);
    return root.toString();
}

bool TzDPreferences::WritePreferenceToXML (const File& file)
{
    takeOthersChanges (file);

    if (! desktop::writeSettings (file, toText().toStdString()))
        return false;

    known = *this;
    return true;
}

void TzDPreferences::takeOthersChanges (const File& file)
{
    KeptWatchSettings& settings = *this;
    const juce::ScopedValueSetter<bool> ofThisRun (installsFonts, installsFonts);
    const auto mine = std::exchange (settings, usualSettings()), before = known;

    if (! LoadPreferenceFromXML (file) || settings == before)
    {
        settings = mine;
        return;
    }

    known = settings;

    if (mine.installsNewPackages != before.installsNewPackages)
        installsNewPackages = mine.installsNewPackages;

    if (mine.downloadsAtOnce != before.downloadsAtOnce)
        downloadsAtOnce = mine.downloadsAtOnce;

    const bool hasNewDefault = mine.defaultFolder != before.defaultFolder;

    for (const auto& folder : mine.GetAllWatchFolders())
        if (! isWatchFolder (folder) && (! before.isWatchFolder (folder) || (hasNewDefault && folder == mine.defaultFolder)))
            userFolders.push_back (folder);

    if (hasNewDefault)
        ChangeDefaultWatchFolder (mine.defaultFolder);

    std::erase_if (userFolders, [&] (auto& folder) { return before.isWatchFolder (folder) && ! mine.isWatchFolder (folder); });
    prepareFolders();
}

//---- Watch folders

std::vector<File> KeptWatchSettings::GetAllWatchFolders() const
{
    std::vector<File> all { defaultFolder };
    all.insert (all.end(), userFolders.begin(), userFolders.end());
    return all;
}

bool KeptWatchSettings::isWatchFolder (const File& folder) const
{
    const auto all = GetAllWatchFolders();
    return std::find (all.begin(), all.end(), folder) != all.end();
}

bool TzDPreferences::AddWatchFolder (const File& folder)
{
    if (isWatchFolder (folder) || (int) userFolders.size() >= mostWatchFolders)
        return false;

    userFolders.push_back (folder);
    return true;
}

bool TzDPreferences::RemoveWatchFolder (const File& folder)
{
    desktop::noteDriveOf (folder, desktop::Drive::noLonger);
    return std::erase (userFolders, folder) > 0;
}

void TzDPreferences::replaceWatchFolder (const File& old, const File& folder)
{
    if (old == defaultFolder)
    {
        RemoveWatchFolder (folder);
        defaultFolder = folder;
    }
    else if (isWatchFolder (folder))
        RemoveWatchFolder (old);
    else
        std::replace (userFolders.begin(), userFolders.end(), old, folder);

    desktop::noteDriveOf (old, desktop::Drive::noLonger);
    desktop::noteDriveOf (folder, desktop::Drive::chosenAlone);
}

void TzDPreferences::ChangeDefaultWatchFolder (const File& folder)
{
    if (const auto found = std::find (userFolders.begin(), userFolders.end(), folder); found != userFolders.end())
        std::swap (*found, defaultFolder);
}
