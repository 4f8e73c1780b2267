// Fetches the previews that stream from the web, so that they play from this machine the next time: one after the other, in the order
// in which they were asked for. A small window lists them. Message thread.
#pragma once

#include <toolkit/toolkit.h>

class KvProductData;

class K3MovieDownloadStack : public juce::TableListBoxModel, juce::DeletedAtShutdown
{
public:
    static K3MovieDownloadStack* GetInstance();
    ~K3MovieDownloadStack() override;

    static juce::File getDownloadFolder();
    static juce::File getKeptFile (const KvProductData&);    // where the item's preview lies once it is fetched
    static juce::String nameOf (const KvProductData&);       // what is fetched for the item is called so, with more behind it
    static bool dropDamaged (const juce::File& kept);    // other files stay: false
    static bool isPlayable (const juce::File& kept);     // as far as is known

    void AddToStack (const juce::String& url, const juce::String& fileName);    // nothing when that file is on its way
    void RemoveFromStack (int index);                                           // what has arrived of it is thrown away
    void removeAll();

    // The first one is the one that runs.
    int getNumRows() override                                { return (int) entries.size(); }
    double GetProgress (int index) const;                    // 0 as long as the length is unknown
    juce::String getCurrentDownloadFileName (int index) const;

    enum class Status { none, running, queued };
    Status getMovieStreamAndDownloadStatus (const KvProductData&) const;

    void ShowDownloadsWindow (bool);
    bool IsDownloadsWindowVisible() const;

private:
    struct Entry;
    struct Window;

    K3MovieDownloadStack();
    static bool drop (const juce::File& fetched);
    int indexOf (const juce::String& fileName) const;        // -1: it isn't there
    void startFirst();
    void showChange();

    void paintRowBackground (juce::Graphics&, int, int, int, bool) override {}
    void paintCell (juce::Graphics&, int row, int column, int width, int height, bool) override;
    void cellClicked (int row, int column, const juce::MouseEvent&) override;
    juce::String getCellTooltip (int row, int column) override;

    std::vector<std::unique_ptr<Entry>> entries;
    std::map<juce::String, int> timesDamaged;                // since the program's start, by the file's name
    std::set<juce::File> unplayable;                         // where they can be the user's own
    std::unique_ptr<Window> window;

    static K3MovieDownloadStack* instance;
};
