/*
 * Renders a range of frames on a thread of its own and writes them, with their sound, to an output
 * channel. StartRendering fills in the settings and starts run, which reports the outcome of
 * render; writeFrames draws, finishes and writes one frame after the other. Errors travel in the
 * settings: a set _error ends the loop and decides the outcome. The flag ending asks the thread to
 * stop, and rendering keeps the range from being changed meanwhile.
 */
#include <mediagate/ImageImporter.h>
#include <mediagate/OutputChannel.h>
#include <motionstage/render/OutputRenderer.h>
#include <motionstage/render/RenderedSound.h>

OutputRenderer::~OutputRenderer()
{
    // The thread calls makeDrawer and finish, which derived classes define, so their destructors
    // must stop it before their part is gone.
    jassert (! thread.joinable());
    sendSynchronousChangeMessage ({ RendererReleased });
}

bool OutputRenderer::SetRenderingRange (int start, int end)
{
    if (end < start || rendering)
        return false;

    renderStart = start;
    // The end is not part of the range: 5 to 8 renders 5, 6 and 7. An empty range becomes one
    // frame, so 5 to 5 renders 5.
    renderEnd = std::max (end, start + 1);
    return true;
}

void OutputRenderer::SetSharpenEffectValue (double radius, int threshold, int amount)
{
    sharpenRadius = radius;
    sharpenThreshold = threshold;
    sharpenAmount = amount;
}

void OutputRenderer::GetSharpenEffectValue (double& radius, int& threshold, int& amount) const
{
    radius = sharpenRadius;
    threshold = sharpenThreshold;
    amount = sharpenAmount;
}

//---- Beginning and end

bool OutputRenderer::StartRendering (OutputSettings& settings)
{
    if (composition == nullptr)
        return false;

    // Assigning to a std::thread that is still joinable would end the program.
    if (thread.joinable())
        thread.join();                  // the last render's, after its last news

    const auto numFrames = renderEnd - renderStart;
    countsFields = settings._fieldOption != NoField && settings._ePullDownOption == NoPullDown;

    for (auto* layer : composition->GetAllLayers())
        layer->countsFields = countsFields;

    settings._error = EX_NO_ERROR;
    settings._errorMsg = "No Error";
    settings._outputWidth = composition->width;
    settings._outputHeight = composition->height;
    settings._pixelAspect = (float) composition->pixelAspect;
    settings._totalFrames = countsFields ? 2 * numFrames : numFrames;
    RenderedSound::prepare (*composition, settings);

    // Only the address is kept, so the caller's settings must live until the thread has ended.
    outputSettings = &settings;
    ending = false;
    rendering = true;
    sendSynchronousChangeMessage ({ RenderStarted });
    thread = std::thread ([this] { run(); });
    return true;
}

void OutputRenderer::StopRendering()
{
    // With this set, run sends no outcome and leaves rendering to be cleared below. The rendering
    // thread must not call this, as it can't join itself.
    ending = true;

    if (thread.joinable())
        thread.join();

    rendering = false;
}

void OutputRenderer::run()
{
    const auto outcome = render();

    if (ending)
        return;

    // Cleared before the message, so that whoever hears it can set a new range at once.
    rendering = false;
    sendChangeMessage ({ outcome });
}

