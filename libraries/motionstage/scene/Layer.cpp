/*
 * Turns a frame number of the composition into a picture: the medium is opened through the
 * project, a frame is read with the layer's present timing, masks are applied and the effects run
 * in list order. ReadFrame does the first half and hands a pixel scale to FinishFrame, which does
 * the second; RenderEffects joins both. One lock guards the input channel, another the masks and
 * effects. Where both are held, the one for masks and effects is taken first, and this order has
 * to be kept to avoid a deadlock.
 */
#include <motionstage/scene/Layer.h>
#include <motionstage/scene/Project.h>
#include <platform/media/OpenedMovie.h>

Layer::Layer (int source, LayerType type) : layerType (type), sourceId (source) {}
Layer::~Layer() = default;

// The new layer gets its own uniqueId and no source, which has to be set afterwards if it is
// wanted. Masks are added here because the assignment leaves them out.
Layer::Layer (const Layer& other) : Layer (-1, other.layerType)
{
    *this = other;

    for (auto* mask : other.masks)
        masks.add (new Mask (*mask));
}

Layer& Layer::operator= (const Layer& other)
{
    // Without this check the effects would be deleted before they are copied from the same list.
    if (this == &other)
        return *this;

    DeleteAllEffect();

    for (auto* effect : other.effects)
        AddEffect (effect->CreateCopy());

    static_cast<LayerSettings&> (*this) = other;
    layerType = other.layerType;
    transformation = other.transformation;
    glyphProperties = other.glyphProperties;
    remixerModel = other.remixerModel;
    sourcePixelAspect = other.sourcePixelAspect;
    userData = other.userData == nullptr ? nullptr : other.userData->CreateCopy();
    return *this;
}

//---- Source

void Layer::SetSourceId (int newId)
{
    if (sourceId == newId)
        return;

    sourceId = newId;

    // A closed layer just notes the new id and opens later. An open one is closed first, since
    // initImporter returns early for an unknown id and would leave the old medium in place.
    if (inputChannel != nullptr)
    {
        DeleteInputChannel();
        initImporter();
    }
}

bool Layer::initImporter()
{
    const juce::ScopedLock lock (reading);
    auto& project = Project::GetInstance();
    auto* source = project.GetSourceWithId (sourceId);

    if (source == nullptr)
        return false;

    inputChannel = project.GetInputChannelWithSourceId (sourceId);
    sourcePixelAspect = source->aspectRatio;

    if (inputChannel == nullptr)
        return false;

    const auto& media = inputChannel->GetImporter()->_mediaAttribute;
    remixerModel.setBounds (media.width, media.height);
    return true;
}

bool Layer::openSource()
{
    const juce::ScopedLock lock (reading);
    return inputChannel != nullptr || initImporter();
}

bool Layer::isSourceOpen() const
{
    const juce::ScopedLock lock (reading);
    return inputChannel != nullptr;
}

void Layer::DeleteInputChannel()        { SetInputChannel (nullptr); }

void Layer::SetInputChannel (std::unique_ptr<InputChannel> channel)
{
    const juce::ScopedLock lock (reading);
    inputChannel = std::move (channel);
}

static MovieSpeed speedFor (float stretch, float sourceRate)
{
    const bool is60 = std::abs (sourceRate - 60.0f) < 0.001f;
    const std::pair<float, MovieSpeed> speeds[]
    {
        { 200.0f, MovieSpeedSlow }, { is60 ? 400.0f : 300.0f, MovieSpeedVerySlow }, { is60 ? 66.66f : 50.0f, MovieSpeedFast },
        { is60 ? 50.0f : 33.33f, MovieSpeedVeryFast }
    };

    for (auto [percent, speed] : speeds)
        if (std::abs (stretch - percent) < 0.01f)
            return speed;

    return MovieSpeedNormal;        // any other stretch is followed freely
}

PlaybackSettings Layer::playback() const
{
    PlaybackSettings settings;
    settings.startFrame = startTime;
    settings.inPoint = inPoint;
    settings.outPoint = outPoint;
    settings.speed = speedFor (stretch, inputChannel->GetImporter()->_mediaAttribute.fps);
    settings.stretch = stretch;
    settings.frameBlending = frameBlending;
    settings.crossDissolve = crossDissolve;
    settings.dissolveFrames = crossDissolveFrames;
    settings.loopable = loopableMovie;
    settings.countsFields = countsFields;
    return settings;
}

InputChannel* Layer::GetInputChannel()
{
    if (inputChannel != nullptr)
    {
        inputChannel->Initiallize (playback());
        inputChannel->SetUseCustomStretch (useCustomStretch);
        inputChannel->SetFreezeFrameNum (freezeFrame);
        inputChannel->SetGlyphProperties (&glyphProperties);
    }

    return inputChannel.get();
}

int Layer::getWidth()
{
    // Held across opening and asking, so that no other thread can close the channel in between.
    // The same thread can take the lock again, which openSource and initImporter rely on.
    const juce::ScopedLock lock (reading);
    return openSource() ? (int) inputChannel->getTrimmedWidth() : 1;
}

int Layer::getHeight()
{
    const juce::ScopedLock lock (reading);
    return openSource() ? (int) inputChannel->getTrimmedHeight() : 1;
}

void Layer::SetResoultion (int divisor)
{
    const juce::ScopedLock lock (reading);
    // 1 gives 100 percent, 2 gives 50 and 3 gives 33. A divisor of 0 or less counts as 1, which
    // avoids dividing by zero.
    const auto percent = juce::roundToInt (100.0 / std::max (1, divisor));

    if (inputChannel != nullptr)
        inputChannel->setResolution (percent, percent, true);
}

