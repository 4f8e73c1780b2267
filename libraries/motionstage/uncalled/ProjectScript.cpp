// What each part of a project writes into the script for the compositing application. The texts are fixed, odd spellings included.
#include <motionstage/scene/Project.h>
#include <motionstage/uncalled/ScriptText.h>

using namespace ScriptText;

void Project::writeJsx (juce::OutputStream& out) const
{
    out << "//project \r\n \r\n app.newProject();\r\n if(! app.project)\r\n {//error handling\r\n }\r\n else {\r\n\r\n var color = new "
           "Array(3);";

    int index = 0;

    for (auto* source : GetAllSources())
        source->writeJsx (out, index++);

    for (auto* composition : GetAllComposition())
        composition->writeJsx (out);

    out << "\r\n\r\n }";
}

void Source::writeJsx (juce::OutputStream& out, int index) const
{
    const auto footage = "footg" + juce::String (id), media = "footgSrc" + juce::String (id);

    out << "\r\n\r\n  //source\r\n var my_file = new ImportOptions(new File(" << quoted (file.getFullPathName()) << "));"
        << "\r\n app.project.importFile(my_file);\r\n var " << footage << " = app.project.items [" << index + 1 << "] ;"
        << "\r\n if(" << footage << " == null) {\r\n }";

    if (type != SOURCE_TYPE::movie && type != SOURCE_TYPE::image)
        return;

    out << "\r\n var " << media << " = " << footage << ".mainSource;";

    // Without an alpha type the application keeps what it finds in the media.
    if (alphaType != NoAlpha)
        out << "\r\n " << media << ".alphaMode = AlphaMode."
            << (alphaType == Straight ? "STRAIGHT ;" : alphaType == Ignored ? "IGNORE ;" : "PREMULTIPLIED ;");

    if (alphaType == Premultiplied)
        out << setColour (preMulColor) << "\r\n " << media << ".premulColor = color";

    out << "\r\n " << media << ".invertAlpha = " << truth (invertAlpha)
        << "\r\n " << media << ".fieldSeparatorType = FieldSeparationType."
        << (fielding == UpperField ? "UPPER_FIELD_FIRST ;" : fielding == LowerField ? "LOWER_FIELD_FIRST ;" : "NONE ;");

    if (type == SOURCE_TYPE::movie)
        out << "\r\n " << media << ".conformFrameRate = " << real (nativeFps) << " ;\r\n " << media << ".loop = " << loop << " ;";
}

void Composition::writeJsx (juce::OutputStream& out) const
{
    out << "//composition\r\n var compItem = app.project.items.addComp(" << quoted (name) << "," << width << "," << height << ","
        << real (pixelAspect) << "," << real (duration / fps) << "," << real (fps) << ");\r\n if(compItem == null){\r\n }"
        << "\r\n compItem.useProxy = " << truth (useProxy) << setColour (bgColor) << "\r\n compItem.bgColor = color ;"
        << "\r\n compItem.motionBlur = " << truth (motionBlur) << "\r\n compItem.frameBlending = " << truth (frameBlending)
        << "\r\n compItem.shutterAngle =" << shutterAngle << " ;\r\n compItem.shutterPhase =" << shutterPhase << " ;";

    for (int i = 0; i < layers.size(); ++i)
        out << "\r\n\r\n //Layer";
}

//---- Masks

// "[[x, y], [x, y]];"
static juce::String list (const std::vector<juce::Point<float>>& points)
{
    juce::StringArray pairs;

    for (auto p : points)
        pairs.add ("[" + number (p.x) + ", " + number (p.y) + "]");

    return "[" + pairs.joinIntoString (", ") + "];";
}

