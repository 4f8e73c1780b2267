/*
 * Turns the settings of movies and of picture sequences into a text and back, and makes the
 * exporter for them. Both texts have a common beginning, a middle of their own and the sound
 * fields at the end, and values are found by their place alone. Saving and loading must therefore
 * keep the same order, and a new value in the middle would shift all that follow it in texts
 * already stored. Loading also derives _is24Bit again, which isn't in the text.
 */
#include <mediagate/ImageExporter.h>
#include <mediagate/QuickTimeICMExporter.h>
#include <mediagate/SettingsText.h>

// What both kinds begin and end with.
static void addBeginning (SettingsText& text, const OutputSettings& s)
{
    text.add (s._outputFileName);
    text.add (s._outputFormat);
    text.add (s._outputWidth);
    text.add (s._outputHeight);
    text.add (s._totalFrames);
    text.addFraction (s._fps);
    text.add (s._fieldOption);
}

static void addEnd (SettingsText& text, const OutputSettings& s)
{
    text.add (s._outputAudioFormat);
    text.add (s._separateAudio);
}

// Reads places 0 to 6, in the order in which addBeginning writes them.
static void loadBeginning (const juce::StringArray& values, OutputSettings& s)
{
    s._outputFileName = values[0];
    // Limited to the range of the known formats: 99 becomes 6, and -1 becomes 0. A number in
    // between that has no name, such as 4, stays as it is, and CreateExporter of the movie
    // settings answers it with null.
    s._outputFormat = (OutputFormat) juce::jlimit<int> (0, OutputFormatAVIDirectShow, SettingsText::number (values[1]));
    s._outputWidth = SettingsText::number (values[2]);
    s._outputHeight = SettingsText::number (values[3]);
    s._totalFrames = SettingsText::number (values[4]);
    s._fps = values[5].getFloatValue();
    s._fieldOption = (FieldOptions) juce::jlimit<int> (0, LowerField, SettingsText::number (values[6]));
}

// Older texts lack these.
static void loadEnd (const juce::StringArray& values, int at, OutputSettings& s)
{
    // Here `at` is the place of the first sound field. When the text ends before it, both settings
    // keep the values they had.
    if (at >= values.size())
        return;

    // Any other number leaves the format as it was.
    if (const int format = SettingsText::number (values[at]); format == OutputFormatWAV || format == OutputFormatAIFF)
        s._outputAudioFormat = (AudioOutputFormat) format;

    s._separateAudio = SettingsText::number (values[at + 1]) == 1;
}

//==================================================================================================================
std::unique_ptr<OutputSettings> QuickTimeOutputSettings::CreateCopy() const    { return std::make_unique<QuickTimeOutputSettings> (*this); }

// Stored settings may name formats that are only loaded.
std::unique_ptr<Exporter> QuickTimeOutputSettings::CreateExporter() const
{
    // OutputChannel::initialize turns null into an error that names the format.
    return _outputFormat == OutputFormatQuickTime ? std::make_unique<QuickTimeICMExporter> (*this) : nullptr;
}

bool QuickTimeOutputSettings::DoUserDialog()
{
    if (! media::showMovieOptions (_mec))
        return false;

    _is24Bit = _mec.depth == 24;
    return true;
}

bool QuickTimeOutputSettings::SetDepth (int depth)
{
    if (depth != 24 && depth != 32)
        return false;

    _mec.depth = depth;
    return true;
}

juce::String QuickTimeOutputSettings::SaveSettingsAsStr() const
{
    SettingsText text;
    addBeginning (text, *this);
    text.add (_isAVI);
    text.add (_hasAudio);
    text.addUnsigned ((int) _mec.codec);
    text.add (_mec.depth);
    text.addUnsigned (_mec.quality);
    text.addUnsigned (_mec.temporalQuality);
    text.add (_mec.frameRate);
    text.add (_mec.keyFrameEvery);
    text.add (_mec.dataRate);
    text.add (_mec.frameDuration);
    text.addUnsigned (_mec.minQuality);
    text.addUnsigned (_mec.minTemporalQuality);
    addEnd (text, *this);
    return text.text;
}

// Some stored texts were written by machines of the other byte order. Their depth gives them away: above 32 only the grey ones exist.
static void correctByteOrder (media::MovieCodec& codec)
{
    // Depths up to 32 and the three grey ones are taken as already in the right order, and nothing
    // is swapped.
    if (codec.depth <= 32 || codec.depth == 34 || codec.depth == 36 || codec.depth == 40)
        return;

    // The depth is swapped as 16 bits, the rest as 32. A depth of 24 written the other way round
    // reads as 6144 and becomes 24 again; a key frame interval of 25 reads as 419430400 and
    // becomes 25.
    codec.depth = juce::ByteOrder::swap ((juce::uint16) codec.depth);
    codec.codec = juce::ByteOrder::swap (codec.codec);

    for (auto* value : { &codec.quality, &codec.temporalQuality, &codec.frameRate, &codec.keyFrameEvery, &codec.dataRate,
                         &codec.frameDuration,
                         &codec.minQuality, &codec.minTemporalQuality })
        *value = (int) juce::ByteOrder::swap ((juce::uint32) *value);
}

