/*
 * Installs a function as media::readersEndWhen that says true from the end of the time on, and
 * removes it again only if this object installed it.
 */
#include <motionstage/render/DrawingLimit.h>
#include <platform/media/InTime.h>
#include <platform/media/OpenedMovie.h>

using media::Patience;

DrawingLimit::DrawingLimit (int ms) : isSet (media::readersEndWhen == nullptr && Patience::ofWindow (ms) != Patience::endless)
{
    // The flag is held jointly, so the function needs nothing of this object.
    if (isSet)
        media::readersEndWhen = [reached = wasReached, end = Patience::in (ms * Patience::timesLonger)]
        {
            if (Patience::in (0) > end)
                *reached = true;

            return reached->load();
        };
}

DrawingLimit::~DrawingLimit()
{
    if (isSet)
        media::readersEndWhen = nullptr;
}
