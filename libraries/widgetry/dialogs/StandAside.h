// While one exists, this program's windows stand in the corner of the monitor, and leave the keyboard to whoever has it. For what
// nobody has asked for: in the middle it would cover the dialogs of another program. Message thread.
#pragma once

struct StandAside
{
    StandAside()     { ++number; }
    ~StandAside()    { --number; }

    static inline int number = 0;
};
