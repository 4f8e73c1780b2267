/*
 * Copies a project with its media into a folder the user chose, or prepares the installed movies
 * where they lie. In both cases the list of files is built and each target is checked before
 * anything is written, so a bad name stops the whole job early. For templates the order matters:
 * the files are arranged by folder, the user's own media are added, and only then are the targets
 * settled in a free folder. After the copying, a Premiere project is made to follow its media, and
 * a link to the project may be left beside its folder.
 */
#include <korvane3/products/projects/ProjectCollection.h>
#include <korvane3/batch/RenderCompleteDialog.h>
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/packages/HostProjects.h>
#include <korvane3/products/projects/ProjectFilesCopy.h>
#include <korvane3/products/projects/ProjectNames.h>
#include <kit/files/FirstLines.h>
#include <kit/files/ForeignFileNames.h>
#include <kit/files/FreeFileNames.h>
#include <kit/files/RealFolders.h>
#include <kit/files/WritableFolder.h>
#include <kit/system/DesktopRequests.h>
#include <platform/Sync.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <toolkit/ForeignName.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static void tell (const String& message)    { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

File findFreeFolder (const File& wanted)    { return Utilities::getUniqueOutputFolderName (wanted.getFullPathName()); }

bool placeFiles (std::vector<CopyInfo>& files, const File& folder)
{
    for (auto& file : files)
        if (const auto name = file.copyTo; ! file.moveInto (folder))
        {
            tell ("This project has a file that would not lie in its folder: " + name + "\n\nNothing was copied.");
            return false;
        }

    return true;
}

File findInstalledProject (const ProjectInfo& project)
{
    // The File without a path stands for both a project that names no file and one whose file
    // isn't installed.
    const auto file = project.fileName.isNotEmpty()
                          ? findBelow (File (project.packagePath), project.extractLocation + "/" + project.fileName) : File();
    return file.existsAsFile() ? file : File();
}

bool makeCollected (const File& folder)
{
    const desktop::StrangersFiles named;
    // Parent folders are made as well, and a folder that exists already counts as success.
    const auto made = folder.createDirectory();

    if (made.failed())
        tell (desktop::foldersFromElsewhere::withReason (folder.getFullPathName() + " can't be made, so nothing was copied: "
                                                             + made.getErrorMessage(), folder));

    return made.wasOk();
}

bool collectFromContainer (const TzProject& package, const ProjectInfo& project, const File& location)
{
    auto files = project.PopulateFileInfo (false);
    const auto folder = findFreeFolder (location.getChildFile (Utilities::asVisibleName (package.id)));
    // Each step runs only if the one before it succeeded: no folder is made for files that can't
    // be placed, and nothing is copied without a folder.
    return placeFiles (files, folder) && makeCollected (folder) && std::make_shared<SourceCopyingThread> (files, true)->runInWindow();
}

//---- Templates

static String withoutFolders (const String& path, const String& folders)
{
    // With the folders "T/HD", "T/HD/a.mov" becomes "a.mov". The slash in the test keeps
    // "T/HD2/a.mov" whole.
    return folders.isNotEmpty() && path.startsWith (folders + "/") ? path.substring (folders.length() + 1) : path;
}

File findWithUsersWork (const ProjectInfo& project)
{
    // For an installed T/HD/a.aep, above is T/a.aep. A link there only leads back to a project, so
    // just a real file inside the package can count as the user's saved work. If nothing is
    // installed, the result has no path, whatever lies above.
    const auto installed = findInstalledProject (project), above = installed.getParentDirectory().getSiblingFile (installed.getFileName());
    const bool isSaved = above.existsAsFile() && ! above.isSymbolicLink() && above.isAChildOf (File (project.packagePath))
                      && (mayBeAddedByUser (above) || isExchangedByUser (above));    // not another project of the template
    return installed != File() && isSaved ? above : installed;
}

// Media of other resolutions are used by this one too, and then come into its folder.
static std::vector<CopyInfo> arrangeFiles (const ProjectInfo& project)
{
    auto files = project.PopulateFileInfo (false);
    // The first file sets the folder that all the others are measured against, so the order from
    // PopulateFileInfo matters.
    const auto folders = files.empty() ? String() : files.front().location;

    for (auto& file : files)
    {
        // With "T/HD" as the folder, T/SD/a.mov from T/SD becomes T/HD/a.mov here and a.mov after
        // the next step. In a Motion project, a file from T/SD/Media ends up as Media/a.mov. Fonts
        // keep their own folder.
        if (folders.isNotEmpty() && ! file.copyTo.contains (folders) && ! file.copyTo.contains ("Fonts"))
        {
            const bool isMedia = project.projectType == ProjectInfo::motion && file.location.endsWith ("/Media");
            file.copyTo = folders + (isMedia ? "/Media/" : "/") + withoutFolders (file.copyTo, file.location);
        }

        file.copyTo = withoutFolders (file.copyTo, folders);

        // What isn't installed is to be read from the disc. An installed project file is taken
        // from where the user last saved it, so his changes are collected too.
        if (! findBelow (File (project.packagePath), file.location + "/" + file.fileName).existsAsFile())
            file.location = placeOnTemplatesDisc (file);
        else if (file.isProject)
            file.location = findWithUsersWork (project).getParentDirectory().getRelativePathFrom (File (project.packagePath));
    }

    return files;
}

