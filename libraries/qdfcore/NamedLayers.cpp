/*
 * Translates in both directions between layers whose names carry parameters and layers whose kind,
 * values and children are filled in. Layers are stored lowest first, so a marker has a smaller
 * index than the layer it describes. The two resolving functions rebuild the vector they are
 * given, dropping the markers, while withNamedLayers() leaves its input alone and returns a longer
 * list. Both directions share one grammar: the positions of words and the offsets read by
 * describeAdjustment() have to match the texts that addMarkers() formats.
 */
#include <qdfcore/NamedLayers.h>

namespace
{
    // Of a layer's name. Those that are missing are empty.
    class Words
    {
    public:
        explicit Words (const LayerData& layer)
        {
            // The empty set of quote characters means that quotes don't hold words together. Two
            // spaces in a row leave an empty token, which has to go, or the positions of the later
            // words would shift.
            words.addTokens (layer.name, juce::CharPointer_UTF8 (" \t\r\n\v\f"), {});
            words.removeEmptyStrings();
        }

        const juce::String& operator[] (int i) const                { return words[i]; }
        bool begins (int i, const char* text) const                 { return words[i].startsWith (text); }
        bool is (int i, std::initializer_list<const char*> texts) const
        {
            return std::any_of (texts.begin(), texts.end(), [&] (auto* text) { return words[i] == text; });
        }

        // A letter with a number behind it, so that "Hand Sketch Lines" is nobody's hue
        bool numbered (int i, const char* letter) const
        {
            // Tests the one character behind the letter: "H-30" passes, "Hand" fails at the "a".
            // The length is tested too, because containsOnly() accepts the empty text that a lone
            // "H" leaves.
            return begins (i, letter) && words[i].substring (1, 2).containsOnly ("+-0123456789") && words[i].length() > 1;
        }

        // What stands behind the word's first characters.
        int number (int i, int behind) const    { return words[i].substring (behind).trimCharactersAtStart ("+").getIntValue(); }

    private:
        juce::StringArray words;
    };

    // Gamma stands between the two inputs. "RGB In5 1.20 250 Out0 255" gives black 5 from word 1
    // behind "In", gamma 1.20 from word 2, white 250 from word 3, and the outputs 0 and 255 from
    // words 4 and 5.
    void describe (Levels_Input& levels, const Words& words)
    {
        levels = { words.number (1, 2), words.number (3, 0), words[2].getFloatValue(), words.number (4, 3), words.number (5, 0) };
    }

    // "Red R40 G40 B20 C0": word 0 names the channel, and the four numbers stand behind one letter
    // each. A missing word counts as 0.
    ChannelMixer_Input mixture (const Words& words)
    {
        return { words.number (1, 1), words.number (2, 1), words.number (3, 1), words.number (4, 1) };
    }

    // The part of a layer that belongs to the channel which a name begins with.
    template <typename Type>
    Type* channelOf (const Words& words, Type* all, Type* red, Type* green, Type* blue)
    {
        // Null for another name, so such a layer changes nothing in the target.
        return words.is (0, { "RGB", "rgb" }) ? all : words.is (0, { "Red", "red", "RED" }) ? red
             : words.is (0, { "Green", "green", "GREEN" }) ? green : words.is (0, { "Blue", "blue", "BLUE" }) ? blue : nullptr;
    }

