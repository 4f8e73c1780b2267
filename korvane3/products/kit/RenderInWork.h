// All that the thread of a render uses. The thread may wait for a drive that no longer answers, and nothing of this goes before it has ended.
#pragma once

#include <korvane3/batch/GrowingOutput.h>
#include <motionstage/render/OutputRenderer.h>
#include <motionstage/scene/Source.h>

struct RenderInWork
{
    RenderInWork() = default;
    RenderInWork (RenderInWork&&) = default;
    ~RenderInWork();

    bool hasBegun() const    { return renderer != nullptr || copying != nullptr || growing.isBegun(); }

    // Stops it, and removes what isn't complete. What it returns is a folder whose drive doesn't answer: then the render ends with the
    // answer, or with the program. So does one that takes long to stop. Message thread.
    static juce::File end (RenderInWork);

    std::unique_ptr<OutputSettings> settings;          // of the file in work
    std::unique_ptr<Composition> composition;
    std::unique_ptr<OutputRenderer> renderer;
    std::unique_ptr<juce::Thread> copying;             // in place of a renderer
    std::vector<Source*> sources;                      // leave the project with it
    GrowingOutput growing;                             // has the files until the item is done
};
