// Carries out what the user does with the widgets of a row, or with the row itself.
#pragma once

#include <triadframe/Messages.h>

class BaseAction : public std::enable_shared_from_this<BaseAction>
{
public:
    using Ptr = std::shared_ptr<BaseAction>;
    using Result = std::optional<K4UIActionInfo>;       // none: the message wasn't for it, or the views know already

    explicit BaseAction (Combination& r) : row (r) {}
    virtual ~BaseAction() = default;

    virtual Result PerformAction (const K4TimeLineUIMessage&) = 0;
    virtual Result PerformDependentAction (const K4TimeLineUIMessage&)      { return {}; }

protected:
    Combination& row;
};
