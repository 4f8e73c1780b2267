// The table of all product lines, for KvFacadeFactory::setLines.
#pragma once

#include <korvane3/data/state/ProductLine.h>

std::vector<ProductLine> getProductLines();
