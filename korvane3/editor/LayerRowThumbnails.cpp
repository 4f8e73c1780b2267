/*
 * Turns a layer into a small picture on one worker thread and hands it back to the message thread.
 * CreateThumbForCombination() packs copies of what is to be drawn into a Drawing, drops the row's
 * earlier jobs and queues a new one. The job draws, fits the result into the thumbnail and posts
 * it; the receiving function then looks the row up again by its id. Cancelling works through a
 * flag in each job, which removeJobs() sets and the worker reads.
 */
#include <korvane3/editor/LayerRowThumbnails.h>
#include <korvane3/editor/model/LettersWithLayers.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/frame/ProgramStep.h>
#include <mediagate/StillConversion.h>
#include <motionstage/render/DrawingLimit.h>
#include <motionstage/render/OffscreenRenderer.h>
#include <motionstage/scene/Project.h>
#include <motionstage/text/editor/CgTextEditor.h>
#include <motionstage/text/glyphs/GlyphLook.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <platform/media/ForeignPicture.h>
#include <platform/media/OpenedMovie.h>
#include <rasterdeck/CanvasFunctions.h>

namespace
{
    const juce::Rectangle<int> thumbnail (160, 120);
    using Drawing = std::function<juce::Image()>;

    struct Worker : juce::ThreadPool, juce::DeletedAtShutdown
    {
        Worker() : ThreadPool (1) {}

        ~Worker() override
        {
            removeAllJobs (false, -1);
            clearSingletonInstance();
        }

        // This kind of singleton takes no lock, so the instance has to be fetched and deleted on
        // one thread, the message thread.
        JUCE_DECLARE_SINGLETON_SINGLETHREADED_MINIMAL (Worker)
    };

    JUCE_IMPLEMENT_SINGLETON (Worker)
    const ProgramStep stop { ProgramStep::stopWork, Worker::deleteInstance };

    struct Job : juce::ThreadPoolJob
    {
        Job (const Controller& c, juce::int64 id, Drawing d, std::function<void (juce::Image)> s)
            : ThreadPoolJob ("Layer thumbnail"), owner (&c), rowId (id), draw (std::move (d)), show (std::move (s)) {}

        JobStatus runJob() override
        {
            juce::Image fitted (juce::Image::ARGB, thumbnail.getWidth(), thumbnail.getHeight(), true);
            // The function holds its own reference to the flag, and is taken away after the
            // drawing so that a finished job's flag doesn't end later reads.
            media::readersEndWhen = [ended = isUnwanted] { return ended->load(); };
            const auto picture = OffscreenRenderer::drawThumbnail (draw);
            media::readersEndWhen = nullptr;

            if (*isUnwanted)
                return jobHasFinished;

            if (picture.isValid())
            {
                // Scales up or down to fit and keeps the proportions: 640 x 320 becomes 160 x 80,
                // placed 20 from the top. A strip of 1600 x 4 would get a height of 0, hence the
                // minimum of 1 below. What isn't covered stays transparent.
                const juce::RectanglePlacement middle (juce::RectanglePlacement::centred);
                const auto place = middle.appliedTo (picture.getBounds(), thumbnail);
                const int width = std::max (1, place.getWidth()), height = std::max (1, place.getHeight());
                const auto scaled = CanvasFunctions::Rescale (picture, width, height, FILTER_LANCZOS3);
                juce::Graphics (fitted).drawImageAt (scaled, place.getX(), place.getY());
            }

            draw = nullptr;
            juce::MessageManager::callAsync ([deliver = std::move (show), fitted] { deliver (fitted); });
            return jobHasFinished;
        }

        const std::shared_ptr<std::atomic<bool>> isUnwanted = std::make_shared<std::atomic<bool>> (false);
        // Serves for comparison in removeJobs() and isn't dereferenced by the job.
        const Controller* const owner;
        const juce::int64 rowId;
        Drawing draw;
        std::function<void (juce::Image)> show;
    };

    void removeJobs (std::function<bool (const Job&)> isMeant, int timeoutMs)
    {
        struct Selector : juce::ThreadPool::JobSelector
        {
            bool isJobSuitable (juce::ThreadPoolJob* job) override
            {
                // The pool asks this about a running job as well, which it can't remove; setting
                // the flag makes that one end early and discard its picture. A flag once set stays
                // set, even if a later call with another test doesn't mean this job.
                auto& drawing = static_cast<Job&> (*job);
                const bool isMeant = test (drawing);
                *drawing.isUnwanted = *drawing.isUnwanted || isMeant;
                return isMeant;
            }

            std::function<bool (const Job&)> test;
        } selector;

        selector.test = std::move (isMeant);

        // A timeout of 0 returns at once even if a matching job is still running; -1 waits until
        // it has ended.
        if (auto* worker = Worker::getInstanceWithoutCreating())
            worker->removeAllJobs (false, timeoutMs, &selector);
    }

