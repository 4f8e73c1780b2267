// What start-up checks and renderers ask about the machine.
#pragma once

namespace Utilities
{
    // Waits for the name look-up, and for nothing else.
    bool isConnectedToInternet();
}