    // Whether the first layer is a marker: then the adjustment above it is filled in. Returns how many layers have described it.
    size_t describeAdjustment (std::span<LayerData> layers)
    {
        const Words words (layers[0]);
        // Counts the layers below the target, the title included, and is therefore also the
        // target's index in the span.
        size_t markers = 1;
        // Still LAYER_NORMAL after the tests means that the name is no marker.
        auto kind = LayerData::LAYER_NORMAL;

        if (words.numbered (0, "H") && words.numbered (1, "S") && words.numbered (2, "L"))
            kind = LayerData::LAYER_HSV;
        else if (words.begins (0, "Invert") || words.begins (0, "invert"))
            kind = LayerData::LAYER_INVERT;
        else if (words.begins (0, "SolidColor") || words.begins (0, "solidcolor"))
            kind = LayerData::LAYER_SOLIDCOLOR;
        else if ((words.begins (0, "Bright") || words.begins (0, "bright")) && (words.begins (1, "Cont") || words.begins (1, "cont")))
            kind = LayerData::LAYER_BANDC;
        else if (words.is (0, { "Levels", "levels" }))
        {
            kind = LayerData::LAYER_LEVELS;
            // The title and one layer each for RGB, Red, Green and Blue, so the target has index
            // 5.
            markers = 5;
        }
        else if (words.is (0, { "ChannelMixer", "channelmixer" }))
        {
            kind = LayerData::LAYER_CHANNELMIXER;
            // "mono" is word 5 of "Red R40 G40 B20 C0 mono". One mixture then serves every
            // channel, which makes two markers; otherwise the title is followed by three rows,
            // which makes four.
            markers = layers.size() > 1 && Words (layers[1]).is (5, { "mono", "Mono" }) ? 2 : 4;
        }
        else if (words.begins (0, "Threshold") || words.begins (0, "threshold"))
            kind = LayerData::LAYER_THRESHOLD;

        // A layer with a picture of its own only happens to stand above one of that name.
        if (kind == LayerData::LAYER_NORMAL || markers >= layers.size() || ! layers[markers].bounds.isEmpty())
            return 0;

        // The test above has made sure that markers is smaller than the size, so this index and
        // the subspans below are in range.
        auto& target = layers[markers];
        target.kind = kind;

        switch (kind)
        {
            case LayerData::LAYER_HSV:
                target.h = words.number (0, 1);
                target.s = words.number (1, 1);
                target.v = words.number (2, 1);
                target.isHSVColorized = words.is (3, { "colorize", "Colorize", "colorized", "Colorized" });
                break;

            case LayerData::LAYER_SOLIDCOLOR:
                target.solidColorR = (uint8_t) words.number (1, 1);
                target.solidColorG = (uint8_t) words.number (2, 1);
                target.solidColorB = (uint8_t) words.number (3, 1);
                break;

            case LayerData::LAYER_BANDC:
                // "Bright" has six characters and "Cont" four: "Bright20 Cont-5" gives 20 and -5.
                target.bright = words.number (0, 6);
                target.contrast = words.number (1, 4);
                break;

            case LayerData::LAYER_THRESHOLD:
                // Takes both "Threshold 128" and "Threshold128", where the number stands behind
                // nine letters.
                target.thresholdLevel = words[1].isNotEmpty() ? words.number (1, 0) : words.number (0, 9);
                break;

            case LayerData::LAYER_LEVELS:
                // Skips the title. The layers are matched by their names, so their order among
                // themselves doesn't matter.
                for (auto& parameters : layers.subspan (1, markers - 1))
                    if (const Words values (parameters); auto* levels = channelOf (values, &target.rgbLevels, &target.redLevels,
                                                                                   &target.greenLevels, &target.blueLevels))
                        describe (*levels, values);
                break;

            case LayerData::LAYER_CHANNELMIXER:
                // With two markers the single row goes to mixerRed whatever channel it names, as
                // isMonochrome applies that one to all channels.
                target.isMonochrome = markers == 2;

                for (auto& parameters : layers.subspan (1, markers - 1))
                    if (const Words values (parameters); target.isMonochrome)
                        target.mixerRed = mixture (values);
                    else if (auto* row = channelOf<ChannelMixer_Input> (values, nullptr, &target.mixerRed, &target.mixerGreen,
                                                                        &target.mixerBlue))
                        *row = mixture (values);
                break;

            // LAYER_INVERT comes here: it has no parameters, its kind says enough.
            default:
                break;
        }

        return markers;
    }

    //==============================================================================
    struct EffectCode
    {
        // Either spelling is recognised; the upper one is written.
        const char *upper, *lower;
        LayerData::LayerKind kind;
    };

