/*
 * Puts what is wrong with a source into words for the user. findProblem goes by what is already
 * known: a problem of the import, a file that isn't there, a package entry that was not located.
 * The others open a reader on the file or the entry and turn a media::Error into text, or into
 * NoField for the fields; a reader that opens without one counts as no fault.
 */
#include <korvane3/products/kit/MediaFaults.h>
#include <mediagate/ImportManager.h>
#include <platform/media/Movie.h>
#include <qffcodec/EntryStream.h>

using juce::File;
using juce::String;

String MediaFaults::findProblem (const std::vector<Source*>& sources)
{
    // Each source is followed by its matte, that one's matte and so on before the next source has
    // its turn; the first problem ends the search.
    for (const auto* source : sources)
        for (const auto* media = source; media != nullptr; media = media->matteSource.get())
        {
            const auto name = media->file.getFileName();

            if (const auto problem = ImportManager::GetInstance().GetProblem (media->id); problem.isNotEmpty())
                return problem;

            if (media->file != File() && ! media->file.existsAsFile())
                return "Its source " + name + " is missing.";

            // findEntry in MediaLocator leaves an entry with nothing but its name when the package
            // can't be read or lacks it, and an end of 0 tells that.
            if (media->usesContainerEntry && media->containerEntry.end == 0)
                return "Its source " + media->containerEntry.fileToAccess + " can't be read from " + name + ".";
        }

    return {};
}

// Throws for media that are no such thing.
template <typename Reader>
static Reader openMedia (const SourceSettings& media)
{
    return media.usesContainerEntry ? Reader (std::make_unique<EntryStream> (media.containerEntry)) : Reader (media.file);
}

template <typename Reader>
static String findFault (const SourceSettings& media)
{
    try
    {
        openMedia<Reader> (media);
        return {};
    }
    catch (const media::Error& error)
    {
        return (media.usesContainerEntry ? media.containerEntry.fileToAccess : media.file.getFileName()) + ": " + error.text();
    }
}

FieldOptions MediaFaults::findFields (const SourceSettings& clip)
{
    try
    {
        const auto fields = openMedia<media::MovieReader> (clip).info().fields;
        return fields == media::Fields::upper ? UpperField : fields == media::Fields::lower ? LowerField : NoField;
    }
    catch (const media::Error&)    // the renderer says it
    {
        return NoField;
    }
}

String MediaFaults::ofMovie (const SourceSettings& movie)    { return findFault<media::MovieReader> (movie); }
String MediaFaults::ofSound (const SourceSettings& sound)    { return findFault<media::SoundReader> (sound); }
