/*
 * A command starts a background thread that downloads a signed list, compares the names in it with
 * the files in the product folders and hands the result to the message thread. There the user gets
 * a message or a question. What is to be fetched becomes an XML script in the hotfix folder, and
 * the updates manager is started once that script is written. lastCheck holds the one check, so a
 * second command is ignored while its thread runs.
 */
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/manager/ThumbnailCheck.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <kit/system/DesktopRequests.h>
#include <kit/system/UpdateFiles.h>
#include <kit/web/WebLinks.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/SignedList.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static int tell (const String& message, Utilities::ButtonsType buttons = Utilities::kButtonsOK)
{
    return Utilities::showErrorMessageDialog (TzDialogNotification, message, buttons);
}

TpkCheckingThread::TpkCheckingThread (const String& addressOfList) : Thread ("TPKDownload"), address (addressOfList) {}
// -1 waits without limit, as run() uses members of this object until it returns. So this can block
// for as long as the download takes.
TpkCheckingThread::~TpkCheckingThread()    { stopThread (-1); }

// Attributes are read by position: the first is the number of files, the second their names. A
// line with the number 5 but three names, of which one isn't on disk, adds 5 to total and 1 to
// count. A negative number counts as 0.
TpkCheckingThread::Missing TpkCheckingThread::findMissing (const juce::XmlElement& list, const File& productFolders)
{
    Missing missing;

    for (const auto* line : list.getChildIterator())
    {
        const auto folder = line->getTagName();
        const int count = juce::jmax (0, line->getAttributeValue (0).getIntValue());
        auto names = juce::StringArray::fromTokens (line->getAttributeValue (1), ",", {});
        names.trim();
        missing.total += count;

        // Both names must pass isDiscId() before they become a path, as getChildFile() would also
        // follow ".." or an absolute path.
        for (int i = 0; i < juce::jmin (count, names.size()); ++i)
            if (isDiscId (folder) && isDiscId (names[i]) && ! productFolders.getChildFile (folder).getChildFile (names[i]).existsAsFile())
            {
                ++missing.count;
                missing.folders[folder + "/" + names[i]] = folder;
            }
    }

    return missing;
}

void TpkCheckingThread::run()
{
    const auto list = desktop::SignedList::read (CocoaK3Utils::GetContentsOfURL (address), desktop::SignedList::thumbnails);
    // An unreadable list gives nullopt, which report() tells apart from a list of which nothing is
    // missing.
    const auto missing = list != nullptr ? std::optional (findMissing (*list, File (Utilities::getProductSpecificFolder()))) : std::nullopt;

    // The check may be destroyed before the message arrives. Then the weak reference is null and
    // the result is dropped.
    if (! threadShouldExit())
        juce::MessageManager::callAsync ([self = juce::WeakReference<TpkCheckingThread> (this), missing]
        {
            if (self != nullptr)
                self->report (missing);
        });
}

void TpkCheckingThread::report (const std::optional<Missing>& missing) const
{
    // With notifyOnCorruptBatchImage off, the || ends before the question, and the request goes
    // out unasked. Otherwise only the answer 1 sends it.
    if (! missing)
        tell ("The list of thumbnails could not be read. Please check your Internet connection, or try again after some time.");
    else if (missing->count == 0)
        Utilities::tellSuccess ("Scan Complete. No errors found.");
    else if (! KvUserPreferences::getInstance()->general().notifyOnCorruptBatchImage
              || tell ("The Korvane has detected " + String (missing->count) + " of " + String (missing->total)
                        + " Thumbnail files either missing or corrupt. Would you like to download and restore these files?",
                        Utilities::kButtonsOKCancel) == 1)
    {
        if (! ConnectTofetchwarden (missing->folders))
            tell ("The updates manager could not be started.");
    }
}

//---- The request: a script that the updates manager finds and runs

static String escaped (const String& text)
{
    // The ampersand must come first, or "<" would end up as "&amp;lt;".
    return text.replace ("&", "&amp;").replace ("<", "&lt;").replace (">", "&gt;").replace ("\"", "&quot;").replace ("'", "&apos;");
}

static String describe (const String& path, const String& folder)
{
    return "<item name=\"" + escaped (path.fromLastOccurrenceOf ("/", false, false))
         + "\" url= \"2\" size = \"-1\" destLocation=\"3\" operation=\"9\""
            " fromFolder= \"" + escaped (folder) + "\" toFolder= \"" + escaped (folder) + "\"/>\r\n";
}

bool ConnectTofetchwarden (const std::map<String, String>& foldersByFile)
{
    const auto scripts = UpdateFiles::hotFixFolder();
    auto script = scripts.getChildFile ("Fix/Run.xml");

    // With Fix/Run.xml and Fix1/Run.xml there, this one becomes Fix2/Run.xml.
    for (int i = 1; script.exists(); ++i)    // one that waits stays
        script = scripts.getChildFile ("Fix" + String (i) + "/Run.xml");

    String text ("<items>\r\n");

    for (const auto& [path, folder] : foldersByFile)
        text << describe (path, folder);

    try
    {
        script.getParentDirectory().createDirectory();
        desktop::replaceFile (script, (text + "</items>").toStdString());
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        return false;
    }

    const auto manager = desktop::Programs::file (desktop::Program::updates);
    // True only means that the manager was started, not that the files have come. On false the
    // script may still be there.
    return manager.existsAsFile() && desktop::Programs::start (manager, { "TPKDownload" }, manager.getParentDirectory());
}

//---- The command

static std::unique_ptr<TpkCheckingThread> lastCheck;
// The reset waits for the thread, so it has ended when this step is over.
static const ProgramStep stop { ProgramStep::stopWork, [] { lastCheck.reset(); } };

static void checkThumbnailPacks()
{
    if (lastCheck != nullptr && lastCheck->isThreadRunning())
        return;

    const auto& links = *KvPathsManager::getInstance();
    lastCheck = std::make_unique<TpkCheckingThread> (links.KorvaneUpdatesURL + links.TpkXmlFileName);
    lastCheck->startThread();
}

static const EventActions actions { { Event::checkThumbnailPacks, checkThumbnailPacks } };
