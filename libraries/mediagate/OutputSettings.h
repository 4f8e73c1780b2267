// Where and how a render is written: file, size, fields, alpha, sound, and the compression that the user chose. Stored inside
// settings files as one text. After a render it says what went wrong.
#pragma once

#include <mediagate/FieldOptions.h>
#include <platform/media/Movie.h>
#include <platform/media/Still.h>

// All numbers stand in stored settings.
enum OutputFormat : int
{
    // The two kinds of AVI are only read from stored settings.
    OutputFormatQuickTime = 1, OutputFormatAVI = 2, OutputFormatImageSequence = 3, OutputFormatAVIDirectShow = 6
};

enum PullDownOption : int { NoPullDown = 1, WSSWW = 2 };      // four frames become five: whole, split, split, whole, whole
enum AudioOutputFormat : int { OutputFormatWAV = 1, OutputFormatAIFF = 2 };

enum ExporterError
{
    EX_NO_ERROR = 0, EX_ERR_READ_ONLY = -1, EX_ERR_FILE_OPEN = -2, EX_ERR_FILE_READ = -3, EX_ERR_UNEXPECTED = -4,
    EX_ERR_AUDIO_CODEC_NOT_INSTALLED = -5, EX_ERR_VIDEO_CODEC_NOT_INSTALLED = -6, EX_ERR_NO_DISC_SPACE = -7,
    IM_ERR_LOADING_SOURCE_FAILED = -8
};

enum ImageSequenceType : media::FourCC
{
    PNGSequence = 'PNGf', PhotoShopSequence = '8BPS', BMPSequence = 'BMPf', JPEGSequence = 'JPEG', TargaSequence = 'TPIC',
        TiffSequence = 'TIFF'
};

class Exporter;

class OutputSettings
{
public:
    virtual ~OutputSettings() = default;

    virtual std::unique_ptr<OutputSettings> CreateCopy() const = 0;

    // What writes a render with these settings; null when the format can't be written. Throws media::Error.
    virtual std::unique_ptr<Exporter> CreateExporter() const = 0;

    // The compression's own options. False: cancelled, nothing changed.
    virtual bool DoUserDialog() = 0;

    // 24 or 32; false for anything else.
    virtual bool SetDepth (int) = 0;

    // Fields, each closed by "$". Loading is false, and changes nothing, when the text is no such list.
    virtual juce::String SaveSettingsAsStr() const = 0;
    virtual bool LoadSettingsFromStr (const juce::String&) = 0;

    juce::String _outputFileName = "/RenderOutput.mov";    // of a sequence: the path from which the names of its files are made
    OutputFormat _outputFormat;
    int _outputWidth = 720, _outputHeight = 576;
    float _pixelAspect = 1.0f;
    float _fps = 30.0f;
    int _totalFrames = 0;                                  // that the renderer delivers
    double _totalAudioFrames = 0;
    FieldOptions _fieldOption = LowerField;
    PullDownOption _ePullDownOption = NoPullDown;
    int _bufferSize = 20;

    bool _shouldPremultiply = false;
    bool _is24Bit = false;
    bool _renderAlphaSeparately = false;                   // this output is the opaque picture, another one its alpha
    bool _renderOnlyAlpha = false;                         // this output is the alpha, as a grey picture

    bool _hasAudio = false;
    bool _separateAudio = false;                           // in a file of its own instead of the movie
    AudioOutputFormat _outputAudioFormat = OutputFormatWAV;
    int _sampleRate = 48000, _bitsPerSample = 16, _numberOfChannels = 2;

    bool _bShouldCreateDirectoryAndExport = true;          // a sequence gets a folder of its own
    juce::MemoryBlock _colorProfHandle;                    // ICC profile for the output

    ExporterError _error = EX_NO_ERROR;
    juce::String _errorMsg = "No Error";

protected:
    explicit OutputSettings (OutputFormat format) : _outputFormat (format) {}
    OutputSettings (const OutputSettings&) = default;
    OutputSettings& operator= (const OutputSettings&) = default;
};

class QuickTimeOutputSettings : public OutputSettings
{
public:
    QuickTimeOutputSettings() : OutputSettings (OutputFormatQuickTime) {}

    std::unique_ptr<OutputSettings> CreateCopy() const override;
    std::unique_ptr<Exporter> CreateExporter() const override;
    bool DoUserDialog() override;
    bool SetDepth (int) override;
    juce::String SaveSettingsAsStr() const override;
    bool LoadSettingsFromStr (const juce::String&) override;

    media::MovieCodec _mec;
    bool _isAVI = false;
};

class ImageSequenceOutputSettings : public OutputSettings
{
public:
    ImageSequenceOutputSettings() : OutputSettings (OutputFormatImageSequence) {}

    std::unique_ptr<OutputSettings> CreateCopy() const override;
    std::unique_ptr<Exporter> CreateExporter() const override;
    bool DoUserDialog() override;
    bool SetDepth (int) override;
    juce::String SaveSettingsAsStr() const override;
    bool LoadSettingsFromStr (const juce::String&) override;

    void SetImageSequenceType (ImageSequenceType);         // with that type's usual options

    ImageSequenceType imageSequenceType = PNGSequence;
    juce::String pattern = "#####";                        // its length is the number of digits
    int startIndex = 0;
    int _dpi = 72;
    media::StillOptions imageOptions;
};
