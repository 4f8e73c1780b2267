// Lends the program's one preview renderer and its one transform canvas to the panel that shows them.
#pragma once

#include <korvane3/preview/canvas/TransformationCanvas.h>

// A panel that borrows them.
class PlayerHolder
{
public:
    virtual ~PlayerHolder() = default;

    virtual void AddOpenGLComponent() = 0;          // asks for them, and shows them
    virtual void RemoveOpenGLComponent() = 0;       // pauses the renderer, clears its listener, and lets go of both
};

class OGLManager : public juce::DeletedAtShutdown
{
public:
    ~OGLManager() override;
    JUCE_DECLARE_SINGLETON (OGLManager, false)

    // The present owner lets go first. With nobody, what the renderer shows is unloaded: it goes with the panel's item.
    void setOwner (PlayerHolder*);
    PlayerHolder* getOwner() const                  { return owner; }

    // Made when there are none. Null for everybody but the owner.
    PreviewRenderer* getPlayerComponent (const PlayerHolder*);
    TransformationCanvas* getRemixerComponent (const PlayerHolder*);

    // In place of the present renderer, which couldn't load a composition. The owner lets go of that one first.
    PreviewRenderer* GetSoftwareRenderer (const PlayerHolder*);

    // The renderer keeps frames as the preferences say now.
    void applyRamPreviewMode();

    // Gives back their memory, for a batch render or a fresh start. False for everybody but the owner.
    bool deletePlayerComponent (const PlayerHolder*);
    bool deleteRemixerComponent (const PlayerHolder*);

private:
    std::unique_ptr<PreviewRenderer> previewRenderer;
    std::unique_ptr<TransformationCanvas> remixerComponent;
    PlayerHolder* owner = nullptr;
};
