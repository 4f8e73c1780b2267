// Keeps what the user set: the values of GeneralPreferences, the histories, and the settings that new items of each product
// start with. Filled from Preference.xml at start-up and written back after changes and at shutdown. Message thread.
#pragma once

#include <korvane3/data/records/ItemProductSettings.h>
#include <korvane3/preferences/GeneralPreferences.h>
#include <future>

class KvBatchItemDS;

class KvUserPreferences : public juce::DeletedAtShutdown
{
public:
    static KvUserPreferences* getInstance();
    static void DeleteInstance();
    ~KvUserPreferences() override;

    PreferenceData& getPreferenceData()              { return preferenceData; }
    GeneralPreferences& general()                    { return preferenceData.general; }
    ColumnData& GetColumnData()                      { return preferenceData.shownColumns; }
    void setAppSize (int x, int y, int width, int height);

    juce::String getSkinType() const                 { return preferenceData.general.skinName; }
    void setSkinType (const juce::String& name);

    // A render mode that the user chooses counts from the next launch; until then the program goes on in the former one.
    void setForceSoftwareRender (GeneralPreferences::RenderMode);
    GeneralPreferences::RenderMode getRenderModeInUse() const   { return renderModeInUse.value_or (preferenceData.general.renderMode); }

    // Where renders go. The history has the last three folders, the oldest first.
    const juce::String& getDefaultOutputLocation() const             { return defaultOutputLocation; }
    void setDefaultOutputLocation (const juce::String& folder);
    const juce::StringArray& getOutputLocationHistory() const        { return outputLocationHistory; }
    void changeOutputFolders (const std::function<juce::String (const juce::String& folder)>&);    // of all lines

    // An empty history shows one entry, by which the user clears it.
    juce::StringArray getSearchHistory();
    void setSearchHistory (const juce::StringArray&);
    void clearSearchHistory();

    // The application last chosen for a picture also enters its list of editors when it exists.
    void SetExternalEditorPath (const juce::String& path);
    void SetExternalEditorPathForIllustrator (const juce::String& path);
    static void renameEditor (GeneralPreferences::Editors&, const juce::String& oldName, const juce::String& newName,
                              const juce::String& newPath);

    // How the library browsers show a product; what was never set has the defaults.
    GeneralPreferences::ThumbnailView& thumbnailView (ProductTypes type)
    {
        return preferenceData.general.thumbnailViews[type];
    }

    std::vector<GeneralPreferences::HeaderProp>& GetHeaderOnProductType (ProductTypes type)
    {
        return preferenceData.general.productHeaders[type];
    }
    void SetHeaderOnProductType (ProductTypes, const GeneralPreferences::HeaderProp&);       // a column that the product has

    // The settings that new items of a product start with. The record stays here: copy what the item takes.
    ItemProductSettings* getDefaultSettingsForProduct (ProductTypes, const KvBatchItemDS&);  // null: the line keeps none
    void setDefaultSettingsForProduct (KvBatchItemDS&);                                      // the item's, and saves the file. The user is
                                                                                             // told when it can't hold them
    void setDefaultSettingsForProduct (std::unique_ptr<ItemProductSettings>);                // read from the file
    void carryDefaultSettings (const juce::XmlElement&);                                     // of a line that only another version has

    // The preference file. A file that can't be read is set aside and leaves the defaults; a failed write leaves the old file.
    static juce::File preferenceFile();
    bool loadPreferencesFromXmlFile (const juce::File&);
    bool writePreferencesToXmlFile (const juce::File&);
    bool WritePreferencesToFile()                    { return writePreferencesToXmlFile (preferenceFile()); }
    bool canBeReadAgain();                           // as they are now; else they aren't written
    void writeChangesSoon();                         // in the background: those since the last call, or that couldn't be written

    static juce::String alertSound (const juce::String& fileName);    // one of those that come with the program
    static juce::File findAlertSound (const juce::String& path);      // the program's own, too, after it was moved or updated

private:
    KvUserPreferences();

    ItemProductSettings* findDefaults (ProductTypes);
    void collectView();
    juce::MemoryBlock getDocument();
    static void addDefaults (juce::XmlElement& preference, const ItemProductSettings&);

    PreferenceData preferenceData;
    std::optional<GeneralPreferences::RenderMode> renderModeInUse;    // none: the user hasn't chosen one since the start
    juce::String defaultOutputLocation;
    juce::StringArray outputLocationHistory, searchHistory;
    std::vector<std::unique_ptr<ItemProductSettings>> defaultSettings;
    std::vector<juce::XmlElement> carriedDefaults;
    juce::MemoryBlock lastSeen;
    std::future<bool> writing;
    bool isWritten = true;                           // as the user left them last; else the drive was full

    static KvUserPreferences* _instance;
};
