/*
 * LoadComposition() copies a composition and the sources its layers use, and draw() renders frame
 * 0 of that copy into a picture with a background. Render() does so on the caller's thread.
 * start() does it on the own thread, whose result goes back through the async update to
 * `onFinished`. Loading always ends the former rendering before it touches the copies.
 */
#include <korvane3/preview/ThumbnailRenderer.h>
#include <mediagate/StillConversion.h>
#include <motionstage/render/OffscreenRenderer.h>
#include <motionstage/scene/Project.h>
#include <platform/media/OpenedMovie.h>

ThumbnailRenderer::~ThumbnailRenderer()    { Unload(); }

void ThumbnailRenderer::LoadComposition (const Composition* original)
{
    *isUnwanted = true;
    // Waits without a limit, as the thread may still be drawing from the copies deleted below. The
    // flag set before lets its readers give up early.
    stopThread (-1);
    // A new flag instead of a reset one: whoever still holds the old one goes on seeing true.
    isUnwanted = std::make_shared<std::atomic<bool>> (false);
    // Only after the thread has ended, since run() triggers the update as its last step.
    cancelPendingUpdate();
    thumbnailImage = {};
    compositionCopy.reset();

    for (auto* source : std::exchange (copiedSources, {}))
        Project::GetInstance().DeleteSource (source);

    if (original == nullptr)
        return;

    std::map<int, int> copiedIds;
    compositionCopy = original->CreateCopy();

    for (auto* layer : compositionCopy->GetAllLayers())
    {
        // Layers that share a source share its copy, too: if source 7 was copied as 12, the second
        // layer with 7 finds 12 here. An id without a source stays as it is.
        const auto [found, isNew] = copiedIds.try_emplace (layer->GetSourceId(), layer->GetSourceId());

        if (const auto* source = isNew ? Project::GetInstance().GetSourceWithId (found->first) : nullptr)
        {
            copiedSources.push_back (Project::GetInstance().AddSource (std::make_unique<Source> (*source)));
            found->second = copiedSources.back()->id;
        }

        layer->SetSourceId (found->second);
    }
}

juce::Image ThumbnailRenderer::Render() const
{
    return OffscreenRenderer::drawThumbnail ([this] { return draw(); });
}

juce::Image ThumbnailRenderer::draw() const
{
    if (compositionCopy == nullptr || compositionCopy->width < 1 || compositionCopy->height < 1)
        return {};

    const auto renderer = OffscreenRenderer::create();
    // 1920 x 1080 in 160 x 120 gives min (0.111, 0.083) = 0.083, so the renderer gets 12 as its
    // resolution. The check above keeps zero out of these divisions.
    const auto scale = std::min (thumbnailHeight / (float) compositionCopy->height, thumbnailWidth / (float) compositionCopy->width);

    if (! renderer->LoadComposition (compositionCopy.get()) || ! renderer->SetOffScreenResolution (1 / scale))
        return {};

    const auto* drawn = renderer->GetRenderedCanvas (0);

    if (drawn == nullptr)
        return {};

    juce::Image thumbnail (juce::Image::ARGB, thumbnailWidth, thumbnailHeight, true);
    juce::Graphics g (thumbnail);
    g.fillAll (backgroundColour);
    // The picture keeps its shape: 160 x 90 in 160 x 120 leaves 15 rows of background above and
    // below.
    g.drawImage (Utility::toImage (*drawn), thumbnail.getBounds().toFloat(), juce::RectanglePlacement::centred);
    return thumbnail;
}

void ThumbnailRenderer::start()    { startThread(); }

void ThumbnailRenderer::run()
{
    media::readersEndWhen = [ended = isUnwanted] { return ended->load(); };
    thumbnailImage = Render();
    triggerAsyncUpdate();
}

void ThumbnailRenderer::handleAsyncUpdate()
{
    // The message can arrive before run() has returned. After this wait the image belongs to the
    // message thread.
    stopThread (-1);
    // Calls a copy, so the callback may replace `onFinished` while it runs. The member image is
    // emptied before the call.
    juce::NullCheckedInvocation::invoke (std::function (onFinished), std::exchange (thumbnailImage, {}));
}
