#include <korvane3/catalog/CopiesForEditors.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>

using juce::File;
using juce::String;

static File temporaryFolder()    { return File::getSpecialLocation (File::tempDirectory); }

static const auto sessionStart = juce::Time::getCurrentTime() - juce::RelativeTime::seconds (1);    // files are dated in whole seconds

File CopiesForEditors::make (const String& name, const std::function<bool (const File&)>& write)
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

// In a library that others can write to, a link to something private may take the picture's place at any moment.
File CopiesForEditors::copy (const File& picture, const std::function<bool (double)>& progress)
{
    return make (picture.getFileName(), [&] (auto& copy)
    {
        try
        {
            return desktop::copyFile (picture, copy, progress);
        }
        catch (const desktop::Error& error)
        {
            juce::Logger::writeToLog (String::fromUTF8 (error.what()));
            return false;
        }
    });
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
        return copy (file);

    return file.isAChildOf (temporaryFolder()) ? make (file.getFileName(), [&] (auto& copy) { return file.moveFileTo (copy); }) : file;
}
