// Tests and benchmarks empty the trash, move catalogs and delete previews. So they run only where with-display has made a home for them.
#pragma once

#include <cstdlib>
#include <iostream>

namespace test
{
    inline bool hasHome()
    {
        const bool isThere = std::getenv ("KORVANE_ROOT") != nullptr;

        if (! isThere)
            std::cerr << "This would ruin your own library: start it through tests/kit/with-display." << std::endl;

        return isThere;
    }
}
