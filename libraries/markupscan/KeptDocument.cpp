/*
 * Turns an element tree into bytes, checks those bytes and writes the very same ones, so what was
 * checked is what lands in the file. The check uses the foreign limits, while readKept() reads
 * with the wider ones of parseOwn(). Lists take one step more: textOfList() drops entries when the
 * whole would be refused, and the result is still checked before writing.
 */
#include <markupscan/ForeignXml.h>
#include <markupscan/KeptDocument.h>
#include <platform/DamagedFile.h>
#include <platform/SettingsFile.h>
#include <platform/UnfinishedFile.h>
#include <cstring>

static juce::MemoryBlock textOf (const juce::XmlElement& document)
{
    juce::MemoryOutputStream text;
    document.writeTo (text);
    return text.getMemoryBlock();
}

static const char* harmOf (const juce::MemoryBlock& text)    { return xml::findHarm ({ text.begin(), text.getSize() }); }

std::unique_ptr<juce::XmlElement> xml::readKept (const juce::File& file)
{
    auto document = parseOwn (file);

    // A missing or empty file gives null as well. The size tells these from a file with contents
    // that can't be read.
    if (document == nullptr && file.getSize() > 0)
        desktop::setAside (file);

    return document;
}

// Its answer is false in each case, so that it can end a condition as "check || refuse (...)".
static bool refuse (const juce::File& file, const juce::String& why)
{
    juce::Logger::writeToLog (file.getFullPathName() + " isn't written: " + why);
    return false;
}

static bool canBeReadAgain (const juce::File& file, const juce::MemoryBlock& text)
{
    const auto* harm = harmOf (text);
    return harm == nullptr || refuse (file, juce::String ("the document ") + harm);
}

static bool write (const juce::File& file, const juce::MemoryBlock& text)
{
    // Text that fails the check doesn't reach the file. strerror (errno) is evaluated before
    // refuse() runs, so logging can't replace the error it reports.
    return canBeReadAgain (file, text)
        && (desktop::UnfinishedFile::write (file, text.getData(), text.getSize()) || refuse (file, strerror (errno)));
}

bool xml::writeKept (const juce::File& file, const juce::XmlElement& document)    { return write (file, textOf (document)); }

// Those that can't be read even alone, and then the largest, until the others fit.
static int leaveOutWhatIsTooMuch (juce::XmlElement& list, size_t size)
{
    struct Entry { bool isHarmful; size_t size; juce::XmlElement* element; };
    std::vector<Entry> entries;

    for (auto* element : list.getChildIterator())
    {
        // The copy is wrapped in a root like the list's, so the level that the list adds is
        // counted. The wrapper owns the copy and deletes it.
        juce::XmlElement alone (list.getTagName());
        alone.addChildElement (new juce::XmlElement (*element));
        const auto text = textOf (alone);
        entries.push_back ({ harmOf (text) != nullptr, text.getSize(), element });
    }

    // The division comes first: 33554432 / 10 * 9 gives 30198987 bytes.
    constexpr auto most = size_t (xml::largestForeignDocument / 10 * 9);    // what stands around them is counted roughly
    // Harmful entries come first, then the others from large to small. Once the size has fallen to
    // the limit, the remaining ones stay.
    std::ranges::stable_sort (entries, std::greater(), [] (auto& entry) { return std::pair (entry.isHarmful, entry.size); });
    int leftOut = 0;

    for (const auto& entry : entries)
        if (entry.isHarmful || size > most)
        {
            // An entry's size includes its wrapper, so the sum of them can exceed the total;
            // without the minimum the unsigned size would wrap around.
            size -= std::min (size, entry.size);
            list.removeChildElement (entry.element, true);
            ++leftOut;
        }

    return leftOut;
}

static juce::MemoryBlock textOfList (const juce::File& file, juce::XmlElement&& list)
{
    auto text = textOf (list);

    if (harmOf (text) != nullptr)
    {
        const int leftOut = leaveOutWhatIsTooMuch (list, text.getSize());
        juce::Logger::writeToLog (file.getFullPathName() + " lacks entries that are too large to be read again: " + juce::String (leftOut));
        text = textOf (list);
    }

    return text;
}

// The list comes by value: entries are dropped from this copy, and the caller's own list keeps
// them.
bool xml::writeKeptList (const juce::File& file, juce::XmlElement list)    { return write (file, textOfList (file, std::move (list))); }

bool xml::writeListAmongSettings (const juce::File& file, juce::XmlElement list)
{
    const auto text = textOfList (file, std::move (list));
    return canBeReadAgain (file, text) && desktop::writeSettings (file, { text.begin(), text.getSize() });
}
