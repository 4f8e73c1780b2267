/*
 * Checks the lamp that tells whether an item's preview and original are at hand, in the grid and
 * in the list. The first test adds one thing at a time to an item, a path, a fetched file, the
 * installed option, a source, and reads both lamps after each step, so the order of the steps
 * matters. The second puts the preview on a simulated network drive and checks which answer stands
 * while the server is slow and after the file is gone.
 */
#include <korvane3/browser/ItemLamp.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <platform/tests/SilentDrive.h>
#include <testkit/SlowServer.h>

// `create` makes the missing parent folders too, so callers can name a file in a folder that isn't
// there yet.
static juce::String makeFile (const juce::File& file)
{
    EXPECT_TRUE (file.create().wasOk() && file.replaceWithText ("moving"));
    return file.getFullPathName();
}

// Of a plain line, and of one with the library browser.
TEST (ItemLamp, TellsWhetherPreviewAndOriginalAreHere)
{
    KvFacadeFactory::deleteInstance();
    KvFacadeFactory::setLines ({ { .type = kSwoopets, .facadeName = "Swoopets", .create = TestFacade::create },
                                 { .type = kClipvaultHD, .facadeName = "ClipvaultHD", .create = TestFacade::create,
                                   .browse = { .libraryBrowser = true } },
                                 { .type = kSlidewisps, .facadeName = "Slidewisps", .create = TestFacade::create,
                                   .preview = { .twoMovies = true } },
                                 { .type = kNoisewell, .facadeName = "Noisewell", .create = TestFacade::create,
                                   .kind = ItemKind::sound } });

    const auto preview = makeFile (test::temporaryFolder().getChildFile ("T1.mov"));
    const auto source = makeFile (test::temporaryFolder().getChildFile ("Source/T1.mov"));
    // The first of the pair is the grid's lamp, the second the list's.
    const auto lampsOf = [] (const KvProductData& data)
    {
        return std::pair (ItemLamp::of (data, ItemLamp::inGrid), ItemLamp::of (data, ItemLamp::inList));
    };

    for (const bool isOfLibrary : { false, true })
    {
        TestProductData data;
        data.productType = isOfLibrary ? kClipvaultHD : kSwoopets;
        data.itemId = "T1";
        EXPECT_EQ (lampsOf (data), std::pair (eNoLED, eNoLED));

        // The file exists, but without the installed option or a fetched copy that lights nothing.
        data.catalogFolder = preview;    // on its disc, or on the web
        EXPECT_EQ (lampsOf (data), std::pair (eNoLED, eNoLED));

        const auto fetched = K3MovieDownloadStack::getKeptFile (data);
        makeFile (fetched);
        // A fetched copy is the case where the two views differ: active in the grid, amber in the
        // list.
        EXPECT_EQ (lampsOf (data), std::pair (eActive, eAmber));
        // Removed so that the next step shows the effect of the option alone.
        fetched.deleteFile();

        data.option = kPreviewsInstalled;
        EXPECT_EQ (lampsOf (data), std::pair (eActive, eActive));

        data.sourceInstallPath = source;
        // Only the line with the library browser shows that the original is here; the plain line's
        // lamps stay as they were.
        EXPECT_EQ (lampsOf (data), isOfLibrary ? std::pair (eAmber, eAmber) : std::pair (eActive, eActive));
    }

    // A transition's sources, and that of its sound, lie beside the previews.
    for (const auto& [type, played, original] : { std::tuple (kSlidewisps, "NWX/T2.mov", "T2.mov"), { kNoisewell, "NWX/T2.ogg", "T2.wav" } })
    {
        TestProductData data;
        data.productType = type;
        // The sound has its own `productType`, but the item's type is that of the transition in
        // both cases.
        data.itemProductType = kSlidewisps;
        data.itemId = "T2";
        data.option = kPreviewsInstalled;
        const auto volume = test::temporaryFolder();
        data.catalogFolder = makeFile (volume.getChildFile (played));
        EXPECT_EQ (lampsOf (data), std::pair (eActive, eActive));
        // For "NWX/T2.ogg" the original is "Source/T2.wav": the folder beside "NWX", and for the
        // sound another extension. No `sourceInstallPath` is set, so it has to be found from the
        // preview's path.
        makeFile (volume.getChildFile ("Source").getChildFile (original));
        EXPECT_EQ (lampsOf (data), std::pair (eAmber, eAmber));
    }

    KvGuiManager::deleteInstance();
    KvFacadeFactory::setLines ({});
    KvFacadeFactory::deleteInstance();
}

// Lists ask again whenever they are painted.
TEST (ItemLamp, StaysForAWhileWhereAServerTakesLong)
{
    KvFacadeFactory::deleteInstance();
    KvFacadeFactory::setLines ({ { .type = kSwoopets, .facadeName = "Swoopets", .create = TestFacade::create } });
    const auto preview = test::mountNetworkDrive (test::temporaryFolder()).getChildFile ("Films/T1.mov");
    TestProductData data;
    data.productType = kSwoopets;
    data.itemId = "T1";
    data.option = kPreviewsInstalled;
    data.catalogFolder = makeFile (preview);

    // The usual delay is kept to be put back below, as these settings are shared with other tests.
    const int usualMs = test::serverTakesMs.exchange (150);
    juce::Thread::sleep (60);    // what it has told is known for a moment
    test::doesServerTell = false;
    test::isServerSlow = test::mayWindowWait = true;
    // The server tells nothing in time, and the installed preview still counts as here.
    EXPECT_EQ (ItemLamp::of (data, ItemLamp::inList), eActive);
    test::isServerSlow = test::mayWindowWait = false;
    test::doesServerTell = true;
    test::serverTakesMs = usualMs;

    EXPECT_TRUE (preview.deleteFile());
    // The file is gone, but for the same item the earlier answer still stands.
    EXPECT_EQ (ItemLamp::of (data, ItemLamp::inList), eActive);
    // The path is unchanged, yet another id gets a fresh answer: what is remembered belongs to the
    // item.
    data.itemId = "T2";
    EXPECT_EQ (ItemLamp::of (data, ItemLamp::inList), eNoLED);
    // Takes the drive away again for the tests that follow.
    test::mountedDrive = juce::File();
}
