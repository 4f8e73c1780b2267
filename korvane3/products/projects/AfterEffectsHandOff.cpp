/*
 * Hands a project or an element's media to After Effects by way of text files in the skin's
 * folder. send() copies the files into a folder of their own, checks the paths, has describe()
 * turn them into lines and passes these to start(). sendTemplate() skips the copying and passes
 * the path of the installed project. start() writes the data file, an AppleScript and the script
 * for the host, then opens that script in the host. The steps are chained, so the first one that
 * fails ends the hand-off.
 */
#include <korvane3/products/projects/AfterEffectsHandOff.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/kit/ExternalEditor.h>
#include <korvane3/products/projects/ProjectCollection.h>
#include <korvane3/products/projects/ProjectFilesCopy.h>
#include <kit/ProgramFolders.h>
#include <kit/files/ForeignFileNames.h>
#include <kit/files/MissingDrive.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;
using juce::StringArray;

static File shared (const char* name)       { return File (Utilities::getSkinSpecificFolder()).getChildFile (name); }
// Returns false so that a failing step can tell the user and end its chain in one expression.
static bool tell (const String& message)    { Utilities::showErrorMessageDialog (TzDialogNotification, message); return false; }

// Inside quotation marks, for both scripts
static String escaped (const String& text)
{
    // Backslashes have to come first: a quotation mark becomes a backslash and a mark, and a later
    // pass over backslashes would double the new one and so end the string early.
    return text.replace ("\\", "\\\\").replace ("\"", "\\\"").replace ("\n", "\\n").replace ("\r", "\\r");
}

// Turns the exception of replaceFile() into a message and false, so that callers can chain it with
// &&. The system's own text goes to the log.
static bool write (const File& file, const String& text)
{
    try
    {
        desktop::replaceFile (file, text.toStdString());
        return true;
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        return tell (file.getFullPathName() + " can't be written.");
    }
}

bool openInHost (const String& application, const File& project)
{
    // A bare name or an empty setting isn't put to mayStart(); it falls through to the messages
    // below, where an empty one gets its own text.
    if (File::isAbsolutePath (application) && ! mayStart (File (application)))
        return false;

    const auto name = application.fromLastOccurrenceOf ("/", false, false);
    return (File::isAbsolutePath (application) && desktop::openWith (File (application), project))
           || tell (name.isEmpty() ? "No application is set up for " + project.getFileName() + "."
                                   : name + " can't be started with " + project.getFileName() + ".");
}

//---- Data file

// It has no quotes: a line break, or a comma among several, would shift what the script reads.
static bool canBeTold (const StringArray& names, bool areListed)
{
    // A single path may have a comma, as it fills its line alone: "a,b.aep" passes unlisted and is
    // refused in a list.
    for (const auto& name : names)
        if (name.containsAnyOf ("\r\n") || (areListed && name.containsChar (',')))
            return tell ("After Effects can't be told of a file with a comma or a line break in its path:\n\n" + name);

    return true;
}

static bool isOneOf (const String& name, std::initializer_list<const char*> names)
{
    return std::any_of (names.begin(), names.end(), [&] (auto* known) { return name.equalsIgnoreCase (known); });
}

// Behind the two lines that all have
static String describe (const ProjectInfo& project, const SendToAfterEffects& files, const ElementForHost* element,
                        const StringArray& proxies)
{
    const bool isOfElement = isOneOf (project.name, { "Animation Source", "Low", "Medium", "High" });
    const bool isOfFigure = isOfElement && element == nullptr && project.name != "Animation Source";    // told without a project, too
    // Written as "1" or "0"; without an element it is "0".
    const String hasEntryAndExit ((int) (element != nullptr && element->hasEntryAndExit));
    // The list ends in a comma even with one name, "a.jpg,", while an empty list stays empty.
    const auto others = files.otherFileNames.isEmpty() ? String() : files.otherFileNames.joinIntoString (",") + ",";
    const auto asLines = [] (const StringArray& lines) { return lines.joinIntoString ("\n") + "\n"; };

    // The form for a project file starts with "1" and has the project's path in its fourth line.
    // Three empty lines keep the place of fields that only the other form fills, then come the
    // movies, or the other files for "After Effects Source".
    if (isOfFigure || (project.fileName.isNotEmpty() && (isOfElement || project.name == "After Effects Source")))
        return asLines ({ "1", "0", hasEntryAndExit, files.aepFileName, "", "", "" })
             + (isOfElement ? files.movieFileNames.joinIntoString (",") + "\n" : others);    // the script expects no line end there

    // The data file then holds no more than the two lines that start() puts in front.
    if (! isOfElement || element == nullptr)
        return {};

    // The form for an element's own media starts with "0". Lines are told apart by position alone,
    // so an empty list still has to give an empty line.
    StringArray lines { "0", String (element->matteKind), hasEntryAndExit, files.movieFileNames.joinIntoString (","),
                        proxies.joinIntoString (","),
                        element->sources.joinIntoString (",") };

    // Without mattes the line is left out altogether and the other files move up by one; a list
    // that is there but empty gives an empty line.
    if (element->mattes)
        lines.add (element->mattes->joinIntoString (","));

    lines.add (others);
    return asLines (lines);
}

