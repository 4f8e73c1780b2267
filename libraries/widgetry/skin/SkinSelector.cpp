/*
 * Finds the skin in use and supplies its colours, typeface and pictures, falling back on default
 * skins. The constructor and setSkinType settle the name, then getValuesFromXml reads the profiles
 * and builds the list of folders that imageLoader searches. Colours and typeface are read at that
 * moment, pictures only when first asked for, after which they are kept. One lock guards the name,
 * the folders and the pictures, and is released before any file is read.
 */
#include <widgetry/skin/SkinSelector.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/desktop/Folders.h>
#include <widgetry/skin/FinePictures.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinList.h>

JUCE_IMPLEMENT_SINGLETON (SkinSelector)

using juce::File;
using juce::String;

static const char* const defaultSkin = "default";

// Skins name their files in any mixture of cases, and lists name skins so.
static File childIgnoringCase (const File& folder, const String& name)
{
    // An exact match spares listing the folder. If nothing matches, this path comes back although
    // it doesn't exist, so callers must cope with a missing file.
    const auto exact = folder.getChildFile (name);

    if (exact.exists())
        return exact;

    for (auto& entry : juce::RangedDirectoryIterator (folder, false, "*", File::findFilesAndDirectories))
        if (entry.getFile().getFileName().equalsIgnoreCase (name))
            return entry.getFile();

    return exact;
}

SkinSelector::SkinSelector()
    : fontType (juce::Font::getDefaultSansSerifFontName()), skinType (defaultSkin)
{
    const SkinList list;
    const auto& known = list.getSkins();

    // If no skin is marked as current, the name stays that of the default skin.
    if (const auto current = std::find_if (known.begin(), known.end(),
                                           [] (auto& skin) { return skin.isCurrentSkin; }); current != known.end())
        skinType = current->name;

    getValuesFromXml();
}

SkinSelector::~SkinSelector()                       { clearSingletonInstance(); }
SkinSelector& SkinSelector::getSkinInstance()       { return *getInstance(); }
File SkinSelector::getSkinsFolder()                 { return desktop::Folders::maker().getChildFile ("Shared/Skins"); }

void SkinSelector::setSkinType (const String& name)
{
    {
        // The inner block ends the lock before getValuesFromXml, which takes it again, and a
        // std::mutex can't be locked twice by one thread. A name without a readable skin is still
        // kept and returned by getSkinType, while the defaults supply the values.
        const std::scoped_lock guard (lock);

        if (name == skinType)
            return;

        skinType = name;
    }

    getValuesFromXml();
}

String SkinSelector::getSkinType() const
{
    const std::scoped_lock guard (lock);
    return skinType;
}

void SkinSelector::getValuesFromXml()
{
    // Each readable folder goes to the front, so the list ends up as skin in use, default among
    // the user's skins, shipped default. If the default itself is in use, the third folder equals
    // the front one and isn't read again.
    const auto shipped = desktop::Folders::resources (desktop::Program::korvane).getChildFile ("Shared/Skins");
    std::vector<File> readable;

    // From the last resort up, so that the skin in use has the last word. One without a readable profile isn't used at all:
    // its pictures wouldn't go with the colours of another.
    for (auto& folder : { childIgnoringCase (shipped, defaultSkin), childIgnoringCase (getSkinsFolder(), defaultSkin),
                          childIgnoringCase (getSkinsFolder(), getSkinType()) })
        if ((readable.empty() || readable.front() != folder) && readProfile (folder.getChildFile ("Skin.xml")))
            readable.insert (readable.begin(), folder);

    {
        // Folders and pictures change under one lock, so no picture of the former skin is found
        // under the new one.
        const std::scoped_lock guard (lock);
        folders = readable;
        images.clear();
    }

    sendChangeMessage();
}

// A missing channel counts as 0, and of several with the same tag the last one wins. Only the low
// eight bits are kept, so 300 becomes 44.
static juce::Colour evaluateColour (const juce::XmlElement& setting)
{
    const auto component = [&] (const char* tag)
    {
        int value = 0;

        for (auto* child : setting.getChildIterator())
            if (xml::hasTag (*child, tag))
                value = child->getAllSubText().trim().getIntValue();

        return (juce::uint8) value;
    };

    return { component ("Red"), component ("Green"), component ("Blue") };
}

// Sets only what the profile mentions, so everything else keeps the value of the profile read
// before it. False means that the file couldn't be parsed; a profile without any known setting
// still counts as readable.
bool SkinSelector::readProfile (const File& file)
{
    const auto profiles = xml::parseForeign (file);

    if (profiles == nullptr)
        return false;

    std::map<String, SkinColour> names;
// The list of colours expands into one map entry for each name, in lower case, so a colour added
// to SKIN_COLOURS is read from profiles without a change here.
#define SKIN_COLOUR(name) names[String (#name).toLowerCase()] = SkinColour::name;
#define SKIN_COLOUR_CALLED(name, accessor) SKIN_COLOUR (name)
    SKIN_COLOURS (SKIN_COLOUR, SKIN_COLOUR_CALLED)
#undef SKIN_COLOUR
#undef SKIN_COLOUR_CALLED

    for (auto* profile : profiles->getChildIterator())
    {
        if (! xml::hasTag (*profile, "Profile"))
            continue;

        for (auto* setting : profile->getChildIterator())
        {
            if (const auto found = names.find (setting->getTagName().toLowerCase()); found != names.end())
            {
                colours[(std::size_t) found->second] = evaluateColour (*setting);
            }
            else if (xml::hasTag (*setting, "FontType"))
            {
                fontType = setting->getAllSubText().trim();

                // A typeface that isn't installed gives way to the toolkit's sans serif, not to
                // the one that an earlier profile named.
                if (! juce::Font::findAllTypefaceNames().contains (fontType))
                    fontType = juce::Font::getDefaultSansSerifFontName();
            }
        }
    }

    return true;
}

// Read without the lock: a window that is painted doesn't wait for what another thread reads ahead.
juce::Image SkinSelector::imageLoader (const String& folder, const String& file)
{
    const auto name = folder + "/" + file;
    std::unique_lock guard (lock);

    // Null pictures are kept as well, so a missing one is searched for and logged once, not at
    // every paint.
    if (const auto known = images.find (name); known != images.end())
        return known->second;

    // The copy lets the search go on unlocked, and shows afterwards whether the skin changed
    // meanwhile.
    const auto skins = folders;
    guard.unlock();
    juce::Image image;

    for (auto& skin : skins)
        if (image.isNull())
            image = loadSkinPicture (childIgnoringCase (childIgnoringCase (skin.getChildFile ("Resource"), folder), file));

    if (image.isNull())
        juce::Logger::writeToLog ("The skin has no picture " + name);

    guard.lock();
    // If the folders changed during loading, the picture is returned but not kept, as it belongs
    // to the former skin. If another thread stored the same one first, try_emplace leaves that in
    // place and both callers share it.
    return folders == skins ? images.try_emplace (name, image).first->second : image;
}

juce::Image SkinImage::get() const    { return file != nullptr ? skinImage (file, folder) : juce::Image(); }

juce::Image skinImage (const String& fileName, const String& folderName)
{
    return SkinSelector::getSkinInstance().imageLoader (folderName, fileName);
}
