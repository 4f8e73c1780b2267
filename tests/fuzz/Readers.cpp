/*
 * Holds the table of readers that the fuzzer goes through, and those readers that have no file of
 * their own. A reader gets the input and a folder to work in, writes the bytes there where a path
 * is needed, uses what it read, and returns whether the input was accepted. Its sample function
 * makes valid inputs in the same form. Where a format is packed, samples are unpacked and the
 * reader packs them again. Some readers abort when a file ends up outside the folder meant for it.
 */
#include <fuzz/Readers.h>
#include <fuzz/Inputs.h>
#include <fuzz/Installs.h>
#include <fuzz/Items.h>
#include <fuzz/Media.h>
#include <fuzz/Replies.h>
#include <outside/WholeInstall.h>
#include <korvane3/browser/grid/ThumbnailPack.h>
#include <korvane3/catalog/Listings.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/CatalogPatch.h>
#include <korvane3/catalog/packages/MoviePatch.h>
#include <korvane3/catalog/packages/ProjectPackage.h>
#include <korvane3/products/layered/layers/LayerPreviews.h>
#include <korvane3/products/songs/SongMix.h>
#include <kit/database/CatalogDatabase.h>
#include <platform/desktop/Folders.h>
#include <qdfcore/fuzz/ReadDocument.h>
#include <qffcodec/fuzz/ReadEverything.h>
#include <kit/skin/SkinFiles.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using namespace std::string_literals;

static bool readContainer (const Bytes& bytes, const File& folder)    { readEverything (folder, bytes.data(), bytes.size()); return true; }

// The callback makes previews of the layers, so the document is used and not just parsed. The
// result is true whatever the bytes held.
static bool readLayers (const Bytes& bytes, const File& folder)
{
    readDocument (folder, bytes.data(), bytes.size(), makeLayerPreviews);
    return true;
}

// An image that couldn't be loaded stops at the first check. Scaling makes the pixels of the
// others be read.
static bool draw (const juce::Image& image)    { return image.isValid() && image.rescaled (16, 12).isValid(); }

//---- A volume's catalog document, then a zero byte and that of its filters

static bool readCatalog (const Bytes& bytes, const File& folder)
{
    // For the bytes abc, zero, de the volume gets abc and the filters de. Without a zero byte the
    // whole input is the volume, and an empty File stands for no filters.
    const auto end = bytes.find ('\0');
    const auto filters = end != Bytes::npos ? asFile (bytes.substr (end + 1), folder.getChildFile ("filters.xml")) : File();
    CatalogImport volume;
    bool isStored = false;

    if (volume.read (asFile (bytes.substr (0, end), folder.getChildFile ("volume.xml")), filters) != ProcedureStatus::Success)
        return false;

    // isStored is declared outside because the function given here has to return false, which
    // takes back everything stored, and the reader still wants to tell how storing went.
    Databasefunc::Instance()->inTransaction ([&]
    {
        const auto& document = volume.getDocument();
        isStored = volume.store() == ProcedureStatus::Success;
        const auto items = KorvaneDB::getContents (document.product.type, document.volume.name, document.volume.version);
        KorvaneDB::setKeywords (*items, document.volume.name, document.volume.version);

        for (auto* item : *items)
        {
            juce::MemoryOutputStream stored;
            item->createCopy()->productData->writeProductDataToFile (stored);
            item->productData->getSongLengthInDisplayFormat();
        }

        return false;    // the next input meets the same catalog
    });

    return isStored;
}

static std::vector<Bytes> sampleCatalogs (const File&)
{
    std::vector<Bytes> documents;

    for (const auto& file : demoFiles ("DEMO_*_D01.xml"))
    {
        // For a volume DEMO_X_D01.xml the filters are sought in DEMO_X_D01_Filter.xml beside it.
        const auto filters = file.getSiblingFile (file.getFileNameWithoutExtension() + "_Filter.xml");
        // The new name keeps the sample from being the very demo volume it was made from. The zero
        // byte is added only if there are filters, as readCatalog expects.
        documents.push_back (file.loadFileAsString().replace ("DEMO_", "NEW_").toStdString()
                             + (filters.exists() ? '\0' + bytesOf (filters) : ""));
    }

    return documents;
}

//---- Patches

static bool readPatch (const Bytes& bytes, const File& folder)
{
    const auto to = folder.getChildFile ("to");
    // The input is the unpacked patch and is packed here, so a change reaches its contents. All
    // four destinations are the same folder, which makes it simple to see what went elsewhere.
    const bool isRead = KvApplyPatch::ExtractPatch (asFile (deflated (bytes), folder.getChildFile ("1.pth")), { to, to, to, to });

    // Only files are counted: 1.pth is the one, and "to" is a folder.
    if (folder.getNumberOfChildFiles (File::findFiles) != 1)    // something left its folder
        std::abort();

    for (const auto& file : to.findChildFiles (File::findFiles, false))
        draw (juce::ImageFileFormat::loadFrom (file));

    return isRead;
}

