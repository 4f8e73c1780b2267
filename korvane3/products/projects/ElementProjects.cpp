/*
 * Turns items picked in the browser into project packages and hands them to the wizard that
 * collects or sends them. The selection is first copied, so the work doesn't hang on the browser's
 * list. A package is then either found by a callback for each item, or built around media that
 * describeSource puts into the form the catalog uses. Both ways end in ProjectWizard::run with the
 * rules for elements, and nothing is kept here between calls.
 */
#include <korvane3/products/projects/ElementProjects.h>
#include <korvane3/frame/ItemsInView.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

File ElementProjects::getInstalledFolder (const KvProductData& item)
{
    String folder;
    auto option = kPreviewsOnWeb;
    item.getPreviewsInstallPath (folder, option);
    // A juce::File must not be built from a relative path, so anything that isn't absolute, an
    // empty string included, becomes the File without a path.
    return File::isAbsolutePath (folder) ? File (folder) : File();
}

std::vector<std::shared_ptr<KvBatchItemDS>> ElementProjects::getSelected (const KvBatchItemDS& clicked)
{
    // The clicked item is put in whether or not it is selected, so the result has at least one
    // entry.
    std::vector<std::shared_ptr<KvBatchItemDS>> items { clicked.createCopy() };

    // IDs are compared, not pointers, so the clicked item isn't added a second time when it is
    // also selected. The row called ".." is no product and is skipped.
    if (auto* shown = getItemsInView())
        for (const auto* item : shown->getSelectedItemsData())
            if (item->productData != nullptr && item->productData->getItemID() != clicked.productData->getItemID()
                 && item->productData->getItemID() != "..")
                items.push_back (item->createCopy());

    return items;
}

SourceInfo ElementProjects::describeSource (const KvVideoProductData& item, const File& movie)
{
    const auto onDisc = item.getSourceFile();
    SourceInfo source;
    source.id = source.name = item.getItemID();
    source.productType = item.productType;
    source.volumeId = source.volumeName = item.volumeName;
    source.volumeVersion = item.volumeVersion;
    source.sourceDiscId = item.discId;
    source.sourceDiscNo = String (item.discNumber);
    source.source = movie;
    source.sourceName = item.getItemID() + ".mov";
    source.sourcePathOnDisc = onDisc.folder + "/" + onDisc.name;
    // Without an installed movie there is nothing to measure, so the size on record stands in.
    source.sourceFileSize = movie != File() ? (double) movie.getSize() : (double) item.sourceFileSize;
    source.collectProxy = false;
    return source;
}

TzProject ElementProjects::makePackage (const KvProductData& item, const String& projectName, std::vector<SourceInfo> sources,
                                        ProjectInfo::ProjectType host)
{
    TzProject package;
    package.id = item.getItemID();
    package.softwareType = host;

    ProjectInfo project (std::move (sources));
    // The names have to be set before AddProject, because the project is moved from there.
    project.id = project.name = projectName;
    package.AddProject (std::move (project));
    return package;
}

void ElementProjects::collect (const std::vector<std::shared_ptr<KvBatchItemDS>>& items,
                               const std::function<std::optional<TzProject> (const KvBatchItemDS&)>& find,
                               const String& missing)
{
    std::vector<TzProject> packages;

    for (const auto& item : items)
        if (auto package = find (*item))
            packages.push_back (std::move (*package));

    // Each item that find has no package for makes the list shorter: three items with two packages
    // give one message, and the two go on.
    if (packages.size() < items.size())
        Utilities::showErrorMessageDialog (TzDialogNotification, missing);

    // front() needs at least one item, so an empty list must not be passed in.
    ProjectWizard { .rules = ProjectRules::elements, .itemName = items.front()->productData->getItemID() }.run (std::move (packages));
}

void ElementProjects::send (TzProject package, const KvProductData& item, bool opensNewProject, ElementForHost element)
{
    ProjectWizard wizard { .rules = ProjectRules::elements, .function = ProjChooseFunction::kSendProject, .itemName = item.getItemID(),
                           .handOff = { .opensNewProject = opensNewProject, .element = std::move (element) } };
    wizard.run (std::move (package));
}

MenuEntry MenuEntries::addElementToBatch()
{
    return [] (juce::PopupMenu& menu, const MenuContext& context)
    {
        // The caption depends on where the menu is opened, so the entry is built and called only
        // once the context is known.
        addToBatch (context.isAtButton ? "Add To Batch" : "Add Item(s) To Batch") (menu, context);
    };
}
