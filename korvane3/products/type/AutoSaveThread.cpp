/*
 * Writes time-stamped drafts of the edited text from a background thread. A request saves at once
 * and starts a timer; requests made while it runs just set a flag, which the timer turns into the
 * next save. Each save waits for the previous write, then fills the fields that the writer reads,
 * so the two threads don't touch them together.
 */
#include <korvane3/products/type/AutoSaveThread.h>
#include <korvane3/presets/DraftPresetMonitor.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/type/TextSettings.h>
#include <platform/desktop/Answers.h>
#include <qffcodec/PackageWriter.h>

using juce::String;

void AutoSaveThread::UpdateThread (LettrifySettings* edited, const juce::File& path)
{
    if (hasChanges)
        save();

    stopTimer();
    settings = edited;
    draftPath = path;
}

void AutoSaveThread::requestSave()
{
    constexpr int interval = 30000;
    hasChanges = settings != nullptr;

    if (! hasChanges || isTimerRunning())
        return;

    save();
    startTimer (interval);
}

void AutoSaveThread::timerCallback()
{
    stopTimer();

    // A change after 5 seconds is saved here at 30, and the timer starts again. Without one it
    // stays off, and the next change is saved at once.
    if (hasChanges)
        requestSave();
}

void AutoSaveThread::save()
{
    waitForThreadToExit (-1);
    hasChanges = false;

    const auto now = juce::Time::getCurrentTime();
    const auto stamp = "_" + String (now.getDayOfMonth()) + "_" + now.getMonthName (true) + "_" + String (now.getHoursInAmPmFormat()) + "h"
                     + String (now.getMinutes()) + "m" + String (now.getSeconds()) + "s";
    target = draftPath.getSiblingFile (draftPath.getFileNameWithoutExtension() + stamp + draftPath.getFileExtension())
                      .getNonexistentSibling();    // another text of this font may have been saved in this second
    preset = settings->getPreset();
    lettersFrom = settings->getOriginOfLetters();
    earlier = settings->draftFile;
    startThread();
}

void AutoSaveThread::run()
{
    const desktop::CallLimit limit (desktop::longestCallMs / 2);    // the window waits for the one before
    PackageWriter draft;
    draft.addDocument (gPresetXmlName, *preset);
    draft.info.setAttribute (originOfLetters, lettersFrom);

    if (! draft.write (target))
        return juce::Logger::writeToLog ("The draft " + target.getFullPathName() + " could not be written");

    // The older draft goes only when the new one is written, so a failed write leaves it in place.
    if (const auto old = std::exchange (*earlier, target); old != target)
        old.deleteFile();

    DraftPresetMonitor::AddFiles (target);
}
