// What the settings of a transition start with, and their stored forms.
#include <korvane3/products/transitions/KvSlidewispsSettings.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/products/kit/SourceBlocks.h>
#include <kit/ProductNumbers.h>

using juce::String;

// The constructor hands these starting values to the base class. The first two canvases are marked
// SD and HD and scale to the canvas; the third leaves those fields at their defaults. The layer
// count comes from the enum and so follows it, while the sound count must stay at 2 or more,
// because the constructor reaches for audio layer 1.
static const SettingsRow defaults { .canvases = { { 720, 480, 29.97, 0.9, "720 X 480 NTSC (29.97)(0.9)", "SD", nullptr,
                                                    kAutoScaleToCanvas },
                                                  { 1920, 1080, 29.97, 1.0, "1920 X 1080 NTSC (29.97)(1.0)", "HD", nullptr,
                                                    kAutoScaleToCanvas },
                                                  { 720, 486, 29.97, 0.9, "720 X 486 NTSC (29.97)(0.9)" } },
                                    .audioPreset = "DV Quality", .zoom = 33.3, .scaleType = kStretchToFit,
                                    .layers = KvSlidewispsSettings::numLayers, .sounds = 2,
                                    .shrinksPal = true, .takesRate = false };

static const SettingsBlock media
{
    [] (const LineSettings& s, SettingsWriter& write)
    {
        Blocks::sources.write (s, write);
        Blocks::soundSources.write (s, write);
    },
    [] (LineSettings& s, SettingsReader& read)
    {
        TransitionLayout::readMedia (read);

        // With one sound source there is nothing for audio layer 1, which the constructor has set
        // up, so it goes here, in the first block of the layout. Later code that asks for that
        // layer must allow for its absence.
        if (read.soundSources.size() == 1)
            s.composition->DeleteAudioLayer (1);
    }
};

static const SettingsLayout settingsLayout { .tagNumber = kSlidewisps, .accepted = { kSlidewisps },
                                             .blocks = { media, Blocks::composition, Blocks::layers, Blocks::soundLayersWithLook,
                                                         Blocks::misc, Blocks::trackMatte },
                                             .variantWord = "Slidewisps-",
                                             .xml = { .sound = XmlForm::inside, .audioIndex = true, .trackMatte = true } };

KvSlidewispsSettings::KvSlidewispsSettings() : LineSettingsOf (defaults, settingsLayout)
{
    renderTrackMatte = true;
    audioIndex = 0;
    // Index 0 and the hidden second layer say the same thing, that the first sound is heard at the
    // start. Change them together.
    composition->GetAudioLayerAt (1)->visible = false;
    showReferences (false);

    for (auto* each : composition->GetAllLayers())
        each->createUI = each->index == transition;
}

//---- Blocks

void KvSlidewispsSettings::writeHeader (SettingsWriter& write, const KvProductData& data) const    { write (data.getOriginLineCode()); }

bool KvSlidewispsSettings::readHeader (SettingsReader& read, const FileHeader&, String&)
{
    // The writer puts the line code of the origin here. It is read as a string and thrown away, so
    // that the next value is read from the right place.
    read.dropped (String());
    return true;
}

// Elements once had this form too. Their files fit the transitions that were made from them, and those of the bundles.
bool KvSlidewispsSettings::isAccepted (int number, bool ofList, ProductTypes line) const
{
    // For these three lines a settings file must carry the number of the line itself: a file
    // numbered kCutbench is refused when the line is kSlidewisps. A list, or a call for some other
    // line, passes with whatever number it has.
    const bool isOfOneLine = line == kSlidewisps || line == kCutbench || line == kKinetiles;
    return ofList || ! isOfOneLine || number == line;
}

void KvSlidewispsSettings::writeMisc (SettingsWriter& write) const
{
    const TransitionLayout::Passes passes { isDoubleAlpha, renderAnimationShown, trackMatteSupported, renderAnimation };
    TransitionLayout::misc (*this, write, fullScreenFrame, passes);
}

