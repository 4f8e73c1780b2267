// Shows the one preview renderer and the one transform canvas of the program, which OGLManager lends to one holder at a time.
#pragma once

class PlayerHolder
{
public:
    virtual ~PlayerHolder() = default;

    virtual void AddOpenGLComponent() = 0;       // asks for both and shows them
    virtual void RemoveOpenGLComponent() = 0;    // lets go of both: another holder gets them
};