    // Searched by name in effectOf() and by kind in addEffectGroup(), so one row serves reading
    // and writing.
    constexpr EffectCode effectCodes[] =
    {
        { "DRSH", "drsh", LayerData::DROP_SHADOW },      { "INSH", "insh", LayerData::INNER_SHADOW },
            { "OUGL", "ougl", LayerData::OUTER_GLOW },
        { "INGL", "ingl", LayerData::INNER_GLOW },       { "BEEM", "beem", LayerData::BEVEL_EMBOSS },
        { "SATN", "satn", LayerData::SATIN },
        { "COOV", "coov", LayerData::COLOR_OVERLAY },    { "GROV", "grov", LayerData::GRADIENT_OVERLAY },
        { "PAOV", "paov", LayerData::PATTERN_OVERLAY },
        { "STRK", "strk", LayerData::STROKE }
    };

    // The beginning of the first word is enough, so "DRSH 50" and "drsh_a" are both shadows. Other
    // names give LAYER_NORMAL, which inside an effect group stands for the layer's own pixels.
    LayerData::LayerKind effectOf (const LayerData& layer)
    {
        const Words words (layer);
        const auto found = std::find_if (std::begin (effectCodes), std::end (effectCodes),
                                         [&] (auto& code) { return words.begins (0, code.upper) || words.begins (0, code.lower); });
        return found != std::end (effectCodes) ? found->kind : LayerData::LAYER_NORMAL;
    }
}

// Those that stay are gathered: a document can have tens of thousands of layers.
void resolveAdjustmentMarkers (std::vector<LayerData>& layers)
{
    std::vector<LayerData> kept;

    for (size_t i = 0; i < layers.size(); ++i)
    {
        // Zero leaves i where it is. Otherwise i jumps over the markers to the target: "Levels" at
        // index 3 returns 5, so layer 8 is kept as the adjustment and 3 to 7 are dropped. The
        // result is smaller than the span, so i stays in range.
        i += describeAdjustment (std::span (layers).subspan (i));
        kept.push_back (std::move (layers[i]));
    }

    layers = std::move (kept);
}

void resolveEffectGroups (std::vector<LayerData>& layers)
{
    // Only the first word counts, so "</Layer group>" is recognised by its "</Layer".
    const auto endsGroup = [] (const LayerData& layer) { return Words (layer).begins (0, "</Layer"); };
    const auto holdsEffects = [] (const LayerData& layer) { return Words (layer).begins (0, "EFFX"); };
    std::vector<LayerData> kept;

    // Layers are moved out, but the vector keeps its size until the end, so the iterators stay
    // valid.
    for (auto layer = layers.begin(); layer != layers.end(); ++layer)
    {
        // The lowest layer ends the group, the folder above its layers names it. Other groups stay as they are.
        const auto folder = endsGroup (*layer) ? std::find_if (layer + 1, layers.end(), [&] (auto& above)
        {
            return endsGroup (above) || holdsEffects (above);
        }) : layers.end();

        // Kept as it is when no folder is found, when another group ends before one, or when
        // nothing lies above the folder to own the effects. Just this layer is passed on then, so
        // a group nested inside gets its own turn. The test for the end comes first because
        // *folder is read after it.
        if (folder == layers.end() || endsGroup (*folder) || folder + 1 == layers.end())
        {
            kept.push_back (std::move (*layer));
            continue;
        }

        auto& owner = *(folder + 1);
        owner.kind = LayerData::LAYER_EFFECT;
        // Turned round, not set: an owner hidden in the file becomes visible, a visible one
        // hidden. withNamedLayers() turns it back.
        owner.SetVisible (! owner.isVisible());      // hidden in other programs, which show the group

        // Going upwards keeps the children in the order that LayerData asks for, the lowest first.
        for (auto child = layer + 1; child != folder; ++child)
        {
            child->kind = effectOf (*child);
            owner.children.push_back (std::move (*child));
        }

        // Leaves the iterator on the owner, and the loop steps past it. The layer that ended the
        // group and the folder are not kept.
        layer = folder + 1;
        kept.push_back (std::move (owner));
    }

    layers = std::move (kept);
}

//---- The other way round

