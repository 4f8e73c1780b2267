#include <korvane3/catalog/packages/FormerTextures.h>
#include <korvane3/catalog/packages/Holders.h>
#include <markupscan/KeptDocument.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Signature.h>

using juce::String;

static juce::File theFile()    { return desktop::Folders::maker().getChildFile ("Former textures.xml"); }

static std::mutex lock;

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
    const Holders holders {{}};
    std::set<std::pair<String, String>> gone;    // contents, and who had brought them

    for (const auto& file : textures)
        for (const auto prints = printsOf (file); const auto& contents : { prints.whole, prints.byParts })
            for (const auto& bringer : holders.nameBringers (file))
                gone.emplace (contents, bringer);

    if (gone.empty())
        return;

    const std::scoped_lock locked (lock);
    auto list = xml::readKept (theFile());

    if (list == nullptr)
        list = std::make_unique<juce::XmlElement> ("FORMER_TEXTURES");

    for (const auto* texture : list->getChildIterator())
        gone.erase ({ texture->getStringAttribute ("contents"), texture->getStringAttribute ("bringer") });

    for (const auto& [contents, bringer] : gone)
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
    auto words = juce::StringArray::fromTokens (package.upToLastOccurrenceOf (".", false, false).toLowerCase(), " _-()", {});
    words.removeEmptyStrings();
    const auto isEdition = [] (const String& word)
    {
        return word == "version" || word == "edition" || word.trimCharactersAtStart ("v").containsOnly ("0123456789.");
    };

    while (words.size() > 1 && isEdition (words[words.size() - 1]))
        words.remove (words.size() - 1);

    return words.joinIntoString (" ");
}

bool FormerTextures::mayBeOf (const std::set<String>& bringers, const String& contents)
{
    const std::scoped_lock locked (lock);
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

String FormerTextures::tellFollowed (const String& package, const std::vector<juce::File>& textures)
{
    const std::scoped_lock locked (lock);
    const auto list = textures.empty() ? nullptr : xml::readKept (theFile());
    std::set<String> now;
    String former;

    if (list == nullptr)
        return {};

    for (const auto& texture : textures)
        for (const auto prints = printsOf (texture); const auto& contents : { prints.whole, prints.byParts })
            now.insert (contents);

    for (const auto* texture : list->getChildIterator())
        if (const auto bringer = texture->getStringAttribute ("bringer"); bringer != package
             && withoutEdition (bringer) == withoutEdition (package) && ! now.contains (texture->getStringAttribute ("contents")))
            former = bringer;

    return former.isEmpty() ? String() : "You had " + former.quoted() + " before. Texts that you have saved with its textures use those of "
                                             + package.quoted() + " now, and may look different.";
}
