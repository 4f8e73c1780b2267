#include <korvane3/catalog/packages/FormerTextures.h>
#include <korvane3/catalog/packages/Holders.h>
#include <markupscan/KeptDocument.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Signature.h>

using juce::String;

static juce::File theFile()    { return desktop::Folders::maker().getChildFile ("Former textures.xml"); }

static std::mutex writing;

// Of all of it, and of its parts, as saved work may name either. What a server has is never compared.
static std::vector<String> printsOf (const juce::File& texture)
{
    if (desktop::hasServer (texture))
        return {};

    return { desktop::digestOf (texture), desktop::digestOf (desktop::printOf (texture).toStdString()) };
}

void FormerTextures::note (const std::vector<juce::File>& textures)
{
    if (textures.empty())
        return;

    const std::scoped_lock lock (writing);
    const Holders holders {{}};
    auto list = xml::readKept (theFile());

    if (list == nullptr)
        list = std::make_unique<juce::XmlElement> ("FORMER_TEXTURES");

    std::set<std::pair<String, String>> known;

    for (const auto* texture : list->getChildIterator())
        known.emplace (texture->getStringAttribute ("contents"), texture->getStringAttribute ("bringer"));

    for (const auto& file : textures)
        for (const auto& contents : printsOf (file))
            for (const auto& bringer : holders.nameBringers (file))
                if (known.emplace (contents, bringer).second)
                {
                    auto* texture = list->createNewChildElement ("TEXTURE");
                    texture->setAttribute ("contents", contents);
                    texture->setAttribute ("bringer", bringer);
                }

    xml::writeKeptList (theFile(), *list);
}

std::set<String> FormerTextures::findBringers (const String& contents)
{
    std::set<String> bringers;

    if (const auto list = contents.isNotEmpty() ? xml::readKept (theFile()) : nullptr)
        for (const auto* texture : list->getChildIterator())
            if (texture->getStringAttribute ("contents").startsWith (contents))
                bringers.insert (texture->getStringAttribute ("bringer"));

    return bringers;
}
