/*
 * Keeps a private copy of an editor's text and the last picture made of it. The first frame, and
 * one after the text was marked as outdated, is rendered while the caller waits; a mere change of
 * scale goes to the background renderer, and the old picture is served meanwhile. When the new one
 * arrives, the message thread calls the owner back to draw again.
 */
#include <motionstage/importers/TzFontImporter.h>
#include <motionstage/text/editor/CgTextEditor.h>
#include <platform/media/InTime.h>
#include <platform/media/OpenedMovie.h>

TzFontImporter::TzFontImporter (const CgTextEditor* editor, const Composition* look)
    : sourceEditor (editor), fontComposition (look), renderer ([this] (std::shared_ptr<const TextPicture> finished)
      {
          {
              const std::scoped_lock lock (mutex);
              picture = std::move (finished);
          }

          // The message may run after the importer has gone; the weak pointer tells without
          // touching it.
          juce::MessageManager::callAsync ([this, alive = std::weak_ptr (life)]
          {
              if (! alive.expired() && _rerenderCallBack != nullptr)
                  _rerenderCallBack();
          });
      })
{
    copyText();
}

void TzFontImporter::copyText()
{
    if (sourceEditor == nullptr)
        return;

    // A new object each time, so a render in progress keeps the text it began with.
    auto copy = std::make_shared<CgTextEditor>();
    copy->CopyFrom (*sourceEditor);

    if (fontComposition != nullptr)
        copy->SetCompositionToAllFonts (fontComposition);

    const std::scoped_lock lock (mutex);
    text = std::move (copy);
}

bool TzFontImporter::initWithMedia (const MediaAttribute& media)
{
    _mediaAttribute = media;

    // Projects that were read from a file have no text yet.
    if (sourceEditor == nullptr)
        setOriginalSize (1, 1);
    else
        setOriginalSize ((int) ((float) sourceEditor->getCanvasWidth() / _fDownSamplingFactor),
                         (int) ((float) sourceEditor->getCanvasHeight() / _fDownSamplingFactor));

    return true;
}

void TzFontImporter::SetCanvasState (bool isOutdated)
{
    if (isOutdated)
        copyText();

    Importer::SetCanvasState (isOutdated);
}

std::shared_ptr<const TextPicture> TzFontImporter::getPicture() const
{
    const std::scoped_lock lock (mutex);
    return picture;
}

juce::Point<int> TzFontImporter::getTrimmedSize() const
{
    const auto current = getPicture();
    return current == nullptr ? juce::Point (_mediaAttribute.width, _mediaAttribute.height)
                              : juce::Point ((int) current->canvas.getWidth(), (int) current->canvas.getHeight());
}

// At a scale of 1.
juce::Point<int> TzFontImporter::getActualSize() const
{
    const auto current = getPicture();

    if (current == nullptr)
        return getTrimmedSize();

    // Undoes the zoom of scale / factor: 300 pixels made at scale 1.5 and factor 2 are 300 / 1.5 *
    // 2 = 400.
    return (getTrimmedSize().toFloat() / current->scale * current->downSamplingFactor).toInt();
}

void TzFontImporter::getFrameAtIndex (Canvas& out, const FrameRequest& request)
{
    // The larger one, so that neither direction lacks detail. Mirroring doesn't count: -2 and 1
    // give 2.
    const auto scale = std::max (std::abs (request.scaleX), std::abs (request.scaleY));
    const std::pair wanted (scale, (float) _fDownSamplingFactor);
    const std::scoped_lock oneAtATime (rendering);

    TextToRender toRender { nullptr, wanted.first, wanted.second };
    auto current = getPicture();

    {
        const std::scoped_lock lock (mutex);
        toRender.text = text;
    }

    if (current == nullptr || _isCanvasOutdated.exchange (false))
    {
        // Waits for the background thread, which could otherwise replace the new picture with one
        // of the older text.
        renderer.CancelRendering();
        const auto timesLate = media::timesLate.load();
        current = BackgroundTextRenderer::Render (toRender, std::atomic<bool> (false));
        // Stays outdated if a reader was late or had to end meanwhile, so the next call renders
        // again.
        _isCanvasOutdated = timesLate != media::timesLate || media::shouldReadersEnd();    // something is left out

        const std::scoped_lock lock (mutex);
        picture = current;
        requestedLast = wanted;
    }
    else if (requestedLast != wanted)
    {
        // Remembered when requested, not when finished: further frames at this scale would
        // otherwise restart the render each time.
        requestedLast = wanted;
        renderer.ReRender (toRender);
    }

    if (current == nullptr)
        return out.Fill (0);

    _mediaAttribute.width = current->wholeSize.x;
    _mediaAttribute.height = current->wholeSize.y;
    out = current->canvas;
}
