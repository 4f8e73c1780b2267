// How a song of several tracks is mixed and written. The choice of its tracks is the song's own: defaults, settings files and other
// items have none.
#pragma once

#include <korvane3/data/records/OfferedChoices.h>
#include <korvane3/data/records/OwnChoices.h>
#include <korvane3/data/records/OwnOutputValues.h>
#include <korvane3/products/kit/AudioLineSettings.h>
#include <kit/ProductNumbers.h>

class KvLayerhumSettings : public AudioSettingsOf<KvLayerhumSettings, kLayerhum>, public OfferedChoices, public OwnChoices
{
public:
    struct Track
    {
        bool isOn = true;
        int take = 0;                       // its number in the song
        juce::String takeName;

        bool operator== (const Track&) const = default;
    };

    std::vector<Track> tracks;              // one for each row of the song

    // With a file for each track: also the takes that aren't chosen. The click track always has a file of its own.
    bool exportAllOptionalTracks = false, exportClickTrack = false;
    bool hasOptionalTracks = false, hasClickTrack = false;    // whether the song offers the choice

    void applyDefaultSettings (ProductTypes) override;
    void applySettingsFromProductData (const KvProductData&) override;
    void fitTo (const KvProductData& song);    // a track for each of its rows, with a take that the row has; what was chosen stays
    void wasReadFromList (const KvProductData& song) override    { fitTo (song); }
    KvItemSettings& operator= (const KvItemSettings& other) override;
    void keepWhatIsNotOffered (const KvItemSettings&) override;
    const char* getOwnChoice (const KvProductData& song, bool) const override;

    bool writeSettingsToFile (juce::OutputStream&, bool full, const KvProductData* item) const override;
    bool readSettingsFromFile (juce::InputStream&, juce::String& message, bool full, ProductTypes) override;
    bool writePrefernceXml (juce::XmlElement& parent) const override;

private:
    void readOwnPreferences (const juce::XmlElement&) override;
    std::vector<bool> getEnabledEntries() const;
};

class KvLayerhumOutputSettings : public AudioOutputSettingsOf<KvLayerhumOutputSettings, kLayerhum>, public OwnOutputValues
{
public:
    bool splitIntoTracks = false;           // a file for each track; else one with their mix
    bool shouldBeNormalized = false;        // the mix

    KvOutputSettings& operator= (const KvOutputSettings& other) override;
    void restoreOwnValues (const KvOutputSettings&) override;
    const char* getChosenOwnValue() const override    { return shouldBeNormalized ? "\"Normalize\"" : nullptr; }

    void applyDefaultOutputSettings() override;
    bool writeOutputSettingsToFile (juce::OutputStream&, bool full) const override;
    bool readOutputSettingsFromFile (juce::InputStream&, bool full, ProductTypes) override;
    bool writePrefernceOutputXml (juce::XmlElement& parent) const override;
    bool readPrefernceOutputXml (const juce::XmlElement& parent) override;
};
