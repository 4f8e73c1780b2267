// Lines that serve others: by what they do there.
#pragma once

#include <kit/ProductTypes.h>

namespace LineRoles
{
    extern const ProductTypes soundEffects;             // that clips attach
    extern const ProductTypes textures;                 // for fonts
    extern const ProductTypes fonts;
    extern const ProductTypes templates;                // whose packages bring projects
    extern const ProductTypes greeting;                 // shown when the program starts for the first time
    extern const ProductTypes firstHome, secondHome;    // of volumes that two lines share
}
