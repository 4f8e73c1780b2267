#include <korvane3/products/projects/ProjectWizard.h>
#include <korvane3/catalog/packages/HostProjects.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/projects/ProjectCollection.h>
#include <korvane3/products/projects/QuickdeckIntroTab.h>
#include <kit/ProductNumbers.h>
#include <kit/wizard/WzrdDialog.h>

using Function = ProjChooseFunction;

const ProjectRules& getRulesOfTemplates (ProductTypes line)
{
    return line == kQuickdeckVegas    ? ProjectRules::templatesForVegas
         : line == kQuickdeckPremiere ? ProjectRules::templatesForPremiere : ProjectRules::templates;
}

juce::String ProjectWizard::getTitle() const
{
    if (function == Function::kShowFolder)
        return "Korvane 3 - Show containing folder";

    if (function != Function::kSendProject)
        return "Korvane 3 - Collect File(s)";

    return juce::String ("Korvane 3 - Send Project to ")
         + (hostBits == HostBits::vegas ? "Vegas Pro" : hostBits == HostBits::premiere ? "Adobe Premiere Pro" : "After Effects");
}

bool ProjectWizard::run (std::vector<TzProject> packages)
{
    if (packages.empty())
        return false;

    WzrdDialog dialog (getTitle());
    dialog.SetFileName (itemName);
    auto page = std::make_unique<ProjectChoosingComp> (std::move (packages.front()), function, rules);
    packages.erase (packages.begin());
    page->hasPageBefore = choosesVersion;
    page->work = [&] (auto& shown) { return work (shown, packages); };
    page->SetSelectedAppType (hostBits);

    if (choosesVersion)
        dialog.body.tabs.addTab (std::make_unique<QuickdeckIntroTab> (hostBits, *page));

    dialog.body.tabs.addTab (std::move (page));
    return dialog.run (863, 550) == 1;
}

// Of another package: the project of the same name and kind, else the first of that kind
static const ProjectInfo* findCounterpart (const TzProject& package, const ProjectInfo& project)
{
    const ProjectInfo* found = nullptr;

    for (const auto& other : package.projects)
        if (other.compType == project.compType && (found == nullptr || (found->name != project.name && other.name == project.name)))
            found = &other;

    return found;
}

bool ProjectWizard::work (ProjectChoosingComp& page, const std::vector<TzProject>& others)
{
    const auto* project = page.GetSelectedProject();

    if (! rules.isInstalled)    // of templates only a folder that is used
        page.rememberLocation();

    if (project == nullptr)
        return function != Function::kCollectFiles;

    selectedProject = ! rules.isInstalled ? page.getPackage().packageFile
                    : function == Function::kSendProject ? findWithUsersWork (*project) : findInstalledProject (*project);

    if (rules.isInstalled && function != Function::kCollectFiles)
        HostProjects::protect (selectedProject, juce::File (project->packagePath + ".tzproject"));

    if (function == Function::kShowFolder)
        return true;

    if (function == Function::kSendProject)
    {
        send (page, *project);
        return true;
    }

    if (function == Function::kCollectAllProjects)
    {
        for (const auto& each : page.getPackage().projects)
            if (! collect (page, page.getPackage(), each, true))
                return false;

        return true;
    }

    bool isOver = collect (page, page.getPackage(), *project, ! others.empty());

    for (const auto& package : others)
        if (const auto* counterpart = isOver ? findCounterpart (package, *project) : nullptr)
            isOver = collect (page, package, *counterpart, true);

    return isOver;
}

// False: the page has a say in it once more.
bool ProjectWizard::collect (ProjectChoosingComp& page, const TzProject& package, const ProjectInfo& project, bool isOneOfMany)
{
    if (! page.usesInstalledMovies() && ! page.IsValidPath (project))
        return false;

    if (rules.isInstalled && ! page.usesInstalledMovies())
        page.rememberLocation();

    const auto tellPlace = [&]
    {
        KvGuiManager::getInstance()->statusBar.SetMessage ("Collected in " + page.getLocation().getFullPathName());
    };

    if (! rules.isInstalled)
    {
        if (collectFromContainer (package, project, page.getLocation()))
            tellPlace();

        return true;
    }

    const TemplateCollection collection { .movies = page.usesInstalledMovies() ? TemplateCollection::installedForRate
                                                  : rules.hasMoviesForRates    ? TemplateCollection::copiedForRate
                                                                               : TemplateCollection::asTheyAre,
                                          .makesLink = line != kQuickdeck,
                                          .isOneOfMany = isOneOfMany };

    const auto result = collection.collect (project, page.getLocation());

    if (result == TemplateCollection::finished && ! collection.makesLink)    // the others end with a message
        tellPlace();

    if (result != TemplateCollection::movesToCopies)
        return true;

    page.copyMoviesInstead();
    return false;
}

void ProjectWizard::send (const ProjectChoosingComp& page, const ProjectInfo& project) const
{
    const auto& hosts = KvUserPreferences::getInstance()->general();

    // Templates of other lines can be for these hosts, too.
    const bool isForPremiere = line == kQuickdeckPremiere || hostBits == HostBits::premiere;
    const bool isForVegas = line == kQuickdeckVegas || hostBits == HostBits::vegas;

    if (isForPremiere)
        openInHost (hosts.adobePremierPath, selectedProject);
    else if (rules.isInstalled && ! isForVegas)    // which takes its projects only from the user
        handOff.sendTemplate (project);
    else if (page.IsValidPath (project))
        handOff.send (page.getPackage(), project, page.getLocation());
}
