// A song of several tracks. A row is what the user switches: an instrument, perhaps in several takes of which one is heard. Takes are
// numbered through the whole song, from 1.
#pragma once

#include <korvane3/products/kit/SoundRecord.h>

class KvLayerhumProductData : public SoundRecordOf<KvLayerhumProductData>
{
public:
    using SoundRecordOf::SoundRecordOf;

    std::vector<TrackInfo> tracks;                      // one for each row
    double prevSilenceOffset = 0, srcSilenceOffset = 0; // count-in of the preview and of the source, in samples; 0: without a click track
    juce::String artist, composer, lyricist, publisher, CRDate, Tempo;
    juce::String pdfFilePath;                           // words and chords
    juce::String versionName;                           // that the lengths of one song share

    std::vector<int> GetTrackIndexsForTrack (int row) const;    // the numbers of its takes
    int getNumTakes() const;
    juce::String getTakeName (int take) const;                  // "Blank" for one that holds nothing

    // Songs of the first volumes have files of the old layout, and merged previews only.
    bool isOldSong() const;

    juce::String getSongLengthInDisplayFormat() const override;          // "mm:ss:00", without the count-in
    juce::String getSongLengthForComparison() const override             { return songLength.replaceCharacter (':', '.'); }
    juce::String getAttributeText (const juce::String& columnTitle) const override;
    juce::String getFileNameText() const override;
    // The name of the merged preview.
    juce::String getPreviewFileName() const override                     { return getItemID() + getPreviewSuffix(); }
    juce::String getPreviewsPathInDisc() const override;
    const char* getUsualPreviewSuffix() const override                   { return isOldSong() ? ".mp3" : ".ogg"; }
    bool isValidPath (const juce::String& root) const override;

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    void takePackageSettings (const TzSettingsProductData&) override;
    void CopyFromTzDProductData (const TzDownloadProductData&) override;
    void writeProductDataToFile (juce::OutputStream&) const override;
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override;

    template <typename Self, typename Archive>
    static void fields (Self&, Archive&, int recordVersion);

private:
    void writeTracks (juce::OutputStream&) const;
    void readTracks (juce::InputStream&);
};
