// Loads scripts, lets its caller look at their items and drop some, and performs the rest in order. Scripts name folders and
// addresses by numbers; the class that a program derives from this one says what they mean.
// One thread at a time, except where said.
#pragma once

#include <markuporders/FileManager.h>
#include <markuporders/ItemData.h>

class XmlCommands
{
public:
    virtual ~XmlCommands() = default;

    bool LoadXmlFile (const juce::File&);        // after those loaded before; false: it doesn't parse, or has no items
    void UnloadXmlFile();

    std::vector<ItemData> items;                 // of the top level
    int GetNumOfItems() const                    { return (int) items.size(); }
    bool DropItem (int index);
    void AddFilter (const juce::String& attribute, const juce::String& value);    // drops what ItemData::isDroppedBy
    bool isLaunchHandedOver() const;             // an item sees to it that the main program starts, or one of a script that was run

    // If set, items that start the main program are collected here instead of performed: it would find a job half done.
    std::vector<ItemData>* postponedLaunches = nullptr;

    // If set, items of the top level that fail are collected here, and the others go on.
    std::vector<ItemData>* failures = nullptr;

    // False: nobody can cancel the run, so no server may draw it out.
    bool isPatient = true;
    static inline int shortPatience = 20;        // seconds. Tests wait for less

    // False at the first operation that fails, be it a sub-item's, and after a cancel. What was done stays done.
    bool RunXmlFile();

    // Any thread, for whoever shows the run.
    double getMainProgress() const               { return (completed + itemProgress) / juce::jmax (1, total.load()); }
    double getItemProgress() const               { return itemProgress; }
    int GetCurrentDownloadItemNumber() const     { return itemNumber; }    // of the top level, from 1
    juce::String GetCurrentDownloadItemName() const;
    void IsCancelOperations (bool cancel);       // holds until it is taken back

    // A download outside of any script, for which somebody waits.
    bool fetch (const juce::String& list, const juce::File& dest);

    static bool IsVersionCompatible (const juce::String& version, const juce::String& required);

    static bool IsUpdateFound (const juce::String& installed, const juce::String& offered)
    {
        return ! IsVersionCompatible (installed, offered);
    }

    virtual juce::File GetPathOnIndex (int)      { return juce::File::getCurrentWorkingDirectory(); }    // may throw desktop::Error
    virtual juce::String GetUrlOnIndex (int)     { return {}; }

    // Scripts name files without their folders, and something of the user's can be called alike.
    virtual bool isOfUser (const juce::File&) const    { return false; }

    // What lies in this folder the user may have deleted, or another script moved: then there is nothing left to do.
    virtual bool mayLackFiles (const juce::File& /*folder*/) const    { return false; }

    // Around each operation that brings files to a place: among them can lie the user's.
    virtual bool write (const juce::File& /*target*/, const std::function<bool()>& operation)    { return operation(); }

    // Where a copy goes when nothing can be written to that folder; no file: nowhere else.
    virtual juce::File GetOtherPathOnIndex (int) { return {}; }

private:
    bool performAll (const std::vector<ItemData>&, bool areCounted);
    bool PerformOperations (const ItemData&);
    bool PerformItemOperation (const ItemData&);
    bool perform (const ItemData&);
    bool runNested (const juce::File& script);
    juce::File GetCompletePath (const ItemData&, const juce::String& pattern);

    FileManager files;
    int nesting = 0;
    bool hasRunLaunch = false;                   // in a script that an item named
    std::atomic<int> total = 0, completed = 0, itemNumber = 0;
    std::atomic<double> itemProgress = 0;
    std::atomic<bool> isCancelled = false;
    mutable std::mutex nameLock;
    juce::String itemName;
};