juce::Point<float> Layer::CalcPseudoScale()
{
    const juce::ScopedLock lock (reading);

    if (! openSource())
        return { 1, 1 };

    const auto full = inputChannel->GetPseudoDimensions().toFloat();
    const auto& media = inputChannel->GetImporter()->_mediaAttribute;

    if (full.x <= 0 || full.y <= 0 || media.width <= 0 || media.height <= 0)
        return { 1, 1 };

    // A file can claim to be as small as it likes, and the work of effects grows with what it leaves out.
    constexpr float least = 0.1f;
    // 1920 pixels at full size delivered as 960 give 2; 50 delivered as 1000 would give 0.05 and
    // are raised to 0.1.
    return { std::max (least, full.x / (float) media.width), std::max (least, full.y / (float) media.height) };
}

//---- Effects and masks

void Layer::AddEffect (std::unique_ptr<Effect> effect, int index)
{
    const juce::ScopedLock lock (rendering);

    // A null effect is dropped here, since renderEffects follows each pointer unchecked.
    if (effect != nullptr)
        effects.insert (index, std::move (effect));
}

void Layer::MoveEffect (int from, int to)
{
    const juce::ScopedLock lock (rendering);
    effects.move (from, to);
}

std::unique_ptr<Effect> Layer::TakeEffect (int index)
{
    const juce::ScopedLock lock (rendering);
    return std::unique_ptr<Effect> (effects.removeAndReturn (index));
}

void Layer::DeleteAllEffect()
{
    const juce::ScopedLock lock (rendering);
    effects.clear();
}

void Layer::DeSelectAllEffects()
{
    for (auto* effect : effects)
        effect->selected = false;
}

int Layer::AddMask (std::unique_ptr<Mask> mask)
{
    const juce::ScopedLock lock (rendering);
    masks.add (std::move (mask));
    return masks.size() - 1;
}

void Layer::DeleteMask (int index)
{
    const juce::ScopedLock lock (rendering);
    masks.remove (index);
}

void Layer::DeleteAllMask()
{
    const juce::ScopedLock lock (rendering);
    masks.clear();
}

//---- Frames

void Layer::getCanvasForFrame (Canvas& canvas, int sourceFrame, float scaleX, float scaleY)
{
    const juce::ScopedLock lock (reading);

    // Doesn't open the source: while that is closed, the canvas stays as it was.
    if (auto* channel = GetInputChannel())
        channel->getFrameAtIndex (canvas, sourceFrame, scaleX, scaleY);
}

void Layer::RenderEffects (Canvas& canvas, int frame, Composition* composition, bool applyEffects)
{
    // Held over both steps, so masks and effects can't change between reading and finishing.
    const juce::ScopedLock lock (rendering);
    const auto scale = ReadFrame (canvas, frame, composition);

    if (applyEffects)
        FinishFrame (canvas, frame, composition, scale);
}

juce::Point<float> Layer::ReadFrame (Canvas& canvas, int frame, const Composition* composition)
{
    const juce::ScopedLock lock (reading);
    const auto drawnAt = composition == nullptr ? Vector3<float> { 1, 1, 1 } : transformation.scale.value.as<float>();
    // On a reversed layer with frames 10 to 50, frame 10 reads 50 and frame 50 reads 10.
    getCanvasForFrame (canvas, sourceFrameAt (frame), drawnAt.x, drawnAt.y);
    return CalcPseudoScale();
}

void Layer::FinishFrame (Canvas& canvas, int frame, Composition* composition, juce::Point<float> scale)
{
    const juce::ScopedLock lock (rendering);

    if (! masks.isEmpty())
        ApplyMasksToCanvas (canvas, masks, scale.x, scale.y, maskCoverage);

    // Reversal comes first, then the halving of field numbers: a reversed layer from 0 to 99 shows
    // 89 at frame 10, and with fields counted the effects take their values at 44.
    renderEffects (canvas, { keyFrameAt (sourceFrameAt (frame)), scale.x, composition });
}

void Layer::RenderAdjustmentLayer (Canvas& below, int frame)
{
    const juce::ScopedLock lock (rendering);

    if (! isAdjustmentLayer)
        return;

    for (int i = 0; i < masks.size(); ++i)
        masks[i]->render (below, i == 0, 1, 1);

    renderEffects (below, { frame });
}

void Layer::renderEffects (Canvas& canvas, const FrameContext& frame)
{
    // The question is asked before each effect, so a long list ends early when readers have to
    // stop; the canvas then keeps the work done so far.
    for (auto* effect : effects)
        if (effect->enabled && ! media::shouldReadersEnd())
            effect->render (canvas, frame);
}

Transform Layer::getTransformationForFrame (int frame) const
{
    const auto& t = transformation;

    Transform at;
    at.position = t.position.at (frame).as<float>();
    at.anchor = t.anchor.at (frame).as<float>();
    at.rotation = { (float) t.rotationX.at (frame), (float) t.rotationY.at (frame), (float) t.rotationZ.at (frame) };
    at.orientation = t.orientation.at (frame).as<float>();
    at.scale = t.scale.at (frame).as<float>();
    return at;
}

void Layer::setTransformationForFrame (int frame, float factor, double compositionPixelAspect)
{
    auto at = getTransformationForFrame (keyFrameAt (frame));
    const auto scale = CalcPseudoScale();
    // When the source delivers half its size, the scale is doubled so that the layer covers the
    // same area. The pixel aspect of the source stretches the width alone.
    at.scale.x *= scale.x * (float) sourcePixelAspect;
    at.scale.y *= scale.y;

    remixerModel.setBounds (getWidth(), getHeight());
    remixerModel.setTransform (at, factor, compositionPixelAspect);
}