static std::vector<Bytes> samplePatches (const File& folder)
{
    asFile (smallPicture (juce::JPEGImageFormat()), folder.getChildFile ("a.jpg"));
    asFile (smallPicture (juce::PNGImageFormat()), folder.getChildFile ("b.png"));
    asFile ("layers", folder.getChildFile ("c.qdf"));
    KvApplyPatch::CreatePatch (folder.getChildFile ("1.pth"), { asFile ("<a/>", folder.getChildFile ("d.xml")), folder, folder, folder });
    // The patch is unpacked here because readPatch packs its input again.
    return { inflated (bytesOf (folder.getChildFile ("1.pth"))) };
}

//---- Packs of thumbnails

static bool readThumbnails (const Bytes& bytes, const File& folder)
{
    const ThumbnailPack pack (asFile (bytes, folder.getChildFile ("1.tpk")));
    // The samples hold one picture each, so index 1 asks for one that isn't there. The result
    // counts only for index 0.
    draw (pack.getImage (1));
    return draw (pack.getImage (0));
}

static std::vector<Bytes> sampleThumbnails (const File&)
{
    // The s at the end makes this a string with its length. As a plain literal it would end at the
    // first zero byte.
    const auto gif = "GIF89a\1\0\1\0\x80\0\0\xff\0\0\0\0\0,\0\0\0\0\1\0\1\0\0\2\2\x44\1\0;"s;
    std::vector<Bytes> packs;

    for (const auto& picture : { smallPicture (juce::PNGImageFormat()), smallPicture (juce::JPEGImageFormat()), gif })
    {
        juce::MemoryOutputStream out;
        // Before the picture stand 1 in four bytes, 12 in eight, and the picture's size in four.
        // That size is at byte 4 + 8 = 12, and the picture follows at byte 16.
        out.writeInt (1);
        out.writeInt64 (12);
        out.writeInt ((int) picture.size());
        packs.push_back (bytesOf (out) + picture);
    }

    return packs;
}

//---- Songs

static bool readSong (const Bytes& bytes, const File& folder)
{
    bool isRead = false;

    // Both layouts are tried on the same bytes, and one that opens is enough for the input to
    // count as read.
    for (const bool isOldLayout : { false, true })
        if (const auto mix = SongMix::open (asFile (bytes, folder.getChildFile ("a.lhm")), isOldLayout))
        {
            juce::AudioBuffer<float> sound (2, 512);
            mix->setVolumeOfAll (1);
            mix->read (0, sound);
            // The start comes from the input and may be any number, so the read from the middle is
            // done with whatever offset the song claims.
            mix->setStart (mix->song.clickOffset);
            mix->read (mix->getLength() / 2, sound);
            SongMix::asWave (mix)->skipNextBytes (4096);
            isRead = true;
        }

    return isRead;
}

// Builds a song by hand: a mark, a header, two tracks with their waveforms, and then the sound.
// Both tracks share the same encoded sound, so one size serves for both.
static Bytes sampleSong (juce::AudioFormat&& format, const Bytes& mark)
{
    constexpr int length = 2000, tracks = 2;
    juce::AudioBuffer<float> sound (2, length);
    sound.clear();
    sound.setSample (0, 100, 0.5f);
    juce::MemoryBlock track;
    // The writer owns the stream and is destroyed at the end of this statement. Only then is the
    // encoded sound complete in track, which is read further down.
    std::unique_ptr<juce::AudioFormatWriter> (format.createWriterFor (new juce::MemoryOutputStream (track, false), 44100, 2, 16, {}, 0))
        ->writeFromAudioSampleBuffer (sound, 0, length);

    juce::MemoryOutputStream out;
    const auto write = [&] (std::initializer_list<int> numbers) { for (int number : numbers) out.writeInt (number); };
    // Mark and zeros fill 136 bytes together, whatever the mark: LFLAC has 5 letters and gets 131
    // zeros, LOGG has 4 and gets 132. With the four zero bytes put in front at the end, the
    // numbers begin at byte 140.
    out.writeRepeatedByte (0, 136 - mark.size());
    write ({ tracks, 0, length, 0, 0, 0, 0, 0, 0 });

    for (int i = 0; i < tracks; ++i)
    {
        out.writeRepeatedByte (0, 316);
        write ({ 2, 0, 0 });    // its waveform
    }

    write ({ tracks * 4, 0, (int) track.getSize() });
    out << track << track;
    return Bytes (4, 0) + mark + bytesOf (out);
}

static std::vector<Bytes> sampleSongs (const File&)
{
    return { sampleSong (juce::FlacAudioFormat(), "LFLAC"), sampleSong (juce::OggVorbisAudioFormat(), "LOGG") };
}

//---- Skins

static bool readSkin (const Bytes& bytes, const File& folder)
{
    const auto skins = SkinSelector::getSkinsFolder();
    auto& skin = SkinSelector::getSkinInstance();
    // Files of the last input's skin must not be left, or they would be used where this one lacks
    // them.
    skins.deleteRecursively();
    asFile ("<Skins><Skin Name='other' CurrentSkin='true' Downloaded='true'/></Skins>", skins.getChildFile ("skins.xml"));
    asFile (deflated (bytes), skins.getChildFile ("other.zip"));
    // Unpacking comes before the skin is chosen, because its values are then read from the
    // unpacked files. The steps below run even if it failed, so a skin with parts missing is tried
    // as well.
    const bool isRead = SkinFiles ("other").unpack();

    skin.setSkinType ("other");
    skin.getValuesFromXml();
    skin.getFont (13).getStringWidth ("Korvane");

    for (const auto& file : skins.findChildFiles (File::findFiles, true, "*.png"))
        draw (juce::ImageFileFormat::loadFrom (file));

    return isRead;
}

