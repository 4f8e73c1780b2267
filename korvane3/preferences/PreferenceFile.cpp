// Preference.xml: when it is read and written, and what happens to one that can't be read.
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/preferences/DefaultBrowserViews.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preferences/PreferenceParser.h>
#include <korvane3/preferences/SharedPreferenceFile.h>
#include <kit/ProgramFolders.h>
#include <kit/files/SettingsDocument.h>
#include <markupscan/ForeignXml.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/PlacesOfUser.h>
#include <platform/desktop/ProgramsInSettings.h>
#include <widgetry/ProgramState.h>

juce::File KvUserPreferences::preferenceFile()
{
    return juce::File (Utilities::GetPreferenceFilePath()).getChildFile ("Preference.xml");
}

// Each editor becomes one element under the list, with its name as an attribute, since a name such
// as "Paint (2)" couldn't be the name of an element.
static void addEditors (juce::XmlElement& list, const char* elementName, const GeneralPreferences::Editors& editors)
{
    for (const auto& [name, path] : editors)
    {
        auto* editor = list.createNewChildElement (elementName);
        editor->setAttribute ("Name", name);
        editor->setAttribute ("Path", path);
    }
}

// Other versions find the column that sorts by the place of its record, so each stands by its number, however the user has moved it.
static void addColumns (juce::XmlElement& product, std::vector<GeneralPreferences::HeaderProp> columns)
{
    // The columns are a copy, so numbering and sorting them leaves the user's order in memory as
    // it is. Places start at 1.
    for (int place = 0; auto& column : columns)
        column.place = ++place;

    const auto byNumber = [] (auto& a, auto& b) { return getNumberOfColumn (a.columnName) < getNumberOfColumn (b.columnName); };
    // Has to be found out before the sort. If the user sees the columns numbered 1, 2, 3 as 2, 1,
    // 3, they get the places 1, 2, 3 in that order; the file then has column 1 with place 2,
    // column 2 with place 1 and column 3 with place 3.
    const bool areMoved = ! std::is_sorted (columns.begin(), columns.end(), byNumber);
    std::stable_sort (columns.begin(), columns.end(), byNumber);

    for (auto& column : columns)
    {
        auto record = describeColumn (column.columnName, column);

        // In the usual order the places would only repeat the order of the elements. Since place
        // is the last attribute, dropping it doesn't shift the others, which count by position.
        if (! areMoved)
            std::erase_if (record.attributes, [] (auto& a) { return std::string_view (a.name) == "place"; });

        record.write (product);
    }
}

// Fills the empty elements that describePreferences has put under general, so it can only run
// after those were written. They are used without a check.
static void addLists (juce::XmlElement& general, GeneralPreferences& values)
{
    addEditors (*general.getChildByName ("AiExternalEditor"), "AiEditor", values.aiEditors);
    addEditors (*general.getChildByName ("AnimationExternalEditor"), "AnimationEditor", values.animationEditors);
    addEditors (*general.getChildByName ("GraphicExternalEditor"), "GraphicsEditor", values.graphicsEditors);

    for (const auto& [type, path] : values.projectDefaultPaths)
    {
        auto* project = general.getChildByName ("ProjectsPath")->createNewChildElement ("Project");
        project->setAttribute ("ID", type);
        project->setAttribute ("Path", path);
    }

    for (const auto type : values.newBrowserProducts)
    {
        // A variable and not a temporary, because the description keeps a pointer to it until
        // write is done.
        auto name = ProductNames::getProductNameOnProductType (type);
        describeThumbnails (name, values.thumbnailViews[type]).write (*general.getChildByName ("ThumbnailProperties"));
    }

    for (auto& [type, columns] : values.productHeaders)
    {
        auto& headers = *general.getChildByName ("TableHeaderProperties");
        addColumns (*headers.createNewChildElement ("ProductHeader_" + juce::String ((int) type)), columns);
    }
}

// Writes one product's defaults as a DefaultSettings block, both for the file and for the copy by
// which setDefaultSettingsForProduct can go back. itemSettings must be there; the output and
// additional settings may be null and are then left out.
void KvUserPreferences::addDefaults (juce::XmlElement& preference, const ItemProductSettings& record)
{
    auto* block = preference.createNewChildElement ("DefaultSettings");
    block->setAttribute ("type", (int) record.productType);
    record.itemSettings->writePrefernceXml (*block);
    PicturesOfDocument::storeThoseOfOthers (*record.itemSettings, *block);

    if (record.outputSettings != nullptr)
        record.outputSettings->writePrefernceOutputXml (*block);

    if (record.additionalSettings != nullptr)
        KvFacadeFactory::getInstance()->getFacadeByType (record.productType)
            ->writeAdditionalSettingsForUserPref (*block->createNewChildElement ("AdditionalSettings"), *record.additionalSettings);
}

static constexpr int discView = 3;    // of the batch list; never restored

static constexpr auto commaInSearch = "\\,";

