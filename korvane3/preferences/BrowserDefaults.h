// How the library browsers show each product until the user changes it.
#pragma once

#include <korvane3/preferences/GeneralPreferences.h>

void setBrowserDefaults (GeneralPreferences&);
