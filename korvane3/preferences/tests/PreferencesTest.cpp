#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <testkit/TestKit.h>

struct Preferences : testing::Test
{
    Preferences()
    {
        KvUserPreferences::DeleteInstance();
        KvFacadeFactory::deleteInstance();
        KvFacadeFactory::setLines ({ { kSwoopets, "Swoopets", TestFacade::create }, { kLivewalls, "Livewalls", TestFacade::create },
                                     { kTzTraining, "TzTraining", TestFacade::create } });
    }

    static KvUserPreferences& store()                 { return *KvUserPreferences::getInstance(); }
    static GeneralPreferences& general()              { return store().general(); }

    // A store that knows nothing but what the file says.
    static bool reload (const juce::File& file)
    {
        KvUserPreferences::DeleteInstance();
        return store().loadPreferencesFromXmlFile (file);
    }

    juce::File file = test::temporaryFolder().getChildFile ("Preference.xml");
};

TEST_F (Preferences, ComeBackAsTheyWereWritten)
{
    auto& g = general();
    store().setAppSize (10, -20, 1200, 800);
    g.skinName = juce::String::fromUTF8 ("D\xc3\xa4mmerung & \"Rest\"");
    g.showTooltip = false;
    g.renderMode = GeneralPreferences::antiGrainRenderer;
    g.exportScalePer = 33.3f;
    g.layerOption = 12003;
    g.aiEditors = { { "Vektor", "/usr/bin/vektor" }, { "inkpen", "/opt/inkpen" } };
    g.projectDefaultPaths[5] = "/projects";
    store().thumbnailView (kTextures).size = 250;
    store().SetHeaderOnProductType (kTunecrate, { "SongName", 3, 222 });
    store().SetHeaderOnProductType (kTunecrate, { "songname", 0, 1 });    // no column of that name
    store().GetColumnData().tempo = 1;
    store().setSearchHistory ({ "blue", "", "loop" });
    KvStateManager::getInstance()->currentBatchViewType = 3;    // the disc view is never restored
    KvStateManager::getInstance()->setViewType (1);

    ASSERT_TRUE (store().writePreferencesToXmlFile (file));
    ASSERT_TRUE (reload (file));

    EXPECT_EQ (store().getPreferenceData().appWindow.posy, -20);
    EXPECT_EQ (general().skinName, juce::String::fromUTF8 ("D\xc3\xa4mmerung & \"Rest\""));
    EXPECT_FALSE (general().showTooltip);
    EXPECT_EQ (general().renderMode, GeneralPreferences::antiGrainRenderer);
    EXPECT_EQ (general().exportScalePer, 33.3f);
    EXPECT_EQ (general().aiEditors.at ("inkpen"), "/opt/inkpen");
    EXPECT_EQ (general().projectDefaultPaths.at (5), "/projects");
    EXPECT_EQ (store().thumbnailView (kTextures).size, 250);
    EXPECT_EQ (store().GetHeaderOnProductType (kTunecrate)[3].width, 222);
    EXPECT_EQ (store().GetColumnData().tempo, 1);
    EXPECT_EQ (store().getSearchHistory(), juce::StringArray ("blue", "", "loop"));
    EXPECT_EQ (KvStateManager::getInstance()->currentBatchViewType, 0);

    ASSERT_TRUE (store().writePreferencesToXmlFile (file));
    const auto written = file.loadFileAsString();
    ASSERT_TRUE (reload (file) && store().writePreferencesToXmlFile (file));
    EXPECT_EQ (file.loadFileAsString(), written);
}

TEST_F (Preferences, DefaultsOfAProductAreCopiesAndStored)
{
    auto item = makeItem ("item");
    item->outputSettings->saveLocation = "/renders";
    store().setDefaultSettingsForProduct (*item);
    dynamic_cast<TestItemSettings&> (*item->itemSettings).value = 0;

    const auto stored = [&] { return store().getDefaultSettingsForProduct (kSwoopets, *item); };
    EXPECT_EQ (dynamic_cast<TestItemSettings&> (*stored()->itemSettings).value, 42);

    ASSERT_TRUE (reload (KvUserPreferences::preferenceFile()));
    EXPECT_EQ (dynamic_cast<TestItemSettings&> (*stored()->itemSettings).value, 42);
    EXPECT_EQ (stored()->outputSettings->saveLocation, "/renders");
    EXPECT_EQ (store().getDefaultSettingsForProduct (kTzTraining, *item), nullptr);    // a line without defaults

    // A build with fewer lines passes their settings over and reads on.
    KvFacadeFactory::deleteInstance();
    KvFacadeFactory::setLines ({ { kLivewalls, "Livewalls", TestFacade::create } });
    item->productData->productType = kLivewalls;
    ASSERT_TRUE (reload (KvUserPreferences::preferenceFile()));
    EXPECT_EQ (dynamic_cast<TestItemSettings&> (*store().getDefaultSettingsForProduct (kLivewalls, *item)->itemSettings).value, 0);
}

