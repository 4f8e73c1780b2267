/*
 * Turns a project's source into the channel through which a layer reads its pictures. An importer
 * already registered under the source's id is used again; otherwise one is chosen, given a
 * description of the media, opened and registered. A matte source goes the same way first, because
 * its size may be needed for the description. Failure comes back as a null channel, mostly with a
 * reason left at the ImportManager. The names given to media opened aside begin with the source's
 * id, and isOfSource relies on that to tell whether late media concern a source.
 */
#include <motionstage/importers/CompositionImporter.h>
#include <motionstage/importers/TzFontImporter.h>
#include <motionstage/scene/LateSources.h>
#include <motionstage/scene/Project.h>

#include <mediagate/CGImageImporter.h>
#include <mediagate/CGMImporter.h>
#include <mediagate/GlyphImporter.h>
#include <mediagate/ImageImporter.h>
#include <mediagate/ImportManager.h>
#include <mediagate/SolidImporter.h>
#include <platform/media/MediaNames.h>
#include <toolkit/OutOfReach.h>

namespace
{
    // An empty one, with a null importer, means that nothing fits the source. It passes through
    // open() as null and is refused in openChannel.
    struct Choice
    {
        std::shared_ptr<Importer> importer;
        ImporterMediaType mediaType = ImporterMediaTypeNone;
    };

    // A file's ending counts for more than the source's type: an editor may have put a movie in a picture's place.
    Choice chooseImporter (const Source& source)
    {
        // Compositions and both kinds of text are settled by type before any file name is looked
        // at.
        if (source.type == SOURCE_TYPE::composition)
            return { std::make_shared<CompositionImporter>(), ImporterMediaTypeComposition };

        if (source.type == SOURCE_TYPE::fontText)
            return { std::make_shared<TzFontImporter> (source.textEditor, source.fontComposition), ImporterMediaTypeFontText };

        if (source.type == SOURCE_TYPE::glyphText)
            return { std::make_shared<GlyphImporter>(), ImporterMediaTypeGlyph };

        // Entries of a container go by the source's type. Only for images does the entry's own
        // name decide, between CGImageImporter and ImageImporter.
        if (source.usesContainerEntry)
        {
            if (source.type == SOURCE_TYPE::movie)
                return { std::make_shared<CGMImporter>(), ImporterMediaTypeMovie };

            if (source.type == SOURCE_TYPE::image && source.containerEntry.fileToAccess.endsWithIgnoreCase ("cgi"))
                return { std::make_shared<CGImageImporter>(), ImporterMediaTypeImage };

            if (source.type == SOURCE_TYPE::image)
                return { std::make_shared<ImageImporter>(), ImporterMediaTypeImage };

            return {};
        }

        // From here on the ending decides: a source of type image whose file has one of the movie
        // endings gets ImporterMediaTypeMovie, and open() then applies the movie limit to it.
        if (source.file.hasFileExtension (media::movieEndings))
            return { std::make_shared<QuickTimeImporter>(), ImporterMediaTypeMovie };

        if (source.file.hasFileExtension ("cgi"))
            return { std::make_shared<CGImageImporter>(), ImporterMediaTypeImage };

        if (source.file.hasFileExtension ("png;jpg;psd;bmp;tga;tiff;tif"))
            return { std::make_shared<ImageImporter>(), ImporterMediaTypeImage };

        // Comes after the endings, so a solid is recognised only when its file has none of those
        // above.
        if (source.type == SOURCE_TYPE::solid)
            return { std::make_shared<SolidImporter>(), ImporterMediaTypeSolid };

        return {};
    }

    int orElse (int size, int otherwise)    { return size > 0 ? size : otherwise; }