// The user can have put films of his own into the template's project. Those that lie with the template come along, and he is asked first.
// The others stay in his folders: which these are.
static juce::StringArray addMediaOfUser (std::vector<CopyInfo>& files, const ProjectInfo& project)
{
    const File package (project.packagePath);
    std::set<File> known;
    std::set<String> names;

    // Two records of what is collected already: full paths, to recognise a film the template
    // brought itself, and names in lower case, because many drives don't tell "A.mov" from
    // "a.mov".
    for (const auto& file : files)
    {
        const auto name = file.copyTo.fromLastOccurrenceOf ("/", false, false);
        known.insert (file.copyFrom == project.packagePath ? findBelow (package, file.location + "/" + name) : File (file.copyFrom));
        names.insert (name.toLowerCase());
    }

    juce::StringArray others;

    // The insertion below goes behind the first file, so there has to be one.
    if (files.empty())
        return others;

    // A name is claimed only when the other tests have passed, as the insertion stands last. If
    // the project uses clip.mov and Clip.mov from two folders of the package, the first is copied
    // and the second is reported as left out. For Films/own.mov the location becomes "Films/", the
    // relative path without its last seven characters.
    for (const auto& media : HostProjects::findMedia (findWithUsersWork (project)))
        if (const auto name = media.getFileName(); known.contains (media) || HostProjects::isOfFormerHome (media, package))
            continue;
        else if (Utilities::liesWithin (media, package) && ForeignName (name).isUsable() && names.insert (name.toLowerCase()).second)
            files.insert (files.begin() + 1, { .copyFrom = project.packagePath,    // the question comes before those for discs
                                               .copyTo = (project.projectType == ProjectInfo::motion ? "Media/" : "") + name,
                                               .location = media.getRelativePathFrom (package).dropLastCharacters (name.length()) });
        else
            others.add (media.getFullPathName());

    return others;
}

// Templates choose the name, and the user can have a folder of that name: programs would run or read what comes among his own files. An
// earlier collection has a link to its project, or a folder with one. Beside that he can keep documents.
static bool isOfCollections (const File& folder)
{
    // Hidden files are ignored, so what the Finder leaves behind doesn't make a folder look used.
    // Projects are looked for in the entries and one level below, no deeper. An empty folder
    // passes; any other needs a collected project and must have no file at its top that isn't
    // called like a document.
    const auto there = folder.findChildFiles (File::findFilesAndDirectories | File::ignoreHiddenFiles, false);
    const auto isCollected = [] (const File& entry)
    {
        const auto below = entry.isDirectory() ? entry.findChildFiles (File::findFiles, false) : juce::Array<File>();
        return (entry.isSymbolicLink() && HostProjects::isProject (entry)) || std::ranges::any_of (below, HostProjects::isProject);
    };
    const auto isProgram = [] (const File& entry) { return ! entry.isDirectory() && ! desktop::isCalledLikeDocument (entry); };
    return there.isEmpty() || (std::ranges::any_of (there, isCollected) && std::ranges::none_of (there, isProgram));
}

// A colleague may have collected the same template there. A link of that name can have come with an archive, and lead to the user's files.
static File findOpenFolder (const File& wanted)
{
    auto folder = wanted;

    // The names tried are T, T_1, T_2 and so on, each made from the wanted one. Links are tested
    // by themselves, because exists() is false for one whose target is gone. A name that isn't
    // taken ends the search.
    for (int i = 1; folder.isSymbolicLink() || (folder.exists() && (! canBeWrittenTo (folder) || ! isOfCollections (folder))); ++i)
        folder = wanted.getSiblingFile (wanted.getFileName() + "_" + String (i));

    return folder;
}

