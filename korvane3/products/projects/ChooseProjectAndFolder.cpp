/*
 * Shows a package's projects, the output location and the disc space, and checks the location for
 * the copies. PopulateProjectList() sorts the projects into the lists sd and hd; if both have
 * entries, a pair of buttons decides which one GetSelectedProject() reads. Changes to a list, a
 * button or the location lead to UpdateSpace(), which works out the sizes, enables the fields and
 * lays out the page again. IsValidPath() judges the location and tells the user what is wrong, and
 * rememberLocation() stores it for the next page. A set of ProjectRules carries the differences
 * between the product lines.
 */
#include <korvane3/products/projects/ChooseProjectAndFolder.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/projects/ProjectNames.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileOperationCheck.h>
#include <kit/files/MissingDrive.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <widgetry/ToolTips.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/FinePictures.h>
#include <widgetry/skin/SkinSelector.h>
#include <toolkit/TypedPath.h>

using juce::File;
using juce::String;

// Each set names just what differs from the defaults of ProjectRules.
const ProjectRules ProjectRules::elements { .collect = "Collect Files", .send = "Send to After Effects", .namesResolution = false,
                                            .startsInDocuments = false, .asksForFolder = true };
const ProjectRules ProjectRules::figures {};
// An installed package is sent from where it is, so no location is shown for sending. Its sources
// are measured one by one, and its package file adds nothing to the required space.
const ProjectRules ProjectRules::templates { .isInstalled = true };
// The movies for rates bring up the two extra buttons, which are shown for collecting files and
// not for sending.
const ProjectRules ProjectRules::templatesForVegas { .collect = "Prepare", .isInstalled = true, .hasMoviesForRates = true };
const ProjectRules ProjectRules::templatesForPremiere { .isInstalled = true, .banner = ProjectInfo::premiere };

// Fields start at 280 to leave the left side to the banner.
static constexpr int left = 280, fieldWidth = 395;

static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

//---- Notes

void DescriptionComponent::setString (const String& newText)
{
    // The note is drawn as one line, so each line-break character becomes a blank; "\r\n" gives
    // two.
    text = newText.replaceCharacters ("\r\n", "  ");
    // Grows with the text, so that the view can scroll a long note instead of cutting it. The 20
    // pixels are the margins of 10 on each side in paint().
    setSize (std::max (535, theSkin().getFont (14).getStringWidth (text) + 20), 66);
    repaint();
}

void DescriptionComponent::paint (juce::Graphics& g)
{
    g.fillAll (theSkin().getPrefGenSelectAreaColour());
    g.setColour (theSkin().getLabelTextColour());
    g.setFont (theSkin().getFont (14));
    g.drawText (text, getLocalBounds().reduced (10, 0).withHeight (40), juce::Justification::centredLeft);
}

//---- Page

juce::Image loadProjectPicture (const char* name)
{
    return loadSkinPicture (File (Utilities::getProductSpecificFolder()).getChildFile ("TzProject").getChildFile (name));
}

void drawProjectPicture (juce::Graphics& g, const juce::Image& picture)
{
    // The frame leaves 7 pixels round the picture: one of 100 by 50 gets a frame of 114 by 64 at
    // 12, 6 and is itself drawn at 19, 13.
    const juce::Rectangle<int> frame (12, 6, picture.getWidth() + 14, picture.getHeight() + 14);
    g.setColour (theSkin().getPlayerBackgroundColour());
    g.fillRect (frame);
    g.setColour (theSkin().getPrefTabComOuterLineColour());
    g.drawRect (frame);
    g.drawImageAt (picture, frame.getX() + 7, frame.getY() + 7);
}

static juce::Image loadBanner (ProjectInfo::ProjectType type)
{
    // Indexed by the number of the project type, so the order has to follow that enum. Index 0 and
    // numbers beyond the table give an empty image.
    static constexpr const char* names[] { nullptr, "AE_projects.png", "AM_projects.png", "Ai_Projects.png", "Projects_Templates.png",
                                           "SonyVegas_Projects.png",
                                           "AdobePremiere_Projects.png" };
    const auto index = (size_t) type;
    return index > 0 && index < std::size (names) ? loadProjectPicture (names[index]) : juce::Image();
}

