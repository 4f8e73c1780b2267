// A texture that letters are filled with can be edited as an item of the texture line, over the text that draws it.
#pragma once

class Effect;
class EditedText;

namespace TextureEditing
{
    // The text keeps the item. The user is told when the texture can't be edited.
    void start (Effect& fill, EditedText&);

    // The text is shown again: what was done to its texture is one step of its history.
    void end (EditedText&);
}
