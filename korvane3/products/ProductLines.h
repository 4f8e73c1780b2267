// The table of all product lines, for KvFacadeFactory::setLines.
#pragma once

#include <korvane3/data/ProductLine.h>

std::vector<ProductLine> getProductLines();