// The banner is loaded from rules and package, so both have to be declared before it in the class:
// members are initialised in that order, not in the order written here. The parameter p is moved
// from and no longer usable after that.
ProjectChoosingComp::ProjectChoosingComp (TzProject p, ProjChooseFunction f, const ProjectRules& r)
    : package (std::move (p)), function (f), rules (r),
      banner (loadBanner (rules.banner != ProjectInfo::noType ? rules.banner : package.softwareType))
{
    const auto& known = KvUserPreferences::getInstance()->general().projectDefaultPaths;
    // Looked up with find(), so that a type without a stored folder doesn't get an empty entry in
    // the preferences.
    const auto last = known.find (package.softwareType);
    const auto folder = last != known.end() ? last->second : String();

    for (auto* list : { &sd, &hd })
    {
        // The two lists share group 1 and the two ways of copying group 2, so a click in one pair
        // doesn't clear the other.
        list->choice.setRadioGroupId (1);
        list->choice.onClick = [this] { UpdateSpace(); };
        list->projects.onChange = [this] { UpdateSpace(); };
        addChildComponent (list->choice);
        addChildComponent (list->projects);
    }

    // Set without a message and before the callback is in place, so a preset folder doesn't count
    // as chosen by the user.
    location.setText (folder.isEmpty() && rules.startsInDocuments ? desktop::Folders::results().getFullPathName() : folder, false);
    location.onTextChange = [this] { hasChosenLocation = true; UpdateSpace(); };
    location.setName ("Output Location");
    browseButton.onClick = [this] { browse(); };
    addChildComponent (location);
    addChildComponent (browseButton);
    // addChildComponent() leaves a component hidden, so each one has to be shown on purpose;
    // resized() and paint() then go by what is visible.
    location.setVisible (showsLocation());
    browseButton.setVisible (showsLocation());

    for (auto* way : { &useExisting, &makeNewCopy })
    {
        way->setRadioGroupId (2);
        way->onClick = [this] { UpdateSpace(); };
        addChildComponent (way);
        way->setVisible (rules.hasMoviesForRates && function == ProjChooseFunction::kCollectFiles);
    }

    makeNewCopy.setToggleState (true, juce::dontSendNotification);
    // The false keeps the view from deleting the notes, which are a member of this page.
    notesView.setViewedComponent (&notes, false);
    addChildComponent (notesView);
    // Has to come last: it ends in UpdateSpace(), which reads and lays out the fields that are set
    // up above.
    PopulateProjectList();
}

ProjectChoosingComp::~ProjectChoosingComp() = default;

bool ProjectChoosingComp::showsLocation() const
{
    // Collecting always needs a folder. Sending needs one unless the package is installed, and
    // showing a folder needs none.
    const bool isCollected = function == ProjChooseFunction::kCollectFiles || function == ProjChooseFunction::kCollectAllProjects;
    return isCollected || (function == ProjChooseFunction::kSendProject && ! rules.isInstalled);
}

String ProjectChoosingComp::getNextButtonName()
{
    return function == ProjChooseFunction::kSendProject ? rules.send
         : function == ProjChooseFunction::kShowFolder ? rules.show : rules.collect;
}

//---- Projects

void ProjectChoosingComp::SetSelectedAppType (int hostBits)
{
    // A mask of bits, one or more for the hosts; 0 lets projects of every host through.
    selectedAppType = hostBits;
    PopulateProjectList();
}

