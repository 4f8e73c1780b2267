#include <korvane3/catalog/CopiesForEditors.h>
#include <korvane3/frame/ProgramStep.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Folders.h>

using juce::File;

static constexpr auto thing = "copies for editors";

static File temporaryFolder()    { return File::getSpecialLocation (File::tempDirectory); }

File CopiesForEditors::make (const juce::String& name, const std::function<bool (const File&)>& write)
{
    desktop::MadeFiles copies (thing);
    const auto wanted = desktop::Folders::documents().getChildFile ("Korvane 3 Pictures").getChildFile (name);
    const auto copy = copies.mayWrite (wanted) ? wanted : wanted.getNonexistentSibling();

    if (! copies.makeFolder (copy.getParentDirectory()) || ! write (copy))
        return {};

    copies.add (copy);
    return copy;
}

// An update replaces the installation, and nobody looks into the hidden folders of a home. Movies are only taken into projects, which then
// need them where they are.
bool CopiesForEditors::isPictureOfProgram (const File& file)
{
    return file.hasFileExtension ("psd;psb;ai;eps;svg;png;jpg;jpeg;tif;tiff;tga;bmp")
        && (file.isAChildOf (desktop::Folders::installation()) || file.isAChildOf (desktop::Folders::maker()));
}

File CopiesForEditors::keep (const File& file)
{
    if (isPictureOfProgram (file))
        return make (file.getFileName(), [&] (auto& copy) { return file.copyFileTo (copy); });

    return file.isAChildOf (temporaryFolder()) ? make (file.getFileName(), [&] (auto& copy) { return file.moveFileTo (copy); }) : file;
}

static const ProgramStep tidying { ProgramStep::saveSettings, [] { desktop::MadeFiles (thing).remove(); } };
