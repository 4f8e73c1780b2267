/*
 * Keeps the table from source ids to shared importers, and beside it the reasons why sources could
 * not be read. Callers get an id through GetImporter, register an importer with AddImporter, and
 * from then on get channels on it. One mutex guards the tables and the id counter. It isn't
 * recursive, so methods that call others here must do so without holding it.
 */
#include <mediagate/ImageImporter.h>
#include <mediagate/ImportManager.h>
#include <mediagate/QuickTimeImporter.h>
#include <platform/media/MediaNames.h>

ImportManager& ImportManager::GetInstance()
{
    static ImportManager instance;
    return instance;
}

void ImportManager::DestroyInstance()
{
    auto& manager = GetInstance();
    // Declared before the lock and so destroyed after it: an importer whose destructor called the
    // manager would otherwise wait for itself.
    decltype (importers) released;

    const std::scoped_lock lock (manager.mutex);
    std::swap (released, manager.importers);
}

std::shared_ptr<Importer> ImportManager::find (int sourceId)
{
    const std::scoped_lock lock (mutex);
    const auto found = importers.find (sourceId);
    // The pointer is copied under the lock, so the importer survives a DeleteImporter that follows
    // at once.
    return found != importers.end() ? found->second : nullptr;
}

std::unique_ptr<InputChannel> ImportManager::GetImporter (int sourceId)
{
    auto importer = find (sourceId);

    if (importer == nullptr)
        return nullptr;

    auto channel = std::make_unique<InputChannel>();
    channel->setImporter (std::move (importer));
    return channel;
}

std::unique_ptr<InputChannel> ImportManager::GetImporter (MediaAttribute& source)
{
    if (source.sourceId == -1)
    {
        // This lock has to end with the block, because the lookup below takes the same mutex.
        const std::scoped_lock lock (mutex);
        source.sourceId = nextSourceId++;
    }

    return GetImporter (source.sourceId);
}

std::shared_ptr<Importer> ImportManager::AddImporter (int sourceId, std::shared_ptr<Importer> importer)
{
    // Ids are handed out from 1 upwards, so 0 and the -1 of a record without an id are turned
    // away.
    if (importer == nullptr || sourceId < 1)
        return nullptr;

    const std::scoped_lock lock (mutex);
    problems.erase (sourceId);
    // try_emplace leaves an existing entry alone: a second importer for id 3 isn't registered, and
    // its caller gets the first one back.
    return importers.try_emplace (sourceId, std::move (importer)).first->second;
}

bool ImportManager::HasImporter (int sourceId)
{
    return find (sourceId) != nullptr;
}

void ImportManager::DeleteImporter (int sourceId)
{
    std::shared_ptr<Importer> released;         // destroyed after the lock

    const std::scoped_lock lock (mutex);
    problems.erase (sourceId);

    if (const auto found = importers.find (sourceId); found != importers.end())
    {
        released = std::move (found->second);
        importers.erase (found);
    }
}

bool ImportManager::Refuse (const MediaAttribute& source, const juce::String& reason)
{
    const auto name = source._usesQFFDescriptor ? source._qffDesc.fileToAccess
                                                : juce::File::createFileWithoutCheckingPath (source.filePath).getFileName();
    const auto problem = name.isNotEmpty() ? name + ": " + reason : reason;
    juce::Logger::writeToLog (problem);

    const std::scoped_lock lock (mutex);
    // A later reason for the same id replaces the earlier one.
    problems[source.sourceId] = problem;
    return false;
}

juce::String ImportManager::GetProblem (int sourceId)
{
    const std::scoped_lock lock (mutex);
    const auto found = problems.find (sourceId);
    return found != problems.end() ? found->second : juce::String();
}

bool ImportManager::ReplaceImporter (int sourceId, const juce::String& path)
{
    const juce::File file (path);
    std::shared_ptr<Importer> importer;
    MediaAttribute source;
    source.sourceId = sourceId;
    source.filePath = path;

    if (file.hasFileExtension (media::movieEndings))
    {
        source.mediaType = ImporterMediaTypeMovie;
        importer = std::make_shared<QuickTimeImporter>();
    }
    else if (file.hasFileExtension ("png;jpg;bmp;tga;tiff"))
    {
        source.mediaType = ImporterMediaTypeImage;
        importer = std::make_shared<ImageImporter>();
    }

    // An unknown id is turned away before the file is opened. Opening happens without the lock,
    // since an importer that fails may call Refuse.
    if (importer == nullptr || ! HasImporter (sourceId) || ! importer->initWithMedia (source))
        return false;

    const std::scoped_lock lock (mutex);
    // The old importer leaves in the local pointer, which outlives the lock. Channels that already
    // hold it go on reading the old file.
    std::swap (importers[sourceId], importer);
    return true;
}