static void addMarkers (std::vector<LayerData>& layers, const LayerData& adjustment)
{
    // A marker is a layer with a name and otherwise default values, hence without bounds or
    // pixels. They are added from below, the title first.
    const auto add = [&] (const juce::String& name) { layers.emplace_back().name = name; };
    const auto addLevels = [&] (const char* channel, const Levels_Input& l)
    {
        // The order is the one describe() reads. Two decimals are kept of gamma, so 1.234 comes
        // back as 1.23.
        add (juce::String::formatted ("%s In%d %.2f %d Out%d %d", channel, l.inputBlack, l.gamma, l.inputWhite, l.outputBlack,
                                      l.outputWhite));
    };
    const auto addMixture = [&] (const char* channel, const ChannelMixer_Input& m)
    {
        // The space before "mono" makes it word 5, where describeAdjustment() looks for it.
        add (juce::String::formatted ("%s R%d G%d B%d C%d", channel, m.red, m.green, m.blue, m.constant)
             + (adjustment.isMonochrome ? " mono" : ""));
    };

    switch (adjustment.kind)
    {
        case LayerData::LAYER_HSV:
            // The value v stands behind the letter L.
            add (juce::String::formatted ("H%d S%d L%d", adjustment.h, adjustment.s, adjustment.v)
                 + (adjustment.isHSVColorized ? " colorize" : ""));
            break;

        case LayerData::LAYER_INVERT:
            add ("Invert");
            break;

        case LayerData::LAYER_SOLIDCOLOR:
            add (juce::String::formatted ("SolidColor R%d G%d B%d", adjustment.solidColorR, adjustment.solidColorG,
                                          adjustment.solidColorB));
            break;

        case LayerData::LAYER_BANDC:
            add (juce::String::formatted ("Bright%d Cont%d", adjustment.bright, adjustment.contrast));
            break;

        case LayerData::LAYER_THRESHOLD:
            add (juce::String::formatted ("Threshold %d", adjustment.thresholdLevel));
            break;

        case LayerData::LAYER_LEVELS:
            // The four rows are written even when they hold defaults, because the reader counts on
            // five markers.
            add ("Levels");
            addLevels ("RGB", adjustment.rgbLevels);
            addLevels ("Red", adjustment.redLevels);
            addLevels ("Green", adjustment.greenLevels);
            addLevels ("Blue", adjustment.blueLevels);
            break;

        case LayerData::LAYER_CHANNELMIXER:
            add ("ChannelMixer");
            addMixture ("Red", adjustment.mixerRed);

            // Leaves two markers for a monochrome mixer and four for the others, the numbers by
            // which the reader finds the target.
            if (! adjustment.isMonochrome)
            {
                addMixture ("Green", adjustment.mixerGreen);
                addMixture ("Blue", adjustment.mixerBlue);
            }
            break;

        default:
            break;
    }
}

// Builds the group from below, as resolveEffectGroups() expects it: the end of the group, the
// children, then the folder "EFFX". The caller adds the owner directly above.
static void addEffectGroup (std::vector<LayerData>& layers, const LayerData& owner)
{
    layers.emplace_back().name = "</Layer group>";

    for (auto& child : owner.children)
    {
        // The copy can be renamed freely, while its pixels stay shared with the original.
        layers.push_back (child);

        // Documents of our own format have no names.
        if (child.kind != effectOf (child))
            for (auto& code : effectCodes)
                if (code.kind == child.kind)
                    layers.back().name = code.upper;
    }

    layers.emplace_back().name = "EFFX";
}

// A layer with children gets a group beneath it. Others get markers only when their bounds are
// empty, since describeAdjustment() refuses a target that has an area.
std::vector<LayerData> withNamedLayers (const std::vector<LayerData>& layers)
{
    std::vector<LayerData> result;

    for (auto& layer : layers)
    {
        const bool hasEffects = ! layer.children.empty();

        if (hasEffects)
            addEffectGroup (result, layer);
        else if (layer.bounds.isEmpty())
            addMarkers (result, layer);

        result.push_back (layer);

        // The counterpart of the change in resolveEffectGroups(): the group shows the layer in
        // other programs, so a visible owner is written as hidden. The copy is changed, not the
        // document.
        if (hasEffects)
            result.back().SetVisible (! layer.isVisible());
    }

    return result;
}
