/*
 * Keeps draft files in one list behind a mutex; clearFiles empties it as it deletes them, and the
 * ProgramStep below hands that function over with releaseItems.
 */
#include <korvane3/presets/DraftPresetMonitor.h>
#include <korvane3/frame/ProgramStep.h>

static std::mutex lock;
static std::vector<juce::File> drafts;

void DraftPresetMonitor::AddFiles (const juce::File& draft)
{
    const std::scoped_lock locked (lock);
    drafts.push_back (draft);
}

void DraftPresetMonitor::clearFiles()
{
    const std::scoped_lock locked (lock);

    for (const auto& draft : std::exchange (drafts, {}))
        draft.deleteFile();
}

static const ProgramStep ending { ProgramStep::releaseItems, DraftPresetMonitor::clearFiles };