//---- Hand-off

int getNumSelectedInBrowser()
{
    // Without a view, or with nothing selected in it, the count is still 1.
    auto* shown = getItemsInView();
    return shown != nullptr ? std::max (1, shown->getNumSelectedItems()) : 1;
}

// The host takes percent signs in a path for escapes: a clip called "%2E%2E%2F..." would lead to another file.
static String withoutEscapes (const String& paths)    { return paths.replace ("%", "%25"); }

bool AfterEffectsHandOff::start (const String& lines, const char* scriptName) const
{
    const auto script = shared (scriptName), dataFile = shared ("AfxCsv.txt");
    const auto host = KvUserPreferences::getInstance()->general().afterEffectsPath;
    auto text = script.loadFileAsString();
    const String runScript = isOfTemplate ? "DoScriptFile  \"" : "DoScriptFile \"";    // templates have always had a second blank there

    // Each hand-off puts such a line in front of the script, so the old one is cut off first;
    // otherwise they would pile up with every start.
    if (text.startsWithIgnoreCase ("var dataPath"))    // of an earlier hand-off
        text = text.fromFirstOccurrenceOf ("\n", false, false);

    // If the script is missing or has nothing behind its first line, the text comes from the copy
    // in the program's "Shared" folder.
    if (text.isEmpty())
        text = Utilities::getCurrentWorkingDirectory().getChildFile ("Shared").getChildFile (scriptName).loadFileAsString();

    // With three items selected and a new project wanted, the file begins with the lines "3" and
    // "1". It is written before the host is opened, since the script reads it there.
    return write (dataFile, String (numSelected) + "\n" + String ((int) opensNewProject) + "\n" + withoutEscapes (lines))
           && write (shared ("SendtoAE7.scpt"),
                     "tell application \"" + escaped (File::createFileWithoutCheckingPath (host).getFileNameWithoutExtension()) + "\"\n"
                                                + runScript + escaped (script.getFullPathName().replaceCharacter ('/', ':'))
                                                + "\" as alias\nend tell\n")
           && write (script, "var dataPath = \"" + escaped (withoutEscapes (dataFile.getFullPathName())) + "\";\n" + text)
           && openInHost (host, script);
}

bool AfterEffectsHandOff::send (const TzProject& package, const ProjectInfo& project, const File& location) const
{
    if (! write (shared ("AfxCsv.txt"), {}))    // whoever reads it after a failure finds nothing
        return false;

    if (! desktop::isFolder (location))
        return tell (Utilities::tellFolderAway (location));

    auto files = project.PopulateFileInfo (false);
    // The files get their places in this folder before the folder is made and the copying starts,
    // so a failure up to there leaves no copies.
    const auto folder = findFreeFolder (location.getChildFile (Utilities::asVisibleName (package.id)));

    if (! placeFiles (files, folder) || ! makeCollected (folder))
        return false;

    const auto copies = std::make_shared<SendToAfterEffects> (files);
    const bool isComplete = copies->runInWindow();

    // Comes before the test for completeness, so that a cancelled copy or one with everything
    // skipped leaves no empty folder behind.
    if (folder.getNumberOfChildFiles (File::findFilesAndDirectories) == 0)
        folder.deleteFile();

    if (! isComplete)
        return false;

    // Skipping some files is no obstacle; the hand-off ends here only if nothing at all is left to
    // open.
    if (copies->hasSkipped() && copies->aepFileName.isEmpty() && copies->movieFileNames.isEmpty() && copies->otherFileNames.isEmpty())
        return tell ("After Effects wasn't started, as you have skipped all files of " + project.name + ".");

    StringArray proxies;

    // One proxy for each copied movie, in the same order, so that the third entry in one line
    // belongs to the third in the other.
    if (element && element->getProxy != nullptr)
        for (const auto& movie : copies->movieFileNames)
            proxies.add (element->getProxy (File (movie)));

    // The project's path has a line of its own and may contain a comma. The others are joined with
    // commas, where one in a name would look like two files.
    for (const auto& [names, areListed] : { std::pair (StringArray (copies->aepFileName), false), { copies->movieFileNames, true },
                                            { copies->otherFileNames, true },
                                            { proxies, true }, { element ? element->sources : StringArray(), true } })
        if (! canBeTold (names, areListed))
            return false;

    return start (describe (project, *copies, element ? &*element : nullptr, proxies), "SAEXT.jsx");
}

bool AfterEffectsHandOff::sendTemplate (const ProjectInfo& project) const
{
    const auto file = findWithUsersWork (project);
    // The data file is emptied first, as in send(). An empty File stands for a template that
    // wasn't found and leads to the message. The path is the single line behind the common two, so
    // a comma in it does no harm.
    return write (shared ("AfxCsv.txt"), {})
           && (file != File() || tell ("This feature requires you to install the full Source Content of "
                                       + File (project.packagePath).getFileName()))
           && canBeTold (file.getFullPathName(), false)
           && start (file.getFullPathName() + "\n", "SAEXT_TP.jsx");
}
