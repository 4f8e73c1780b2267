// How much larger than usual the user of this desktop has everything drawn.
#pragma once

// From GDK_SCALE, the desktop's own setting (0: it has none), and "Xft.dpi" in the display's resources (null: it has none), in this
// order. 0 when none of them says anything.
double getChosenScale (const char* resources, int windowScale);
