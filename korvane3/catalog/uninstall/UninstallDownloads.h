// The window in which downloads, projects or plug-ins are uninstalled, with the questions that belong to it. Message thread.
#pragma once

#include <kit/ProductTypes.h>

namespace KvUninstallWindow
{
    void show (ProductTypes mode);    // see KvUninstallListModel

    inline constexpr auto usedInBatchList = "At least one item selected for uninstallation is being used in the Batch panel. Please remove "
                                            "the item(s) from batch before un-installing";
}
