/*
 * Reads a whole install from bytes, and changes one in ways that random bytes would seldom hit.
 * changeInstall parses the bytes, lets the seed choose a file, a value and one of ten cases, and
 * joins the result again for readInstall.
 */
#include <fuzz/Installs.h>
#include <outside/WholeInstall.h>
#include <iostream>
#include <random>

bool readInstall (const Bytes& bytes, const juce::File& folder)
{
    try
    {
        return WholeInstall::parse (bytes).goThrough (folder);
    }
    catch (const std::runtime_error& harm)
    {
        std::cerr << harm.what() << std::endl;
        // Harm has to end the process: a plain false would look like an input that was merely
        // refused.
        std::abort();
    }
}

static const Bytes harmfulNames[]
{
    "~", "~/.bashrc", "..", "../x", "../../thesis.odt", ".", "", "/proc/self/cwd", "/proc/self/cwd/thesis.odt", "thesis.odt",
    "x&#10;thesis.odt", "x\nthesis.odt", "UpdatesXML", "Holiday", "Documents", "Videos", "home", "Korvane3", "A:B", "a\\..\\b", "-1",
    "99999999999", Bytes (300, 'a')
};

// Where the value of any attribute begins and ends.
static std::pair<size_t, size_t> findValue (const Bytes& document, std::mt19937& random)
{
    std::vector<size_t> starts;

    // In <a b="cd"/> the equals sign is at 4, so the value starts at 6 and stops at 8, where the
    // same kind of quote comes again.
    for (auto at = document.find ("="); at != Bytes::npos; at = document.find ("=", at + 1))
        if (at + 1 < document.size() && (document[at + 1] == '"' || document[at + 1] == '\''))
            starts.push_back (at + 2);

    if (starts.empty())
        return {};

    // Without a closing quote the range is empty, and a replacement is inserted at the start
    // instead.
    const auto start = starts[random() % starts.size()], stop = document.find (document[start - 1], start);
    return { start, stop == Bytes::npos ? start : stop };
}

Bytes changeInstall (const Bytes& bytes, unsigned seed, const std::function<Bytes (const Bytes&)>& changeBytes)
{
    // The seed is the only source of chance here, so the same bytes and seed take the same path
    // again.
    std::mt19937 random (seed);
    auto install = WholeInstall::parse (bytes);
    const auto& harmful = harmfulNames[random() % std::size (harmfulNames)];

    if (install.files.empty())
        return changeBytes (bytes);

    auto& [name, contents] = install.files[random() % install.files.size()];
    const auto [first, last] = findValue (contents, random);

    switch (random() % 10)
    {
        case 0:    install.renameEverywhere (idOfSampleDisc, harmful); break;
        // Only the last part of the name goes: "a/b!c" becomes "a/b!" and the harmful name. If
        // neither sign is found, npos + 1 wraps to 0 and the whole name is replaced.
        case 1:    name = name.substr (0, name.find_last_of ("/!") + 1) + harmful; break;
        case 2:    name.insert (std::min (name.size(), name.find_first_of ("/!") + 1), harmful + "/"); break;
        // The list may move its elements when it grows, so name and contents must not be used
        // after this.
        case 3:    install.files.emplace_back (name.substr (0, 1) + harmful, contents); break;
        case 4:    std::swap (contents, install.files[random() % install.files.size()].second); break;
        case 5:    contents = changeBytes (contents); break;
        case 6:
        case 7:    install.renameEverywhere (contents.substr (first, last - first), harmful); break;
        default:   contents.replace (first, last - first, harmful); break;
    }

    return install.joined();
}
