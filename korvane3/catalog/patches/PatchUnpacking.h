// Unpacks a patch or a package of downloaded content, or applies the patch of a font collection. Packages come from outside: nothing in
// them reaches beyond its folder, and a run that doesn't end leaves nothing unpacked behind. Started again, it begins anew.
#pragma once

#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

class TzFontPatch : public KvThread
{
public:
    enum TzPatchAction
    {
        eFontInstallPatch  = 2,    // signed; copies and deletes files of installed font volumes, as its "run.xml" says
        eEncipheredPackage = 3,    // a signed ZIP archive whose beginning is enciphered
        eContainerPackage  = 4     // a container of ZIP archives, which together are a volume
    };

    TzFontPatch (TzPatchAction toDo, const juce::File& packageFile) : KvThread (" "), action (toDo), package (packageFile) {}

    void SetInstalledVolumeDetails (const juce::StringPairArray& folders)    { volumeFolders = folders; }    // by the volumes' names
    void SetProgressBarHandler (TzThreadWithProgressWindow* newWindow)       { window = newWindow; }         // not owned

    void run() override;

    // Afterwards
    juce::File GetDecrpytedOutputFolderpath() const    { return output; }    // without a path: it failed, or was stopped
    juce::String getError() const                      { return error; }     // for the user
    void removeWorkFolder();                                                 // with what was unpacked

    // Where they are unpacked. Beside the package others may be able to write, and exchange what was tested.
    static juce::File getPrivateFolder();

private:
    enum FileOperations { eFileOpCopy = 101, eFileOpDelete = 103 };

    struct FileInfo
    {
        FileOperations operation;
        juce::File source, destination;
        juce::String previewDiscId;    // of the volume that is patched
    };

    // False, or no folder: stopped. What fails throws desktop::Error.
    bool copySigned (const juce::File& archive, double shareOfProgress);
    bool DecryptHeaderOfTheFile (const juce::File& archive);
    juce::File UnZipFile (const juce::File& archive, double from, double to);
    bool unpackEnciphered();
    bool ExtractAndUnzip();
    bool patchFonts();
    std::vector<FileInfo> ParseXmlForFileInfo (const juce::File& runXml) const;

    void makeWorkFolder();
    void say (const juce::String&) const;
    bool goOn (double progress) const;

    const TzPatchAction action;
    const juce::File package;
    juce::StringPairArray volumeFolders;
    TzThreadWithProgressWindow* window = nullptr;
    juce::File workFolder, output;
    juce::String error;
};
