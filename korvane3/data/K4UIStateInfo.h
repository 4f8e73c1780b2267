// Remembers which parts of a panel stand open: for the panel itself, and for each object that it shows (a layer, an effect).
#pragma once

#include <toolkit/toolkit.h>

struct K4UIStateInfo;
using UIStateInfoMap = std::map<const void*, std::unique_ptr<K4UIStateInfo>>;    // by the object's address

struct K4UIStateInfo
{
    UIStateInfoMap children;
    std::map<int, int> types;    // the panel's own codes: 1 the panel stands open, others its lists

    int GetUIStateInfo (int type) const
    {
        const auto found = types.find (type);
        return found != types.end() ? found->second : -1;
    }

    // A type that was never entered stays unknown.
    void SetUIStateInfo (int type, bool open)
    {
        if (const auto found = types.find (type); found != types.end())
            found->second = open ? 1 : 0;
    }
};
