/*
 * Keeps the user's settings in one shared object and holds the rules by which they change. The
 * first getInstance call builds it with defaults, which a loaded preference file can then replace.
 * The setters here change values in memory; the one that takes its defaults from an item also
 * saves them, or puts the former ones back when the result couldn't be read again. Both lists of
 * editors are filled through addEditor, which won't list a path twice.
 */
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/data/records/OfferedChoices.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/preferences/DefaultBrowserViews.h>
#include <korvane3/preferences/PreferenceParser.h>
#include <korvane3/preferences/SavePreferences.h>
#include <kit/ProgramFolders.h>
#include <motionstage/engine/RenderEngineInterface.h>
#include <platform/desktop/Folders.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr const char* GClearSearchText = "Clear search history";
static constexpr int outputLocationsKept = 3;

KvUserPreferences* KvUserPreferences::_instance = nullptr;

KvUserPreferences* KvUserPreferences::getInstance()
{
    // The constructor puts itself into _instance, so the result of new isn't needed. Calls that
    // arrive while it still runs find the pointer set and don't build a second object.
    if (_instance == nullptr)
        new KvUserPreferences();

    return _instance;
}

// The destructor resets the pointer, so a later getInstance builds a new object with the defaults,
// without what had been loaded. With no instance this does nothing.
void KvUserPreferences::DeleteInstance()    { delete _instance; }

KvUserPreferences::KvUserPreferences()
{
    _instance = this;    // the lines ask for preferences while they make their defaults
    auto& general = preferenceData.general;

    general.currentRCAlertFileName = alertSound ("Alert.ogg");
    general.currentIDAlertFileName = alertSound ("Chord.ogg");
    defaultOutputLocation = desktop::Folders::results().getFullPathName();
    setBrowserDefaults (general);

    // Asking a card takes a while, and a file has the mode anyway.
    if (! preferenceFile().existsAsFile() && RenderEngineInterface::GetCardInfo().isFitForRendering())
        general.renderMode = GeneralPreferences::hardwareRenderer;

    // Without a primary display the resolution keeps the values it already had.
    if (auto* display = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay())
    {
        general.desktopResX = display->userArea.getWidth();
        general.desktopResY = display->userArea.getHeight();
    }

    KvFacadeFactory::getInstance()->addAllProductSettings (defaultSettings);
}

// The members go after this body. The future in writing comes from std::async, and its destructor
// waits, so a write still running in the background ends before the object is gone.
KvUserPreferences::~KvUserPreferences()    { _instance = nullptr; }

juce::String KvUserPreferences::alertSound (const juce::String& fileName)
{
    return Utilities::getCurrentWorkingDirectory().getChildFile ("Alert_sfx").getChildFile (fileName).getFullPathName();
}

// Gives an empty File for a path that isn't absolute. A missing .../Alert_sfx/Chord.ogg from a
// former program folder becomes the Chord.ogg of the present one; any other path comes back as it
// is, even if nothing is there.
juce::File KvUserPreferences::findAlertSound (const juce::String& path)
{
    if (! juce::File::isAbsolutePath (path))
        return {};

    // The user's own can have the name of one of these, and lie on a drive that is away.
    const juce::File file (path), shipped (alertSound (file.getFileName()));
    // Only the name of the parent folder is compared, not its whole path, because the program's
    // folder may have been a different one.
    const bool cameAlong = file.getParentDirectory().getFileName() == shipped.getParentDirectory().getFileName();
    return cameAlong && ! file.existsAsFile() && shipped.existsAsFile() ? shipped : file;
}

void KvUserPreferences::setAppSize (int x, int y, int width, int height)
{
    preferenceData.appWindow = { x, y, width, height };
}

void KvUserPreferences::setSkinType (const juce::String& name)
{
    preferenceData.general.skinName = name;
    SkinSelector::getSkinInstance().setSkinType (name);
}

void KvUserPreferences::setForceSoftwareRender (GeneralPreferences::RenderMode mode)
{
    // Must come before the new mode is stored. The first choice keeps the mode from the start; a
    // second finds renderModeInUse set and stores the same value again. Starting in A and choosing
    // B, then C, leaves A in use and C for the file.
    renderModeInUse = getRenderModeInUse();
    preferenceData.general.renderMode = mode;
}

void KvUserPreferences::setDefaultOutputLocation (const juce::String& folder)
{
    if (folder.isEmpty())
        return;

    // A folder that is already listed, in whatever case, keeps its place. With A, B, C a new D
    // gives B, C, D, while choosing A again changes only the default location.
    if (! outputLocationHistory.contains (folder, true))
    {
        if (outputLocationHistory.size() >= outputLocationsKept)
            outputLocationHistory.remove (0);

        outputLocationHistory.add (folder);
    }

    defaultOutputLocation = folder;
}

void KvUserPreferences::changeOutputFolders (const std::function<juce::String (const juce::String& folder)>& change)
{
    // The leading :: is needed below, since this member hides the free function of the same name.
    // The history of folders isn't passed through change.
    for (const auto& record : defaultSettings)
    {
        if (record->outputSettings != nullptr)
            ::changeOutputFolders (*record->outputSettings, change);

        // The cast gives null both for a record without additional settings and for one of another
        // kind, so neither needs a check of its own.
        if (auto* kinds = dynamic_cast<OutputsOfKinds*> (record->additionalSettings.get()))
            kinds->changeOutputFolders (change);
    }

    defaultOutputLocation = change (defaultOutputLocation);
}

