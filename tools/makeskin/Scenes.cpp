/*
 * Parses the whole list at once, so that drawing only looks up a name; an unreadable file or
 * unknown name throws.
 */
#include <makeskin/Scenes.h>

Scenes::Scenes (const juce::File& file)
{
    const auto list = juce::parseXML (file);

    if (list == nullptr)
        throw std::runtime_error ((file.getFullPathName() + " can't be read").toStdString());

    // Of two scenes with the same name the first stays, as emplace doesn't overwrite.
    for (auto* scene : list->getChildIterator())
        scenes.emplace (scene->getStringAttribute ("name"), *scene);
}

juce::Image Scenes::draw (const juce::String& name, int width, int height) const
{
    const auto scene = scenes.find (name);

    if (scene == scenes.end())
        throw std::runtime_error (("unknown scene " + name).toStdString());

    return scene->second.draw (width, height);
}
