// A thread that stays when its work is done, for whoever starts the next one. Each thread has a part of the heap to itself, and new memory
// costs more than most work: what an encoder takes for its pictures lies there touched already when the last one had the same thread.
#pragma once

#include <toolkit/toolkit.h>

class KeptThread
{
public:
    KeptThread();
    ~KeptThread();                                  // waits for the work

    void start (std::function<void()> work);        // which throws nothing. Once until join()
    bool joinable() const                           { return worker != nullptr; }
    void join();

private:
    struct Worker;
    std::unique_ptr<Worker> worker;
};
