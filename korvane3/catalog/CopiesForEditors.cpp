#include <korvane3/catalog/CopiesForEditors.h>
#include <korvane3/frame/ProgramStep.h>
#include <platform/MadeFiles.h>

using juce::File;

static constexpr auto thing = "copies for editors";

static File temporaryFolder()    { return File::getSpecialLocation (File::tempDirectory); }

File CopiesForEditors::make (const juce::String& name, const std::function<bool (const File&)>& write)
{
    desktop::MadeFiles copies (thing);
    const auto wanted = temporaryFolder().getChildFile ("CTATEMP").getChildFile (name);
    const auto copy = copies.mayWrite (wanted) ? wanted : wanted.getNonexistentSibling();

    if (! copies.makeFolder (copy.getParentDirectory()) || ! write (copy))
        return {};

    copies.add (copy);
    return copy;
}

File CopiesForEditors::keep (const File& file)
{
    if (! file.isAChildOf (temporaryFolder()))
        return file;

    return make (file.getFileName(), [&] (auto& copy) { return file.moveFileTo (copy); });
}

static const ProgramStep tidying { ProgramStep::saveSettings, [] { desktop::MadeFiles (thing).remove(); } };
