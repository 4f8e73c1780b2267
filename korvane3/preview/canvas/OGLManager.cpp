/*
 * Keeps one renderer and one canvas, makes them when the owner first asks, and refuses every other
 * holder. setOwner() moves them between holders; deleting one makes the next request build a new
 * one.
 */
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/canvas/OGLManager.h>

JUCE_IMPLEMENT_SINGLETON (OGLManager)

OGLManager::~OGLManager()    { clearSingletonInstance(); }

void OGLManager::setOwner (PlayerHolder* newOwner)
{
    // The former owner is told while it still counts as owner, so it can still get the renderer
    // and the canvas to let go of them. The new one is set before its call for the same reason.
    if (owner != nullptr)
        owner->RemoveOpenGLComponent();

    owner = newOwner;

    if (owner != nullptr)
        owner->AddOpenGLComponent();
    else if (previewRenderer != nullptr)
        previewRenderer->UnloadComposition();
}

PreviewRenderer* OGLManager::getPlayerComponent (const PlayerHolder* holder)
{
    if (holder == nullptr || holder != owner)
        return nullptr;

    if (previewRenderer == nullptr)
    {
        previewRenderer = std::make_unique<PreviewRenderer>();

        // The preference tells frames kept on disc from those in memory; this renderer keeps them in memory.
        const auto mode = KvUserPreferences::getInstance()->general().ramPreviewMode;
        // The preference is read only when a renderer is made. A later change takes effect after
        // deletePlayerComponent() and a new request.
        previewRenderer->EnableRamPreivews (mode == GeneralPreferences::cacheOnDisk || mode == GeneralPreferences::cacheInMemory);
    }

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
