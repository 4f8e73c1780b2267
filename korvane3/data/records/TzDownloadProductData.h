// An item or a folder of the packages that the user has bought or was given, as the catalog lists them. Items are browsed and played in
// this form; to be rendered they become items of the line that they were made for.
#pragma once

#include <korvane3/data/records/KvProductData.h>

class TzDownloadProductData : public KvProductData
{
public:
    static constexpr const char* packageExtension = ".tzd";

    explicit TzDownloadProductData (ProductTypes line = kTzDownloads) : KvProductData (line) {}
    TzDownloadProductData (const TzDownloadProductData&) = default;
    TzDownloadProductData& operator= (const TzDownloadProductData&) = default;
    TzDownloadProductData& operator= (const KvProductData&) override;
    std::unique_ptr<KvProductData> createCopy() const override    { return std::make_unique<TzDownloadProductData> (*this); }

    juce::File        packageFolder;                       // the folder that the package lies in
    juce::String      thumbnailImageName, previewName;     // files in the package's own folder
    int               originalWidth = 0, originalHeight = 0, totalFrames = 0;
    double            originalFps = 0;
    juce::String      categoryId;
    juce::String      parentFolderId;                      // where it was listed; empty at the top
    int               resolution = 1;
    juce::StringArray additionalInfo;                      // names of further files
    std::vector<TrackInfo> tracks;                         // of a multitrack song
    std::shared_ptr<KvBatchItemDS> asSong;                 // once it was played: the item that has the tracks as the user switched them
    int               silenceOffset = 0;                   // before its preview begins
    juce::String      artist, composer, lyricist, publisher, copyright, tempo, documentName;
    int               spareNumber = 0;                     // the beats of a song; other lines keep something of their own there
    juce::String      spareText;

    // What the package unpacked for its items lies beside it, in a folder of its name.
    juce::File getPackage() const                          { return packageFolder.getChildFile (qffFileName); }
    juce::File getContentFolder() const                    { return getPackage().withFileExtension ({}); }
    bool isPackageMissing() const                          { return itemId != ".." && ! getPackage().existsAsFile(); }

    enum TzContentState { kTzContentInstalled = 2, kTzContentNotInstalled, kTzContentMissing };
    TzContentState contentState = kTzContentInstalled;     // as the catalog has it
    TzContentState GetTzContentState() const               { return isPackageMissing() ? kTzContentMissing : contentState; }

    ProductTypes getOwnLine() const override               { return ProductNames::getProductTypeOnProductName (productName); }

    juce::String getCategoryName() const override          { return categoryId; }
    juce::String getPreviewFileName() const override       { return previewName; }
    void getPreviewsInstallPath (juce::String& path, PlayOption&) const override;
    juce::String getSongLengthInDisplayFormat() const override;    // "mm:ss:ff", of a still picture dashes
    juce::String getDiscIDInDisplayFormat() const override { return {}; }
    juce::String getAttributeText (const juce::String& columnTitle) const override;
    std::vector<InfoLine> getInfo() const override;

    // Sounds that come with a movie: the first one plays until the user chooses another, or none.
    int getNumberOfSounds() const override                 { return getSoundFiles().size(); }
    int getSoundChoice() const override                    { return soundChoice; }
    void setSoundChoice (int choice) override              { soundChoice = choice; }
    juce::File getChosenSound() const;                     // none: no file

    // Some songs bring a sheet of their words and chords, which opens in the column "Chordleaf".
    std::vector<Switch> getSwitches (const juce::String& columnTitle) const override;
    bool useSwitch (const juce::String& columnTitle, int index) override;

private:
    juce::StringArray getSoundFiles() const;
    juce::File getDocument() const;

    int soundChoice = 1;
};
