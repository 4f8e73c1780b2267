/*
 * Turns a copy of an editor's text into a cropped picture, on the calling thread or on a worker.
 * ReRender keeps at most one request waiting: a newer one replaces it and asks the render in
 * progress to stop. The worker takes requests until none is left, passes on the pictures that
 * weren't halted, and ends. The mutex guards the hand-over, while the halt flag is atomic so that
 * a render can read it without the lock.
 */
#include <motionstage/importers/BackgroundTextRenderer.h>
#include <motionstage/text/editor/CgTextEditor.h>
#include <motionstage/text/glyphs/QFontFace.h>
#include <platform/media/OpenedMovie.h>

float BackgroundTextRenderer::ConstrainScaleFactor (float scale, int canvasWidth, int canvasHeight)
{
    constexpr int longest = 6000, shortest = 20;
    const auto width = (int) ((float) canvasWidth * scale), height = (int) ((float) canvasHeight * scale);

    if (std::max (width, height) > longest)
        return (float) longest / (float) std::max (width, height);

    return std::min (width, height) < shortest ? (float) shortest / (float) std::max (1, std::min (width, height)) : scale;
}

static std::shared_ptr<TextPicture> crop (const juce::Image& image)
{
    const juce::Image::BitmapData data (image, juce::Image::BitmapData::readOnly);
    auto picture = std::make_shared<TextPicture>();
    picture->wholeSize = { data.width, data.height };
    picture->canvas = Canvas ((const uint32_t*) data.data, data.width, data.height);

    long x = 0, y = 0, width = 0, height = 0;
    CanvasFunctions::GetVisibleBounds (picture->canvas.getFrameBuffer(), data.width, data.height, x, y, width, height);
    // Negative growth cuts edges off: with 300 x 50 visible pixels at (10, 20) of a 400 x 100
    // image, the sides change by -10, -20, -90 and -30.
    picture->canvas.growBounds (-x, -y, x + width - data.width, y + height - data.height);
    picture->canvas.unPremultiply();
    return picture;
}

std::shared_ptr<const TextPicture> BackgroundTextRenderer::Render (const TextToRender& request, const std::atomic<bool>& cancel)
{
    if (request.text == nullptr)
        return nullptr;

    const auto& text = *request.text;
    const auto scale = ConstrainScaleFactor (std::abs (request.scale), text.getCanvasWidth(), text.getCanvasHeight());

    // Large text is made of the font's larger pictures.
    constexpr int largestForSmallPictures = 512;
    const bool isLarge = (int) ((float) text.GetMaximumFontHeight() * scale * request.downSamplingFactor) > largestForSmallPictures;

    CgTextEditor editor;
    editor.CopyFrom (text);
    editor.changeFaces ([=] (QFontFace& face) { face.SetRenderResolution (isLarge ? 2 : 1); });
    editor.glyphWishes.renderSizeSuffix = isLarge ? "_512" : "";
    editor.SetZoomValue (scale / request.downSamplingFactor);

    const auto image = editor.GetRenderedImageWithZoom (cancel);

    if (! image.isValid())
        return nullptr;

    auto picture = crop (image);
    // The constrained scale, not the requested one: TzFontImporter::getActualSize divides by it.
    picture->scale = scale;
    picture->downSamplingFactor = request.downSamplingFactor;
    return picture;
}

void BackgroundTextRenderer::ReRender (const TextToRender& request)
{
    const std::scoped_lock lock (mutex);
    haltRendering = true;
    next = request;

    if (isRunning)
        return;

    // A thread that has cleared isRunning no longer needs the mutex, so this can't deadlock.
    // Assigning to a thread that is still joinable would terminate the program.
    if (thread.joinable())
        thread.join();

    isRunning = true;
    thread = std::thread ([this] { run(); });
}

void BackgroundTextRenderer::run()
{
    media::readersEndWhen = [this] { return haltRendering.load(); };

    for (;;)
    {
        TextToRender request;

        {
            const std::scoped_lock lock (mutex);
            isRunning = next.has_value();

            if (! isRunning)
                return;

            request = *std::exchange (next, std::nullopt);
            // Cleared under the lock that took the request, so a halt set by a later ReRender
            // isn't lost.
            haltRendering = false;
        }

        if (const auto picture = Render (request, haltRendering); picture != nullptr && ! haltRendering)
            finished (picture);
    }
}

void BackgroundTextRenderer::CancelRendering()
{
    {
        const std::scoped_lock lock (mutex);
        next.reset();
        haltRendering = true;
    }

    // Without the lock, which run() needs to find that nothing is waiting. The callback must not
    // call this, as it runs on the thread that is joined.
    if (thread.joinable())
        thread.join();
}
