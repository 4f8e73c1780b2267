#include <korvane3/catalog/CopiesForEditors.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <kit/ProgramFolders.h>
#include <kit/files/ForeignFileNames.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>

using juce::File;
using juce::String;

static File temporaryFolder()    { return File::getSpecialLocation (File::tempDirectory); }

using Write = std::function<bool (const File& copy)>;

// Layouts link to them for years. While the documents' drive is away there are none.
static File folder()    { return desktop::Folders::results().getChildFile ("Korvane 3 Pictures"); }

static File writeNew (const String& name, const Write& write)
{
    const auto copy = folder().getChildFile (Utilities::asVisibleName (name)).getNonexistentSibling();
    const bool hasFolder = folder().getParentDirectory().isDirectory() && folder().createDirectory();
    return hasFolder && desktop::isCalledLikeDocument (copy) && write (copy) ? copy : File();
}

namespace
{
    // Of this session, so that an editor gets the same one again. Those that were dragged aren't among them: layouts may link to them from
    // now on, also while they are as they were. And what one editor has may be a program for layouts.
    struct KnownCopies
    {
        std::mutex lock;
        std::map<File, std::set<File>> ofEditors;
    };
}

static auto& known = *new KnownCopies();    // a copy that comes from a silent drive can outlast the program's end

File CopiesForEditors::make (const String& name, const File& editor, const Write& write)
{
    const auto copy = writeNew (name, write);

    if (copy == File())
        return {};

    const auto stem = name.upToLastOccurrenceOf (".", false, false);
    const std::lock_guard hold (known.lock);
    auto& files = known.ofEditors[editor];

    for (const auto& earlier : files)
        if (earlier != copy && earlier.getFileName().startsWith (stem) && earlier.hasIdenticalContentTo (copy) && copy.deleteFile())
            return earlier;

    files.insert (copy);
    return copy;
}

// In a library that others can write to, a link to something private may take the picture's place at any moment.
static Write copierOf (const File& picture, const std::function<bool (double)>& progress)
{
    return [=] (const File& copy)
    {
        const desktop::OnlyDocuments written;

        try
        {
            return desktop::copyFile (picture, copy, progress);
        }
        catch (const desktop::Error& error)
        {
            juce::Logger::writeToLog (String::fromUTF8 (error.what()));
            return false;
        }
    };
}

File CopiesForEditors::copyToDrag (const File& picture, const std::function<bool (double)>& progress)
{
    desktop::MadeFiles forLayouts ("pictures for layouts", desktop::MadeFiles::areFollowed);    // those that are as they were
    const auto stem = picture.getFileNameWithoutExtension();

    for (const auto& earlier : folder().findChildFiles (File::findFiles, false, "*", File::FollowSymlinks::no))
        if (earlier.getFileName().startsWith (stem) && forLayouts.contains (earlier) && earlier.hasIdenticalContentTo (picture))
            return earlier;

    const auto copy = writeNew (picture.getFileName(), copierOf (picture, progress));

    if (copy != File())
        forLayouts.add (copy);

    return copy;
}

// The user chooses where they lie.
static bool isInVolume (const File& file)
{
    const auto folders = KorvaneDB::textsOf ("SELECT DISTINCT catalogFolder FROM All_Products_Table WHERE productInfo IN (1, 3)");
    return std::any_of (folders.begin(), folders.end(), [&] (auto& folder)
    {
        return File::isAbsolutePath (folder) && file.isAChildOf (File (folder));
    });
}

// On a stick or another drive, where the user has copied it. From one that can't be written to, the picture itself will do.
static bool isOnWritableDisc (const File& file)
{
    const auto roots = desktop::Folders::volumeRoots();
    return std::any_of (roots.begin(), roots.end(), [&] (auto& root) { return file.isAChildOf (root); }) && file.hasWriteAccess();
}

// An update replaces the installation, an uninstall leaves what was changed where nobody looks for it, and the next job would begin with
// the picture of this one. Movies are only taken into projects, which then need them where they are.
bool CopiesForEditors::isPictureOfProgram (const File& file)
{
    const auto isIn = [&] (const File& folder) { return file.isAChildOf (folder); };
    return file.hasFileExtension ("psd;psb;ai;eps;svg;png;jpg;jpeg;tif;tiff;tga;bmp")
        && (isIn (desktop::Folders::installation()) || isIn (desktop::Folders::maker())
             || isIn (File (Utilities::getDefaultKorvane3CatalogPath())) || isInVolume (file) || isOnWritableDisc (file));
}

File CopiesForEditors::keep (const File& file, const File& editor)
{
    if (isPictureOfProgram (file))
        return make (file.getFileName(), editor, copierOf (file, {}));

    return file.isAChildOf (temporaryFolder()) ? make (file.getFileName(), editor, [&] (auto& copy) { return file.moveFileTo (copy); })
                                               : file;
}