// Works on a copy. The searches "red, blue" and "sky" become "red\, blue,sky", so that
// splitSearches can tell a comma within a search from one between two.
static juce::String joinSearches (juce::StringArray searches)
{
    for (auto& search : searches)
        search = search.replace (",", commaInSearch);

    return searches.joinIntoString (",");
}

// What other parts of the program know better.
void KvUserPreferences::collectView()
{
    // Runs for each document that is built and overwrites these values in preferenceData. To
    // change one of them for good, change the model, the state or the history it comes from.
    const auto& model = *KvDataModel::getInstance();
    const auto& state = *KvStateManager::getInstance();
    auto& general = preferenceData.general;

    general.browserViewType = state.getStoredViewType();
    general.batchViewType = state.currentBatchViewType == discView ? 0 : state.currentBatchViewType;
    general.lastViewedProduct = ProductNames::getProductNameOnProductType (model.getCurrentViewedProduct());
    general.lastViewedVolume = model.getActiveVolume();
    general.lastViewedCategory = model.getActiveCategory();
    general.lastViewedSubCategory = model.getActiveSubCategory();
    general.lastViewedSubSubCategory = model.getActiveSubSubCategory();
    general.treePanelWidth = model.GetTreePanelWidth();
    general.batchPanelWidth = model.GetBatchPanelWidth();
    general.searchHistoryText = joinSearches (searchHistory);
    general.outputPathHistoryText = outputLocationHistory.joinIntoString (",");
    // Written as off whatever the user has set, so the mode doesn't outlast the session.
    general.shyMode = false;
    general.showPoster = state.GetShowPosterButtonState();
}

// Defaults can hold an effect of somebody else's, nested so deeply that no preferences could be read any more.
static void leaveOutBelow (int levels, juce::XmlElement& element)
{
    // An element reached with 0 levels left loses its children but stays itself. Called with 2,
    // this keeps the root, its children and their children: three levels, one more than the number
    // given.
    if (levels <= 0)
        return element.deleteAllChildElements();

    for (auto* child : element.getChildIterator())
        leaveOutBelow (levels - 1, *child);
}

juce::MemoryBlock KvUserPreferences::getDocument()
{
    // Has to come first: the description below points to the values that this brings up to date.
    collectView();

    juce::XmlElement root ("korvane");
    root.setAttribute ("version", "3.0");
    desktop::PlacesOfUser::noteAllIn (root);
    auto* preference = root.createNewChildElement ("preference");

    for (const auto& element : describePreferences (preferenceData))
        element.write (*preference);

    addLists (*preference->getChildByName ("general"), preferenceData.general);

    for (const auto& record : defaultSettings)
        addDefaults (*preference, *record);

    // The new element belongs to preference, while the copy in carriedDefaults stays for the next
    // document.
    for (const auto& carried : carriedDefaults)
        preference->addChildElement (new juce::XmlElement (carried));

    // The root counts as a level, too, hence one less than the limit. It comes last so that it
    // covers the carried elements as well.
    leaveOutBelow (xml::deepestForeignNesting - 1, root);
    juce::MemoryOutputStream document;
    root.writeTo (document);
    return document.getMemoryBlock();
}

bool KvUserPreferences::canBeReadAgain()
{
    // Builds the whole document just as a save would and has it checked as text; null means that
    // nothing was found against it. This also runs collectView, so it isn't free of effects.
    const auto document = getDocument();
    return xml::findHarm ({ document.begin(), document.getSize() }) == nullptr;
}

bool KvUserPreferences::writePreferencesToXmlFile (const juce::File& file)
{
    // Blocks until the background write has ended, and leaves the future empty so that
    // writeChangesSoon won't ask for its result again.
    if (writing.valid())
        writing.get();    // or an older state would come last

    // The result is kept as well as returned: after a failure, the next writeChangesSoon tries
    // again even if nothing has changed since.
    return isWritten = SharedPreferenceFile::write (file, getDocument());
}

void KvUserPreferences::writeChangesSoon()
{
    if (writing.valid())
    {
        // A write is still running. Returning before lastSeen is touched means that the changes
        // made meanwhile are still noticed by a later call.
        if (writing.wait_for (std::chrono::seconds (0)) != std::future_status::ready)
            return;

        isWritten = writing.get();
    }

    auto document = getDocument();
    SharedPreferenceFile::noteFirst (preferenceFile(), document);

    // The first call only remembers the document as the state to compare with. Later ones write
    // when it differs or when the last write failed. The thread gets its own copy, because
    // lastSeen takes over the original below, and the old future was emptied above, so assigning
    // the new one doesn't wait.
    if (const bool isFirst = lastSeen.isEmpty(); ! isFirst && (document != lastSeen || ! isWritten))
        writing = std::async (std::launch::async, [document, file = preferenceFile()] { return SharedPreferenceFile::write (file, document); });

    lastSeen = std::move (document);
}

