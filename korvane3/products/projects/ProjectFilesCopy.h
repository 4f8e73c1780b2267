// Works through the files of a project on a thread of its own, while a window shows how far it is and asks for discs.
#pragma once

#include <korvane3/batch/DrivesInUse.h>
#include <korvane3/batch/RenderProgressWindow.h>
#include <korvane3/catalog/packages/ProjectPackage.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/BegunJob.h>

// Where the disc has a source of templates that isn't installed.
inline juce::String placeOnTemplatesDisc (const CopyInfo& source)    { return "Sources/" + source.fileName; }

class CopyListThread : public KvThread, public DrivesInUse, public std::enable_shared_from_this<CopyListThread>
{
public:
    explicit CopyListThread (std::vector<CopyInfo>);

    ~CopyListThread() override                       { stopThread (-1); }

    // Message thread, by a shared pointer: after a cancel the thread may still wait for its drive. False: cancelled, or not all of it could
    // be done.
    bool runInWindow();

    void run() override;
    void skipToNext() override;                      // what the same disc has too
    bool hasSkipped() const                          { return ! skipped.empty(); }

protected:
    enum Outcome { done, failed, ended };            // the run goes on after a failure, which the user learns at its end
    virtual Outcome handle (const CopyInfo&) = 0;
    virtual void complete() {}                       // after the last one
    virtual bool isShown (const CopyInfo&) const     { return true; }    // and counted
    const std::vector<CopyInfo>& getItems() const    { return items; }

    // Pieces for them
    Outcome report (const juce::String& problem);
    Outcome reportMissing (const CopyInfo&);
    Outcome copy (const juce::File& source, const CopyInfo&, double share = 1);    // the bar's, which the rest of the record's work fills
    Outcome extract (const CopyInfo&);               // from its container
    Outcome askFor (const juce::String& discOrFolder, const juce::String& request);    // or pass over one that the user skipped
    Outcome askForDisc (const CopyInfo&, const juce::String& label);    // without which its files are missing
    Outcome copyFrom (const juce::File& disc, const CopyInfo&, double share = 1);  // asks first when it may be a drive of the user's
    bool mayTakeFrom (const juce::File& disc, const CopyInfo&) const;
    Outcome askWhoseFilesTheyAre (const CopyInfo&);  // on such a drive
    Outcome copyFromPackage (const juce::File& installed, const CopyInfo&, double share);    // asks first when the user has put it there
    Outcome copyClip (const juce::File&, const CopyInfo&, double share = 1);    // likewise, for one that the record names itself
    bool isKeptByUser (const juce::File& installed, const CopyInfo&);    // he has skipped it then
    void showPart (double fraction);

private:
    Outcome leaveOut (const juce::File& target);
    Outcome askWhetherToTake (const juce::StringArray& files, const juce::String& place, const juce::String& reason);

    const std::vector<CopyInfo> items;
    size_t currentIndex = 0;
    juce::String asked;                              // a disc, or the folder of a package
    std::set<juce::String> agreedTo, skipped;
    std::unique_ptr<KvRenderProgressWindow> progressWindow;
    juce::StringArray problems;
};

// Collects them: from a package's container, from this machine, or from discs. Their folder is new, and nothing is replaced there: whoever
// shares the place can give its name to an earlier collection, in which the user has worked since.
class SourceCopyingThread : public CopyListThread
{
public:
    SourceCopyingThread (std::vector<CopyInfo>, bool areFromContainer);
    ~SourceCopyingThread() override;

    void run() override;
    bool hasMade (const juce::File&) const;          // once it has ended

protected:
    Outcome handle (const CopyInfo&) override;
    void complete() override;
    Outcome copyLoose (const CopyInfo&, double share = 1);    // from the folder of an installed package

private:
    Outcome extractOrCopy (const CopyInfo&);

    const bool extractMode;
    desktop::MadeFiles made;
};

// Gathers what After Effects opens: only the project and artwork are copied, media stay where they are.
class SendToAfterEffects : public CopyListThread
{
public:
    using CopyListThread::CopyListThread;

    juce::String aepFileName;
    juce::StringArray movieFileNames, otherFileNames;

private:
    Outcome handle (const CopyInfo&) override;
    void sort (const juce::File&);
};

// Prepares the movies of a template for one frame rate, by patch files that are installed beside them: either the installed movies
// themselves, or copies.
class CopyingPartWithProgressThread : public SourceCopyingThread
{
public:
    CopyingPartWithProgressThread (std::vector<CopyInfo> files, const juce::String& rate, bool makesCopies)
        : SourceCopyingThread (std::move (files), false), headerTag (rate), copyThenPatch (makesCopies) {}

    enum ResultCode { prepared, notWritable = 2, inUse = 10 };
    std::atomic<ResultCode> resultCode { prepared };

private:
    Outcome handle (const CopyInfo&) override;
    bool isShown (const CopyInfo&) const override;
    Outcome CopyHeaderAndFooter (const juce::File& movie, const juce::File& patch, const juce::File& package);

    const juce::String headerTag;
    const bool copyThenPatch;
    std::unique_ptr<desktop::BegunJob> begun;        // the change of an installed movie, until that is noted
};
