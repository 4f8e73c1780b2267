#include <korvane3/catalog/packages/FormerTextures.h>
#include <korvane3/catalog/packages/Holders.h>
#include <markupscan/KeptDocument.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Signature.h>

using juce::String;

static juce::File theFile()    { return desktop::Folders::maker().getChildFile ("Former textures.xml"); }

static std::mutex writing;

FormerTextures::Prints FormerTextures::printsOf (const juce::File& texture)
{
    constexpr juce::int64 largest = 8 << 20;
    const auto parts = desktop::hasServer (texture) ? String() : desktop::printOf (texture);

    if (parts.isEmpty())
        return {};

    const auto byParts = desktop::digestOf (parts.toStdString()).substring (0, lengthOfPrint);
    const auto whole = texture.getSize() <= largest ? desktop::digestOf (texture).substring (0, lengthOfPrint) : String();
    return { whole.isNotEmpty() ? whole : byParts, byParts };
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
        for (const auto prints = printsOf (file); const auto& contents : { prints.whole, prints.byParts })
            for (const auto& bringer : holders.nameBringers (file))
                if (known.emplace (contents, bringer).second)
                {
                    auto* texture = list->createNewChildElement ("TEXTURE");
                    texture->setAttribute ("contents", contents);
                    texture->setAttribute ("bringer", bringer);
                }

    xml::writeKeptList (theFile(), *list);
}

// "Woodland Looks 2.tzplugin", or "v2", is the next one after "Woodland Looks.tzplugin".
static String withoutEdition (const String& package)
{
    auto words = juce::StringArray::fromTokens (package.toLowerCase(), " ._-()", {});

    for (int i = words.size(); --i >= 0;)
        if (words[i].containsAnyOf ("0123456789") || words[i] == "version" || words[i] == "edition")
            words.remove (i);

    return words.joinIntoString ({});
}

bool FormerTextures::mayBeOf (const std::set<String>& bringers, const String& contents)
{
    bool isKnown = false;

    if (const auto list = contents.isNotEmpty() ? xml::readKept (theFile()) : nullptr)
        for (const auto* texture : list->getChildIterator())
            if (texture->getStringAttribute ("contents") == contents)
            {
                isKnown = true;

                for (const auto& name : bringers)
                    if (withoutEdition (name) == withoutEdition (texture->getStringAttribute ("bringer")))
                        return true;
            }

    return ! isKnown;
}
