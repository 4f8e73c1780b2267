#include <korvane3/downloads/TzDownloadInstallerThread.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/downloads/TzDPreferences.h>
#include <kit/ProgramFolders.h>
#include <platform/FullDriveWatch.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;

TzDownloadInstallerThread::TzDownloadInstallerThread (std::vector<File> toInstall)
    : KvThread ("Tz Download Installer"), packages (std::move (toInstall)), defaultWatchFolder (TzDPreferences::GetInstance()->getDefaultWatchFolder())
{
}

void TzDownloadInstallerThread::run()
{
    for (size_t i = 0; i < packages.size() && ! threadShouldExit(); ++i)
    {
        if (window != nullptr)
        {
            window->setLeftMessage ("Installing " + packages[i].getFileName(), 0);
            window->setProgress ((double) i / (double) packages.size(), 0);
        }

        const desktop::FullDriveWatch drive;
        (install (packages[i]) ? installed : drive.hasRunFull() ? withoutRoom : failed).push_back (packages[i]);
    }
}

bool TzDownloadInstallerThread::install (const File& file) const
{
    const auto fail = [&] (const char* why)
    {
        juce::Logger::writeToLog (file.getFullPathName() + " is not installed: " + why);
        return false;
    };

    if (file.getFileName().startsWithChar ('.'))
        return fail ("it has no name");

    QFFileReader package;

    if (! package.LoadFile (file.getFullPathName()) || ! package.ValidateCheckSum (true))
        return fail ("it is damaged");

    juce::XmlDocument description (PackageFiles::readDocument (package, "Browser.xml"));
    TzDPreferenceParser parser (description);
    parser.StartParsing();
    const auto& contents = parser.getContents();

    if (std::none_of (contents.begin(), contents.end(), [] (auto& content) { return content.isItem; }))
        return fail ("it doesn't say what it holds");

    PackageFiles files (package, defaultWatchFolder);

    if (! files.unpack())
        return fail ("its files can't be written");

    if (! KorvaneDB::InstallDownloadedContent (contents, file, package.GetTzDownloadType()))
    {
        desktop::FullDriveWatch::lookAt (Utilities::getCatalogLocation());
        return fail ("the catalog can't take it");
    }

    files.keep();
    return true;
}
