/*
 * Remembers textures by digests of their contents, with the packages that had brought them, in an
 * XML file. note() adds to that list; wasOf() and tellFollowed() read it later, to tell whether a
 * texture or a package belongs to an earlier one of nearly the same name. Names are compared
 * without their edition. One lock guards the file.
 */
#include <korvane3/catalog/packages/FormerTextures.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/Holders.h>
#include <markupscan/KeptDocument.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Signature.h>

using juce::String;

static juce::File theFile()    { return desktop::Folders::maker().getChildFile ("Former textures.xml"); }

// Held from reading the list to writing it: of two threads that note textures at once, one would
// otherwise overwrite what the other has added.
static std::mutex lock;

FormerTextures::Prints FormerTextures::printsOf (const juce::File& texture)
{
    constexpr juce::int64 largest = 8 << 20;
    const auto parts = desktop::hasServer (texture) ? String() : desktop::printOf (texture);

    if (parts.isEmpty())
        return {};

    // Files of up to 8,388,608 bytes are also read as a whole. For larger ones, or if that gives
    // nothing, the print by parts takes its place, so that `whole` is filled whenever `byParts`
    // is.
    const auto byParts = desktop::digestOf (parts.toStdString()).substring (0, lengthOfPrint);
    const auto whole = texture.getSize() <= largest ? desktop::digestOf (texture).substring (0, lengthOfPrint) : String();
    return { whole.isNotEmpty() ? whole : byParts, byParts };
}

void FormerTextures::note (const std::vector<juce::File>& textures)
{
    const Holders holders {{}};
    std::map<std::pair<String, String>, String> gone;    // contents, and who had brought them; the id

    // Notes both prints for each bringer, so that either finds the texture later. Equal prints
    // make one entry, and a texture without a bringer makes none. All this reading happens before
    // the lock is taken.
    for (const auto& file : textures)
        for (const auto prints = printsOf (file); const auto& contents : { prints.whole, prints.byParts })
            for (const auto& bringer : holders.nameBringers (file))
                gone[{ contents, bringer }] = idOfTexture (file);

    if (gone.empty())
        return;

    const std::scoped_lock locked (lock);
    auto list = xml::readKept (theFile());

    if (list == nullptr)
        list = std::make_unique<juce::XmlElement> ("FORMER_TEXTURES");

    // A pair that is listed already just gets its id and leaves `gone`, so what remains there is
    // new and the list gets no duplicates.
    for (auto* texture : list->getChildIterator())
        if (const auto known = gone.find ({ texture->getStringAttribute ("contents"), texture->getStringAttribute ("bringer") });
            known != gone.end())
        {
            texture->setAttribute ("id", known->second);    // which earlier versions didn't note
            gone.erase (known);
        }

    for (const auto& [texture, id] : gone)
    {
        auto* noted = list->createNewChildElement ("TEXTURE");
        noted->setAttribute ("contents", texture.first);
        noted->setAttribute ("bringer", texture.second);
        noted->setAttribute ("id", id);
    }

    xml::writeKeptList (theFile(), *list);
}

// "Woodland Looks 2.tzplugin", or "v2", is the next one after "Woodland Looks.tzplugin".
static String withoutEdition (const String& package)
{
    // "Woodland Looks 2.tzplugin" and "woodland_looks (v2).tzplugin" both become "woodland looks".
    auto words = juce::StringArray::fromTokens (package.upToLastOccurrenceOf (".", false, false).toLowerCase(), " _-()", {});
    words.removeEmptyStrings();
    const auto isEdition = [] (const String& word)
    {
        return word == "version" || word == "edition" || word.trimCharactersAtStart ("v").containsOnly ("0123456789.");
    };

    // Takes editions from the end only, and leaves the last word, so that a package called
    // "2000.tzplugin" still has a name.
    while (words.size() > 1 && isEdition (words[words.size() - 1]))
        words.remove (words.size() - 1);

    return words.joinIntoString (" ");
}

// Has three answers: nothing if these contents were never noted, false if they were but came from
// others, true if one of the bringers matches but for its edition.
std::optional<bool> FormerTextures::wasOf (const std::set<String>& bringers, const String& contents)
{
    const std::scoped_lock locked (lock);
    std::optional<bool> wasOfThese;

    if (const auto list = contents.isNotEmpty() ? xml::readKept (theFile()) : nullptr)
        for (const auto* texture : list->getChildIterator())
            if (texture->getStringAttribute ("contents") == contents)
            {
                wasOfThese = false;

                for (const auto& name : bringers)
                    if (withoutEdition (name) == withoutEdition (texture->getStringAttribute ("bringer")))
                        return true;
            }

    return wasOfThese;
}

String FormerTextures::tellFollowed (const String& package, const std::vector<juce::File>& textures)
{
    std::map<String, std::set<String>> former;    // contents, by id

    // Leaves out entries without an id and those of the very same package name, as reinstalling
    // isn't following. The lock ends with this statement, before textures are read below.
    if (const std::scoped_lock locked (lock); const auto list = textures.empty() ? nullptr : xml::readKept (theFile()))
        for (const auto* texture : list->getChildIterator())
            if (const auto id = texture->getStringAttribute ("id"), bringer = texture->getStringAttribute ("bringer");
                id.isNotEmpty() && bringer != package && withoutEdition (bringer) == withoutEdition (package))
                former[id].insert (texture->getStringAttribute ("contents"));

    // Warns at the first texture whose id was known with other contents. A new id or unchanged
    // contents say nothing, and without former entries no texture is read at all.
    for (const auto& texture : former.empty() ? std::vector<juce::File>() : textures)
        if (const auto known = former.find (idOfTexture (texture)); known != former.end() && ! known->second.contains (printsOf (texture).whole))
            return "You had another package of nearly the name of " + package.quoted() + " before. Texts that you have saved with its "
                   "textures use the new ones now, and may look different.";

    return {};
}
