// Asks where the older catalog is.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>

namespace KvMigrateCatalogWizard
{
    inline constexpr auto title = "Korvane 3 - Migrate Catalog";

    std::optional<MigrateCatalogInfo> showWizard();    // nothing: cancelled or closed
}