TEST_F (Preferences, ReadForeignAndPartialFiles)
{
    const auto alert = KvUserPreferences::alertSound ("Alert.ogg");
    file.replaceWithText (R"(<other version="9"><PANELS><ProductView CATEGORYMODE="0" unknown="1"/><new><deeper/></new></PANELS>
        <soundAlerts alertOnRenderComplete="1" userSelectedRCAlertFile=""/><wizard type="4"/><hd><canvas resx="1920"/></hd>
        <SelectedSourceResolutionType SelectedSourceResolutionType=""/><AiEditor Name="" Path="/x"/>
        <DefaultSettings type="4"><itemSettings value="9"/><outputSettings/><browser TzDView="1"/></DefaultSettings>
        <DefaultSettings/><batch viewtype="2"/></other>)");
    ASSERT_TRUE (reload (file));

    EXPECT_FALSE (general().categoryMode);
    EXPECT_EQ (general().userSelectedRCAlertFile, alert);
    EXPECT_EQ (general().wizardType, -1);    // stands outside the paths
    EXPECT_EQ (store().getPreferenceData().wizard.hd.canvasResX, "1920");
    EXPECT_EQ (general().selectedSourceResolutionType, -1);
    EXPECT_TRUE (general().aiEditors.empty());
    EXPECT_EQ (general().tzdView, 2);        // a product's own element
    EXPECT_EQ (general().batchViewType, 2);
}

TEST_F (Preferences, HistoriesKeepTheirEntries)
{
    const auto folder = test::temporaryFolder();
    const auto odd = folder.getChildFile ("Renders, May").getFullPathName();
    ASSERT_TRUE (juce::File (odd).createDirectory());

    for (const auto& path : { juce::String ("/a"), juce::String ("/b"), odd, juce::String(), juce::String ("/B"), juce::String ("/c") })
        store().setDefaultOutputLocation (path);

    EXPECT_EQ (store().getDefaultOutputLocation(), "/c");
    ASSERT_TRUE (store().writePreferencesToXmlFile (file));
    ASSERT_TRUE (reload (file));
    EXPECT_EQ (store().getOutputLocationHistory(), juce::StringArray ("/b", odd, "/c"));

    EXPECT_EQ (store().getSearchHistory(), juce::StringArray ("Clear search history"));
}

TEST_F (Preferences, ADamagedFileIsSetAside)
{
    ASSERT_TRUE (store().writePreferencesToXmlFile (file));
    const auto half = file.loadFileAsString().substring (0, 2000);

    for (const auto& text : { half, juce::String(), half })
    {
        file.replaceWithText (text, false, false, nullptr);
        EXPECT_FALSE (reload (file));
        EXPECT_EQ (general().tzdView, 2);
        EXPECT_TRUE (store().writePreferencesToXmlFile (file));
    }

    const auto kept = file.getParentDirectory().findChildFiles (juce::File::findFiles, false, "*damaged*");
    ASSERT_EQ (kept.size(), 3);
    EXPECT_TRUE (std::any_of (kept.begin(), kept.end(), [&] (const juce::File& f) { return f.loadFileAsString() == half; }));
}

// Runs in a process of its own that may write no more than a part of the file: the system ends it in the middle.
TEST_F (Preferences, DISABLED_WriteUntilTheEnd)
{
    general().designedBy = juce::String::repeatedString ("new ", 100000);
    store().writePreferencesToXmlFile (juce::SystemStats::getEnvironmentVariable ("PREFERENCES_TO_WRITE", {}));
}

TEST_F (Preferences, SurviveACrashWhileTheyAreWritten)
{
    general().designedBy = "before";
    ASSERT_TRUE (store().writePreferencesToXmlFile (file));

    juce::ChildProcess writer;
    ASSERT_TRUE (writer.start (juce::StringArray ("/bin/sh", "-c", "ulimit -f 256; PREFERENCES_TO_WRITE='" + file.getFullPathName() + "' exec '"
                                + juce::File::getSpecialLocation (juce::File::currentExecutableFile).getFullPathName()
                                + "' --gtest_also_run_disabled_tests --gtest_filter=Preferences.DISABLED_WriteUntilTheEnd")));
    ASSERT_TRUE (writer.waitForProcessToFinish (60000));
    const auto output = writer.readAllProcessOutput();
    EXPECT_TRUE (output.contains ("[ RUN ") && ! output.contains ("[  PASSED")) << output;    // it did die while it wrote

    ASSERT_TRUE (reload (file));
    EXPECT_EQ (general().designedBy, "before");
}
