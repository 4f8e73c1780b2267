// The importers of all open sources, by source id. Importers are shared: one that is deleted here lives on until the last
// channel that reads it is gone.
#pragma once

#include <mediagate/InputChannel.h>

class ImportManager
{
public:
    static ImportManager& GetInstance();

    // Empties the registry. Source ids that were handed out are not used again.
    static void DestroyInstance();

    // A new channel on the importer of that source; null when none is registered. A record without an id gets the next one,
    // under which the caller can then register an importer.
    std::unique_ptr<InputChannel> GetImporter (int sourceId);
    std::unique_ptr<InputChannel> GetImporter (MediaAttribute&);

    // An id keeps its first importer. Returns the one that is registered afterwards; null without an importer or a valid id.
    std::shared_ptr<Importer> AddImporter (int sourceId, std::shared_ptr<Importer>);
    bool HasImporter (int sourceId);
    void DeleteImporter (int sourceId);

    // Why a source can't be read, for the user; empty when nobody knows. Refuse notes it, and returns false.
    bool Refuse (const MediaAttribute&, const juce::String& reason);
    juce::String GetProblem (int sourceId);

    // Opens another file for a registered source. False when the id is unknown or the file can't be read: then nothing changes.
    bool ReplaceImporter (int sourceId, const juce::String& path);

private:
    ImportManager() = default;
    std::shared_ptr<Importer> find (int sourceId);

    std::mutex mutex;                               // never held while an importer opens or is destroyed
    std::map<int, std::shared_ptr<Importer>> importers;
    std::map<int, juce::String> problems;
    int nextSourceId = 1;
};
