// Shares presets: one after the other, each after the textures and patterns that it uses. Message thread.
#pragma once

#include <netfetch/FontPresetManager.h>
#include <netfetch/ServiceWorker.h>

struct UploadInfo
{
    UploadStructure upload;
    bool isShared = false;
};

class UploadManager : juce::DeletedAtShutdown
{
public:
    static UploadManager& GetInstance();
    static void DeleteInstance()    { delete instance; }

    // Gets a private copy of each file before that is sent, on another thread. False: it isn't the package of this id, or can't be shared.
    using MakeReady = std::function<bool (const juce::File& copy, const juce::String& uniqueId)>;

    // `report` hears of each dependency that was sent, and last, whatever happens, of the preset. The user is told of a failure.
    // False, and no report: nobody is signed in, the file is missing, or it is on its way already.
    bool StartUpload (const UploadStructure& preset, MakeReady, std::function<void (const UploadInfo&)> report);
    bool isUploading (const juce::String& uniqueId) const    { return underWay.contains (uniqueId, true); }
    bool isUploading() const                                 { return ! underWay.isEmpty(); }

private:
    UploadManager() = default;
    ~UploadManager() override    { instance = nullptr; }

    juce::StringArray underWay;
    ServiceWorker worker;
    static inline UploadManager* instance = nullptr;
};