void ProjectChoosingComp::PopulateProjectList()
{
    for (auto* list : { &sd, &hd })
    {
        auto& projects = list->projects;
        std::optional<int> group;
        projects.clear (juce::dontSendNotification);

        // Runs from the last project to the first, so the last one in the package heads the list
        // and is the one selected below.
        for (int i = (int) package.projects.size(); --i >= 0;)
        {
            const auto& project = package.projects[(size_t) i];

            // One common bit is enough: a project with 6 is listed for a selection of 2, one with
            // 4 is not.
            if (project.compType != list->kind || (selectedAppType != 0 && (project.appType & selectedAppType) == 0))
                continue;

            // Compares with the item before it in this list. The group is empty at first, so no
            // separator stands above the first item.
            if (group && *group != project.groupId)
                projects.addSeparator();

            group = project.groupId;
            // The ID is the index in the package plus 1, since a combo box uses 0 for no
            // selection: project 4 gets ID 5. Skipped projects therefore don't shift the IDs.
            projects.addItem (rules.namesResolution ? getSrcResfromFileName (project.name, ResolutionForm::inLists) : project.name, i + 1);
        }

        // When all projects are collected there is nothing to choose, so the list stays hidden
        // although it is filled.
        projects.setVisible (projects.getNumItems() > 0 && function != ProjChooseFunction::kCollectAllProjects);
        projects.setSelectedItemIndex (0, juce::dontSendNotification);
    }

    // Buttons are of use only if both lists can be seen. With a single list its button is still
    // set below, because getActiveList() goes by it.
    const bool hasBoth = sd.projects.isVisible() && hd.projects.isVisible();

    for (auto* list : { &sd, &hd })
        list->choice.setVisible (hasBoth);

    (sd.projects.getNumItems() > 0 ? sd : hd).choice.setToggleState (true, juce::dontSendNotification);
    UpdateSpace();
}

const ProjectChoosingComp::List* ProjectChoosingComp::getActiveList() const
{
    const auto& chosen = hd.choice.getToggleState() ? hd : sd;
    // Null if the chosen list is empty, which happens when no project fits the selected host.
    return chosen.projects.getNumItems() > 0 ? &chosen : nullptr;
}

const ProjectInfo* ProjectChoosingComp::GetSelectedProject() const
{
    const auto* list = getActiveList();
    const int chosen = list != nullptr ? list->projects.getSelectedId() : 0;
    // Undoes the plus 1 of PopulateProjectList(). The pointer leads into the page's own package,
    // so it mustn't outlive the page.
    return chosen > 0 ? &package.projects[(size_t) chosen - 1] : nullptr;
}

//---- Where to

File ProjectChoosingComp::getLocation() const
{
    return typedFile (location.getText());
}

// A package on a disc that isn't in says how large its sources are.
double ProjectChoosingComp::SizeOfSources (const ProjectInfo& project) const
{
    if (! rules.isInstalled)
        return (double) project.Size (true, true);

    double size = 0;

    for (const auto& source : project.sources)
    {
        // A shared file isn't looked for in the package; its size comes from the record.
        const auto file = source.type == SourceInfo::sharedFile
                              ? File() : findBelow (File (project.packagePath), source.extractLocation + "/" + source.fileName);
        // The recorded size of a shared file is taken as bytes, that of the others as megabytes: 3
        // becomes 3145728. A file that is there counts with its real size instead.
        size += file.existsAsFile() ? (double) file.getSize()
                                    : source.sourceFileSize * (source.type == SourceInfo::sharedFile ? 1 : 1 << 20);
    }

    return size;
}

static bool refuse (const String& reason)    { Utilities::showErrorMessageDialog (TzDialogNotification, reason); return false; }

