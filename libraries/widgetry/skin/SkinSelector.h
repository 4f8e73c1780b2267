// The skin in use: its colours, its typeface and its pictures. Whatever it lacks, or has in a form that can't be read, comes
// from the default skin. It tells its change listeners when another skin is in use.
#pragma once

#include <toolkit/toolkit.h>
#include <widgetry/skin/SkinColours.h>

class SkinSelector : public juce::ChangeBroadcaster, public juce::DeletedAtShutdown
{
public:
    static SkinSelector& getSkinInstance();
    JUCE_DECLARE_SINGLETON (SkinSelector, false)
    ~SkinSelector() override;

    // The folder of all skins. Its skins.xml names the one in use at the start.
    static juce::File getSkinsFolder();

    void setSkinType (const juce::String& name);
    juce::String getSkinType() const;            // any thread

    // Reads colours and typeface again, and forgets the pictures that were loaded.
    void getValuesFromXml();

    juce::Colour getColour (SkinColour colour) const    { return colours[(std::size_t) colour]; }
    juce::Colour getHyperlinkButtonColour() const       { return juce::Colour (51, 153, 255); }

#define SKIN_COLOUR(name) juce::Colour get##name() const { return getColour (SkinColour::name); }
#define SKIN_COLOUR_CALLED(name, accessor) juce::Colour accessor() const { return getColour (SkinColour::name); }
    SKIN_COLOURS (SKIN_COLOUR, SKIN_COLOUR_CALLED)
#undef SKIN_COLOUR
#undef SKIN_COLOUR_CALLED

    const juce::String& getFontType() const             { return fontType; }
    juce::Font getFont (float height, int styleFlags = juce::Font::plain) const    { return { fontType, height, styleFlags }; }

    // A picture of the skin; SkinImage.h has the convenient way to it. Any thread.
    juce::Image imageLoader (const juce::String& folder, const juce::String& file);

private:
    SkinSelector();

    bool readProfile (const juce::File&);

    std::array<juce::Colour, (std::size_t) SkinColour::count> colours;
    juce::String fontType;

    mutable std::mutex lock;                     // for what follows
    juce::String skinType;
    std::vector<juce::File> folders;             // of the skins that can be read: the one in use, then the default
    std::map<juce::String, juce::Image> images;
};
