// Of output settings whose file is named after the text that is drawn, until the user names it. What other items' files are called says
// `KvFacade::nameOfOutput`.
#pragma once

struct NamedAfterText
{
    virtual ~NamedAfterText() = default;
    bool autoName = true;
};
