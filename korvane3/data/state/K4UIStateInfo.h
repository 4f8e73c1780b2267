// Remembers which parts of a panel stand open: for the panel itself, and for each object that it shows (a layer, an effect).
#pragma once

#include <toolkit/toolkit.h>

struct K4UIStateInfo;
using UIStateInfoMap = std::map<const void*, std::unique_ptr<K4UIStateInfo>>;    // by the object's address

struct K4UIStateInfo
{
    static constexpr int panelOpen = 1;

    UIStateInfoMap children;
    std::map<int, int> types;    // the panel's own codes: panelOpen, others for its lists

    int GetUIStateInfo (int type) const
    {
        const auto found = types.find (type);
        return found != types.end() ? found->second : -1;
    }

    // For a panel that is made: what it was before. A type that is new starts with what the panel shows now.
    bool restore (int type, bool open)
    {
        return types.try_emplace (type, open ? 1 : 0).first->second != 0;
    }

    // The record of an object inside the panel.
    K4UIStateInfo& of (const void* object)
    {
        auto& child = children[object];

        if (child == nullptr)
            child = std::make_unique<K4UIStateInfo>();

        return *child;
    }

    // A type that was never entered stays unknown.
    void SetUIStateInfo (int type, bool open)
    {
        if (const auto found = types.find (type); found != types.end())
            found->second = open ? 1 : 0;
    }
};