void KvSlidewispsSettings::readMisc (SettingsReader& read)
{
    // The flags land in a local first, because what is taken from them depends on whether a list
    // or a settings file is being read.
    TransitionLayout::Passes passes;
    TransitionLayout::misc (*this, read, fullScreenFrame, passes);

    if (read.isList)    // a file of settings can't change the kind of an item
    {
        isDoubleAlpha = passes.isDoubleAlpha;
        renderAnimationShown = passes.offersAnimation;
        trackMatteSupported = passes.offersMatte;
    }

    // A settings file may switch the animation only when it and this item are both double alpha;
    // otherwise the choice of the item stays.
    if (read.isList || (isDoubleAlpha && passes.isDoubleAlpha))
        renderAnimation = passes.rendersAnimation;

    // The oldest lists have the transition below another layer.
    if (read.isList && read.listVersion <= TransitionLayout::lastListOfThreeLayers)
    {
        layer (transition) = layer (secondAlpha);
        layer (transition).index = transition;
        layer (transition).createUI = true;
        const int movie = layer (secondAlpha).GetSourceId();
        layer (secondAlpha).SetSourceId (layer (transition).GetSourceId());
        layer (transition).SetSourceId (movie);
    }
}

// The layers of a file have the timing of the item that it was saved from.
bool KvSlidewispsSettings::readSettingsFromFile (juce::InputStream& in, String& message, bool full, ProductTypes line)
{
    if (! LineSettings::readSettingsFromFile (in, message, full, line))
        return false;

    // Applying the item's own stretch again gives the layers just read its timing. A full read
    // keeps the timing that it brought.
    if (! full && originalDuration > 0)
        setStretch (stretch, nullptr);

    return true;
}

void KvSlidewispsSettings::wasReadFromList (const KvProductData& data)
{
    hasSoundEffect = data.getNumberOfSounds() > 0;

    if (const auto* clip = dynamic_cast<const KvVideoProductData*> (&data))
        takeClip (*clip);

    // The layers are arranged last, when the values of the clip have been taken.
    ArrangeLayers();
}

//---- XML

bool KvSlidewispsSettings::writePrefernceXml (juce::XmlElement& parent) const
{
    LineSettings::writePrefernceXml (parent);
    // The base class has just appended its element, so the last child is the one to adapt. This
    // relies on the base writing the children named below.
    auto& settings = *parent.getChildElement (parent.getNumChildElements() - 1);
    auto& video = *settings.getChildByName ("VideoSettings");
    auto& canvas = *video.getChildByName ("COMPOSITION");

    // Stored one higher than in memory: 0, 1 and 2 become 1, 2 and 3, and readPrefernceXml takes
    // the one off again.
    settings.getChildByName ("AudioSettings")->setAttribute ("audioIndex", audioIndex + 1);
    video.removeAttribute ("presetName");
    video.setAttribute ("VideoPresetName", videoPreset);
    video.setAttribute ("ShouldRenderAnimation", renderAnimation ? "true" : "false");

    // Child 0 is kept. Each removal moves the next child down to index 1, so the same index is
    // asked until it gives null.
    while (auto* other = canvas.getChildElement (1))    // only the transition is the user's
        canvas.removeChildElement (other, true);

    return true;
}

bool KvSlidewispsSettings::readPrefernceXml (const juce::XmlElement& element, bool isItemSettings)
{
    if (! LineSettings::readPrefernceXml (element, isItemSettings))
        return false;

    const auto& settings = isItemSettings ? element : *element.getChildByName ("itemSettings");

    if (const auto* sound = settings.getChildByName ("AudioSettings"))
        audioIndex = sound->getIntAttribute ("audioIndex") - 1;

    if (const auto* video = settings.getChildByName ("VideoSettings"))
    {
        videoPreset = video->getStringAttribute ("VideoPresetName");
        // Preferences that lack these attributes get both passes switched on.
        renderTrackMatte = video->getBoolAttribute ("ShouldRenderTrackMatte", true);
        renderAnimation = video->getBoolAttribute ("ShouldRenderAnimation", true);
    }

    return true;
}
