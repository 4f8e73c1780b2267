// Output settings of all lines with pictures. They own the engine's settings for the movie or the stills.
#pragma once

#include <korvane3/data/records/KvOutputSettings.h>
#include <mediagate/OutputSettings.h>

class KvVideoOutputSettings : public KvOutputSettings
{
public:
    // Takes everything. Settings of sound lines change nothing.
    KvVideoOutputSettings& operator= (const KvOutputSettings&) override;

    KvVideoOutputSettings& operator= (const KvVideoOutputSettings& other)
    {
        return *this = static_cast<const KvOutputSettings&> (other);
    }

    std::unique_ptr<OutputSettings> engineSettings;         // never null

    // Of a separate sound file: WAV or AIFF.
    ::outputFormat getAudioFormat() const
    {
        return engineSettings->_outputAudioFormat == OutputFormatAIFF ? kFormatAiff : kFormatWav;
    }

    void SetAudioFormat (int format)
    {
        engineSettings->_outputAudioFormat = format == kFormatAiff ? OutputFormatAIFF : OutputFormatWAV;
    }

    TrackOptions getTrackOptions() const                    { return engineSettings->_separateAudio ? kSoundSeparate : kSoundInMovie; }
    void SetTrackOptions (TrackOptions option)
    {
        engineSettings->_separateAudio = option == kSoundSeparate;
        isSoundPutOut = false;
    }

    bool isSoundPutOut = false;                             // of the movie, which can't have it. The user hadn't chosen that

    // New settings of the kind that the format needs. Formats that the engine doesn't write keep what is there.
    void setFormat (::outputFormat);
    void chooseFormat (::outputFormat);                     // by the user: one that he has left has its options again

    void applyDefaultOutputSettings() override;             // an Animation movie with alpha, in the documents folder

    // The element "outputSettings"
    bool writePrefernceOutputXml (juce::XmlElement&) const override;
    bool readPrefernceOutputXml (const juce::XmlElement&) override;
    bool writeSettingOutputXml (juce::XmlElement& parent) const override        { return writePrefernceOutputXml (parent); }
    bool readSettingOutputXml (const juce::XmlElement& parent) override         { return readPrefernceOutputXml (parent); }

protected:
    KvVideoOutputSettings();
    KvVideoOutputSettings (const KvVideoOutputSettings&);

    // The engine's settings from their stored text.
    void loadEngineSettings (::outputFormat, const juce::String& text, bool premultiply);
    static juce::String documentsFolder();

private:
    std::map<::outputFormat, std::unique_ptr<OutputSettings>> formatsLeft;    // copies have none
};
