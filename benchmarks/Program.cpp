/*
 * Builds a large catalog on a made-up disc and drives the program's window over it. writeDocument
 * and writeThumbnails produce the files, and makeLibrary imports the document, marks its volume as
 * installed and puts the thumbnails where the program looks for them. RunningProgram then picks
 * the volume in the tree. Its check for finished thumbnails looks at painted pixels, so it relies
 * on the colour that writeThumbnails gave them.
 */
#include <benchmarks/Program.h>
#include <korvane3/browser/grid/ThumbnailGrid.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/Listings.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/CardPanels.h>
#include <kit/KvLogger.h>
#include <kit/ProductNumbers.h>
#include <platform/media/Still.h>

using juce::File;
using juce::String;

// Needs at least one volume root. The folder's name must equal the disc id in the document.
static File disc()    { return desktop::Folders::volumeRoots()[0].getChildFile ("BENCH_D01"); }

static void writeDocument()
{
    constexpr int categories = 5;
    juce::MemoryOutputStream text;    // a string would be copied for each item
    text << "<product id=\"Swoopets HD\" name=\"Swoopets HD\" version=\"2\"><volume id=\"Bench\" name=\"Bench\" number=\"9\" "
            "preview_discid=\"BENCH_D01\" "
                 "preview_install_dir=\"Korvane3\" preview_suffix=\".mov\" sourcefiletype=\"mov\"><disc id=\"BENCH_D01\" "
                 "number=\"1\"><parent id=\"Source\" name=\"Source\">";

    // item runs on through all categories, so ids are unique, from SH000000 to SH049999; i starts
    // anew in each. The number of items must divide evenly by the categories, here 10,000 in each,
    // or fewer would be written than Library::items says.
    for (int c = 0, item = 0; c < categories; ++c)
    {
        text << "<category id=\"Loops " << c << "\" name=\"Loops " << c << "\" preview_path_on_disc=\"Korvane3/\">\n";

        for (int i = 0; i < Library::items / categories; ++i, ++item)
        {
            // 50000 / 60 is 833, so items 0, 833 and so on up to 59 * 833 = 49147 are rare. Item
            // 49980 is a multiple too; the second condition drops it and keeps the count at 60.
            constexpr int step = Library::items / Library::rareItems;
            const bool isRare = item % step == 0 && item / step < Library::rareItems;
            text << "<content id=\"SH" << String (item).paddedLeft ('0', 6) << "\" name=\"Item " << item
                 << "\" type=\"1\" description=\"Drawn loop\" frames=\"150\" "
                    "originalfps=\"29.97\" resx=\"1920\" resy=\"1080\" resolution=\"hd\" contentType=\"1\"><keywords>"
                        << Library::everyItem << ", night, lights"
                 << (isRare ? String (", ") + Library::rareItem : String()) << "</keywords></content>\n";
        }

        text << "</category>";
    }

    const auto document = disc().getChildFile ("Korvane3/BENCH_D01.xml");
    document.getParentDirectory().createDirectory();
    text << "</parent></disc></volume></product>";
    document.replaceWithData (text.getData(), text.getDataSize());
}

// Every item has an entry of its own, though all lead to the same few bytes.
static void writeThumbnails (const File& pack)
{
    std::vector<juce::uint32> pixels (213 * 120, Library::thumbnailColour);
    const auto picture = media::encodeJpeg ({ pixels.data(), 213, 120 }, 90);
    juce::MemoryOutputStream out;
    // The pack is a 4-byte zero, an 8-byte offset for each item, then the picture's length and its
    // bytes.
    out.writeInt (0);

    // Each offset points just past the table, at the length: 4 + 8 * 50000 = 400004.
    for (int i = 0; i < Library::items; ++i)
        out.writeInt64 (4 + 8 * (juce::int64) Library::items);

    out.writeInt ((int) picture.getSize());
    out << picture;
    pack.getParentDirectory().createDirectory();
    pack.replaceWithData (out.getData(), out.getDataSize());
}

static void makeLibrary()
{
    KvLogger::getInstance();
    KvFacadeFactory::setLines (ProductLine::all());
    Databasefunc::CreateCatalog();
    writeDocument();

    if (importCatalogDocument (disc().getChildFile ("Korvane3/BENCH_D01.xml")) != ProcedureStatus::Success)
        throw std::runtime_error ("the library can't be imported");

    // Without a WHERE clause this reaches every row, so it must follow the import that creates
    // them.
    KorvaneDB::execute ("UPDATE All_Products_Table SET productInfo = 1, option = 1, catalogFolder = ?",
                        disc().getChildFile ("Korvane3").getFullPathName());
    KorvaneDB::setProductStateOnProductCategory ("Swoopets HD", kSomethingInstalled);    // or the tree wouldn't show it
    auto items = KorvaneDB::getContents (kSwoopetsHD, Library::volume, "2");
    // The item itself tells where its pack belongs, so the path isn't repeated here.
    writeThumbnails (dynamic_cast<KvVideoProductData&> (*items->getFirst()->productData).getThumbnailPack());
    // The program must be started from the directory that holds build/release. Only item 0 gets a
    // film.
    const auto clip = File::getCurrentWorkingDirectory().getChildFile ("build/release/fixtures/HD.mov");
    disc().getChildFile ("Source").createDirectory();
    clip.copyFileTo (disc().getChildFile ("Source/SH000000.mov"));    // no link of a disc is followed out of it
    KvFacadeFactory::deleteInstance();
}

Library::Library()
{
    // The static runs makeLibrary once in a process; if that throws, the next Library tries again.
    // Library is the first base of RunningProgram, so the catalog is there before Roads is
    // constructed.
    static const bool isMade = (makeLibrary(), true);
    juce::ignoreUnused (isMade);
}

// The size decides how many cells are in view, and so how many thumbnails a case waits for.
RunningProgram::RunningProgram()    { window().setBounds (0, 0, 1230, 974); }

void RunningProgram::listVolume()
{
    choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), volume);
}

KvThumbnailViewport& RunningProgram::grid()
{
    // Throws std::bad_cast when the current preview is another kind of view.
    return dynamic_cast<KvThumbnailViewport&> (*KvGuiManager::GetCurrentBrowserUI()->getItemPreview());
}

static bool hasThumbnail (juce::Component& cell)
{
    // The image starts out black. Shifting the origin makes the cell's centre fall on its only
    // pixel, so little is drawn.
    juce::Image pixel (juce::Image::RGB, 1, 1, true);
    juce::Graphics g (pixel);
    g.setOrigin (-cell.getLocalBounds().getCentre());
    cell.paint (g);
    // The thumbnails' colour has red 0 and green 255; the margins allow for losses of JPEG and
    // scaling. An unpainted cell stays black and fails.
    return pixel.getPixelAt (0, 0).getGreen() > 200 && pixel.getPixelAt (0, 0).getRed() < 50;
}

bool RunningProgram::areThumbnailsThere()
{
    const auto view = grid().getScreenBounds();
    const auto& cells = grid().getComponentMatrix().getChildren();
    // A cell counts when its centre is in view, the spot that hasThumbnail samples. Cells that
    // merely peek in at an edge aren't waited for.
    const auto isInView = [&] (auto* cell) { return cell->isVisible() && view.contains (cell->getScreenBounds().getCentre()); };
    // all_of is true for no cells at all, so any_of must confirm that there is one.
    return std::any_of (cells.begin(), cells.end(), isInView)
            && std::all_of (cells.begin(), cells.end(), [&] (auto* cell) { return ! isInView (cell) || hasThumbnail (*cell); });
}
