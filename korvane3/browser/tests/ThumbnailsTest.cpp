/*
 * Checks the way of a thumbnail from the pack file through the loader to the cells of the grid.
 * The pack tests write small files by hand, with damaged entries among good ones. The loader test
 * pumps messages until its receivers have been answered. The grid tests share a fixture that puts
 * its own facade in place of the real lines, so that cells count their searches for a picture
 * instead of finding one, and that leaves the factory without lines afterwards.
 */
#include <korvane3/browser/grid/ItemCell.h>
#include <korvane3/browser/grid/ThumbnailGrid.h>
#include <korvane3/browser/grid/ThumbnailPack.h>
#include <korvane3/data/tests/TestLine.h>
#include <kit/ProductNumbers.h>
#include <platform/media/ForeignPicture.h>
#include <platform/media/Still.h>
#include <testkit/TestKit.h>
#include <unistd.h>

namespace
{
    juce::MemoryBlock makeJpeg (juce::Colour colour)
    {
        std::vector<juce::uint32> pixels (160 * 120, colour.getARGB());
        return media::encodeJpeg ({ pixels.data(), 160, 120 }, 90);
    }

    // Entries as they are given: an offset, and what stands there.
    juce::File makePack (const std::vector<std::pair<juce::int64, juce::MemoryBlock>>& entries)
    {
        juce::MemoryOutputStream pack;
        // Four bytes of header and eight for each offset come before the data, so with a single
        // entry that begins at 12 and with six at 52. Callers have to allow for this in the
        // offsets they pass.
        pack.writeInt (0);

        for (auto& [offset, data] : entries)
            pack.writeInt64 (offset);

        for (auto& [offset, data] : entries)
            pack << data;

        const auto file = test::temporaryFolder().getChildFile ("1.tpk");
        file.replaceWithData (pack.getData(), pack.getDataSize());
        return file;
    }

    // The length is passed apart from the data, so that an entry can claim more than it holds.
    juce::MemoryBlock withLength (int length, const juce::MemoryBlock& data)
    {
        juce::MemoryOutputStream entry;
        entry.writeInt (length);
        entry << data;
        return entry.getMemoryBlock();
    }

    struct Cell : KvThumbnailPreviewCell
    {
        explicit Cell (KvBatchItemDS& shown) : KvThumbnailPreviewCell (&shown) {}
        ThumbnailPlace findThumbnail() override    { ++shown; return {}; }
        // Counts for all cells together and over all tests, so a test sets it to 0 before it
        // looks.
        static inline int shown = 0;
    };

    struct GridFacade : TestFacade
    {
        using TestFacade::TestFacade;

        static std::unique_ptr<KvFacade> create (const ProductLine& line)
        {
            return std::make_unique<GridFacade> (line.type, line.facadeName);
        }

        std::unique_ptr<juce::Component> newCell (KvBatchItemDS& item) override     { return std::make_unique<Cell> (item); }
    };

    struct Grid : testing::Test
    {
        Grid()
        {
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({ lineWith (kSwoopets, GridFacade::create) });
            model().setCurrentViewedProduct (kSwoopets);
            model().clearIndex();
            grid.setSize (900, 600);
            grid.setDataSource (&source);
        }

        ~Grid() override
        {
            // Loading stops and what it has posted is delivered while the grid and the items still
            // exist; only then do the items and the facades go.
            grid.haltPreviousLoading();
            test::pumpPosted();
            model().releaseItems();
            KvFacadeFactory::setLines ({});
            KvFacadeFactory::deleteInstance();
        }

        static KvDataModel& model()    { return *KvDataModel::getInstance(); }

        void list (int number)
        {
            auto items = std::make_unique<KvBatchItems>();

            for (int i = 0; i < number; ++i)
                items->add (makeItem ("item " + juce::String (i)));

            model().setPlayItemsList (std::move (items));
            grid.startLoading();
        }

        // Stands before the grid, which is given its address, and so is destroyed after it.
        KvThumbnailViewDataSource source;
        KvThumbnailViewport grid;
        ComponentMatrix& matrix = grid.getComponentMatrix();
    };
}

