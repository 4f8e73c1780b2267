#include <korvane3/browser/ItemLamp.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <testkit/TestKit.h>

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
                                   .browse = { .libraryBrowser = true } } });

    const auto preview = makeFile (test::temporaryFolder().getChildFile ("T1.mov"));
    const auto source = makeFile (test::temporaryFolder().getChildFile ("Source/T1.mov"));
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

        data.catalogFolder = preview;    // on its disc, or on the web
        EXPECT_EQ (lampsOf (data), std::pair (eNoLED, eNoLED));

        const auto fetched = K3MovieDownloadStack::getKeptFile (data);
        makeFile (fetched);
        EXPECT_EQ (lampsOf (data), std::pair (eActive, eAmber));
        fetched.deleteFile();

        data.option = kPreviewsInstalled;
        EXPECT_EQ (lampsOf (data), std::pair (eActive, eActive));

        data.sourceInstallPath = source;
        EXPECT_EQ (lampsOf (data), isOfLibrary ? std::pair (eAmber, eAmber) : std::pair (eActive, eActive));
    }

    KvGuiManager::deleteInstance();
    KvFacadeFactory::setLines ({});
    KvFacadeFactory::deleteInstance();
}
