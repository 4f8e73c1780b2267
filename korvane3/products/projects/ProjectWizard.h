// Opens the wizard in which a project is collected, sent to its host application, or only chosen.
#pragma once

#include <korvane3/products/projects/AfterEffectsHandOff.h>
#include <korvane3/products/projects/ChooseProjectAndFolder.h>

struct ProjectWizard
{
    const ProjectRules& rules;
    ProjChooseFunction function = ProjChooseFunction::kCollectFiles;
    juce::String itemName;
    int hostBits = 0;                      // of the item; 0: all its projects are listed
    bool choosesVersion = false;           // first between the easy and the advanced projects
    ProductTypes line = kNoProductType;    // of templates
    AfterEffectsHandOff handOff {};

    // The first package is shown; of the others the project of the same name goes with it. False: cancelled.
    bool run (std::vector<TzProject>);
    bool run (TzProject package)    { std::vector<TzProject> one; one.push_back (std::move (package)); return run (std::move (one)); }

    juce::File selectedProject;            // afterwards: the one that is sent or installed, or the container that holds it

private:
    juce::String getTitle() const;
    bool work (ProjectChoosingComp&, const std::vector<TzProject>& others);
    bool collect (ProjectChoosingComp&, const TzProject&, const ProjectInfo&, bool isOneOfMany);
    void send (const ProjectChoosingComp&, const ProjectInfo&) const;
};

const ProjectRules& getRulesOfTemplates (ProductTypes line);
