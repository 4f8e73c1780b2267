// One image effect of a layer, or of a composition's finished frame. An effect says what it is called, what can be set, and what
// it does to the pixels; colour/InvertEffect.cpp shows the form. This class does the rest: files, copies, resetting, finding an effect by
// its name.
//
// The class can stand in its .cpp file, unless editors need more of it than its attributes. The order of the attributes is that
// of project files: new ones go to the end.
#pragma once

#include <motionstage/effects/Attribute.h>

class Canvas;
class Composition;

// What a formula may ask for besides its attributes.
struct FrameContext
{
    int frame = 0;                          // of the layer's source
    float scale = 1.0f;                     // source pixels for each pixel of the canvas
    Composition* composition = nullptr;     // where the layer lies; none in editor previews and for finished frames
    bool sizeIsFixed = false;               // a finished frame, or a picture of text: an effect can't enlarge it

    // A length in source pixels, on the canvas.
    double onCanvas (double length) const   { return scale == 0 ? length : length / scale; }

    // The same in whole pixels, for what is drawn. What has a length keeps at least one pixel.
    int pixelsOnCanvas (double length) const
    {
        const auto whole = (int) length, pixels = juce::roundToInt (onCanvas (whole));
        return pixels != 0 ? pixels : juce::jlimit (-1, 1, whole);
    }

    juce::Point<int> pixelsOnCanvas (juce::Point<double> p) const    { return { pixelsOnCanvas (p.x), pixelsOnCanvas (p.y) }; }
};

// Where a glyph stands, for effects that differ from one glyph of a text to the next. Lengths are pixels of the layer's source.
struct GlyphPlace
{
    int glyphIndex = 0, wordIndex = 0;      // in the text
    double baseLine = 0;                    // from the top of the glyph's picture; a little lower for all glyphs of a face
    juce::Point<double> textureOffset;
};

class Effect
{
public:
    virtual ~Effect();

    // Works in place. An effect is rendered by one thread at a time.
    virtual void render (Canvas&, const FrameContext&) = 0;
    void render (uint32_t* pixels, int width, int height, FrameContext = {});      // of a picture whose size stays

    // A new effect by its unique name; null for a name that none has.
    static std::unique_ptr<Effect> getEffectByName (const juce::String& uniqueName);
    std::unique_ptr<Effect> CreateCopy() const;

    virtual juce::String GetUniqueEffectName() const        { return names.unique; }
    virtual juce::String GetEffectName() const              { return names.name; }
    virtual juce::String GetEffectNameForDisplay() const    { return names.display; }
    int GetEffectType() const                               { return names.type; }

    // In the order of files and editors.
    int getNumberOfAttribute() const                        { return attributes.size(); }
    Attribute* getAttributeAt (int index) const             { return attributes[index]; }

    // How editors set a value; effects whose attributes depend on each other have rules of their own.
    virtual void SetAttrValue (Attribute&, const KeyValueObj&);
    virtual void AttributeValueChanged (Attribute&) {}      // after every Attribute::SetValue

    // Takes over the attributes of an effect of the same kind; false when it has another number of them.
    bool UpdateEffectAttributes (const Effect& other);

    virtual void Reset();                                   // initial values; keyframes stay
    virtual void InitialiseEffect() {}
    virtual void UnloadResources() {}                       // lets go of what rendering loaded
    virtual void PrepareForGlyph (const GlyphPlace&) {}     // that is rendered next

    // The element "EFFECT". False, with nothing changed, for any other.
    virtual std::unique_ptr<juce::XmlElement> getXmlElement (int id) const;
    virtual bool LoadDataFromXml (const juce::XmlElement&);

    // Adds the effect to `effects` of a script for the compositing application, which knows parameters by their positions.
    void writeJsx (juce::OutputStream&, double framesPerSecond) const;

    // Layers of the effect's own, for those that draw with them.
    Composition* GetEffectComposition() const               { return composition.get(); }
    void SetEffectComposition (std::unique_ptr<Composition>);

    bool enabled = true;
    bool selected = false;                                  // in an editor
    float scale = 1;                                        // of its lengths: how much the text that it lies on has grown since
    static constexpr const char* scaleOfText = "scale";     // in files, but for presets

    // An object of this type makes an effect known by its name. `oldName` is one that older projects call it by.
    template <typename EffectClass>
    struct Registration
    {
        explicit Registration (const char* oldName = nullptr)
        {
            registerEffect ([]() -> std::unique_ptr<Effect> { return std::make_unique<EffectClass>(); }, oldName);
        }
    };

protected:
    struct Names
    {
        const char* unique;                                 // in files, and for getEffectByName
        const char* name;                                   // in other programs
        const char* display = "";                           // to users
        int type = 1;                                       // 0: it changes shapes, so a layer's matte wants it too
    };

    explicit Effect (const Names&);

    // The parameters. Unless the description adds something, they can have keyframes and their sliders move in steps of 1.
    Attribute& add (const char* name, ATTRIBUTE_TYPE, const KeyValueObj& initial = {});
    Attribute& slider (const char* name, double initial, double lowest, double highest);
    Attribute& percentage (const char* name, double initial);
    Attribute& angle (const char* name, double initial);
    Attribute& checkbox (const char* name, bool initial);
    Attribute& popup (const char* name, int initial, const juce::StringArray& choices);
    Attribute& colour (const char* name, juce::Colour initial);
    Attribute& point (const char* name, double x, double y);
    Attribute& group (const char* name = "");               // a heading; without a name it ends the group

    // Does the work, then lays the picture as it was over the result, at so many percent.
    static void compositeWithOriginal (Canvas&, double percent, const std::function<void()>& work);

    // For effects with a state besides their attributes. Called on the original before the copy gets the attributes' values, so
    // that it can be given as many.
    virtual void copyStateTo (Effect&) const {}

    juce::OwnedArray<Attribute> attributes;

private:
    using Maker = std::unique_ptr<Effect> (*)();
    static void registerEffect (Maker, const char* oldName);

    Names names;
    std::unique_ptr<Composition> composition;

    JUCE_DECLARE_NON_COPYABLE (Effect)
};
