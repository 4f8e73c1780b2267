#include <korvane3/catalog/CopiesForEditors.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Folders.h>

using juce::File;

static File temporaryFolder()    { return File::getSpecialLocation (File::tempDirectory); }

static const auto sessionStart = juce::Time::getCurrentTime() - juce::RelativeTime::seconds (1);    // files are dated in whole seconds

File CopiesForEditors::make (const juce::String& name, const std::function<bool (const File&)>& write)
{
    const auto wanted = desktop::Folders::documents().getChildFile ("Korvane 3 Pictures").getChildFile (name);
    const auto copy = wanted.getNonexistentSibling(), folder = wanted.getParentDirectory();

    if (! folder.createDirectory() || ! write (copy))
        return {};

    for (const auto& earlier : folder.findChildFiles (File::findFiles, false, "*", File::FollowSymlinks::no))
        if (earlier != copy && earlier.getFileName().startsWith (wanted.getFileNameWithoutExtension())
             && earlier.getLastModificationTime() >= sessionStart && earlier.hasIdenticalContentTo (copy) && copy.deleteFile())
            return earlier;

    return copy;
}

// An update replaces the installation, and an uninstall leaves what was changed where nobody looks for it. Movies are only taken into
// projects, which then need them where they are.
bool CopiesForEditors::isPictureOfProgram (const File& file)
{
    const auto isIn = [&] (const File& folder) { return file.isAChildOf (folder); };
    return file.hasFileExtension ("psd;psb;ai;eps;svg;png;jpg;jpeg;tif;tiff;tga;bmp")
        && (isIn (desktop::Folders::installation()) || isIn (desktop::Folders::maker())
             || isIn (File (Utilities::getDefaultKorvane3CatalogPath())));
}

File CopiesForEditors::keep (const File& file)
{
    if (isPictureOfProgram (file))
        return make (file.getFileName(), [&] (auto& copy) { return file.copyFileTo (copy); });

    return file.isAChildOf (temporaryFolder()) ? make (file.getFileName(), [&] (auto& copy) { return file.moveFileTo (copy); }) : file;
}
