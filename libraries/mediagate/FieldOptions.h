// Interlaced pictures: which field comes first in time. The numbers stand in stored settings.
#pragma once

enum FieldOptions : int { NoField = 1, UpperField = 2, LowerField = 3 };