RenderStatusCode OutputRenderer::render()
{
    auto& settings = *outputSettings;

    try
    {
        settings._colorProfHandle = findColourProfile();
        // Sound and channel live inside the try block, so their destructors have run before the
        // switch reads _error.
        RenderedSound sound (*composition, settings, renderStart, countsFields);
        OutputChannel channel;

        if (channel.initialize (settings, writesBackground() ? composition->bgColor.getARGB() : 0))
            writeFrames (channel, sound);
    }
    catch (const media::Error& e)       // the separate sound
    {
        juce::Logger::writeToLog (e.text());
        settings._error = e.kind == media::Error::noSpace ? EX_ERR_NO_DISC_SPACE : EX_ERR_UNEXPECTED;
        settings._errorMsg = e.text();
    }
    catch (const std::bad_alloc&)
    {
        settings._error = EX_ERR_UNEXPECTED;
        settings._errorMsg = "There is not enough memory.";
    }
    catch (const std::exception& e)
    {
        settings._error = IM_ERR_LOADING_SOURCE_FAILED;
        settings._errorMsg = juce::String::fromUTF8 (e.what());
        juce::Logger::writeToLog ("A frame could not be drawn: " + settings._errorMsg);
    }

    // Only now the file is closed, and the last frames are on the disc.
    switch (settings._error)
    {
        case EX_NO_ERROR:                       return RenderCompleted;
        case EX_ERR_NO_DISC_SPACE:              return RenderNoDiscSpace;
        case IM_ERR_LOADING_SOURCE_FAILED:      return RenderSourceFailed;
        default:                                return RenderFailed;
    }
}

//---- Frames

// A single picture keeps its own.
juce::MemoryBlock OutputRenderer::findColourProfile() const
{
    const auto& layers = composition->GetAllLayers();

    if (layers.size() == 1 && layers[0]->visible && layers[0]->openSource())
        if (const auto* picture = dynamic_cast<ImageImporter*> (layers[0]->GetInputChannel()->GetImporter()))
            return picture->GetColorProfileHandle();

    return {};
}

void OutputRenderer::draw (std::unique_ptr<FrameDrawer>& drawer, int number, Canvas& frame)
{
    try
    {
        drawer->draw (number, frame);
    }
    catch (const std::bad_alloc&)
    {
        // One lack of memory is forgiven per render, the second ends it. The new drawer begins at
        // this frame, because a drawer delivers its range in order from the start.
        if (std::exchange (hadNoMemory, true))
            throw;

        drawer = nullptr;    // with all pictures that it had under way
        drawer = makeDrawer (number, renderEnd);
        drawer->draw (number, frame);
    }
}

void OutputRenderer::writeFrames (OutputChannel& channel, RenderedSound& sound)
{
    hadNoMemory = false;
    auto drawer = makeDrawer (renderStart, renderEnd);
    const auto total = renderEnd - renderStart;
    Canvas frame;

    for (int done = 0; done < total && outputSettings->_error == EX_NO_ERROR; ++done)
    {
        const int number = renderStart + done;
        draw (drawer, number, frame);

        // The drawer may have broken off, so the frame can be incomplete and isn't written.
        if (ending)
        {
            channel.cancelRendering();
            break;
        }

        finish (frame);

        // A single picture is both fields of its frame.
        if (countsFields && total % 2 != 0 && done == total - 1)
            channel.writeFrame (std::as_const (frame));

        // The picture is given away here, so this call comes last. Of 3 pictures counted as
        // fields, the third has gone in once already, which makes 4.
        channel.writeFrame (std::move (frame));
        sound.writeFrame (number, channel);
        reportProgress (number, (float) (done + 1) / (float) total);
    }

    sound.close();
}

void OutputRenderer::finish (Canvas& frame) const
{
    ApplyCompositeEffects (*composition, frame);

    if (appliesSharpen)
        frame.UnsharpenMask (frame.getFrameBuffer(), (unsigned long) frame.getWidth(), (unsigned long) frame.getHeight(),
                             sharpenRadius, sharpenThreshold, sharpenAmount);
}

void OutputRenderer::reportProgress (int frame, float progress)
{
    constexpr uint32_t pause = 100;
    const auto now = juce::Time::getMillisecondCounter();

    // Unsigned subtraction stays right when the counter wraps: from 4294967290 to 100 is 106. The
    // last frame's report may be dropped; the message from run marks the end.
    if (now - lastReport < pause)
        return;

    lastReport = now;
    sendChangeMessage ({ RenderFrameWritten, frame, progress });
}
