#include <motionstage/uncalled/ScriptText.h>

#include <charconv>

juce::String ScriptText::quoted (const juce::String& text)
{
    juce::String literal ("\"");

    for (auto p = text.getCharPointer(); ! p.isEmpty();)
    {
        const auto c = p.getAndAdvance();

        if (c == '\\' || c == '"')
            literal << '\\' << juce::String::charToString (c);
        else if (c < 0x20 || c == 0x7f || c == 0x85 || c == 0x2028 || c == 0x2029)      // line ends among them
            literal << "\\u" << juce::String::toHexString ((int) c).paddedLeft ('0', 4);
        else
            literal << juce::String::charToString (c);
    }

    return literal + "\"";
}

juce::String ScriptText::variable (const juce::String& name)
{
    const auto kept = name.retainCharacters ("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_");
    return kept.isEmpty() || juce::CharacterFunctions::isDigit (kept[0]) ? "_" + kept : kept;
}

template <typename... Format>
static juce::String textOf (double number, Format... format)
{
    char text[400];     // the largest double has 309 digits
    return { text, (size_t) (std::to_chars (text, text + sizeof (text), std::isfinite (number) ? number : 0.0, format...).ptr - text) };
}

juce::String ScriptText::number (double n)      { return textOf (n, std::chars_format::general, 9); }
juce::String ScriptText::real (double n)        { return textOf (n, std::chars_format::fixed, 6); }
const char* ScriptText::truth (bool on)         { return on ? "true ;" : "false ;"; }

juce::String ScriptText::array (std::initializer_list<double> reals)
{
    juce::StringArray texts;

    for (auto n : reals)
        texts.add (real (n));

    return "[" + texts.joinIntoString (", ") + "]";
}

juce::String ScriptText::setColour (juce::Colour c)
{
    return "\r\n color[0] =" + real (c.getFloatRed()) + " ;\r\n color[1] =" + real (c.getFloatGreen())
         + " ;\r\n color[2] =" + real (c.getFloatBlue()) + " ;";
}

//---- Properties

// The call that hands the value over. Colours go through the array `color`, filled first.
static juce::String call (const juce::String& function, ATTRIBUTE_TYPE type, const KeyValueObj& value)
{
    using ScriptText::number;

    switch (type)
    {
        case ATTR_CHECKBOX:     return function + (value.flag ? "1) ;" : "0) ;");
        case ATTR_SLIDER:
        case ATTR_POPUP:
        case ATTR_LAYER:        return function + number (value.x) + ") ;";
        case ATTR_POINT:        return function + "[" + number (value.x) + "," + number (value.y) + "]) ;";
        case ATTR_POINT_3D:     return function + "[" + number (value.x) + "," + number (value.y) + "," + number (value.z) + "]) ;";
        case ATTR_COLOR:
        {
            const auto factor = [] (uint8_t channel) { return number (channel / 255.0f); };
            return "\r\n color[0] = " + factor (value.colour.red) + ";\r\n color[1] = " + factor (value.colour.green)
                 + ";\r\n color[2] = " + factor (value.colour.blue) + ";\r\n" + function + "color);";
        }
        default:                return {};
    }
}

juce::String ScriptText::setValue (const juce::String& property, ATTRIBUTE_TYPE type, const KeyValueObj& value)
{
    return call (property + ".setValue(", type, value);
}

juce::String ScriptText::setKeyFrames (const juce::String& property, ATTRIBUTE_TYPE type, const KeyFrames& keyFrames,
                                       double framesPerSecond)
{
    static constexpr const char* interpolations[] = { "LINEAR", "BEZIER", "HOLD" };

    if (keyFrames.empty())
        return {};

    juce::String script ("\r\n\r\n //keyframing");
    int count = 0;

    for (auto& key : keyFrames)
    {
        const auto name = "CGKeyFrame" + juce::String (count++);
        const auto flag = [&] (const char* function, bool on) { return "\r\n " + property + function + name + ","
                                                                + (on ? "true) ;" : "false) ;"); };

        script << "\r\n\r\n var " << name << "= " << property << ".addKey(" << number (key.time / framesPerSecond) << ") ;\r\n "
               << call (property + ".setValueAtKey(" + name + ", ", type, key.value)
               << "\r\n " << property << ".setInterpolationTypeAtKey(" << name << ", KeyframeInterpolationType."
               << interpolations[key.keyIn]
               << ", KeyframeInterpolationType." << interpolations[key.keyOut] << ") ;";

        if (key.keyIn == CGKeyFrame::BEZIER || key.keyOut == CGKeyFrame::BEZIER)
            script << "\r\n\tvar easeIn = new KeyframeEase(" << number (key.inSpeed) << ", " << number (key.inInfluence) << " ) ;"
                   << "\r\n\tvar easeOut = new KeyframeEase(" << number (key.outSpeed) << ", " << number (key.outInfluence) << " ) ;"
                   << "\r\n " << property << ".setTemporalEaseAtKey(" << name << ", [easeIn], [easeOut] ); ";

        script << flag (".setTemporalContinuousAtKey(", key.temporalContinuous)
               << flag (".setTemporalAutoBezierAtKey(", key.temporalAutoBezier);
    }

    return script;
}
