// When a step of a history was made. Histories that are undone as one go by it, and the machine's clock can be set back meanwhile.
#pragma once

#include <cstdint>

int64_t nextStepTime();                 // milliseconds, later than all before
int64_t nextStepTime (int64_t clock);   // the same, when the clock says this
