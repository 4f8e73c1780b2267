// Keeps KvStateManager::internetReachable true to life: the network is asked at the start, when the user comes back to the
// program, and whenever somebody is about to need it.
#pragma once

#include <functional>

// On the message thread; the answer arrives later. What is to happen `whenOnline` is dropped when there is no network.
void askAgainWhetherOnline (std::function<void()> whenOnline = nullptr);