TEST (ThumbnailPack, DamagedEntriesHaveNoPicture)
{
    const auto jpeg = makeJpeg (juce::Colours::red);
    const auto size = (int) jpeg.getSize();
    constexpr juce::int64 start = 4 + 8 * 6;
    const auto good = withLength (size, jpeg), tooLong = withLength (1 << 30, {}), noPicture = withLength (4, { "abcd", 4 });
    // Entry 0 is good. The others point to the header, far beyond the end, to a length of a
    // gigabyte with no data behind it, to four bytes that are no picture, and to before the start.
    // Empty blocks add nothing to the file, so entry 3 follows right after the first picture.
    const auto pack = makePack ({ { start, good }, { 0, {} }, { 1LL << 40, {} }, { start + (juce::int64) good.getSize(), tooLong },
                                  { start + (juce::int64) (good.getSize() + tooLong.getSize()), noPicture }, { -5, {} } });

    // There is one answer for each number, in the order asked: 6000 and -1 lie outside the table
    // and get an empty picture, and 0 may come twice.
    const auto images = ThumbnailPack (pack).getImages ({ 0, 1, 2, 3, 4, 5, 6000, -1, 0 });
    std::vector<bool> found;

    for (auto& image : images)
        found.push_back (image.isValid());

    EXPECT_EQ (found, std::vector<bool> ({ true, false, false, false, false, false, false, false, true }));
    // JPEG loses a little, so the colour is only near to red.
    EXPECT_GT (images[0].getPixelAt (80, 60).getRed(), 250);
    EXPECT_LT (images[0].getPixelAt (80, 60).getBlue(), 5);
    EXPECT_FALSE (ThumbnailPack (juce::File ("/nowhere/1.tpk")).getImage (0).isValid());
}

// Several are read at once, and those of a disc could fill the memory.
TEST (ThumbnailPack, NoPictureHasGigabytes)
{
    // The length is one byte over the limit. The file is then stretched to twice the limit, so
    // that the entry isn't turned down merely for being cut short.
    const auto pack = makePack ({ { 12, withLength (media::largestThumbnail + 1, makeJpeg (juce::Colours::red)) } });
    ASSERT_EQ (truncate (pack.getFullPathName().toRawUTF8(), 2 * media::largestThumbnail), 0);
    EXPECT_FALSE (ThumbnailPack (pack).getImage (0).isValid());
}

TEST (ThumbnailLoader, BringsPicturesAndForgetsWhoHasGone)
{
    struct Receiver : ThumbnailLoader::Receiver
    {
        void thumbnailLoaded (const juce::Image& i) override    { image = i; ++answers; }
        juce::Image image;
        int answers = 0;
    };

    const auto picture = makeJpeg (juce::Colours::blue);
    const auto read = [] (const juce::File& pack, auto& entries) { return ThumbnailPack (pack).getImages (entries); };
    const ThumbnailPlace first { makePack ({ { 12, withLength ((int) picture.getSize(), picture) } }), 0, read },
        missing { first.file, 7, read };
    auto& loader = *ThumbnailLoader::getInstance();
    Receiver a, b, without;
    auto gone = std::make_unique<Receiver>();

    // No messages are pumped until b is cancelled and gone is destroyed; a asked for the same
    // picture and must still get it.
    loader.request (first, *gone);
    loader.request (first, a);
    loader.request (missing, without);
    loader.request (first, b);
    loader.cancel (b);
    gone.reset();
    EXPECT_TRUE (test::pumpUntil ([&] { return a.answers > 0 && without.answers > 0; }));
    EXPECT_TRUE (a.image.isValid());
    EXPECT_FALSE (without.image.isValid());
    EXPECT_EQ (b.answers, 0);

    loader.request (first, b);    // known by now
    // The answer comes within the call, with no messages pumped in between.
    EXPECT_EQ (b.answers, 1);
    EXPECT_EQ (a.answers, 1);

    const ThumbnailPlace lost { test::temporaryFolder().getChildFile ("1.tpk"), 0, read };
    // No file is there yet. The receiver gets an empty answer, which must not be kept: once the
    // file exists, the same request has to read it.
    loader.request (lost, without);
    // The updates manager restores a lost file in the same way.
    ASSERT_TRUE (test::pumpUntil ([&] { return without.answers == 2; }) && first.file.copyFileTo (lost.file));
    loader.request (lost, without);
    EXPECT_TRUE (test::pumpUntil ([&] { return without.answers == 3; }) && without.image.isValid());

    const ThumbnailPlace away { test::temporaryFolder().getChildFile ("1.jpg") };    // its stick comes in now
    loader.request (away, without);
    ASSERT_TRUE (test::pumpUntil ([&] { return without.answers == 4; })
                  && away.file.replaceWithData (picture.getData(), picture.getSize()));
    loader.request (away, without);
    EXPECT_TRUE (test::pumpUntil ([&] { return without.answers == 5; }) && without.image.isValid());
}

