#include <korvane3/preferences/SharedPreferenceFile.h>
#include <markupscan/ForeignXml.h>
#include <platform/SettingsFile.h>
#include <platform/desktop/PlacesOfUser.h>

using juce::File;
using juce::MemoryBlock;
using juce::XmlElement;

static std::mutex mutex;
static File shared;
static MemoryBlock known;    // what this program has read or written there last
static MemoryBlock own;      // the same as it would write it: another version has other forms

void SharedPreferenceFile::noteFound (const File& file)
{
    const std::scoped_lock lock (mutex);
    known.reset();
    own.reset();
    shared = file.loadFileAsData (known) ? file : File();
}

void SharedPreferenceFile::noteFirst (const File& file, const MemoryBlock& document)
{
    const std::scoped_lock lock (mutex);

    if (file != std::exchange (shared, file))
        known = document;

    if (own.isEmpty())
        own = document;
}

static const XmlElement* findPart (const XmlElement& parent, const XmlElement& wanted)
{
    for (const auto* part : parent.getChildWithTagNameIterator (wanted.getTagName()))
        if (part->getStringAttribute ("type") == wanted.getStringAttribute ("type"))
            return part;

    return nullptr;
}

// The defaults of a line belong together: half of one user's and half of another's would be nobody's.
static bool isWhole (const XmlElement& part)    { return part.hasTagName ("DefaultSettings"); }

// Of a line with several sets of them, the one that an item took last stands beside the others. To take it changes nothing.
static bool isSame (const XmlElement& part, const XmlElement& former)
{
    const auto *sets = part.getChildByName ("AdditionalSettings"), *formerSets = former.getChildByName ("AdditionalSettings");
    const auto *output = part.getChildByName ("outputSettings"), *formerOutput = former.getChildByName ("outputSettings");

    if (! isWhole (part) || sets == nullptr || sets->getFirstChildElement() == nullptr || output == nullptr || formerOutput == nullptr)
        return part.isEquivalentTo (&former, false);

    const bool isOfAllSets = sets->getFirstChildElement()->getChildByName ("outputSettings") == nullptr;
    const auto folder = [] (const XmlElement& settings) { return settings.getStringAttribute ("saveLocation"); };
    return sets->isEquivalentTo (formerSets, false)
        && (isOfAllSets ? output->isEquivalentTo (formerOutput, false)
                        : sets->hasAttribute ("ownFolders") || folder (*output) == folder (*formerOutput));
}

static void keepOthersChanges (XmlElement& mine, const XmlElement& before, const XmlElement& inFile, int levels)
{
    for (auto* part : mine.getChildIterator())
        if (const auto *former = findPart (before, *part), *other = findPart (inFile, *part); former != nullptr && other != nullptr)
        {
            if (isSame (*part, *former))
                *part = *other;
            else if (levels > 1 && ! isWhole (*part))
                keepOthersChanges (*part, *former, *other, levels - 1);
        }
}

static MemoryBlock withOthersChanges (const File& file, const MemoryBlock& document)
{
    constexpr int levelsWithoutLists = 3;
    MemoryBlock now;

    if (! file.loadFileAsData (now) || now == known)
        return document;

    const auto parse = [] (const MemoryBlock& text)
    {
        auto parsed = xml::parseForeign (text.toString());

        if (parsed != nullptr)
            desktop::PlacesOfUser::follow (*parsed);    // the other computer can have another home

        return parsed;
    };

    const auto mine = parse (document), before = parse (own.isEmpty() ? known : own), inFile = parse (now);

    if (mine == nullptr || before == nullptr || inFile == nullptr)
        return document;

    keepOthersChanges (*mine, *before, *inFile, levelsWithoutLists);
    juce::MemoryOutputStream text;
    mine->writeTo (text);
    return text.getMemoryBlock();
}

bool SharedPreferenceFile::write (const File& file, const MemoryBlock& document)
{
    const std::scoped_lock lock (mutex);
    const auto text = file == shared ? withOthersChanges (file, document) : document;

    // Defaults can hold an effect of somebody else's list, and the next start would put all preferences aside.
    if (const auto* harm = xml::findHarm ({ text.begin(), text.getSize() }))
    {
        juce::Logger::writeToLog (juce::String ("The preferences are not saved: the document ") + harm);
        return false;
    }

    if (! desktop::writeSettings (file, { text.begin(), text.getSize() }))
        return false;

    shared = file;
    known = own = document;
    return true;
}