TemplateCollection::Result TemplateCollection::collect (const ProjectInfo& project, const File& location) const
{
    if (movies == installedForRate)
        return prepareInstalled (project);

    // For "T/HD" the top folder is "T", and the resolution gets a folder of its own inside it.
    // Without a top folder, the resolution's folder goes straight into the chosen location.
    const auto top = Utilities::asVisibleName (project.extractLocation.upToFirstOccurrenceOf ("/", false, false));
    const auto ofTemplate = top.isNotEmpty() ? findOpenFolder (location.getChildFile (top)) : location;
    const auto resolution = getSrcResfromFileName (project.name, ResolutionForm::asFolder);
    auto files = arrangeFiles (project);
    // This needs the names that arrangeFiles has settled, and must come before placeFiles, so that
    // the user's films get targets as well.
    auto leftOut = addMediaOfUser (files, project);
    const auto folder = findFreeFolder (ofTemplate.getChildFile (Utilities::asVisibleName (resolution)));    // a colleague may collect, too
    constexpr int mostNamed = 20;

    if (! placeFiles (files, folder) || ! makeCollected (folder))
        return failed;

    std::shared_ptr<SourceCopyingThread> copies;

    if (movies == copiedForRate)
        copies = std::make_shared<CopyingPartWithProgressThread> (files, String (GetFpsSelected (project.name)), true);
    else
        copies = std::make_shared<SourceCopyingThread> (files, false);

    // False doesn't end the work here: if the project file itself was copied, it is still adapted
    // and linked below, and only the result says failed.
    const bool isComplete = copies->runInWindow();

    const auto ofHost = std::find_if (files.begin(), files.end(), [] (auto& file) { return file.isProject; });

    if (const auto copy = ofHost != files.end() ? ofHost->getTarget() : File(); copies->hasMade (copy))
    {
        const auto installed = findWithUsersWork (project);    // else it came from the disc
        // On a stick the change counts only once it is written through; elsewhere nothing more is
        // needed. It is asked last, after the project has been rewritten.
        const auto isOnDrive = [&] { return ! desktop::isOnStick (copy) || desktop::sync (copy.getParentDirectory()); };

        // A project from the disc has no installed file to compare with, so it is updated from the
        // copy alone. An installed one is followed from its old place, with the user's left-out
        // media taken into account.
        if (copy.hasFileExtension ("prproj")
             && ! ((installed == File() ? HostProjects::UpdateProjectFileForAdobePremiere (copy)
                                        : HostProjects::followCollected (copy, installed, File (project.packagePath), leftOut))
                   && isOnDrive()))
            tell (copy.getFullPathName() + " can't be written. It still names its media where they were made.");

        if (! leftOut.isEmpty())
            tell (copy.getFileName() + " also shows these files, which weren't copied:\n" + firstLines (leftOut, mostNamed));

        if (makesLink)    // that of an earlier collection still leads to the user's work
            finish (copy, ofTemplate.getChildFile (Utilities::asVisibleName (copy.getFileName())).getNonexistentSibling(), isComplete);
    }

    return isComplete ? finished : failed;
}

void TemplateCollection::finish (const File& project, const File& link, bool isComplete) const
{
    // The question is put only after a complete copy, and not at all when this is one collection
    // of many.
    const bool showsIt = isComplete && ! isOneOfMany && showRenderCompleteDialog ("Successfully Completed", "Reveal in Finder");

    if (HostProjects::isProject (project))    // a script would be run with what the user may have in that folder
        CocoaK3Utils::CreateAlias (project.getFullPathName(), link.getParentDirectory().getFullPathName(), link.getFileName());

    if (showsIt)    // many sticks take no links
        CocoaK3Utils::OpenFileInFinder ((link.exists() ? link : project).getFullPathName());
}

TemplateCollection::Result TemplateCollection::prepareInstalled (const ProjectInfo& project) const
{
    static const String becomesCopy = " The Korvane will automatically default to \"Make new copy of source animations\".";
    auto files = project.PopulateFileInfo (false);

    // All files are looked for before one is touched. Those whose copyFrom isn't a folder are
    // passed over. movesToCopies, unlike failed, tells the caller to go on with copies instead.
    for (const auto& file : files)
        if (File (file.copyFrom).isDirectory()
             && ! findBelow (File (file.copyFrom),
                             file.location + "/" + file.copyTo.fromLastOccurrenceOf ("/", false, false)).existsAsFile())
        {
            tell ("You do not have the full source installed." + becomesCopy
                  + " Clicking on prepare will require you to insert the appropriate product DVDs "
                  "as prompted to complete this collect operation.");
            return movesToCopies;
        }

    // The package's own folder is the target here, so the movies are prepared in place and no new
    // folder is made.
    if (! placeFiles (files, File (project.packagePath)))
        return failed;

    const auto thread = std::make_shared<CopyingPartWithProgressThread> (files, String (GetFpsSelected (project.name)), false);
    const bool isComplete = thread->runInWindow();

    // The code is read after the window has closed, which is why the thread is held here. It comes
    // before isComplete, since movies that can't be changed lead to copies and not to a plain
    // failure. Any code but prepared and notWritable is reported as movies in use.
    if (thread->resultCode != CopyingPartWithProgressThread::prepared)
    {
        tell ((thread->resultCode == CopyingPartWithProgressThread::notWritable ? "There is no write permission for the movie files."
                                                                               : "There is somebody using these the movie files.")
                                                                                   + becomesCopy);
        return movesToCopies;
    }

    // Shows the version with the user's work, if there is one, and not the project as installed.
    if (isComplete && showRenderCompleteDialog ("Successfully Completed", "Reveal in Finder"))
        CocoaK3Utils::OpenFileInFinder (findWithUsersWork (project).getFullPathName());

    return isComplete ? finished : failed;
}
