/*
 * Holds five levels for each of five channels, while a single set of sliders shows those of the
 * chosen one. Changing the channel stores the sliders in the old set and fills them from the new.
 * Changes to the sliders also keep black and white from crossing. Files get each value as an
 * attribute of its own.
 */
#include <motionstage/effects/levels/LevelsEffect.h>
#include <motionstage/maths/NumberText.h>

static const Effect::Registration<LevelsEffect> levels;

// As attributes of files are named, before the channel's suffix.
static constexpr const char* levelNames[] = { "BLACK_POINT_", "WHITE_POINT_", "GAMMA_", "OUT_BLACK_POINT_", "OUT_WHITE_POINT_" };

LevelsEffect::LevelsEffect() : Effect ({ "ADBE Easy Levels", "Levels" }) {}

LevelsEffect::ChannelLevels* LevelsEffect::find (const juce::String& name)
{
    // Upper and lower case are treated alike, so "Red" finds "RED". Null for an unknown name.
    const auto found = std::find_if (channels.begin(), channels.end(), [&] (auto& c) { return name.equalsIgnoreCase (c.name); });
    return found == channels.end() ? nullptr : &*found;
}

void LevelsEffect::SetChannelLevelInfo (const juce::String& channel, double black, double white, double gamma, double outBlack,
                                        double outWhite)
{
    if (auto* found = find (channel))
        found->levels = { black, white, gamma, outBlack, outWhite };
}

void LevelsEffect::GetChannelLevelInfo (const juce::String& channel, double& black, double& white, double& gamma, double& outBlack,
                                        double& outWhite) const
{
    // The cast is there because find isn't const; the result is only read. For an unknown name the
    // caller's variables keep their values.
    if (const auto* found = const_cast<LevelsEffect*> (this)->find (channel))
        std::tie (black, white, gamma, outBlack, outWhite) = std::tuple_cat (found->levels);
}

void LevelsEffect::UpdateChannelsVal()
{
    // Matched by the stored number, not by position: RED is first in the array but second in the
    // popup, where RGB leads.
    for (auto& channel : channels)
        if (channel.choice == (int) shownChannel.value.x)
            for (size_t i = 0; i < shownLevels.size(); ++i)
                channel.levels[i] = shownLevels[i]->value.x;
}

// The black point stays below the white one.
void LevelsEffect::limitInputs()
{
    // Each slider's limit is the other's current value, so this has to run again after either
    // changes. Equal values are allowed.
    shownLevels[1]->minimum = shownLevels[0]->value;
    shownLevels[0]->maximum = shownLevels[1]->value;
}

void LevelsEffect::SetAttrValue (Attribute& attribute, const KeyValueObj& value)
{
    auto &black = *shownLevels[0], &white = *shownLevels[1];

    if (&attribute == &shownChannel)
    {
        // Comes before the popup changes, or the old channel's values would be stored in the new
        // one.
        UpdateChannelsVal();
        shownChannel.SetValue (value);

        for (auto& channel : channels)
            if (channel.choice == (int) value.x)
                for (size_t i = 0; i < shownLevels.size(); ++i)
                    shownLevels[i]->SetValue (channel.levels[i]);
    }
    else if (&attribute == &black)
        black.SetValue (std::min (value.x, white.value.x));
    else if (&attribute == &white)
        white.SetValue (std::max (value.x, black.value.x));
    else
        attribute.SetValue (value);

    limitInputs();
}

void LevelsEffect::Reset()
{
    for (auto& channel : channels)
        channel.levels = unchanged;

    Effect::Reset();
    // Comes last, as the limits are copied from the values that the sliders have by then.
    limitInputs();
}

void LevelsEffect::copyStateTo (Effect& copy) const
{
    auto& other = static_cast<LevelsEffect&> (copy);
    other.channels = channels;
    // The pointer is copied, not the layer, so both effects refer to the same one.
    other.layer = layer;
}

std::unique_ptr<juce::XmlElement> LevelsEffect::getXmlElement (int id) const
{
    auto element = Effect::getXmlElement (id);
    auto* info = element->createNewChildElement ("CHANNEL_INFO");

    for (auto& channel : channels)
        for (size_t i = 0; i < channel.levels.size(); ++i)
            info->setAttribute (levelNames[i] + juce::String (channel.suffix), NumberText::of (channel.levels[i]));

    return element;
}

bool LevelsEffect::LoadDataFromXml (const juce::XmlElement& element)
{
    if (! Effect::LoadDataFromXml (element))
        return false;

    // Without this element the channels keep the levels they have.
    if (const auto* info = element.getChildByName ("CHANNEL_INFO"))
        for (auto& channel : channels)
            for (size_t i = 0; i < channel.levels.size(); ++i)
                channel.levels[i] = NumberText::attribute (*info, (levelNames[i] + juce::String (channel.suffix)).toRawUTF8());

    return true;
}