bool QuickTimeOutputSettings::LoadSettingsFromStr (const juce::String& text)
{
    // A full text has its last value at place 20, one without the sound fields at 18.
    const auto values = SettingsText::split (text, { 20, 18 });

    // Returns before anything is assigned, so the settings stay whole when the text is refused.
    if (values.isEmpty())
        return false;

    loadBeginning (values, *this);
    _isAVI = SettingsText::number (values[7]) == 1;
    _hasAudio = SettingsText::number (values[8]) == 1;

    int at = 9;
    _mec.codec = (media::FourCC) SettingsText::number (values[at++]);

    // Follows the order of SaveSettingsAsStr. Starting from 9, the codec and these nine values
    // take `at` to 19, where the sound fields begin.
    for (auto* value : { &_mec.depth, &_mec.quality, &_mec.temporalQuality, &_mec.frameRate, &_mec.keyFrameEvery, &_mec.dataRate,
                         &_mec.frameDuration,
                         &_mec.minQuality, &_mec.minTemporalQuality })
        *value = SettingsText::number (values[at++]);

    // Has to come before _is24Bit is derived: a depth still reading 6144 would count as not 24.
    correctByteOrder (_mec);

    // An interval of 0 overrides whatever temporal quality the text gives.
    if (_mec.keyFrameEvery == 0)
        _mec.temporalQuality = 0;

    _is24Bit = _mec.depth == 24;
    loadEnd (values, at, *this);
    return true;
}

//==================================================================================================================
std::unique_ptr<OutputSettings> ImageSequenceOutputSettings::CreateCopy() const
{
    return std::make_unique<ImageSequenceOutputSettings> (*this);
}

std::unique_ptr<Exporter> ImageSequenceOutputSettings::CreateExporter() const      { return std::make_unique<ImageExporter> (*this); }

// Some types never have an alpha channel, whatever their options say. Texts from elsewhere may name one that there isn't.
static bool isWrittenWithoutAlpha (const ImageSequenceOutputSettings& s)
{
    // The suffix is asked for first, so that stillDepth isn't called for a type that has none;
    // such a type counts as one with alpha.
    return ImageExporter::suffixOf (s.imageSequenceType).isNotEmpty() && media::stillDepth (s.imageSequenceType, s.imageOptions) == 24;
}

void ImageSequenceOutputSettings::SetImageSequenceType (ImageSequenceType type)
{
    imageSequenceType = type;
    // Options of the earlier type don't carry over. _is24Bit depends on both the type and the
    // options, so it comes last.
    imageOptions = {};
    _is24Bit = isWrittenWithoutAlpha (*this);
}

bool ImageSequenceOutputSettings::DoUserDialog()
{
    if (! media::showStillOptions (imageSequenceType, imageOptions))
        return false;

    _is24Bit = isWrittenWithoutAlpha (*this);
    return true;
}

bool ImageSequenceOutputSettings::SetDepth (int depth)
{
    if (depth != 24 && depth != 32)
        return false;

    imageOptions.depth = depth;
    return true;
}

juce::String ImageSequenceOutputSettings::SaveSettingsAsStr() const
{
    SettingsText text;
    addBeginning (text, *this);
    text.add (_hasAudio);
    text.add (imageSequenceType);
    text.add (pattern);
    text.add (startIndex);
    text.add (imageOptions.dontRecompress);
    text.addUnsigned (imageOptions.interlaceStyle);
    text.addUnsigned (imageOptions.targetSize);
    text.add (imageOptions.method);
    text.addUnsigned (imageOptions.quality);
    text.add (imageOptions.depth);
    addEnd (text, *this);
    return text.text;
}

bool ImageSequenceOutputSettings::LoadSettingsFromStr (const juce::String& text)
{
    constexpr int patternAt = 9;
    // The last value stands at place 18, or at 16 without the sound fields. The pattern is free
    // text among numbers, and split is told its place.
    const auto values = SettingsText::split (text, { 18, 16 }, patternAt);

    if (values.isEmpty())
        return false;

    loadBeginning (values, *this);
    _hasAudio = SettingsText::number (values[7]) == 1;
    // Must come before the options are read, because it resets them. What it finds for _is24Bit
    // rests on those fresh options, so that is worked out again below.
    SetImageSequenceType ((ImageSequenceType) SettingsText::number (values[8]));
    pattern = values[patternAt];
    startIndex = SettingsText::number (values[10]);

    int at = 11;

    // Six values from place 11 on take `at` to 17, where the sound fields begin.
    for (auto* value : { &imageOptions.dontRecompress, &imageOptions.interlaceStyle, &imageOptions.targetSize, &imageOptions.method,
                         &imageOptions.quality, &imageOptions.depth })
        *value = SettingsText::number (values[at++]);

    _is24Bit = isWrittenWithoutAlpha (*this);
    loadEnd (values, at, *this);
    return true;
}
