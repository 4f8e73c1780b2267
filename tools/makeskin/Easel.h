// Where an image is drawn, and with what. A recipe's parts ("strip button left over + icon plus") are drawn one over the other.
#pragma once

#include <makeskin/Icons.h>
#include <makeskin/Scenes.h>

struct Part
{
    juce::String verb;           // icon, strip, frame, text, picture ...
    juce::StringArray words;     // what follows it
    juce::String state;          // normal, over, off ...
    juce::String ground;         // button, disc: the face below an icon

    juce::String word (int i) const    { return words[i]; }
};

struct Easel
{
    juce::Graphics& g;
    juce::Rectangle<float> area;
    const Palette& colours;
    const Icons& icons;
    const Scenes& scenes;

    Easel within (juce::Rectangle<float> smaller) const    { return { g, smaller, colours, icons, scenes }; }

    juce::Colour iconColour (const juce::String& state) const;

    // One line of text, of this height or as large as fits.
    void text (const juce::String&, juce::Rectangle<float>, float height, juce::Colour, juce::Justification,
               int style = juce::Font::plain) const;
};

// One operation for each verb.
void drawStrip (const Easel&, const Part&);      // bars, buttons and tracks
void drawFrame (const Easel&, const Part&);      // windows, panes and dialogs
void drawIcon (const Easel&, const Part&);       // vector icons, and the small marks that fill their image
void drawCaption (const Easel&, const Part&);    // words that exist only as images
void drawPicture (const Easel&, const Part&);
