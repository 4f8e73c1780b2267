#include <korvane3/catalog/CopiesForEditors.h>
#include <kit/ProgramFolders.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>

using juce::File;
using juce::String;

static File temporaryFolder()    { return File::getSpecialLocation (File::tempDirectory); }

static const auto sessionStart = juce::Time::getCurrentTime() - juce::RelativeTime::seconds (1);    // files are dated in whole seconds

using Write = std::function<bool (const File& copy)>;

static File folder()    { return desktop::Folders::documents().getChildFile ("Korvane 3 Pictures"); }

static File writeNew (const String& name, const Write& write)
{
    const auto copy = folder().getChildFile (name).getNonexistentSibling();
    return folder().createDirectory() && write (copy) ? copy : File();
}

static File findEarlier (const String& name, const std::function<bool (const File&)>& isMeant)
{
    const auto stem = name.upToLastOccurrenceOf (".", false, false);
    const auto all = folder().findChildFiles (File::findFiles, false, "*", File::FollowSymlinks::no);

    for (const auto& file : all)
        if (file.getFileName().startsWith (stem) && isMeant (file))
            return file;

    return {};
}

static constexpr auto dragged = "pictures for layouts";    // those that are as they were. Layouts may link to them

File CopiesForEditors::make (const String& name, const Write& write)
{
    const auto copy = writeNew (name, write);

    if (copy == File())
        return {};

    const desktop::MadeFiles ofLayouts (dragged);
    const auto earlier = findEarlier (name, [&] (auto& file)
    {
        return file != copy && ! ofLayouts.contains (file) && file.getLastModificationTime() >= sessionStart
            && file.hasIdenticalContentTo (copy);
    });
    return earlier != File() && copy.deleteFile() ? earlier : copy;
}

// In a library that others can write to, a link to something private may take the picture's place at any moment.
static Write copierOf (const File& picture, const std::function<bool (double)>& progress)
{
    return [=] (const File& copy)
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
    };
}

File CopiesForEditors::copyToDrag (const File& picture, const std::function<bool (double)>& progress)
{
    desktop::MadeFiles ofLayouts (dragged);
    const auto isSame = [&] (auto& file) { return ofLayouts.contains (file) && file.hasIdenticalContentTo (picture); };

    if (const auto earlier = findEarlier (picture.getFileName(), isSame); earlier != File())
        return earlier;

    const auto copy = writeNew (picture.getFileName(), copierOf (picture, progress));

    if (copy != File())
        ofLayouts.add (copy);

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
        return make (file.getFileName(), copierOf (file, {}));

    return file.isAChildOf (temporaryFolder()) ? make (file.getFileName(), [&] (auto& copy) { return file.moveFileTo (copy); }) : file;
}