TEST_F (Grid, TheFirstPageOfALargeVolumeIsThereAtOnce)
{
    Cell::shown = 0;
    list (2000);
    EXPECT_GE (matrix.getNumChildComponents(), 20);
    EXPECT_EQ (matrix.getNumCells(), 2000);
    EXPECT_LT (Cell::shown, 60);    // the others load nothing until they come into view

    const auto before = Cell::shown;
    // The view moves far down, where further cells have to look for their pictures.
    grid.setViewPosition (0, 40000);
    EXPECT_GT (Cell::shown, before);
}

TEST_F (Grid, ANewListKeepsWhatTheDataModelHasSelected)
{
    // The data model holds the selection by index, 4 and 9, and loading has to bring it back to
    // the matrix; deselecting in the matrix goes the other way.
    list (30);
    matrix.selectCellsWithIndices ({ 4, 9 });
    EXPECT_EQ (model().getIndexNumbers(), std::vector<int> ({ 4, 9 }));

    grid.startLoading();    // as after a change of the view
    EXPECT_EQ (matrix.getSelectedIndices(), std::vector<int> ({ 4, 9 }));
    ASSERT_EQ (grid.getSelectedItemsData().size(), 2u);
    EXPECT_EQ (grid.getSelectedItemsData()[1]->productData->itemId, "item 9");

    matrix.deselectCell (matrix.getCell (4));
    EXPECT_EQ (model().getIndexNumbers(), std::vector<int> ({ 9 }));
}

TEST_F (Grid, TheKeyThatSelectsAllLeavesOutTheWayOutOfAFolder)
{
    auto items = std::make_unique<KvBatchItems>();

    for (auto* name : { "..", "Poppy", "Daisy" })
        items->add (makeItem (name));

    model().setPlayItemsList (std::move (items));
    grid.startLoading();
    // Index 0 is the way out and stays unselected, so 1 and 2 are left.
    matrix.keyPressed (juce::KeyPress ('a', juce::ModifierKeys::commandModifier, 0));
    EXPECT_EQ (matrix.getSelectedIndices(), std::vector<int> ({ 1, 2 }));
}

TEST_F (Grid, WithAListOfItsOwnLeavesTheDataModelAlone)
{
    list (30);
    matrix.selectCellsWithIndices ({ 4 });

    auto presets = std::make_unique<KvBatchItems>();
    presets->add (makeItem ("first preset"));
    presets->add (makeItem ("second preset"));
    // Outlives the second grid, which is declared after it.
    KvThumbnailViewDataSource ownSource;
    ownSource.setOwnItems (std::move (presets));

    KvThumbnailViewport second;
    juce::String chosen;
    second.onChosen = [&] (int index, auto) { chosen = second.getDataForItem (index)->productData->itemId; };
    second.setSize (400, 300);
    second.setDataSource (&ownSource);
    second.startLoading();

    auto& cell = *second.findCell (1);
    cell.mouseDown (test::mouseAt (cell, 10, 10));
    cell.mouseUp (test::mouseAt (cell, 10, 10));
    EXPECT_EQ (chosen, "second preset");
    // Clearing the second grid must leave both the selection and the 30 items of the data model.
    second.clearBrowser();
    EXPECT_EQ (model().getIndexNumbers(), std::vector<int> { 4 });
    EXPECT_EQ (model().getPlayItemsList()->size(), 30);
}

TEST_F (Grid, ACellMayReplaceTheListThatItIsIn)
{
    // Starts loading from within the cell's own message, so the list is built again while the
    // click is still being handled.
    struct Restart : MessageBroadcaster<MatrixCellMessage>::Listener
    {
        explicit Restart (KvThumbnailViewport& g) : grid (g) {}
        void changeListenerCallback (const MatrixCellMessage&) override    { grid.startLoading(); }
        KvThumbnailViewport& grid;
    } restart (grid);

    list (10);
    auto& cell = matrix.getCell (3);
    cell.addChangeListener (&restart);
    cell.mouseDown (test::mouseAt (cell, 10, 10));
    cell.mouseUp (test::mouseAt (cell, 10, 10));
    EXPECT_EQ (matrix.getNumCells(), 10);
}
