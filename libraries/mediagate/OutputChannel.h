// Takes the frames and the sound of a render, and writes them to the file that the settings name on a thread of its own. A
// renderer makes one, writes every frame, and deletes it: that completes the file. Then the settings tell whether it worked.
#pragma once

#include <mediagate/AudioFrame.h>
#include <mediagate/Exporter.h>
#include <mediagate/FieldWeaver.h>
#include <mediagate/FrameRing.h>
#include <toolkit/KeptThread.h>
#include <deque>

class OutputChannel
{
public:
    OutputChannel() = default;
    ~OutputChannel();

    // The settings must outlive the channel. False, and the reason in them, when nothing can be written.
    bool initialize (OutputSettings&, uint32_t background = 0);      // see Exporter

    // Waits while two frames are waiting already. Frames that the output has no use for are left out.
    void writeFrame (const Canvas&);
    void writeFrame (Canvas&&);                  // quicker; the canvas serves again, but its pixels are lost
    void writeSoundFrame (const AudioFrame&);

    // Whether the output is complete, or has failed. To be asked when everything was written: no more is waited for.
    bool isMovieClosed();

    // The frames written so far remain.
    void cancelRendering();

private:
    template <typename Frame> void pass (Frame&&);
    template <typename Work> void attempt (Work&&);
    void run();
    void writeFrames();
    void writeSound (double untilSeconds);
    void endDelivery();
    void finish();
    void fail (const media::Error&);
    void tellSettings();

    OutputSettings* settings = nullptr;          // the renderer's; none once it has given up
    std::unique_ptr<FieldWeaver> weaver;
    std::unique_ptr<FrameRing> frames;
    KeptThread thread;

    std::unique_ptr<Exporter> exporter;          // the writing thread's, like the next three
    Canvas frame;
    int total = 0;
    double frameSeconds = 0, soundSeconds = 0;   // of one frame; of the sound written so far

    std::mutex lock;                             // for the rest
    std::condition_variable changed;
    std::deque<AudioFrame> sound;
    bool delivered = false;
    ExporterError error = EX_NO_ERROR;
    juce::String errorMessage;
    std::atomic<bool> closed { false };
};
