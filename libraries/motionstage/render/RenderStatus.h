// What an output renderer tells its listeners.
#pragma once

// Listeners take every negative code but that of a full disc for an unexpected error, and ignore codes they don't know.
enum RenderStatusCode
{
    RenderStarted = 1, RenderFrameWritten, RenderCompleted, RendererReleased,
    RenderAudioStretching,                              // of renderers that prepare the sound before the pictures
    RenderFailed = -1, RenderNoDiscSpace = -7, RenderSourceFailed = -8
};

struct RenderStatus
{
    RenderStatusCode code;
    int frame = 0;                                      // the one written last
    float progress = 0;                                 // 0 to 1
};
