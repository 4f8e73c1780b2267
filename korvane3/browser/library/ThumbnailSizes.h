// How large the thumbnails of the library browser are, as the user wishes: of one size, or so many in a row.
#pragma once

#include <korvane3/browser/library/K4BaseProductBrowserController.h>
#include <korvane3/preferences/GeneralPreferences.h>
#include <widgetry/grid/CellGrid.h>

ListSettings getThumbnailSizes (const GeneralPreferences::ThumbnailView&, CellRatioType, int gridWidth);
