/*
 * Checks how layered pictures are browsed, how their settings survive storage, and how previews of
 * their layers are made. The fixture fills a small catalogue with a picture and a folder of two
 * more; one facade opens the folder and leaves it again, and its state decides what the next
 * listing shows. Settings are written once per version and read back, either as they are or cut
 * down to an older layout. The preview tests need no catalogue and build their documents in
 * memory.
 */
#include "TestLines.h"
#include <korvane3/products/layered/Quillora.h>
#include <korvane3/products/layered/layers/LayerPreviews.h>
#include <kit/ProductNumbers.h>
#include <qdfcore/QDFImage.h>

using juce::String;

struct LayeredPictures : TestLines
{
    LayeredPictures()
    {
        // Items give their values in the order of these keys. A yes in folderoption makes a
        // folder, and parentcontentid names the folder an item lies in; borders and Borders must
        // both lead to the same one, whatever the case.
        KorvaneDB::SetProductKeys (kQuillora, { "id", "name", "folderoption", "parentcontentid" });
        const auto volume = addVolume (kQuillora, "Paper");
        const auto category = addCategory (volume, "All");
        addItem (category, { "QD01_LARGE", "Sheet", "no", "" });
        addItem (category, { "Borders", "Borders", "yes", "" });
        addItem (category, { "QD02_LARGE", "Torn", "no", "borders" });
        addItem (category, { "QD03_LARGE", "Burnt", "no", "Borders" });
        chooseVolume ("Paper");
    }

    static String ids (const std::vector<KvBatchItemDS*>& items)
    {
        juce::StringArray ids;

        for (const auto* item : items)
            ids.add (item->productData->getItemID());

        return ids.joinIntoString (" ");
    }

    static String ids (const KvBatchItems& items)    { return ids (std::vector<KvBatchItemDS*> (items.begin(), items.end())); }

    // The source takes over the list it is given, so it gets a copy and the item stays with its
    // own list. The ids are joined before the source goes.
    static String idsToAdd (const KvBatchItemDS& item)
    {
        auto items = std::make_unique<KvBatchItems>();
        items->add (item.createCopy());
        KvThumbnailViewDataSource source;
        source.setOwnItems (std::move (items));
        return ids (source.getItemsToAdd ({ 0 }, false));
    }
};

TEST_F (LayeredPictures, LieInFoldersThatOpen)
{
    auto& facade = facadeOf (kQuillora);
    const auto top = facade.getPlayItemList();
    EXPECT_EQ (facade.previewFiles (*(*top)[1], "/previews").movieFile, "");
    EXPECT_EQ (ids (*top), "QD01_LARGE Borders");
    EXPECT_EQ (idsToAdd (*(*top)[1]), "QD02_LARGE QD03_LARGE");    // what goes into the batch list
    EXPECT_FALSE (facade.openItem (*(*top)[0]));

    // Opening changes the facade itself, so the list is fetched anew each time. The .. entry leads
    // back up and adds nothing to a batch.
    EXPECT_TRUE (facade.openItem (*(*top)[1]));
    const auto inside = facade.getPlayItemList();
    EXPECT_EQ (ids (*inside), ".. QD02_LARGE QD03_LARGE");
    EXPECT_EQ (idsToAdd (*(*inside)[0]), "");

    EXPECT_TRUE (facade.openItem (*(*inside)[0]));
    EXPECT_EQ (ids (*facade.getPlayItemList()), "QD01_LARGE Borders");
}

TEST_F (LayeredPictures, KeepTheirSettingsInFilesOfEveryVersion)
{
    KvQuilloraProductData record (kChapelvine);
    record.productType = kChapelvine;
    KvQuilloraSettings written;
    written.copyPSD = false;
    written.dpi = 600;
    written.composition->width = 640;
    written.composition->GetLayerAt (0)->transformation.position.value.x = 12;

    for (const int version : { 3, 1 })
    {
        juce::MemoryOutputStream file;
        written.writeSettingsToFile (file, false, &record);
        auto stored = file.getMemoryBlock();

        if (version == 1)    // without the names of presets
        {
            const auto bytes = stored.toString();
            juce::MemoryBlock older;
            // The name with its zero takes 12 bytes and a big-endian 1 takes four, 16 in all.
            // sizeof also counts the literal's own closing zero, hence the - 1.
            const char preset[] = "Actual Size\0\0\0\0\1";
            const std::string_view all ((const char*) stored.getData(), stored.getSize());
            const auto at = all.find (std::string_view (preset, sizeof (preset) - 1));
            ASSERT_NE (at, std::string_view::npos);
            older.append (all.data(), at);
            older.append (all.data() + at + sizeof (preset) - 1, all.size() - at - sizeof (preset) + 1);
            // Searched for in the shortened block, because what lay behind the cut has moved
            // forward by 16 bytes. The 5 steps over MISC and its zero.
            const auto misc = std::string_view ((const char*) older.getData(), older.getSize()).find ("MISC");
            older.removeSection (misc + 5 + 12, 1);    // the empty name of global settings
            stored = older;
            // Comes after the assignment, which would otherwise overwrite it with the newer
            // version number.
            stored[8] = 1;
        }

        KvQuilloraSettings read, item;
        read.useSourceResolution = item.useSourceResolution = true;
        String message;
        juce::MemoryInputStream in (stored, false);
        ASSERT_TRUE (read.readSettingsFromFile (in, message, false, kChapelvine));
        EXPECT_TRUE (in.isExhausted()) << version;
        EXPECT_EQ (read.composition->GetLayerAt (0)->transformation.position.value.x, 12) << version;
        EXPECT_EQ (read.dpi, 600) << version;
        EXPECT_FALSE (read.copyPSD) << version;

        // Assigning through the base class must still carry the composition's width across.
        static_cast<KvItemSettings&> (item) = read;
        EXPECT_EQ (item.composition->width, 640) << version;
    }
}

TEST (LayerPreviews, ShowALayerWhosePixelsAreLost)
{
    LayerData layer;
    layer.bounds = { 0, 0, 400, 300 };
    layer.setImageData (FrameMemory());    // as a damaged file leaves it
    QDFImage document;
    document.width = 400;
    document.height = 300;
    document.layers = { layer };
    const auto previews = makeLayerPreviews (document);
    ASSERT_EQ (previews.size(), 1u);
    EXPECT_EQ (previews[0].getPixelAt (0, 0), juce::Colour (0xffffffff));    // of the checkerboard
}

// The window waits for them when the user goes on to another item.
TEST (LayerPreviews, AreMadeOnlyForTheLayersOfTheList)
{
    QDFImage document;
    document.width = document.height = 10;
    // One layer more than the list holds: the first gets an invalid image but keeps its place, so
    // indexes into previews and layers still match.
    document.layers.resize (mostLayersListed + 1);
    const auto previews = makeLayerPreviews (document);
    ASSERT_EQ (previews.size(), document.layers.size());
    EXPECT_FALSE (previews[0].isValid());
    EXPECT_TRUE (previews[1].isValid());
    EXPECT_TRUE (previews.back().isValid());
}
