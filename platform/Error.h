// Thrown when a file or an archive can't be read or written; the text says which one and why.
#pragma once

#include <stdexcept>

namespace desktop
{
    struct Error : std::runtime_error
    {
        using std::runtime_error::runtime_error;
    };
}
