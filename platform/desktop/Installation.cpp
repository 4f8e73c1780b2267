#include <platform/desktop/Installation.h>
#include <platform/InPlace.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/Replacement.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    static juce::Array<File> allBelow (const File& folder)
    {
        return folder.findChildFiles (File::findFilesAndDirectories, true, "*", File::FollowSymlinks::no);
    }

    static File samePlaceIn (const File& folder, const File& installed)
    {
        return folder.getChildFile (installed.getRelativePathFrom (Folders::installation()));
    }

    File Installation::patchRecord()    { return Folders::installation().getChildFile ("versionCheck.xml"); }

    bool Installation::canBeReplaced()
    {
        const auto folder = Folders::installation();
        return patchRecord().existsAsFile() && folder.hasWriteAccess() && folder.getParentDirectory().hasWriteAccess();
    }

    String Installation::versionIn (const File& folder)
    {
        return samePlaceIn (folder, Folders::resources (Program::korvane).getChildFile ("version.txt")).loadFileAsString().trim();
    }

    String Installation::version()          { return versionIn (Folders::installation()); }
    juce::int64 Installation::identity()    { return (juce::int64) Folders::installation().getFileIdentifier(); }

    juce::int64 Installation::size()
    {
        juce::int64 bytes = 0;

        for (auto& file : allBelow (Folders::installation()))
            if (! file.isSymbolicLink() && ! file.isDirectory())
                bytes += file.getSize();

        return bytes;
    }

    void copyWithoutLinks (const File& source, const File& dest)
    {
        if (! source.isDirectory() || dest == source || dest.isAChildOf (source))
            return copy (source, dest);

        createFolderLike (source, dest);

        for (auto& entry : source.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
            if (! entry.isSymbolicLink())
                copyWithoutLinks (entry, File (dest.getFullPathName() + "/" + entry.getFileName()));
    }

    // Beside the installation, which only its owner writes: nobody else uses such a name, and what lies there is removed as a whole.
    static File folderFor (const String& purpose)
    {
        return Folders::installation().getSiblingFile ("." + Folders::installation().getFileName() + "-" + purpose);
    }

    bool NextInstallation::removeLeftOver (const String& purpose)
    {
        const auto leftOver = folderFor (purpose);

        if (! leftOver.exists())
            return false;

        if (makeWritable (leftOver, true) && inPlace::removeTree (leftOver))
            return true;

        juce::Logger::writeToLog ("Can't remove " + leftOver.getFullPathName());
        return false;
    }

    NextInstallation::Files NextInstallation::filesIn (const File& folder)
    {
        Files files;

        for (auto& file : allBelow (folder))
            if (! file.isSymbolicLink() && ! file.isDirectory())
                files[file.getRelativePathFrom (folder)] = file.getLastModificationTime();

        return files;
    }

    NextInstallation::NextInstallation (const String& purpose, Start s)
        : folder (folderFor (purpose)), start (s), before (filesIn (Folders::installation()))
    {
        if (! Installation::canBeReplaced())
            fail ("Can't replace", Folders::installation(), EACCES);

        removeLeftOver (purpose);

        // Until the exchange nobody else looks in: what is unpacked there can be the user's, and has no modes of its own yet.
        if (! inPlace::makeFolder (folder, 0700))
            fail ("Can't make", folder);

        try
        {
            if (start == asCopy)
                copyWithoutLinks (Folders::installation(), folder);
        }
        catch (const Error&)
        {
            inPlace::removeTree (folder);
            throw;
        }
    }

    NextInstallation::~NextInstallation()
    {
        makeWritable (folder, true);
        inPlace::removeTree (folder);
    }

    juce::int64 NextInstallation::identity() const    { return (juce::int64) folder.getFileIdentifier(); }

    // What else lies in the installation the user has put there, or an update that noted it.
    static bool isOfPrograms (const String& path)
    {
        const auto topmost = path.upToFirstOccurrenceOf ("/", false, false);
        return topmost.endsWith (".app") || topmost == "Frameworks" || path == Installation::patchRecord().getFileName();
    }

    // An update notes in the installation what it brought there, so that a roll-back can tell that from what the user has added.
    void NextInstallation::keepWhatIsTheUsers() const
    {
        constexpr const char *settings = "Installation.xml", *record = ".brought";
        const auto installed = Folders::installation();
        const auto now = filesIn (installed), next = filesIn (folder);
        auto brought = juce::StringArray::fromLines (installed.getChildFile (record).loadFileAsString());

        const auto isTheUsers = [&] (const String& path, juce::Time changed)
        {
            if (path == record)
                return false;

            if (start == asCopy)
                return isOfPrograms (path) ? ! before.contains (path) && ! next.contains (path)
                                           : ! before.contains (path) || before.at (path) != changed;

            // Updates from before there was a record brought nothing that lies beside the programs.
            return isOfPrograms (path) ? now.contains (record) && ! brought.contains (path) && ! next.contains (path)
                                       : path == settings || ! brought.contains (path);
        };

        for (const auto& [path, changed] : now)
            if (isTheUsers (path, changed))
                copy (installed.getChildFile (path), folder.getChildFile (path));

        if (start == empty)
        {
            if (! now.contains (settings))
                folder.getChildFile (settings).deleteFile();

            return;
        }

        for (const auto& [path, changed] : next)
            if (! before.contains (path)
                 || (! isOfPrograms (path) && ! folder.getChildFile (path).hasIdenticalContentTo (installed.getChildFile (path))))
                brought.addIfNotAlreadyThere (path);

        replaceFile (folder.getChildFile (record), brought.joinIntoString ("\n").toStdString());
    }

    // Others may use the program too, whatever this user's mask and group are.
    static void openToSamePeople (const File& file, const File& installed)
    {
        struct stat own {}, before {};
        const auto* path = file.getFullPathName().toRawUTF8();

        if (lstat (path, &own) != 0 || S_ISLNK (own.st_mode))
            return;

        const bool isNew = lstat (installed.getFullPathName().toRawUTF8(), &before) != 0
                            || (before.st_mode & S_IFMT) != (own.st_mode & S_IFMT);

        if (isNew && stat (Folders::installation().getFullPathName().toRawUTF8(), &before) != 0)
            return;

        auto mode = before.st_mode & 07777;

        if (S_ISREG (own.st_mode))
            mode = (mode & 0666) | ((own.st_mode & S_IXUSR) != 0 ? (mode & 0444) >> 2 : 0);

        if (own.st_gid != before.st_gid && lchown (path, uid_t (-1), before.st_gid) != 0)
            mode = (mode & ~070u) | ((mode & 7) << 3);    // it is for another group, which may do what anybody may

        chmod (path, mode);
    }

    void NextInstallation::exchange()
    {
        const auto installed = Folders::installation();

        const auto program = samePlaceIn (folder, Programs::file (Program::korvane));

        if (access (program.getFullPathName().toRawUTF8(), X_OK) != 0)
            fail ("Can't start", program);

        keepWhatIsTheUsers();

        for (auto& link : allBelow (installed))
            if (const auto again = samePlaceIn (folder, link); link.isSymbolicLink() && ! again.exists()
                 && again.getParentDirectory().isDirectory())
                if (! File::createSymbolicLink (again, link.getNativeLinkedTarget(), true))
                    fail ("Can't write", again);

        for (auto& file : allBelow (folder))
            openToSamePeople (file, installed.getChildFile (file.getRelativePathFrom (folder)));

        openToSamePeople (folder, installed);

        // Folders too are on the disk before the name leads to them.
        if (const int handle = open (folder.getFullPathName().toRawUTF8(), O_RDONLY | O_CLOEXEC); handle >= 0)
        {
            syncfs (handle);
            close (handle);
        }

        if (renameat2 (AT_FDCWD, folder.getFullPathName().toRawUTF8(), AT_FDCWD, installed.getFullPathName().toRawUTF8(),
                       RENAME_EXCHANGE) != 0)
            fail ("Can't replace", installed);
    }
}
