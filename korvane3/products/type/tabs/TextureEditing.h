// A texture that letters are filled with can be edited as an item of the texture line, over the text that draws it.
#pragma once

class Effect;
class EditedText;

namespace TextureEditing
{
    // The text keeps the item. The user is told when the texture can't be edited.
    void start (Effect& fill, EditedText&);

    // The text is shown again. Who only looked at its texture has the letters as they were; what was done to it is one step of the
    // history, which begins once the panels hear of it. True: it was given up by "Cancel", and has to be undone.
    void forgetUnchanged (EditedText&);
    bool end (EditedText&);
}