juce::StringArray KvUserPreferences::getSearchHistory()
{
    // The entry goes into the member, not just into the returned copy, so the next call finds the
    // history filled and doesn't add it again.
    if (searchHistory.isEmpty())
        searchHistory.add (GClearSearchText);

    return searchHistory;
}

void KvUserPreferences::setSearchHistory (const juce::StringArray& entries)    { searchHistory = entries; }
void KvUserPreferences::clearSearchHistory()                                   { searchHistory.clear(); }

static bool isApplication (const juce::String& path)    { return juce::File::isAbsolutePath (path) && juce::File (path).exists(); }

// Two versions of an application often have one name: the second gets a number. A name whose application has gone is free.
static void addEditor (GeneralPreferences::Editors& editors, const juce::String& wanted, const juce::String& path)
{
    // A path that is listed under whatever name stays as it is, so choosing the same application
    // again adds nothing.
    if (std::any_of (editors.begin(), editors.end(), [&] (auto& known) { return known.second == path; }))
        return;

    auto name = wanted;

    // With "Paint" and "Paint (2)" both taken by existing applications, the new one becomes "Paint
    // (3)". If the application of "Paint (2)" has gone, the loop stops there and its path is
    // replaced.
    for (int number = 2; editors.contains (name) && isApplication (editors[name]); ++number)
        name = wanted + " (" + juce::String (number) + ")";

    editors[name] = path;
}

static void registerEditor (GeneralPreferences::Editors& editors, const juce::String& path)
{
    if (isApplication (path))
        addEditor (editors, juce::File (path).getFileNameWithoutExtension(), path);
}

void KvUserPreferences::SetExternalEditorPath (const juce::String& path)
{
    preferenceData.general.externalEditorPath = path;
    registerEditor (preferenceData.general.graphicsEditors, path);
}

void KvUserPreferences::SetExternalEditorPathForIllustrator (const juce::String& path)
{
    preferenceData.general.externalEditorPathForIllustrator = path;
    registerEditor (preferenceData.general.aiEditors, path);
}

void KvUserPreferences::renameEditor (GeneralPreferences::Editors& editors, const juce::String& oldName,
                                      const juce::String& newName, const juce::String& newPath)
{
    // The old entry has to go first: addEditor returns early when it finds the path, so a rename
    // with an unchanged path would do nothing. It also frees the old name.
    editors.erase (oldName);
    addEditor (editors, newName, newPath);
}

void KvUserPreferences::SetHeaderOnProductType (ProductTypes type, const GeneralPreferences::HeaderProp& column)
{
    // Replaces the whole record of the column with this name. An unknown name is ignored, so the
    // set of columns can't grow here.
    for (auto& present : GetHeaderOnProductType (type))
        if (present.columnName == column.columnName)
        {
            present = column;
            return;
        }
}

ItemProductSettings* KvUserPreferences::findDefaults (ProductTypes type)
{
    for (auto& record : defaultSettings)
        if (record->productType == type)
            return record.get();

    return nullptr;
}

ItemProductSettings* KvUserPreferences::getDefaultSettingsForProduct (ProductTypes type, const KvBatchItemDS& item)
{
    auto* record = findDefaults (type);

    // The facade adapts the stored record itself to the item on each call, so what the caller gets
    // is prepared for this item only.
    if (record != nullptr)
        KvFacadeFactory::getInstance()->getFacadeByType (type)->prepareDefaultSettingsForUse (*record, item);

    return record;
}

void KvUserPreferences::setDefaultSettingsForProduct (KvBatchItemDS& item)
{
    auto* record = findDefaults (item.productData->productType);

    if (record == nullptr || item.itemSettings == nullptr)
        return;

    // A copy of the former defaults as XML, taken before the record changes, in the form that the
    // parser reads from the file.
    juce::XmlElement former ("preference");
    addDefaults (former, *record);

    // The former settings go in as the second argument and live until the result replaces them.
    // Pointers to them that were taken earlier are no good afterwards.
    record->itemSettings = OfferedChoices::asDefaults (item, record->itemSettings.get());
    record->outputSettings = OfferedChoices::outputAsDefaults (item, record->outputSettings.get());

    KvFacadeFactory::getInstance()->getFacadeByType (record->productType)->updateAdditionalDefaultSettings (*record, item);

    // An item of somebody else's list can have any number of effects. With them no preferences could be saved any more.
    if (! canBeReadAgain())
    {
        // Puts back the copy made above, and the return below skips the save, so the file isn't
        // touched.
        PreferenceParser (*this).readChildren (former);
        Utilities::showErrorMessageDialog (TzDialogNotification, "The settings of this item are too large to become the default. The "
                                                                 "former default stays.");
        return;
    }

    savePreferences();
}

void KvUserPreferences::setDefaultSettingsForProduct (std::unique_ptr<ItemProductSettings> record)
{
    const auto same = [&] (const auto& present) { return present->productType == record->productType; };

    // Replaces the record of the same product and destroys the former one, so a pointer from
    // getDefaultSettingsForProduct mustn't be kept across this call. A record of a product without
    // defaults here is dropped.
    if (const auto present = std::find_if (defaultSettings.begin(), defaultSettings.end(), same); present != defaultSettings.end())
        *present = std::move (record);
}

// Keeps a copy of the whole element, unread. getDocument writes it after the program's own
// defaults, and the next load clears the collection first, so it doesn't double.
void KvUserPreferences::carryDefaultSettings (const juce::XmlElement& element)    { carriedDefaults.push_back (element); }
