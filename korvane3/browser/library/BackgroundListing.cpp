/*
 * Runs one request at a time on a thread and delivers its items on the message thread. One more
 * request can wait, and a newer one replaces it: if B and then C arrive while A runs, A's items
 * are dropped and B is never looked for.
 */
#include <korvane3/browser/library/BackgroundListing.h>
#include <platform/desktop/Answers.h>

LoadCtaThread::~LoadCtaThread()
{
    // The thread ends first, or run() could still trigger an update after the cancelling.
    stopThread (-1);
    cancelPendingUpdate();
}

void LoadCtaThread::load (std::function<Items()> find, std::function<void (Items)> show)
{
    Request request { std::move (find), std::move (show) };

    if (running)
        next = std::move (request);
    else
        start (std::move (request));
}

void LoadCtaThread::start (Request request)
{
    running = std::move (request);
    isForgotten = false;
    startThread();
}

void LoadCtaThread::forget()
{
    next.reset();
    isForgotten = true;
}

void LoadCtaThread::run()
{
    const desktop::CallLimit limit (desktop::CallLimit::whileUserWaits);
    found = running->find();
    triggerAsyncUpdate();
}

void LoadCtaThread::handleAsyncUpdate()
{
    stopThread (-1);
    auto items = std::move (found);
    // `running` is emptied before show() is called, so that show() may call load() again.
    const auto done = *std::exchange (running, {});

    if (next)
        start (*std::exchange (next, {}));
    else if (! isForgotten)
        done.show (std::move (items));
}