void Mask::writeJsx (juce::OutputStream& out) const
{
    static constexpr const char* modes[] = { "NONE", "ADD", "SUBTRACT", "INTERSECT", "LIGHTEN", "DARKEN", "DIFFERENCE" };

    const auto mask = variable (name);
    const auto factor = [] (uint8_t channel) { return number (channel / 255.0f); };

    out << "\r\n\r\n var " << mask << " = masks.addProperty(\"mask\"); "
        << "\r\n " << mask << ".color = [" << factor (colour.getRed()) << ", " << factor (colour.getGreen()) << ", "
        << factor (colour.getBlue()) << "] ; "
        << "\r\n " << mask << ".inverted = " << truth (inverted) << "\r\n " << mask << ".locked = " << truth (locked)
        << "\r\n " << mask << ".maskMode = MaskMode." << modes[juce::jlimit (0, 6, mode - MaskModeNONE)] << " ;"
        << "\r\n " << mask << ".maskMotionBlur = MaskMotionBlur."
        << (motionBlur == "Same As Layer" ? "SAME_AS_LAYER ;" : motionBlur == "on" ? "ON ;" : "OFF ;")
        << "\r\n " << mask << ".roroBezier = " << (rotoBezier ? "true" : "false");

    // The script has the control points relative to their vertex: one on the way to it, one on the way from it.
    std::vector<juce::Point<float>> vertices, arriving, leaving;
    const auto at = [this] (size_t i) { return juce::Point<float> (points[i], points[i + 1]); };
    const auto end = points.size() < 8 ? 0 : 2 + (points.size() - 2) / 6 * 6;

    for (size_t i = 0; i + 2 < end; i += 6)
    {
        vertices.push_back (at (i));
        leaving.push_back (at (i + 2) - at (i));
        arriving.push_back (at (i == 0 ? end - 4 : i - 2) - at (i));
    }

    out << "\r\n if (" << mask << " != null)\r\n { \r\n var s = new Shape(); \r\n if (s != null)\r\n { "
        << "\r\n s.vertices = " << list (vertices) << "\r\n s.outTangents = " << list (leaving) << "\r\n s.inTangents = " << list (arriving)
        << "\r\n s.closed = true\r\n  }\r\n }"
        << "\r\n var shape = " << mask << ".property(\"maskShape\");\r\n shape.setValue(s); "
        << "\r\n var opa = " << mask << ".property(\"maskOpacity\");\r\n opa.setValue(" << opacity << ") ;"
        << "\r\n var feather = " << mask << ".property(\"maskFeather\"); "
        << "\r\n feather.setValue([" << number (featherX) << "," << number (featherY) << "]) ;";
}

//---- Transformations

void Transformation::writeJsx (juce::OutputStream& out, bool is3D, double framesPerSecond) const
{
    const auto property = [&] (const juce::String& variable, const char* name, const juce::String& value, ATTRIBUTE_TYPE type,
                               const KeyFrames& keyFrames)
    {
        out << "var " << variable << " = layer.property(\"" << name << "\") ;\r\n " << variable << ".setValue(" << value << ") ;"
            << setKeyFrames (variable, type, keyFrames, framesPerSecond) << "\r\n ";
    };

    const auto point = [&] (const char* variable, const char* name, const AnimatedValue<Vector3<double>>& p)
    {
        property (variable, name, is3D ? array ({ p.value.x, p.value.y, p.value.z }) : array ({ p.value.x, p.value.y }),
                  is3D ? ATTR_POINT_3D : ATTR_POINT, p.keyFrames);
    };

    const auto angle = [&] (const char* variable, const char* name, const AnimatedValue<double>& a)
    {
        property (variable, name, real (a.value), ATTR_SLIDER, a.keyFrames);
    };

    out << "\r\n\r\n //transformation" << (is3D ? "\r\n " : "\r\n \r\n");

    if (is3D)
    {
        point ("anch", "anchorPoint", anchor);
        point ("sca", "scale", scale);
        point ("ori", "orientation", orientation);
        angle ("rotx", "rotationX", rotationX);
        angle ("roty", "rotationY", rotationY);
        angle ("rotz", "rotationZ", rotationZ);
        point ("pos", "position", position);
    }
    else
    {
        point ("anch", "anchorPoint", anchor);
        point ("pos", "position", position);
        point ("sca", "scale", scale);
        angle ("rotz", "rotation", rotationZ);
    }

    property ("opa", "opacity", juce::String (opacity.value), ATTR_SLIDER, opacity.keyFrames);
}

//---- Effects

void Effect::writeJsx (juce::OutputStream& out, double framesPerSecond) const
{
    out << "\r\n\r\n //effects \r\n var level = effects.addProperty(" << quoted (GetEffectName().replaceCharacter ('_', '&')) << ");";

    int position = 0;

    for (auto* attribute : attributes)
    {
        const auto parameter = variable (attribute->name + juce::String (++position));

        out << "\r\n\r\n  //effect-- " << parameter << "\r\n var " << parameter << " = level.property(" << position << ") ;\r\n "
            << setValue (parameter, attribute->type, attribute->value)
            << setKeyFrames (parameter, attribute->type, attribute->keyframes, framesPerSecond);
    }
}
