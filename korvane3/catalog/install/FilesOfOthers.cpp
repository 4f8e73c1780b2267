#include <korvane3/catalog/install/FilesOfOthers.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/Holders.h>
#include <platform/desktop/Trash.h>

using desktop::MadeFiles;
using juce::File;
using juce::String;

static constexpr const char* replacing = "replacing previews";    // the disc, then three lines for each file
static constexpr const char *ofAllVolumes = "shared", *ofOthers = "of others", *sharedOfOthers = "shared, of others";

bool FilesOfOthers::makeWay (const File& written, const File& target, bool isShared, const std::vector<String>& former)
{
    return keepsAge (written, target, [&]
    {
        return ! target.existsAsFile() || (! target.isSymbolicLink() && target.hasIdenticalContentTo (written))
            || moveAway (target, isShared, former);
    });
}

bool FilesOfOthers::moveAway (const File& target, bool isShared, const std::vector<String>& former)
{
    const auto now = desktop::moveOutOfWay (target);

    if (now == File())
        return false;

    if (! begun)
        begun.emplace (replacing, juce::StringArray (disc));

    replaced.push_back ({ target, now, isShared, ! former.empty() });
    begun->add ({ target.getFullPathName(), now.getFullPathName(),
                  former.empty() ? (isShared ? ofAllVolumes : "") : isShared ? sharedOfOthers : ofOthers });

    for (const auto& notes : former)
        takenOver[notes].insert (target);

    return true;
}

void FilesOfOthers::bringBack (MadeForVolume& made, MadeForAllVolumes& madeForAll)
{
    for (; ! replaced.empty(); replaced.pop_back())
    {
        const auto& [place, now, isShared, wasOfOthers] = replaced.back();
        auto& notes = isShared ? static_cast<MadeFiles&> (madeForAll) : made;

        if ((place.exists() && ! notes.contains (place)) || ! desktop::bringBack (now, place))
            continue;

        MadeFiles sharedOfVolume (shared);

        for (auto* list : { &notes, isShared ? &sharedOfVolume : &notes })
            wasOfOthers ? list->leave ({ place }) : list->add (place);
    }

    begun.reset();
    takenOver.clear();
    needed.clear();
    neededShared.clear();
}

void FilesOfOthers::keep()
{
    begun.reset();

    for (const auto& [notes, files] : std::exchange (takenOver, {}))
        MadeFiles (notes).leave (files);

    for (const auto& [thing, files] : { std::pair (volume, needed), { shared, neededShared }, { MadeForAllVolumes::name, neededShared } })
        if (! files.empty())
            for (MadeFiles notes (Holders::listOfNeeded (thing)); const auto& file : files)
                notes.add (file);
}

void FilesOfOthers::settle()
{
    desktop::BegunJob::settle (replacing, [] (const juce::StringArray& note)
    {
        MadeForVolume made (note[0]);
        MadeForAllVolumes madeForAll;
        FilesOfOthers others (made);

        for (int i = 1; i + 2 < note.size(); i += 3)
            others.replaced.push_back ({ File (note[i]), File (note[i + 1]), note[i + 2].startsWith (ofAllVolumes),
                                         note[i + 2].endsWith (ofOthers) });

        others.bringBack (made, madeForAll);
        return true;
    });
}
