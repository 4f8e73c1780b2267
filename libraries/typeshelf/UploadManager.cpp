#include <typeshelf/UploadManager.h>
#include <typeshelf/CustomerSession.h>

namespace
{
    enum class Outcome { sent, wasThere, failed };

    struct Result
    {
        std::vector<UploadStructure> sentBefore;
        Outcome outcome = Outcome::failed;
    };

    Outcome send (const FontPresetManager& service, const UploadStructure& upload, bool isPreset)
    {
        const auto isThere = service.CheckFileAvailabilityOnUniqueId (upload.uniqueId);
        return ! isThere ? Outcome::failed
             : *isThere ? Outcome::wasThere
             : service.Upload (upload, isPreset) ? Outcome::sent : Outcome::failed;
    }

    // Without all that it uses, a preset is of no use to anybody.
    Result sendAll (const FontPresetManager& service, const UploadStructure& preset)
    {
        Result result;

        for (auto& dependency : preset.dependencyList)
        {
            const auto outcome = send (service, dependency, false);

            if (outcome == Outcome::failed)
                return result;

            if (outcome == Outcome::sent)
                result.sentBefore.push_back (dependency);
        }

        result.outcome = send (service, preset, true);
        return result;
    }
}

UploadManager& UploadManager::GetInstance()
{
    if (instance == nullptr)
        instance = new UploadManager();

    return *instance;
}

bool UploadManager::StartUpload (const UploadStructure& preset, std::function<void (const UploadInfo&)> report)
{
    if (! GeneralUtils::isUserLoggedIn() || ! preset.file.existsAsFile() || preset.uniqueId.isEmpty()
         || ! underWay.addIfNotAlreadyThere (preset.uniqueId, true))
        return false;

    worker.run ([service = FontPresetManager (GeneralUtils::GetCustomerInstance()), preset] { return sendAll (service, preset); },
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
