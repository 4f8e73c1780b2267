// Records are read a few bytes at a time, and past the end everything reads as 0. So this notes when they ask for more than there is: such
// a file was cut off.
#pragma once

#include <korvane3/data/records/RecordStream.h>

class WholeRecordInput : public RecordInput
{
public:
    using RecordInput::RecordInput;

    int read (void* data, int size) override
    {
        const auto got = RecordInput::read (data, size);
        isCutOff = isCutOff || got < size;
        return got;
    }

    bool isCutOff = false;
};
