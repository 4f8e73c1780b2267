// Carries out install jobs one after the other. A progress window runs it; started again after an error it repeats the job that failed,
// or goes on behind it. One object serves one install: the jobs belong to whoever made them, and tell what was completed.
#pragma once

#include <korvane3/catalog/install/InstallReport.h>
#include <korvane3/catalog/install/VolumeInstall.h>

class CatalogThread : public KvThread
{
public:
    using Jobs = std::vector<CatalogManagerData*>;

    CatalogThread();

    // Before the run. `installedBefore` is what an earlier run has done of the same volume, in megabytes.
    void populateDataList (const Jobs&, double installedBefore = 0);
    void setProgressBarHandler (TzThreadWithProgressWindow* window)    { report.setWindow (window); }    // not owned
    void setRange (juce::Range<double> ofUpperBar)                     { report.setRange (ofUpperBar); }
    void setKeepExistingFiles (bool keep)                              { options.keepExistingFiles = keep; }
    void goOn()                                                        { options.goesOn = true; }

    std::function<void()> onCompleted;    // a job. On the thread, while no other one runs

    void run() override;
    void skipToNext() override;
    void setProgress (double fraction) override                        { report.setProgress (fraction); }

    // Why the user stops it. What was copied stays in both cases: for a later run, or for the job that removes it.
    void SetIsPaused (bool is)     { paused = is; }
    void SetIsAborted (bool is)    { aborted = is; }

    // While the caller has it jobs wait, if not for ever: a drive can fall silent. Nothing: some are under way.
    static std::unique_lock<std::timed_mutex> holdUp();

    bool IsNetPathFound() const    { return ! locationLost; }
    bool isRefused() const         { return ! refused.isEmpty(); }    // what the user has under its names isn't its own
    const juce::String& getDoubtedDisc() const    { return doubtedDisc; }    // see VolumeInstall: it ended there
    juce::String getNotice() const { return report.getNotice(); }    // to tell after the run; may be empty

private:
    bool runJob (CatalogManagerData&);

    Jobs jobs;
    std::size_t current = 0;
    InstallReport report;
    InstallOptions options;
    std::atomic<bool> paused { false }, aborted { false };
    bool hasBegun = false, locationLost = false;
    juce::StringArray refused;    // volumes
    juce::String doubtedDisc;
};
