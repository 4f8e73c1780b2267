// The page on which the user picks a project of a package and says where its files go. The lines that have projects share it; a row of
// rules says how theirs differ.
#pragma once

#include <korvane3/catalog/packages/ProjectPackage.h>
#include <kit/wizard/WzrdTab.h>
#include <widgetry/buttons/KvImageButton.h>

enum class ProjChooseFunction { kCollectFiles, kSendProject, kShowFolder, kCollectAllProjects };

struct ProjectRules
{
    const char *collect = "Collect Now", *send = "Send Now", *show = "Show";    // captions of the button that goes on
    bool namesResolution = true;           // a project is listed by the resolution that its name ends in
    bool startsInDocuments = true;         // where no folder was chosen before
    bool isInstalled = false;              // its files lie beside the description, with their sizes in megabytes
    bool hasMoviesForRates = false;        // the installed movies can be prepared where they are
    bool asksForFolder = false;            // "--" stands for the space in one that doesn't exist
    ProjectInfo::ProjectType banner = ProjectInfo::noType;    // none: the package's own

    static const ProjectRules elements, figures, templates, templatesForVegas, templatesForPremiere;
};

// At the left of the wizard's pages: the program that the projects are for.
juce::Image loadProjectPicture (const char* name);
void drawProjectPicture (juce::Graphics&, const juce::Image&);

// Notes on a project, on one line that scrolls
class DescriptionComponent : public juce::Component
{
public:
    void setString (const juce::String&);
    void paint (juce::Graphics&) override;

private:
    juce::String text;
};

class ProjectChoosingComp : public WzrdTab
{
public:
    ProjectChoosingComp (TzProject, ProjChooseFunction, const ProjectRules&);
    ~ProjectChoosingComp() override;

    const TzProject& getPackage() const                  { return package; }
    const ProjectInfo* GetSelectedProject() const;       // null: none can be chosen
    juce::File getLocation() const;                      // no path: what was typed isn't one
    void SetSelectedAppType (int hostBits);              // 0: every project is listed
    double SizeOfSources (const ProjectInfo&) const;     // in bytes

    bool usesInstalledMovies() const                     { return useExisting.isVisible() && useExisting.getToggleState(); }
    void copyMoviesInstead()                             { makeNewCopy.setToggleState (true, juce::sendNotificationSync); }

    // Tells the user what is wrong with the folder for this project.
    bool IsValidPath (const ProjectInfo&) const;
    void rememberLocation() const;

    // What the wizard is for, when the user goes on. False keeps the page.
    std::function<bool (ProjectChoosingComp&)> work;

    juce::String getHeader() override                    { return {}; }
    juce::String getInfo() override                      { return {}; }
    juce::String getNextButtonName() override;
    juce::String getBackButtonName() override            { return hasPageBefore ? "Back" : ""; }
    bool willDeSelect (bool isLast) override             { return ! isLast || work == nullptr || work (*this); }

    bool hasPageBefore = false;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct List
    {
        ProjectInfo::CompType kind;
        juce::ToggleButton choice;
        juce::ComboBox projects { "combobox" };
    };

    const List* getActiveList() const;
    void PopulateProjectList();
    void UpdateSpace();
    void browse();
    bool showsLocation() const;

    const TzProject package;
    const ProjChooseFunction function;
    const ProjectRules& rules;
    int selectedAppType = 0;
    bool hasChosenLocation = false;    // not only left the one of last time

    List sd { ProjectInfo::sd, juce::ToggleButton ("SD") }, hd { ProjectInfo::hd, juce::ToggleButton ("HD") };
    juce::TextEditor location;
    KvImageButton browseButton { "Browse" };
    juce::ToggleButton useExisting { "Use existing source animations (Recommended and Saves Hard Drive Space)" },
        makeNewCopy { "Make new copy of source animations" };
    juce::Viewport notesView;
    DescriptionComponent notes;
    juce::Image banner;
    juce::String availableSpace, requiredSpace;
};
