// Renders the pictures of layers on threads of its own, ahead of the renderer that draws them.
#pragma once

#include <motionstage/scene/Layer.h>

// What a layer shows at one frame, with its masks and effects, and where it stands then.
struct LayerPicture
{
    Layer* layer;
    int frame;
    Canvas canvas;                                      // without pixels when the layer's source can't be read
    juce::Point<float> scale {};                        // see Layer::CalcPseudoScale
    RemixerModel::Points place {};
};

class WorkerThreadPool
{
public:
    using Step = std::function<void (LayerPicture&)>;

    // A layer's frames pass each step one after the other, but several can be under way. At most so many pictures are in work or
    // waiting to be taken, whatever the number of layers.
    WorkerThreadPool (int threads, int picturesAhead, std::vector<Step>);
    ~WorkerThreadPool();

    // The pictures come in the order of their submission. Several frames can be submitted ahead.
    void SubmitWork (Layer&, int frame);
    LayerPicture GetPicture();                          // waits until it is rendered

    // Whether the threads would soon be without work.
    bool isShortOfWork();

private:
    struct Job
    {
        LayerPicture picture;
        size_t stepsDone = 0;
        bool isInWork = false;
        std::exception_ptr failure;
    };

    void run();
    Job* nextJob();

    const size_t limit;
    const std::vector<Step> steps;
    std::mutex lock;                                    // for the rest
    std::condition_variable changed;
    std::deque<Job> jobs;                               // the oldest first; a job keeps its address until its picture is taken
    bool ending = false;
    std::vector<std::thread> threads;
};
