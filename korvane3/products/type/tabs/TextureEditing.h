// A texture that letters are filled with can be edited as an item of the texture line, over the text that draws it.
#pragma once

class Effect;
class SourceInfoGroup;

namespace TextureEditing
{
    // The group keeps the item. The user is told when the texture can't be edited.
    void start (Effect& fill, SourceInfoGroup&);
}
