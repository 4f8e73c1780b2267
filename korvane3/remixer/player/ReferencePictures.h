// Of item settings whose composition has pictures that stand for the user's own clips. The player offers them as a third background.
#pragma once

struct ReferencePictures
{
    virtual ~ReferencePictures() = default;
    virtual void showReferences (bool) = 0;
};
