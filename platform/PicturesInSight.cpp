/*
 * Moves a folder out of a work folder to a free name beside that, and remembers the new place.
 * `show` fills the map; the other functions look up or drop entries by the former path. One lock
 * guards it across threads.
 */
#include <platform/PicturesInSight.h>
#include <platform/InPlace.h>
#include <platform/UnfinishedFile.h>
#include <mutex>

namespace desktop::picturesInSight
{
    using juce::File;

    static std::mutex lock;
    static auto& places = *new std::map<File, File>();    // some renders outlast the program's end

    File show (const File& folder)
    {
        // With /a/x.part/x.part/pics, inner is /a/x.part/x.part and outer /a/x.part. The names
        // match, so /a/pics is the name to try.
        const auto inner = inPlace::asNamed (folder).getParentDirectory(), outer = inner.getParentDirectory();    // see OwnFolder

        if (! inner.hasFileExtension ("part") || inner.getFileName() != outer.getFileName())
            return folder;

        const auto place = renameToFree (folder, outer.getSiblingFile (folder.getFileName()));

        if (place == File())
            return folder;

        const std::scoped_lock hold (lock);
        // The key is the path as the caller gave it, so `placeOf` has to be asked with the same
        // one.
        return places[folder] = place;
    }

    File placeOf (const File& folder)
    {
        const std::scoped_lock hold (lock);
        const auto shown = places.find (folder);
        return shown != places.end() ? shown->second : folder;
    }

    std::map<juce::String, File> from (const File& work)
    {
        const std::scoped_lock hold (lock);
        std::map<juce::String, File> found;

        for (const auto& [folder, place] : places)
            if (folder.getParentDirectory() == work)
                found.emplace (folder.getFileName(), place);

        return found;
    }

    void forget (const File& work)
    {
        const std::scoped_lock hold (lock);
        // Only the entries go; the folders stay where they are.
        std::erase_if (places, [&] (auto& shown) { return shown.first.getParentDirectory() == work; });
    }
}
