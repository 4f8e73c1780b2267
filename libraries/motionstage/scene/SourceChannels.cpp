#include <motionstage/scene/Project.h>

#include <mediagate/ImportManager.h>

namespace
{
    std::shared_ptr<Importer> makeImporter (const Source&)
    {
        return nullptr;
    }

    int orAll (int size, int all)       { return size == 0 ? all : size; }

    MediaAttribute describe (const Source& source, const InputChannel* matte)
    {
        MediaAttribute media;
        media.sourceId = source.id;
        media.mediaType = (ImporterMediaType) source.type;
        media.filePath = source.file.getFullPathName();
        media._qffDesc = source.containerEntry;
        media._usesQFFDescriptor = source.usesContainerEntry;
        media.pixelAspectRatio = (float) source.aspectRatio;
        media.duration = (int) juce::jlimit (-1.0, (double) std::numeric_limits<int>::max(), source.duration);
        media.loop = source.loop;
        media.nativeRate = (float) source.nativeFps;
        media.fps = (float) source.fps;
        media.fieldSeparation = source.fielding;
        media.alphaType = source.alphaType;
        media.invertAlpha = source.invertAlpha;
        media.premulColor = source.preMulColor;
        media.solidColor = source.solidColor;
        media._glyphFont = source.font;

        // Media without a size of its own
        if (source.type == SOURCE_TYPE::solid || source.type == SOURCE_TYPE::glyphText)
        {
            media.width = orAll (source.actualWidth, source.width);
            media.height = orAll (source.actualHeight, source.height);
        }

        if (source.type == SOURCE_TYPE::solid && matte != nullptr)
        {
            media.width = matte->GetImporter()->_mediaAttribute.width;
            media.height = matte->GetImporter()->_mediaAttribute.height;
        }

        return media;
    }

    std::unique_ptr<InputChannel> openChannel (Source& source)
    {
        std::unique_ptr<InputChannel> matte;

        if (source.matteSource != nullptr && (source.sourceOption == 1 || source.sourceOption == 2))
            matte = openChannel (*source.matteSource);

        if (source.matteSource != nullptr && source.sourceOption == 1)
            return matte;

        auto& importers = ImportManager::GetInstance();
        auto channel = importers.GetImporter (source.id);

        if (channel == nullptr)
        {
            auto importer = makeImporter (source);

            if (importer == nullptr || ! importer->initWithMedia (describe (source, matte.get())))
                return nullptr;

            channel = std::make_unique<InputChannel>();
            channel->setImporter (importers.AddImporter (source.id, std::move (importer)));
        }

        source.actualWidth = channel->GetImporter()->_mediaAttribute.width;
        source.actualHeight = channel->GetImporter()->_mediaAttribute.height;

        if (matte != nullptr)
            channel->setMatteImporter (std::move (matte));

        channel->SetPseudoDimensions (source.width, source.height);
        return channel;
    }
}

std::unique_ptr<InputChannel> Project::GetInputChannelWithSourceId (int id)
{
    auto* source = GetSourceWithId (id);
    return source == nullptr ? nullptr : openChannel (*source);
}
