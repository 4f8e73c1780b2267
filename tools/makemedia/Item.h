// One content of a description: what it shows or sounds like, and what its attributes say about size, rate and length.
#pragma once

#include <makemedia/Letters.h>
#include <makemedia/Score.h>
#include <scenery/Scene.h>

struct Item
{
    juce::XmlElement attributes { "content" };
    std::map<juce::String, juce::String> words;      // what stands in braces in the names of its files
    int index = 0;                                   // its place in the volume, from 1
    std::unique_ptr<scenery::Scene> scene;
    std::unique_ptr<Score> score;
    std::unique_ptr<Letters> letters;
};

// The picture's form: given by an output ("width", "height"), else by the item itself.
struct PictureFormat
{
    PictureFormat (const Item&, const juce::XmlElement& output);

    int width = 0, height = 0;
    int ratioAcross = 1, ratioDown = 1;              // of one pixel
    double pixelRatio() const    { return (double) ratioAcross / ratioDown; }
};