static std::vector<Bytes> sampleSkins (const File& folder)
{
    const auto shipped = desktop::Folders::resources (desktop::Program::korvane).getChildFile ("Shared/Skins/default/Skin.xml");
    // The folder has the name that readSkin gives its skin. It holds the shipped Skin.xml, so the
    // sample starts with real values, and one small picture.
    const auto skin = asFile (bytesOf (shipped), folder.getChildFile ("other/Skin.xml")).getParentDirectory();
    asFile (smallPicture (juce::PNGImageFormat()), skin.getChildFile ("Common/a.png"));
    KvZipImageCreator::compress_internal (skin, folder.getChildFile ("other.zip"));
    return { inflated (bytesOf (folder.getChildFile ("other.zip"))) };
}

//---- Projects, and what changes their movies

static bool readProject (const Bytes& bytes, const File& folder)
{
    TzProject package;
    const auto target = folder.getChildFile ("target");

    // "P" is the ID of the project in sampleProjects, so the sample itself finds its project.
    if (! package.LoadProject (asFile (bytes, folder.getChildFile ("TzProject.xml")), "P"))
        return false;

    for (const auto& project : package.projects)
        for (auto& file : project.PopulateFileInfo (false))
            if (file.moveInto (target) && ! file.getTarget().isAChildOf (target))
                std::abort();

    return ! package.projects.empty();
}

static std::vector<Bytes> sampleProjects (const File&)
{
    // The three sources differ on purpose: one says where to extract it, one doesn't, and one
    // belongs to another product and has a path there. The project lists all three, so each is
    // looked up.
    return { "<T ID='T'><Software ID='1'/><Sources><s ID='a' Type='2' FileName='a.mov' ExtractLocation='m'/><s ID='b' Type='3' "
             "FileName='b'/><s ID='c' ProductID='Animbench' VolumeID='V' SourceFilePath='c.mov'/></Sources><Projects><p ID='P' "
             "FileName='p.aep'><SourceList><s ID='a'/><s ID='b'/><s ID='c'/></SourceList></p></Projects></T>" };
}

static bool readMoviePatch (const Bytes& bytes, const File& folder)
{
    // The patch changes the movie, so each input gets a new one of ten bytes.
    const auto movie = asFile ("0123456789", folder.getChildFile ("a.mov"));
    const auto patch = MoviePatch::read (asFile (bytes, folder.getChildFile ("a_25.mov")), movie.getSize());
    return patch && patch->apply (movie);
}

// Two changes in a row: 2 and 3, then the three bytes abc; 10, which is octal 12, and 1, then the
// one byte d. The movie in readMoviePatch is ten bytes long, so 10 is just its end.
static std::vector<Bytes> sampleMoviePatches (const File&)    { return { "\2\0\0\0\3\0\0\0abc\12\0\0\0\1\0\0\0d"s }; }

//---- The table

static constexpr Reader readers[]
{
    { "container",   readContainer,   [] (const File&) { return fixtures ("libraries/qffcodec/tests/files/containers", "*"); } },
    { "document",    readLayers,      [] (const File&) { return fixtures ("libraries/qdfcore/tests/files/documents", "*.qdf"); } },
    { "psd",         readLayers,      [] (const File&) { return fixtures ("libraries/qdfcore/tests/files/documents", "*.psd"); } },
    { "catalog",     readCatalog,     sampleCatalogs },
    { "patch",       readPatch,       samplePatches },
    { "thumbnails",  readThumbnails,  sampleThumbnails },
    { "song",        readSong,        sampleSongs },
    { "batchlist",   readBatchList,   sampleBatchLists },
    { "render",      renderBatchList, sampleBatchLists },
    { "settings",    readSettings,    sampleSettings },
    { "preset",      readPreset,      samplePresets },
    { "preferences", readPreferences, samplePreferences },
    { "package",     readPackage,     samplePackages },
    { "install",     readInstall,     sampleInstalls, changeInstall },
    { "skin",        readSkin,        sampleSkins },
    { "project",     readProject,     sampleProjects },
    { "moviepatch",  readMoviePatch,  sampleMoviePatches },
    { "movie",       readMovie,       sampleMovies },
    { "picture",     readPicture,     samplePictures },
    { "font",        readFont,        [] (const File&) { return fixtures ("tests/fuzz/files", "Small.*"); } },
    { "reply",       readReply,       sampleReplies },
    { "message",     readMessage,     sampleMessages }
};

// The table is a static, so the span stays valid as long as the program runs. Only "install"
// brings its own way of changing inputs; the other rows leave that member out.
std::span<const Reader> getReaders()    { return readers; }
