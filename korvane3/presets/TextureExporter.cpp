/*
 * Packs a picture as a texture or pattern package and enters it in the library's list. A free
 * place under "My" is chosen first, then the name to show, then ExportAsTzX fills a PackageWriter
 * and writes it; enter() adds the result to the list. An empty id stands for failure along the
 * whole way and becomes an empty File at the end. addToLibrary does this on the calling thread,
 * while ImportTextureThread runs the export on its own thread and shares an atomic progress value
 * with the timer that feeds the window.
 */
#include <korvane3/presets/TextureExporter.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/state/SavePresetLogin.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/PresetUtilities.h>
#include <kit/ProgramFolders.h>
#include <motionstage/packages/TexturePackage.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;
using juce::String;

String TextureExporter::getAuthor()    { return KvUserPreferences::getInstance()->general().designedBy; }

String TextureExporter::ExportAsTzX (const File& picture, const File& package, std::atomic<double>& progress, const File& preview,
                                     const String& name) const
{
    progress = 0;
    PackageWriter writer;
    const TexturePackage contents { .displayName = name.isNotEmpty() ? name : package.getFileNameWithoutExtension(),
                                    .keyWords = keyWords, .comments = comments,
                                    .preEncoded = preEncoded, .settingsPreview = preview,
                                    .onProgress = [&] (double done) { progress = done; } };

    if (! contents.fill (writer, picture))
        return {};

    // The mark belongs to what the writer holds, so it has to be added before write() puts the
    // package on the disk.
    if (SavePresetLogin::getInstance().isLoggedIn())
        writer.addAuthorsMark();

    progress = 0.85;

    if (! writer.write (package))
        return {};

    // The record only tells whose it is, when it is shared.
    if (! UpdateTzXToDB (package.getFileName(), writer.getUniqueId(), author))
        juce::Logger::writeToLog ("The catalog has no record of " + package.getFullPathName());

    // Also reached without a record: the package is whole by then, so the failure is logged and
    // the id still counts as success.
    progress = 1;
    return writer.getUniqueId();
}

bool TextureExporter::UpdateTzXToDB (const String& fileName, const String& uniqueId, const String& author)
{
    using namespace NewKorvaneDB;
    // The kind follows from the file's ending, whatever its case: "Oak.tzTexture" becomes
    // "tztexture", and any other name "tzpattern". "Local" says that the package has not been
    // shared.
    return UpdatePresetInfo ({ { Column_Id, uniqueId }, { Column_Name, fileName }, { Column_author, author }, { Column_type1, "Local" },
                               { Column_type2, fileName.endsWithIgnoreCase ("tztexture") ? "tztexture" : "tzpattern" },
                               { Column_status, "0" } }, false);
}

// None while the library's drive is away: what is put into the empty folder of a drive is hidden once that is back.
static File placeFor (const EffectSaveInfo& picture, LibraryHandler& library)
{
    const auto folder = library.getFolder();

    if (Utilities::isOnMissingDrive (folder))
        return {};

    // The writable folder is asked for once, when the lambda is made, so that every further try
    // lands in the same one.
    const auto placeOf = [&, own = writableInLibrary (folder.getChildFile ("My"))] (const String& name)
    {
        return PresetUtilities::newPackageFor (own, name, library.getExtension());
    };

    // Texts that are open go by the file, and may miss one of that name which the user has deleted.
    constexpr int longest = 40;             // or the number would be cut off
    auto package = placeOf (picture.name);

    // The list can still know a file that has gone from the disk. If "Wall" is listed, "Wall 2" is
    // tried, then "Wall 3", until the list has no id for the path.
    for (int number = 2; library.GetUniqueIdForFile (package.getFullPathName()).isNotEmpty(); ++number)
        package = placeOf (picture.name.substring (0, longest) + " " + String (number));

    return package;
}

// The name that the user typed, unless another texture has it. A renamed texture's file keeps its old name, so that may differ.
static String nameFor (const EffectSaveInfo& picture, const File& package, const LibraryHandler& library)
{
    // An empty File means that nobody has the name. Otherwise the file's own name is shown, which
    // is already distinct.
    const auto other = PresetUtilities::findByShownName (library.getFolder().getChildFile ("My"), picture.name, library.getExtension());
    return other == File() ? picture.name : package.getFileNameWithoutExtension();
}

static File enter (const File& package, const String& uniqueId, LibraryHandler& library)
{
    if (uniqueId.isEmpty())
        return {};

    library.AddInfoItem ({ package.getFullPathName(), kMyContent, uniqueId });
    return package;
}

File TextureExporter::addToLibrary (const EffectSaveInfo& picture, LibraryHandler& library)
{
    std::atomic<double> progress;
    const auto package = placeFor (picture, library);
    const TextureExporter exporter (picture.keywords, picture.comments);
    return enter (package, exporter.ExportAsTzX (picture.path, package, progress, {}, nameFor (picture, package, library)), library);
}

//---- Behind a window

ImportTextureThread::ImportTextureThread (const EffectSaveInfo& info, bool preEncoded, const File& preview)
    : KvThread (" "), picture (info), previewPath (preview), exporter (info.keywords, info.comments)
{
    exporter.preEncoded = preEncoded;
}

void ImportTextureThread::run()
{
    const desktop::CallLimit limit (desktop::CallLimit::whileUserWaits);
    const desktop::StrangersFiles brought;
    uniqueId = exporter.ExportAsTzX (picture.path, packagePath, progress, previewPath, shownName);
}

// The timer runs only between startTimer and stopTimer in importInto, while the window that
// progressWindow points to still exists.
void ImportTextureThread::timerCallback()    { progressWindow->setProgress (progress, 0); }

File ImportTextureThread::importInto (LibraryHandler& library)
{
    // Both are set before the thread starts, because run() reads them without a lock.
    packagePath = placeFor (picture, library);
    shownName = nameFor (picture, packagePath, library);
    TzThreadWithProgressWindow window (ProgressWindow, false);
    progressWindow = &window;
    window.setThread (this);
    window.setLeftMessage (picture.name, 0);
    startTimer (100);
    window.runThread();
    stopTimer();
    // The thread writes uniqueId last, so it must have ended before the id is read here.
    waitForThreadToExit (-1);

    if (uniqueId.isEmpty())
        Utilities::showErrorMessageDialog (TzDialogError,
                                           desktop::foldersFromElsewhere::withReason (
                                               "'" + picture.path.getFileName()
                                                   + "' could not be added to the library. "
                                                     "It is no picture that can be read, or the library's folder can't be written to.",
                                               packagePath.getParentDirectory()));

    return enter (packagePath, uniqueId, library);
}