    // Leaves mediaType unset. The caller must fill it in before open(), which decides by it
    // whether a file is involved.
    MediaAttribute describe (const Source& source, const InputChannel* matte)
    {
        MediaAttribute media;
        media.sourceId = source.id;
        media.filePath = source.file.getFullPathName();
        media._qffDesc = source.containerEntry;
        media._usesQFFDescriptor = source.usesContainerEntry;
        media.pixelAspectRatio = (float) source.aspectRatio;
        // Limited before the cast, since converting a double that an int can't hold is undefined.
        // A duration of 1e12 becomes 2147483647, and -5 becomes -1.
        media.duration = (int) juce::jlimit (-1.0, (double) std::numeric_limits<int>::max(), source.duration);
        media.loop = source.loop;
        media.nativeRate = (float) source.nativeFps;
        media.fps = (float) source.fps;
        media.fieldSeparation = source.fielding;
        media.alphaType = source.alphaType;
        media.invertAlpha = source.invertAlpha;
        media.premulColor = source.preMulColor;
        media.solidColor = source.solidColor;
        media._glyphFont = source.font;

        // Media without a size of its own
        if (source.type == SOURCE_TYPE::solid || source.type == SOURCE_TYPE::glyphText)
        {
            media.width = orElse (source.actualWidth, source.width);
            media.height = orElse (source.actualHeight, source.height);
        }

        // The matte's size replaces the one just set, so a solid covers exactly what its matte
        // does.
        if (source.type == SOURCE_TYPE::solid && matte != nullptr)
        {
            media.width = matte->GetImporter()->_mediaAttribute.width;
            media.height = matte->GetImporter()->_mediaAttribute.height;
        }

        return media;
    }

    // The space at the end matters: without it, "Source 1" would also be the beginning of "Source
    // 12", and isOfSource would take one source's media for another's.
    juce::String nameOf (int sourceId)    { return "Source " + juce::String (sourceId) + " "; }

    juce::String stateOf (const juce::String& path)
    {
        const auto file = juce::File::createFileWithoutCheckingPath (path);
        return juce::String (file.getLastModificationTime().toMilliseconds()) + " " + juce::String (file.getSize()) + " ";
    }

    // The width is widened before multiplying. 50000 by 50000 is 2.5 billion pixels, more than an
    // int holds.
    juce::int64 pixelsOf (const Importer& picture)    { return (juce::int64) picture.getOriginalWidth() * picture.getOriginalHeight(); }

    // A list may bring hundreds of small files that take a gigabyte each, and the window needs memory for more than them.
    bool isRoomFor (const std::shared_ptr<Importer>& picture)
    {
        static std::mutex lock;
        // Weak, so that being counted here doesn't keep a picture in memory. Once its last owner
        // lets go, its share is free again at the next call.
        static std::vector<std::weak_ptr<Importer>> shown;
        // Half of the machine's memory, counted in pixels of four bytes: 8192 MB give 1073741824
        // pixels for all pictures together.
        const auto most = (juce::int64) juce::SystemStats::getMemorySizeInMegabytes() * 1024 * 1024 / 2 / (juce::int64) sizeof (uint32_t);
        const std::scoped_lock hold (lock);
        std::erase_if (shown, [] (auto& other) { return other.expired(); });
        auto pixels = pixelsOf (*picture);

        for (const auto& each : shown)
            if (const auto other = each.lock())
                pixels += pixelsOf (*other);

        // Only a picture that fits is remembered, so a refused one takes no room from those that
        // follow.
        if (pixels <= most)
            shown.push_back (picture);

        return pixels <= most;
    }

    // Files are opened aside for a window, which hears when one that takes long is open. Null: it can't be read, or not yet.
    std::shared_ptr<Importer> open (std::shared_ptr<Importer> importer, const MediaAttribute& media)
    {
        // Holds copies of the importer's pointer and of the description, so it can still run after
        // this function has returned without a result.
        const auto open = [importer, media] { return importer->initWithMedia (media) ? importer : nullptr; };
        const bool isFile = media.mediaType == ImporterMediaTypeMovie || media.mediaType == ImporterMediaTypeImage;

        // Compositions, text and solids are opened right here on the calling thread, without a
        // time limit or a size check.
        if (importer == nullptr || ! isFile)
            return importer != nullptr ? open() : nullptr;

        constexpr int longestMs = 3000;
        const media::Patience patience (media::Patience::ofWindow (longestMs));    // of panels that only want to know its size
        const auto& entry = media._qffDesc;
        const auto file = media._usesQFFDescriptor ? entry.fileName : media.filePath;

        juce::String state;

        if (! media::Patience::isEndless())
        {
            // Whoever opened it would wait for the drive, and keep others from being opened.
            if (isOutOfReach (file.toRawUTF8()))
                return nullptr;

            state = stateOf (file);    // one that couldn't be read may have been repaired
        }

        // Entries of one container share its path, so the offset at which each begins tells them
        // apart.
        const auto place = media._usesQFFDescriptor ? file + "/" + juce::String (entry.begin) : file;
        auto opened = media::inTime<Importer> (nameOf (media.sourceId) + state + place, open);

        if (opened == nullptr || media::Patience::isEndless())
            return opened;

        // Each drawing goes over all of it. No film has more, and stills are drawn rarely.
        constexpr juce::int64 mostPixels = 1 << 26;
        // Each movie is measured alone, and 8192 by 8192 is just allowed. Stills share one budget,
        // and isRoomFor is asked only for them, because asking also reserves the room.
        const bool isTooLarge = media.mediaType == ImporterMediaTypeMovie ? pixelsOf (*opened) > mostPixels : ! isRoomFor (opened);

        // Noted before returning null, so that openChannel finds a problem already there and
        // doesn't put its general message in place of this one.
        if (isTooLarge)
            ImportManager::GetInstance().Refuse (media, "Its pictures are too large for a preview.");

        return isTooLarge ? nullptr : opened;
    }

