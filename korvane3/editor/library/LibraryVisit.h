// One visit of an effect to its library: presets are tried on it, and it can be given back as it came.
#pragma once

#include <korvane3/editor/library/LibraryBrowser.h>
#include <korvane3/presets/SourceInfoGroup.h>

class Composition;
class Effect;
class LibraryHandler;

class GenericSettingsBrowserAction
{
public:
    // An extruded text has both: presets of its own, and a texture. A texture fill can draw a blend of several.
    enum Subject { presets, textures, blends };

    // The effect outlives the visit.
    GenericSettingsBrowserAction (Effect&, Subject);
    ~GenericSettingsBrowserAction();

    static bool canVisit (Effect&, Subject);
    static bool IsBrowseLibrarySupported (const juce::String& uniqueEffectName);    // the editor gives it a row for that

    juce::String getTitle() const;
    K4SettingsBrowserController::Library getLibrary() const;
    static K4SettingsBrowserController::Library getTextures (const LibraryHandler&);    // or patterns
    bool isOfTextures() const               { return subject == textures; }
    bool isOfGradients() const;
    bool hasPreviews() const;               // a colour flip-flop's thumbnail says all

    bool isOfPatterns() const;

    juce::Image getPreview (const juce::File& package) const;
    // A sheet filled with the package's pattern. No file: with the one that the effect has.
    juce::Image GetPreviewImageForPatternFill (const juce::File& package) const;

    // What is wrong with the package, for the user, with the effect as it was; empty when it is done.
    [[nodiscard]] juce::String ApplyForEffect (const juce::File& package);
    bool Cancel();                          // false: nothing had been applied
    void putBack (Effect&, SourceInfoGroup* blends) const;    // the same on the effect of a copy of the text

    SourceInfoGroup* blendsOfText = nullptr;    // keeps those that are chosen
    juce::StringArray patternsOfFont;       // their file names, which the library offers by themselves
    bool useColorsOnly = false;             // a gradient keeps its type, and starts and ends where it did

private:
    void UpdateOnlyTheColorsFor (Effect& gradient) const;

    Effect& effect;
    const Subject subject;
    std::unique_ptr<Effect> backUp;         // from before the first preset
    Composition* blendBefore = nullptr;     // that a texture fill drew,
    SourceInfoGroup::Drawn drawnBefore;     // and the text's item with it
};
