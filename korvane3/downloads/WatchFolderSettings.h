// Where the program looks for downloaded packages, and how it treats new ones. Read when first asked for, and stored when the program
// ends. Message thread.
#pragma once

#include <toolkit/toolkit.h>

// What the file has of it
struct KeptWatchSettings
{
    bool operator== (const KeptWatchSettings&) const = default;
    std::vector<juce::File> GetAllWatchFolders() const;    // the default one first
    bool isWatchFolder (const juce::File&) const;

    juce::File defaultFolder;
    std::vector<juce::File> userFolders;
    bool installsNewPackages = false;                      // without asking
    bool downloadsAtOnce = true;                           // several
};

class TzDPreferences : public juce::DeletedAtShutdown, KeptWatchSettings
{
public:
    static constexpr int mostWatchFolders = 10;            // besides the default one

    static TzDPreferences* GetInstance();
    static void DeleteInstance();
    ~TzDPreferences() override;

    // False: there is nothing to read, or it can't be written.
    bool LoadPreferenceFromXML (const juce::File&);
    bool WritePreferenceToXML (const juce::File&);
    static juce::File getFile();

    // The file can have been away at the start, and another computer have written it since. What the user hasn't changed in this session is
    // then as it is there. Whoever writes it does this first.
    void takeOthersChanges (const juce::File& = getFile());

    // There is one in any case: it tells where the home was before.
    bool saveChanges()    { return (*this == known && getFile().exists()) || WritePreferenceToXML (getFile()); }

    juce::File getDefaultWatchFolder() const               { return defaultFolder; }    // made when it is missing
    using KeptWatchSettings::GetAllWatchFolders, KeptWatchSettings::isWatchFolder;

    // False when it is one already, or there are too many.
    bool AddWatchFolder (const juce::File&);
    bool RemoveWatchFolder (const juce::File&);
    void replaceWatchFolder (const juce::File& old, const juce::File&);
    void ChangeDefaultWatchFolder (const juce::File&);     // one of the others takes its place

    using KeptWatchSettings::installsNewPackages, KeptWatchSettings::downloadsAtOnce;
    bool installsFonts = false;                            // likewise those that come with packages; until the program ends

private:
    TzDPreferences();
    juce::String toText() const;
    void prepareFolders() const;

    KeptWatchSettings known;    // what was read or written last
    static TzDPreferences* instance;
};
