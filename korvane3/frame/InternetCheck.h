// Keeps KvStateManager::internetReachable true to life: the network is asked at the start, when the user comes back to the
// program, and whenever somebody is about to need it.
#pragma once

void askAgainWhetherOnline();    // message thread; the answer arrives later
