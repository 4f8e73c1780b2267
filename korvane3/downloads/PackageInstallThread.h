// The slow work on downloaded packages: finding them, and installing one after the other. Results are read once the thread has ended.
#pragma once

#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/downloads/BackgroundProgress.h>
#include <widgetry/dialogs/KvThread.h>

class TzThreadWithProgressWindow;
struct FoldersOfPackages;

// Neither display is owned; without one nobody looks on.
class PackageThread : public KvThread
{
public:
    PackageThread() : KvThread ("Tz Download Installer") {}

    void setProgressBarHandler (TzThreadWithProgressWindow* newWindow)   { window = newWindow; }
    TzExternalProgressWnd* display = nullptr;

protected:
    void say (const juce::String& inDisplay, const juce::String& inWindow);

    TzThreadWithProgressWindow* window = nullptr;
};

class WatchFolderScan : public PackageThread
{
public:
    static constexpr auto pattern = "*.tzd;*.TZD";

    // A full one also finds what the user was asked about before.
    WatchFolderScan (std::vector<juce::File> toScan, bool isFullScan) : folders (std::move (toScan)), isFull (isFullScan) {}
    ~WatchFolderScan() override                                          { stopThread (-1); }

    bool mayFindAny() const;                                             // opens no package
    void run() override;
    const std::vector<juce::File>& getFound() const                      { return found; }    // that the catalog lacks, each once
    const std::vector<juce::File>& getNamesakes() const                  { return namesakes; }    // of others: the user must choose
    const std::vector<juce::File>& getFontsToChoose() const              { return fontsToChoose; }    // the same: they name a font of his,
    const std::vector<juce::File>& getSuccessors() const                 { return successors; }       // or follow one that he has uninstalled

    // To be noted as offered once the user has heard of them. The program can end before. They are as they were when they were read: what was
    // being copied then can be whole by now.
    const std::vector<KorvaneDB::SeenPackage>& getPassedOver() const     { return passedOver; }

private:
    // To which a package says that it belongs. It is read when that is found, as a slow drive may not answer again.
    struct Volume
    {
        KorvaneDB::SeenPackage seen { juce::File() };
        juce::String package;          // by its own name, whatever a browser has made of that
        juce::String font;             // mostly none
        std::set<juce::String> all;    // in small letters: also those in whose folders it has files
        std::set<juce::String> inLibrary;    // of these, where fonts have theirs
    };
    static Volume readVolume (const KorvaneDB::SeenPackage&, const juce::String& name);

    std::vector<juce::File> getCandidates (const juce::File& folder) const;
    void findPackages (std::map<juce::String, size_t>& places);
    std::set<juce::String> getNamesOfFound();    // without their ending, in small letters
    void sortAsInstalled (const std::map<juce::String, size_t>& places);
    void chooseFontsOfOthers();

    const std::vector<juce::File> folders;
    const bool isFull;
    std::vector<juce::File> found, namesakes, fontsToChoose, successors;
    std::vector<KorvaneDB::SeenPackage> passedOver;
    std::map<juce::File, Volume> volumes;    // of what was found
};

class TzDownloadInstallerThread : public PackageThread
{
public:
    static constexpr int newestVersion = 2;                              // of containers

    // Whether the user has agreed to have them in place of others of their names.
    enum Consent { othersGo, othersStay };
    explicit TzDownloadInstallerThread (std::vector<juce::File> packages, Consent = othersGo);
    ~TzDownloadInstallerThread() override                                { stopThread (-1); }

    void run() override;

    // After a cancel some packages are in none.
    const std::vector<juce::File>& getInstalled() const                  { return installed; }
    const std::vector<juce::File>& getExclusive() const                  { return exclusive; }    // of those
    const std::vector<juce::File>& getFailed() const                     { return failed; }       // they are damaged
    const std::vector<juce::File>& getWithoutRoom() const                { return withoutRoom; }
    const std::vector<juce::File>& getMisnamed() const                   { return misnamed; }     // and can't be renamed where they lie
    const std::vector<juce::File>& getNamesakes() const                  { return namesakes; }    // of others that came in meanwhile
    const juce::StringArray& getLacking() const                          { return lacking; }      // each package with a place that is taken
    const juce::StringArray& getRenamed() const                          { return renamed; }      // texts on what had to make way
    const juce::StringArray& getRefusals() const                         { return refusals; }     // the same
    const std::vector<KorvaneDB::SeenPackage>& getPassedOver() const     { return passedOver; }   // see WatchFolderScan

private:
    juce::File installInTurn (const juce::File& package);                // where it lies when it has failed
    juce::File installUnderOwnName (const juce::File& package, const juce::File& own);    // the same
    bool install (const juce::File& package);                            // true: the user hears why, if it isn't in `installed`
    void passOver (const juce::File& package);
    void refuse (const juce::File& package, const juce::String& why, bool isForNow = false);
    bool refuseWhereClosed (const juce::File& package, const juce::File& folder);    // false: none is
    bool refuseAmongSettings (const juce::File& package);
    bool refuseBesideFilms (const juce::File& package, const juce::File& folderOfUser);
    bool refuseWhileAway (const juce::File& package, const juce::File& library);
    void showStage (double);

    const std::vector<juce::File> packages;
    const Consent consent;
    const juce::File defaultWatchFolder;
    const std::shared_ptr<FoldersOfPackages> foldersOfPackages;
    KorvaneDB::SeenPackage found { juce::File() };    // the package at work as the user knows it, before it is read
    std::vector<juce::File> installed, exclusive, failed, withoutRoom, misnamed, namesakes;
    std::vector<KorvaneDB::SeenPackage> passedOver;
    juce::StringArray lacking, renamed, refusals;
    size_t index = 0;
};
