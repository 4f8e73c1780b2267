// Where the program looks for downloaded packages, and how it treats new ones. Read when first asked for, and stored when the program
// ends. Message thread.
#pragma once

#include <toolkit/toolkit.h>

class TzDPreferences : public juce::DeletedAtShutdown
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

    // Only what the user has changed in this session. The file can have been away at its start, and another computer have written it since.
    // But there is one in any case: it tells where the home was before.
    bool saveChanges()    { return (toText() == known && getFile().exists()) || WritePreferenceToXML (getFile()); }

    juce::File getDefaultWatchFolder() const               { return defaultFolder; }    // made when it is missing
    std::vector<juce::File> GetAllWatchFolders() const;    // the default one first
    bool isWatchFolder (const juce::File&) const;

    // False when it is one already, or there are too many.
    bool AddWatchFolder (const juce::File&);
    bool RemoveWatchFolder (const juce::File&);
    void replaceWatchFolder (const juce::File& old, const juce::File&);
    void ChangeDefaultWatchFolder (const juce::File&);     // one of the others takes its place

    bool installsNewPackages = false;                      // without asking
    bool installsFonts = false;                            // likewise those that come with packages; until the program ends
    bool downloadsAtOnce = true;                           // several

private:
    TzDPreferences();
    juce::String toText() const;

    juce::File defaultFolder;
    std::vector<juce::File> userFolders;
    juce::String known;    // what was read or written last
    static TzDPreferences* instance;
};
