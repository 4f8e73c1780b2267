// How large the thumbnails of a browser are, as the user wishes: of one size, or so many in a row.
#pragma once

#include <widgetry/grid/CellGrid.h>
#include <widgetry/grid/ThumbnailView.h>

ListSettings getThumbnailSizes (const ThumbnailView&, CellRatioType, int gridWidth, bool hasCaptionStrip = true);