static juce::StringArray split (const juce::String& history)
{
    auto entries = juce::StringArray::fromTokens (history, ",", {});

    // A comma at the end closes the last entry and doesn't begin an empty one: "a,b," gives a and
    // b.
    if (history.endsWithChar (','))
        entries.remove (entries.size() - 1);

    return entries;
}

static juce::StringArray splitSearches (const juce::String& history)
{
    const auto comma = juce::String::charToString (0xe000);    // means nothing in any text
    // The escaped commas have to be hidden before the split. "red\, blue,sky" is then cut only at
    // its second comma, and the loop below puts the first one back.
    auto searches = split (history.replace (commaInSearch, comma));

    for (auto& search : searches)
        search = search.replace (comma, ",");

    return searches;
}

// A folder's name may hold commas: neighbours that only together name a folder are one entry.
static juce::StringArray joinFolders (const juce::StringArray& pieces)
{
    const auto isFolder = [] (const juce::String& path) { return juce::File::isAbsolutePath (path) && juce::File (path).isDirectory(); };
    juce::StringArray folders;

    for (int first = 0; first < pieces.size(); ++first)
    {
        int last = first;

        // Looks on even after a match, so the longest run that names a folder wins. If "/out/A, B"
        // exists but "/out/A" doesn't, the pieces "/out/A", " B" and "/tmp" give last = 1 and the
        // entries "/out/A, B" and "/tmp". A piece that fits nowhere stays an entry by itself.
        if (! isFolder (pieces[first]))
            for (int end = first + 1; end < pieces.size(); ++end)
                if (isFolder (pieces.joinIntoString (",", first, end - first + 1)))
                    last = end;

        folders.add (pieces.joinIntoString (",", first, last - first + 1));
        first = last;
    }

    return folders;
}

// Whoever has written them elsewhere chose these, too. The settings of somebody else can say that they were written for this home.
static void noteProgramsFromElsewhere (const juce::String& home, const GeneralPreferences& general)
{
    namespace folderOrigin = desktop::folderOrigin;
    const auto settings = desktop::Folders::settings();
    const bool cameAlong = folderOrigin::isNoted (settings, folderOrigin::fromElsewhere)
                        && ! folderOrigin::isNoted (settings, folderOrigin::programsNoted);

    // Goes on if the settings folder came from elsewhere and its programs aren't noted yet, or if
    // the file names a home other than the present one.
    if (! cameAlong && (home.isEmpty() || home == desktop::PlacesOfUser::now().home))
        return;

    juce::StringArray paths { general.externalEditorPath, general.externalEditorPathForIllustrator, general.photoshopPath,
                              general.ctaExternalEditorPath, general.afterEffectsPath, general.adobePremierPath };

    for (const auto* editors : { &general.aiEditors, &general.animationEditors, &general.graphicsEditors })
        for (const auto& [name, path] : *editors)
            paths.add (path);

    // The mark is set only after the programs were noted. If that fails, the next load finds it
    // missing and tries again.
    if (! desktop::programsInSettings::noteFromElsewhere (paths))
        juce::Logger::writeToLog ("It can't be noted which programs the preferences bring from " + home);
    else if (cameAlong)
        folderOrigin::note (settings, folderOrigin::programsNoted);    // those that he chooses from here on are his own
}

// Returns whether the file could be read. The steps after the parser run in either case, so
// without a document the values already in preferenceData are what the histories and the state are
// set from.
bool KvUserPreferences::loadPreferencesFromXmlFile (const juce::File& file)
{
    juce::String homeBefore;
    const auto document = readSettingsDocument (file, &homeBefore);
    // Forgets an earlier choice, so that the mode from the file counts as the one in use.
    renderModeInUse.reset();
    carriedDefaults.clear();
    SharedPreferenceFile::noteFound (file);

    if (document != nullptr)
        PreferenceParser (*this).readChildren (*document);

    const auto& general = preferenceData.general;
    noteProgramsFromElsewhere (homeBefore, general);
    // Must follow the parser, which fills the joined text that is split here.
    outputLocationHistory = joinFolders (split (general.outputPathHistoryText));

    if (general.maintainSearchHistory)
        searchHistory = splitSearches (general.searchHistoryText);

    ProgramState::get().showTooltips = general.showTooltip;
    auto& state = *KvStateManager::getInstance();
    state.setViewType (general.browserViewType);
    state.SetCategorizeTreeStatus (general.categoryMode);
    state.SetShowPosterButtonState (general.showPoster);
    // Lets 0, 1 and 2 through; 3, a negative or any larger number from the file becomes 0.
    state.currentBatchViewType = juce::isPositiveAndBelow (general.batchViewType, discView) ? general.batchViewType : 0;
    KvDataModel::getInstance()->SetTreePanelWidth ((int) general.treePanelWidth);

    if (document != nullptr)
        juce::Logger::writeToLog ("loading the prefernces from xml file is successful");

    return document != nullptr;
}