    // A layer by itself is seen, whatever it does to those below it.
    std::shared_ptr<Composition> copyToDraw (const K4CompositionModel& model, const Layer& layer)
    {
        const bool isAlone = &layer != &model.getCompositeLayer();
        std::shared_ptr<Composition> copy = GlyphSettings::copyWithTextures (model.composition, isAlone ? &layer : nullptr);

        if (isAlone)
        {
            // These changes touch the copy alone; the layer being edited keeps its own visibility,
            // matte and blend mode.
            auto& alone = *copy->GetLayerAt (0);
            alone.visible = true;
            alone.isTrackMatte = false;
            alone.blendMode = BlendNormal;
        }

        return copy;
    }

    Drawing ofLetter (const QFontFace& face, const Composition& layers, const juce::File& otherwise)
    {
        auto settings = face.GetLook()->settings;
        settings.imageType = QFontFace::previewImages;
        settings.renderResolution = 1;
        settings.SetComposition (&layers);

        return [settings, otherwise]
        {
            const auto letter = GlyphLook (settings).RenderCharacter ({ .character = 'A' }).image;
            return letter.isValid() ? letter : media::loadForeignPicture (otherwise);
        };
    }

    Drawing ofFirstFrame (std::shared_ptr<Composition> layers)
    {
        return [layers]
        {
            const auto renderer = OffscreenRenderer::create();
            // A composition 1920 wide is rendered at a twelfth of its size, while one narrower
            // than the thumbnail keeps a divisor of 1.
            const auto divisor = std::max (1.0f, (float) layers->width / (float) thumbnail.getWidth());
            const auto* drawn = renderer->LoadComposition (layers.get()) && renderer->SetOffScreenResolution (divisor)
                                    ? renderer->GetRenderedCanvas (0) : nullptr;
            return drawn != nullptr ? Utility::toImage (*drawn) : juce::Image();
        };
    }

    Drawing drawingOf (const K4CompositionModel& model, const Layer& layer)
    {
        const auto face = model.text != nullptr ? model.text->getFace() : nullptr;

        // An empty drawing still goes through the queue, so the row's old picture is replaced by a
        // transparent one.
        if (model.getLayers().empty() || (model.text != nullptr && face == nullptr))
            return [] { return juce::Image(); };

        if (face == nullptr)
            return ofFirstFrame (copyToDraw (model, layer));

        const auto* source = Project::GetInstance().GetSourceWithId (layer.GetSourceId());
        return ofLetter (*face, *copyToDraw (model, layer),
                         source != nullptr ? CombinationThumbRenderer::getStoredThumbnail (model, *source) : juce::File());
    }
}

void CombinationThumbRenderer::CreateThumbForCombination (K4CompositionModel& model, const Layer& layer, const Combination& row)
{
    const auto rowId = row.GetCombinationUniqueId();

    // The model is captured by reference and may be gone when the picture arrives, so its life has
    // to be tested before anything else is read from it.
    const auto show = [&model, life = model.getLife(), rowId] (juce::Image picture)
    {
        auto* shownIn = life.expired() ? nullptr : model.controller.GetCombinationWithID (rowId);

        if (shownIn == nullptr)
            return;

        constexpr float zoom = 0.25f;
        constexpr int noticedMs = 300;

        // The limit exists until the end of the if statement and so covers the effects, which are
        // applied here on the message thread.
        if (const DrawingLimit limit (noticedMs); shownIn->is ("CompLayer") && model.text != nullptr)
            model.text->getTextEditor().ApplyEffects (picture, zoom);

        RowParts::thumbnailOf (*shownIn).image = picture;
        model.controller.PerformActionOnUI ({ ActionForUI::refreshRow, { rowId } });
    };

    // Doesn't wait for a running job. One that is already past its check still delivers, but ahead
    // of the new job, whose picture then replaces it.
    removeJobs ([rowId] (auto& job) { return job.rowId == rowId; }, 0);
    Worker::getInstance()->addJob (new Job (model.controller, rowId, drawingOf (model, layer), show), true);
}

void CombinationThumbRenderer::CancelRenderingForCombinationBelongsTo (const Controller& controller)
{
    // A picture posted before this call can still arrive afterwards; its function then checks the
    // model's life and the row first.
    removeJobs ([&] (auto& job) { return job.owner == &controller; }, -1);
}

juce::File CombinationThumbRenderer::getStoredThumbnail (const K4CompositionModel& model, const Source& source)
{
    const auto face = model.text != nullptr ? model.text->getFace() : nullptr;
    const auto pictures = face != nullptr ? face->GetLook()->settings.pictures->getPath() : juce::String();
    return pictures.isNotEmpty()
               ? juce::File (pictures).getSiblingFile (juce::File::createLegalFileName ("LayerThumb_" + source.fileNameToAppend + ".png"))
               : juce::File();
}