    std::unique_ptr<InputChannel> openChannel (Source& source)
    {
        std::unique_ptr<InputChannel> matte;

        // With other options the matte source is ignored and not even opened.
        if (source.matteSource != nullptr && (source.sourceOption == 1 || source.sourceOption == 2))
            matte = openChannel (*source.matteSource);

        // Option 1 shows the matte source in place of this one, so its channel is the result, null
        // included.
        if (source.matteSource != nullptr && source.sourceOption == 1)
            return matte;

        // A composition that is reached again while it is still being opened gets no channel here,
        // which ends the recursion. No problem is noted for it.
        if (CompositionImporter::isBeingOpened (source.id))
            return nullptr;

        auto& importers = ImportManager::GetInstance();
        auto channel = importers.GetImporter (source.id);

        // It may have been edited since.
        if (channel != nullptr && source.type == SOURCE_TYPE::composition)
            channel->GetImporter()->SetCanvasState (true);

        if (channel == nullptr)
        {
            const auto chosen = chooseImporter (source);
            auto media = describe (source, matte.get());
            media.mediaType = chosen.mediaType;
            auto importer = open (chosen.importer, media);

            if (importer == nullptr)
            {
                // An endless wait has had its final answer, while a window may still get the file
                // later, hence the two messages.
                if (importers.GetProblem (source.id).isEmpty())
                    importers.Refuse (media, media::Patience::isEndless() ? "The file cannot be read." : "The file cannot be read yet.");

                return nullptr;
            }

            channel = std::make_unique<InputChannel>();
            channel->setImporter (importers.AddImporter (source.id, std::move (importer)));
        }

        // Kept at the source because describe() prefers these sizes for solids and glyph text when
        // an importer has to be made anew.
        source.actualWidth = channel->GetImporter()->_mediaAttribute.width;
        source.actualHeight = channel->GetImporter()->_mediaAttribute.height;

        if (matte != nullptr)
            channel->setMatteImporter (std::move (matte));

        channel->SetPseudoDimensions (source.width, source.height);
        return channel;
    }
}

// Compositions may show each other, and one of them a thousand times.
static bool isOfSource (const media::LateMedia& late, int id, std::set<int>& asked)
{
    // In a circle of compositions the second visit answers false, and the result is left to the
    // branches still being searched.
    if (! asked.insert (id).second)
        return false;

    auto& project = Project::GetInstance();

    // Media of a matte count as the source's own, since openChannel opens them on its behalf under
    // the matte's id.
    for (const auto* source = project.GetSourceWithId (id); source != nullptr; source = source->matteSource.get())
        if (late.name.startsWith (nameOf (source->id)))
            return true;

    const auto* shown = project.GetCompositionOfSource (id);
    return shown != nullptr && std::ranges::any_of (shown->GetAllNormalLayers(), [&] (auto* layer)
    {
        return isOfSource (late, layer->GetSourceId(), asked);
    });
}

bool isOfSource (const media::LateMedia& late, int id)
{
    std::set<int> asked;
    return isOfSource (late, id, asked);
}

std::unique_ptr<InputChannel> Project::GetInputChannelWithSourceId (int id)
{
    // The pointer is held during the whole opening, so the source and its chain of mattes outlive
    // a removal from the project in the meantime.
    const auto source = find (id);
    auto channel = source == nullptr ? nullptr : openChannel (*source);

    // Deleted meanwhile: nobody else will close its media.
    if (channel != nullptr && find (id) == nullptr)
        for (const auto* s = source.get(); s != nullptr; s = s->matteSource.get())
            ImportManager::GetInstance().DeleteImporter (s->id);

    return channel;
}
