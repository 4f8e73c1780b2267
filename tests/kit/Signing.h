// Signs files as the maker does, with a key that the installation trusts for the rest of the test program.
#pragma once

#include <standin/Signing.h>

namespace test
{
    using standin::sign;
}