// Goes from the folder itself to its permissions and then to its space, and stops at the first
// problem with one message. Later checks rely on the earlier ones: free space means something only
// for a folder that exists.
bool ProjectChoosingComp::IsValidPath (const ProjectInfo& project) const
{
    const auto folder = getLocation();
    String problem;

    const bool isTemplate = rules.isInstalled && function == ProjChooseFunction::kCollectFiles;

    // Tells a folder that the user has picked or typed on this page from one that was merely
    // preset.
    if (desktop::isFolder (folder))
        desktop::noteDriveOfResults (folder, hasChosenLocation ? desktop::Drive::chosenAlone : desktop::Drive::inUse);

    if (const auto trouble = desktop::isFolder (folder) ? Utilities::tellResultsAway (folder) : String(); trouble.isNotEmpty())
        return refuse (trouble);

    // The root of the file system is its own parent, so this also turns away "/" as a location.
    if (! desktop::isFolder (folder) || folder.getParentDirectory() == folder)
        return refuse (isTemplate ? "Please select a valid location. "
                                  : "The output location selected for copying sources does not exist. Please choose a valid location.");

    if (! KvFileUtils::PrepareFileForOprn (problem, eWriteAccess, folder.getFullPathName()))
        return refuse ("The output folder does not have permissions to copy source files.");

    // Both sides are compared as doubles in bytes; sources that fit exactly are let through.
    if (SizeOfSources (project) > (double) folder.getBytesFreeOnVolume())
        return refuse (isTemplate ? "There is no enough disk space." : "Disc Space is Low on " + desktop::volumeName (folder));

    return Utilities::isFolderMeant (folder);
}

void ProjectChoosingComp::rememberLocation() const
{
    auto& preferences = *KvUserPreferences::getInstance();

    // Where no location is shown, the field wasn't offered to the user, so the stored folder is
    // left alone. The key is the software type by which the constructor looks it up.
    if (showsLocation())
    {
        preferences.general().projectDefaultPaths[package.softwareType] = location.getText();
        preferences.WritePreferencesToFile();
    }
}

void ProjectChoosingComp::browse()
{
    // An empty File means that no folder was chosen; the location then stays as it was.
    if (const auto folder = Utilities::chooseFolder ("Browse For Folder", getLocation()); folder != File())
    {
        hasChosenLocation = true;    // also if it is the same path
        location.setText (folder.getFullPathName());
    }
}

// Brings the page in line with the current choice. It is called for each change in the fields and
// only reads them, so it can be run at any time once the page is set up.
void ProjectChoosingComp::UpdateSpace()
{
    const auto* project = GetSelectedProject();
    const auto folder = getLocation();
    const bool isBoth = sd.choice.isVisible();

    for (auto* list : { &sd, &hd })
    {
        // With two lists the one whose button is set can be used. A single list is enabled only if
        // it has at least two entries, as there is nothing to choose otherwise.
        list->projects.setEnabled (isBoth ? list->choice.getToggleState() : list->projects.getNumItems() > 1);
        ToolTips::explainDisabled (list->projects, isBoth ? "Choose " + list->choice.getButtonText() + " first" : "There is only this one");
    }

    for (auto* field : std::initializer_list<juce::Component*> { &location, &browseButton })
        field->setEnabled (! usesInstalledMovies());

    // Unless the package is installed, its own file counts on top of the project's sources.
    const double ofPackage = rules.isInstalled ? 0 : (double) package.packageFile.getSize();
    requiredSpace = project != nullptr ? File::descriptionOfSizeInBytes ((juce::int64) (SizeOfSources (*project) + ofPackage)) : String();
    // With asksForFolder the folder itself has to exist; otherwise it is enough that its place
    // answers, so the space can be shown for a folder that is still to be made. In the other cases
    // "--" is shown.
    availableSpace = folder != File() && (desktop::isFolder (folder) || (! rules.asksForFolder && desktop::answers (folder)))
                         ? File::descriptionOfSizeInBytes (folder.getBytesFreeOnVolume()) : "--";
    notes.setString (project != nullptr ? project->info : String());
    notesView.setVisible (project != nullptr && project->info.isNotEmpty());
    // Called directly, because showing or hiding the notes doesn't change the size of the page and
    // so wouldn't start a new layout.
    resized();
    repaint();
}

//---- Look

// Each group is a frame with a heading in its upper edge, round a darker area that holds the fields.
static constexpr int groupWidth = 555, groupGap = 14, border = 15;
// Heads are the distances from a group's upper edge to its field: 22 for a list, 34 for the
// location. resized() adds them and paint() takes them off again, so both have to use the same
// ones.
static constexpr int listHead = border + 7, listHeight = 64, locationHead = border + 19, locationHeight = 107;

