// Of output settings that name their file by themselves, until the user does.
#pragma once

struct AutomaticName
{
    virtual ~AutomaticName() = default;
    bool autoName = true;
};
