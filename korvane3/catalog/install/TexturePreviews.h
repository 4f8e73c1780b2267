// Volumes of textures bring their pictures in full size only. Once they are installed, the small ones are made from them.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>

// After the jobs. Message thread; shows the progress.
void makeTexturePreviews (const ProductDetail& volume, const std::vector<CatalogManagerData>& jobs);