void ProjectChoosingComp::resized()
{
    // Moves down by each visible group, so hidden ones leave no gap. With both lists shown they
    // start at 12 and 90, the location at 168, and its field is at 202.
    int y = 12;    // of the next group

    for (auto* list : { &sd, &hd })
        if (list->projects.isVisible())
        {
            list->choice.setBounds (left + fieldWidth + 12, y + listHead - 1, 70, 24);
            list->projects.setBounds (left, y + listHead, fieldWidth, 22);
            y += listHeight + groupGap;
        }

    if (location.isVisible())
    {
        location.setBounds (left, y + locationHead, fieldWidth, 22);
        browseButton.setBounds (left + fieldWidth + 5, y + locationHead, 75, KvImageButton::usualHeight);
        y += locationHeight + groupGap;
    }

    for (auto* way : { &useExisting, &makeNewCopy })
        if (way->isVisible())
        {
            way->setBounds (left - 5, y - 6, groupWidth - 20, 20);
            y += 22;
        }

    // The notes get what is left of the height, 85 pixels at most; the lower limit keeps a small
    // window from giving a negative height.
    notesView.setBounds (left - 10, y + border, groupWidth - 20, juce::jlimit (0, 85, getHeight() - 16 - y - border));
}

static void drawGroup (juce::Graphics& g, juce::Rectangle<int> area, const char* heading, float opacity = 1)
{
    // The order matters: the frame is drawn first, then a strip in the background colour, 2 pixels
    // high, covers both of its lines where the heading goes, and the text comes last.
    const auto& skin = theSkin();
    const int width = skin.getFont (14).getStringWidth (heading) + 10;
    g.setColour (skin.getPrefTabComInnerLineColour());
    g.drawRect (area.translated (1, 1));
    g.setColour (skin.getPrefTabComOuterLineColour());
    g.drawRect (area);
    g.setColour (skin.getPrefGenSelectAreaColour());
    g.fillRect (area.reduced (10, 12).withTop (area.getY() + border));
    g.setColour (skin.getBackgroundColour());
    g.fillRect (area.getX() + 15, area.getY(), width, 2);
    g.setColour (skin.getLabelTextColour().withMultipliedAlpha (opacity));
    g.drawText (heading, area.getX() + 20, area.getY() - 10, width, 20, juce::Justification::centredLeft);
}

void ProjectChoosingComp::paint (juce::Graphics& g)
{
    g.fillAll (theSkin().getBackgroundColour());
    drawProjectPicture (g, banner);
    g.setFont (theSkin().getFont (14));
    // Works back from a field's position to its frame, so the frames follow resized() without a
    // layout of their own. The first list's field at 34 less 22 gives a frame at 12.
    const auto groupOf = [] (const juce::Component& field, int head, int height)
    {
        return juce::Rectangle<int> (left - 20, field.getY() - head, groupWidth, height);
    };

    // The list that isn't chosen has a paler heading, in keeping with its disabled field.
    for (const auto* list : { &sd, &hd })
        if (list->projects.isVisible())
            drawGroup (g, groupOf (list->projects, listHead, listHeight), "Choose Source",
                       list->choice.isVisible() && ! list->choice.getToggleState() ? 0.4f : 1.0f);

    // Reverses the margins that drawGroup() takes off, so the darker area inside the frame covers
    // exactly the view of the notes.
    if (notesView.isVisible())
        drawGroup (g, notesView.getBounds().expanded (10, 12).withTop (notesView.getY() - border), "Notes ");

    if (location.isVisible())
    {
        const auto write = [&] (const juce::String& text, int y)
        {
            g.drawText (text, left, y, fieldWidth, 20, juce::Justification::centredLeft);
        };
        drawGroup (g, groupOf (location, locationHead, locationHeight), "Browse Path");
        write ("Choose Location", location.getY() - 20);
        // Pales the two lines about disc space that follow. The colour itself is the one
        // drawGroup() has left set, so that call has to come before the texts.
        g.setOpacity (0.4f);
        write ("Available disc space: " + availableSpace, location.getBottom() + 1);
        write ("Required disc space: " + requiredSpace, location.getBottom() + 17);
    }
}
