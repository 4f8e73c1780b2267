/*
 * Lends one renderer and one canvas to the present owner and chooses the kind of renderer from the
 * preferences and the graphics card. Both are made on the first request and live on when the owner
 * changes. Every request for the renderer also brings its frame cache in line with the
 * preferences.
 */
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/canvas/SharedPreview.h>
#include <motionstage/engine/RenderEngineInterface.h>
#include <motionstage/preview/HWPreviewRenderer.h>

JUCE_IMPLEMENT_SINGLETON (OGLManager)

OGLManager::~OGLManager()    { clearSingletonInstance(); }

void OGLManager::setOwner (PlayerHolder* newOwner)
{
    if (owner != nullptr)
        owner->RemoveOpenGLComponent();

    // Changes between the two calls, so that each holder is the owner while it lets go or asks:
    // the getters return null to anybody else.
    owner = newOwner;

    if (owner != nullptr)
        owner->AddOpenGLComponent();
    else if (previewRenderer != nullptr)
        previewRenderer->UnloadComposition();
}

// The two further software renderers only write files: their previews are the card's where there is one.
static std::unique_ptr<PreviewRenderer> makeRenderer()
{
    const auto mode = KvUserPreferences::getInstance()->getRenderModeInUse();
    const bool onlyWrites = mode == GeneralPreferences::quickTimeRenderer || mode == GeneralPreferences::antiGrainRenderer;

    // With quickTimeRenderer chosen, a card that has pbuffers gets the hardware preview, and one
    // without them the software preview. softwareRenderer never depends on the card.
    if (mode == GeneralPreferences::softwareRenderer || (onlyWrites && ! RenderEngineInterface::GetCardInfo().pbufferAvailable))
        return std::make_unique<SWPreviewRenderer>();

    return std::make_unique<HWPreviewRenderer>();
}

void OGLManager::applyRamPreviewMode()
{
    if (previewRenderer == nullptr)
        return;

    const auto mode = KvUserPreferences::getInstance()->general().ramPreviewMode;
    previewRenderer->UseDiscforRamPreviewing (mode == GeneralPreferences::cacheOnDisk);
    previewRenderer->EnableRamPreivews (mode == GeneralPreferences::cacheOnDisk || mode == GeneralPreferences::cacheInMemory);
}

PreviewRenderer* OGLManager::GetSoftwareRenderer (const PlayerHolder* holder)
{
    // For anybody but the owner the deletion fails, nothing is replaced, and the call below
    // returns null.
    if (deletePlayerComponent (holder))
        previewRenderer = std::make_unique<SWPreviewRenderer>();

    return getPlayerComponent (holder);
}

PreviewRenderer* OGLManager::getPlayerComponent (const PlayerHolder* holder)
{
    if (holder == nullptr || holder != owner)
        return nullptr;

    // A renderer that exists is kept, even if the render mode has changed since. So the one from
    // GetSoftwareRenderer() stays until it is deleted.
    if (previewRenderer == nullptr)
        previewRenderer = makeRenderer();

    applyRamPreviewMode();
    return previewRenderer.get();
}

TransformationCanvas* OGLManager::getRemixerComponent (const PlayerHolder* holder)
{
    if (holder == nullptr || holder != owner)
        return nullptr;

    if (remixerComponent == nullptr)
        remixerComponent = std::make_unique<TransformationCanvas>();

    return remixerComponent.get();
}

bool OGLManager::deletePlayerComponent (const PlayerHolder* holder)
{
    if (holder == nullptr || holder != owner)
        return false;

    // The pointer lent before is invalid from here on. The next request chooses the kind of
    // renderer anew.
    previewRenderer = nullptr;
    return true;
}

bool OGLManager::deleteRemixerComponent (const PlayerHolder* holder)
{
    if (holder == nullptr || holder != owner)
        return false;

    remixerComponent = nullptr;
    return true;
}
