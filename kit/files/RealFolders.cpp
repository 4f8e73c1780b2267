/*
 * Tells how folders lie to each other by resolving both paths and comparing what they lead to, not
 * how they are written. The public questions run through answerWithinReach, as a drive may not
 * answer; comparisons then fall back to the paths as written. areSame is the core: isSameFolder
 * asks it once, and liesWithin once for each folder above the inner one.
 */
#include <kit/files/RealFolders.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/SameName.h>
#include <toolkit/OutOfReach.h>
#include <filesystem>

namespace fs = std::filesystem;

static fs::path realPath (const juce::File& folder)
{
    const fs::path written (folder.getFullPathName().toStdString());
    std::error_code error;
    // Resolves the part of the path that exists and appends the rest, so a folder that is yet to
    // be made can be compared, too.
    const auto real = fs::weakly_canonical (written, error);
    return error || real.empty() ? fs::path (desktop::behindLinks (folder).getFullPathName().toStdString()) : real;
}

// Needed ahead because it and areSpellingsOfOne call each other. That ends, as each round compares
// the parents.
static bool areSame (const fs::path& a, const fs::path& b);

static juce::String nameOf (const fs::path& path)    { return juce::String::fromUTF8 (path.filename().c_str()); }

// Some drives take "Wall.png" and "wall.png" for one, but number it anew for each way to write it. Then its folder lists only one of them.
static bool areSpellingsOfOne (const fs::path& a, const fs::path& b)
{
    std::error_code error;

    if (! nameOf (a).equalsIgnoreCase (nameOf (b)) || ! fs::exists (a, error) || ! fs::exists (b, error)
         || ! areSame (a.parent_path(), b.parent_path()))
        return false;

    const fs::directory_iterator folder (a.parent_path(), error);
    // A drive that tells capitals apart lists both "Wall.png" and "wall.png", which gives 2: two
    // files. With 1 they are the same. A folder that can't be read gives 0, and so false.
    return 1 == std::count_if (begin (folder), end (folder), [&] (auto& entry)
    {
        return entry.path().filename() == a.filename() || entry.path().filename() == b.filename();
    });
}

static bool areSame (const fs::path& a, const fs::path& b)
{
    std::error_code notBothThere;
    return a == b || fs::equivalent (a, b, notBothThere) || areSpellingsOfOne (a, b);
}

// Without an answer from their drives, they are compared as they are written.
static bool ask (const juce::File& a, const juce::File& b, const std::function<bool()>& question, bool withoutAnswer)
{
    const auto askOther = [=, path = b.getFullPathName()] { return answerWithinReach<bool> (path.toRawUTF8(), question, withoutAnswer); };
    return answerWithinReach<bool> (a.getFullPathName().toRawUTF8(), askOther, withoutAnswer);
}

bool Utilities::isSameFolder (const juce::File& a, const juce::File& b)
{
    return ask (a, b, [=] { return areSame (realPath (a), realPath (b)); }, a == b);
}

static bool isPartOf (const juce::File& outer, const juce::File& inner)
{
    const auto wanted = realPath (outer);

    // Steps up before it compares, so a folder never lies within itself. For /a/b/c in /a it tries
    // /a/b, then /a. The root is the last one tried.
    for (auto above = realPath (inner); above.has_relative_path();)
        if (areSame (above = above.parent_path(), wanted))
            return true;

    return false;
}

bool Utilities::liesWithin (const juce::File& inner, const juce::File& outer)
{
    return ask (inner, outer, [=] { return isPartOf (outer, inner); }, inner.isAChildOf (outer));
}

juce::File Utilities::targetOf (const juce::File& link)
{
    const auto folder = desktop::behindLinks (link.getParentDirectory());
    const auto find = [folder, target = link.getNativeLinkedTarget()]
    {
        // A relative target counts from the link's real folder; an absolute one replaces that
        // folder altogether.
        const auto written = fs::path (folder.getFullPathName().toStdString()) / target.toStdString();
        std::error_code error;
        const auto place = fs::weakly_canonical (written, error);    // ".." leads out of what a further link leads to
        return error ? desktop::behindLinks (folder.getChildFile (target)) : juce::File (juce::String::fromUTF8 (place.c_str()));
    };
    return answerWithinReach<juce::File> (link.getFullPathName().toRawUTF8(), find, link);
}

juce::File Utilities::besidesLinksIn (const juce::File& folder, const juce::File& place)
{
    // Goes through all parents, since the nearest may itself be a link that leads out of the
    // folder, while one further up is still in it.
    for (auto above = place.getParentDirectory(); above != above.getParentDirectory(); above = above.getParentDirectory())
        if (isSameFolder (above, folder) || liesWithin (above, folder))
            return desktop::behindLinks (place);

    return place;
}

static bool isListedOtherwise (const juce::File& file)
{
    const auto plain = [] (const juce::String& name) { return desktop::compose (name.trimCharactersAtEnd (". ")); };    // as sticks do
    const fs::path path (file.getFullPathName().toStdString());
    std::error_code error;

    if (! fs::exists (path, error))
        return false;

    const fs::directory_iterator folder (path.parent_path(), error);
    // "UPDATE~1" exists but is listed under its long name, so it is true. "wall.png" for a listed
    // "Wall.png" is no other name, nor is one with a dot at its end.
    return ! error && std::none_of (begin (folder), end (folder), [&, wanted = plain (file.getFileName())] (auto& entry)
    {
        return plain (nameOf (entry.path())).equalsIgnoreCase (wanted);
    });
}

bool Utilities::hasOtherName (const juce::File& file)
{
    return answerWithinReach<bool> (file.getFullPathName().toRawUTF8(), [=] { return isListedOtherwise (file); });
}
