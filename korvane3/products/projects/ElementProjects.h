// Projects of the elements that the browser lists: packages that came with them, or ones made of their own media on the spot.
#pragma once

#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/products/kit/FileMenuEntries.h>
#include <korvane3/products/projects/ProjectWizard.h>

namespace ElementProjects
{
    juce::File getInstalledFolder (const KvProductData&);                // of the item's volume; no path: none
    std::vector<std::shared_ptr<KvBatchItemDS>> getSelected (const KvBatchItemDS& clicked);    // copies, the clicked one first

    SourceInfo describeSource (const KvVideoProductData&, const juce::File& installed);    // or else it is looked for on its disc
    TzProject makePackage (const KvProductData&, const juce::String& projectName, std::vector<SourceInfo>,
                           ProjectInfo::ProjectType = ProjectInfo::afterEffects);

    // For all that is selected. What lacks its file is left out, and the user is told.
    void collect (const std::vector<std::shared_ptr<KvBatchItemDS>>&,
                  const std::function<std::optional<TzProject> (const KvBatchItemDS&)>& find,
                  const juce::String& missing);

    void send (TzProject, const KvProductData&, bool opensNewProject, ElementForHost);
}

namespace MenuEntries
{
    MenuEntry addElementToBatch();                                       // called otherwise at a button
}
