#include <typeshelf/UploadManager.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Documents.h>
#include <toolkit/ForeignName.h>
#include <typeshelf/CustomerSession.h>

namespace
{
    enum class Outcome { sent, wasThere, failed };

    struct Result
    {
        std::vector<UploadStructure> sentBefore;
        Outcome outcome = Outcome::failed;
    };

    // Others may be able to write to the library, and could lay a link to something private in the file's place at any moment. So what is
    // sent is a copy, and that was looked at.
    bool sendCopy (const FontPresetManager& service, UploadStructure upload, bool isPreset, const UploadManager::MakeReady& makeReady)
    {
        const desktop::WorkFolder folder;
        const auto name = ForeignName::adapted (upload.presetName);    // the file may be called as the preset was before
        const auto copy = folder.get().getChildFile (name.isUsable() ? name.text() + upload.file.getFileExtension()
                                                                     : upload.file.getFileName());

        try
        {
            desktop::copyFile (upload.file, copy, {});
        }
        catch (const desktop::Error& error)
        {
            juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
            return false;
        }

        upload.file = copy;
        return makeReady (copy, upload.uniqueId) && service.Upload (upload, isPreset);
    }

    Outcome send (const FontPresetManager& service, const UploadStructure& upload, bool isPreset, const UploadManager::MakeReady& makeReady)
    {
        const auto isThere = service.CheckFileAvailabilityOnUniqueId (upload.uniqueId);
        return ! isThere ? Outcome::failed
             : *isThere ? Outcome::wasThere
             : sendCopy (service, upload, isPreset, makeReady) ? Outcome::sent : Outcome::failed;
    }

    // Without all that it uses, a preset is of no use to anybody.
    Result sendAll (const FontPresetManager& service, const UploadStructure& preset, const UploadManager::MakeReady& makeReady)
    {
        Result result;

        for (auto& dependency : preset.dependencyList)
        {
            const auto outcome = send (service, dependency, false, makeReady);

            if (outcome == Outcome::failed)
                return result;

            if (outcome == Outcome::sent)
                result.sentBefore.push_back (dependency);
        }

        result.outcome = send (service, preset, true, makeReady);
        return result;
    }
}

UploadManager& UploadManager::GetInstance()
{
    if (instance == nullptr)
        instance = new UploadManager();

    return *instance;
}

bool UploadManager::StartUpload (const UploadStructure& preset, MakeReady makeReady, std::function<void (const UploadInfo&)> report)
{
    if (! GeneralUtils::isUserLoggedIn() || ! preset.file.existsAsFile() || preset.uniqueId.isEmpty()
         || ! underWay.addIfNotAlreadyThere (preset.uniqueId, true))
        return false;

    worker.run ([service = FontPresetManager (GeneralUtils::GetCustomerInstance()), preset, makeReady]
                { return sendAll (service, preset, makeReady); },
                [this, preset, report] (const Result& result)
    {
        underWay.removeString (preset.uniqueId, true);

        for (auto& dependency : result.sentBefore)
            report ({ dependency, true });

        report ({ preset, result.outcome != Outcome::failed });

        if (result.outcome != Outcome::sent)
            GeneralUtils::tellUser (result.outcome == Outcome::failed ? "Failed to upload file : " + preset.presetName
                                                                      : "The file is already uploaded.");
    });

    return true;
}
