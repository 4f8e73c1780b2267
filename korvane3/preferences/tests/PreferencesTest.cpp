/*
 * Checks that user preferences survive the way into an XML file and back, also when that file is
 * damaged, foreign, reached through a link, too large or changed by another program meanwhile. The
 * usual path is to change values through the store, write them, drop the store with reload and
 * compare what a new one has read. Some tests write to a file in a temporary folder; those about
 * WritePreferencesToFile, writeChangesSoon and the defaults of products use the program's own
 * preferenceFile, which several of them delete at their end. The store, the facade factory and the
 * state manager are shared by the whole process, and the fixture renews only the first two.
 */
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preferences/SavePreferences.h>
#include <korvane3/products/livewalls/Livewalls.h>
#include <kit/ProductNumbers.h>
#include "PreferenceFixture.h"
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/ProgramsInSettings.h>
#include <testkit/Dialogs.h>
#include <testkit/FullDrive.h>
#include <testkit/TestKit.h>
#include <csignal>

struct Preferences : testing::Test
{
    // The old store goes before the lines are exchanged, so the next call of store() gets one that
    // comes up with these three lines. The factory is deleted before setLines for the same reason.
    Preferences()
    {
        KvUserPreferences::DeleteInstance();
        KvFacadeFactory::deleteInstance();
        KvFacadeFactory::setLines ({ lineWith (kSwoopets), lineWith (kLivewalls),
                                     lineWith (kTzTraining) });
    }

    // These three ask for the instance at each call because reload deletes it. A reference taken
    // before a reload, such as g in the first test, must not be used after it.
    static KvUserPreferences& store()                 { return *KvUserPreferences::getInstance(); }
    static GeneralPreferences& general()              { return store().general(); }
    static CarriedPreferences& carried()              { return store().getPreferenceData().carried; }

    // A store that knows nothing but what the file says.
    static bool reload (const juce::File& file)
    {
        // Without this the values still in memory would satisfy a test even if the file had lost
        // them.
        KvUserPreferences::DeleteInstance();
        return store().loadPreferencesFromXmlFile (file);
    }

    juce::File file = test::temporaryFolder().getChildFile ("Preference.xml");
};

TEST_F (Preferences, ComeBackAsTheyWereWritten)
{
    auto& g = general();
    store().setAppSize (10, -20, 1200, 800);
    // An umlaut, an ampersand and quotes: the name comes back whole only if the encoding is kept
    // and the characters that XML reserves are escaped.
    g.skinName = juce::String::fromUTF8 ("D\xc3\xa4mmerung & \"Rest\"");
    g.showTooltip = g.notifyWhenNotConnectedToInternet = false;
    g.renderMode = GeneralPreferences::antiGrainRenderer;
    // 33.3 has no exact float form, so the exact comparison below holds only if enough digits are
    // written.
    carried().exportScalePer = 33.3f;
    g.layerOption = 12003;
    g.aiEditors = { { "Vektor", "/usr/bin/vektor" }, { "inkpen", "/opt/inkpen" } };
    g.projectDefaultPaths[5] = "/projects";
    store().thumbnailView (kTextures).size = 250;
    store().SetHeaderOnProductType (kTunecrate, { "SongName", 3, 222 });
    store().SetHeaderOnProductType (kTunecrate, { "songname", 0, 1 });    // no column of that name
    store().GetColumnData().tempo = 1;
    store().setSearchHistory ({ "blue", "", "loop, slow" });
    KvStateManager::getInstance()->currentBatchViewType = 3;    // the disc view is never restored
    KvStateManager::getInstance()->setViewType (1);
    KvStateManager::getInstance()->SetShowPosterButtonState (true);

    ASSERT_TRUE (store().writePreferencesToXmlFile (file));
    // The state manager outlives reload. Switched off here, the button can be on again only
    // because the file says so.
    KvStateManager::getInstance()->SetShowPosterButtonState (false);
    ASSERT_TRUE (reload (file));

    EXPECT_EQ (store().getPreferenceData().appWindow.posy, -20);
    EXPECT_EQ (general().skinName, juce::String::fromUTF8 ("D\xc3\xa4mmerung & \"Rest\""));
    EXPECT_FALSE (general().showTooltip || general().notifyWhenNotConnectedToInternet);
    EXPECT_EQ (general().renderMode, GeneralPreferences::antiGrainRenderer);
    EXPECT_EQ (carried().exportScalePer, 33.3f);
    EXPECT_EQ (general().aiEditors.at ("inkpen"), "/opt/inkpen");
    EXPECT_EQ (general().projectDefaultPaths.at (5), "/projects");
    EXPECT_EQ (store().thumbnailView (kTextures).size, 250);
    // Had "songname" matched regardless of case, the second call would have put its width of 1 in
    // place of 222.
    EXPECT_EQ (store().GetHeaderOnProductType (kTunecrate)[3].width, 222);
    EXPECT_EQ (store().GetColumnData().tempo, 1);
    // The empty entry and the comma within "loop, slow" must neither vanish nor split an entry.
    EXPECT_EQ (store().getSearchHistory(), juce::StringArray ("blue", "", "loop, slow"));
    // The manager still held 3 before reload, so reading has to set 0 and not just leave the value
    // alone.
    EXPECT_EQ (KvStateManager::getInstance()->currentBatchViewType, 0);
    EXPECT_TRUE (KvStateManager::getInstance()->GetShowPosterButtonState());

    // Reading has just changed the batch view from 3 to 0, so the text to compare with is taken
    // from a new write. From here on, reading and writing must not change a character.
    ASSERT_TRUE (store().writePreferencesToXmlFile (file));
    const auto written = file.loadFileAsString();
    ASSERT_TRUE (reload (file) && store().writePreferencesToXmlFile (file));
    EXPECT_EQ (file.loadFileAsString(), written);
}

// A session may be killed at any time.
TEST_F (Preferences, AreWrittenSoonAfterAChange)
{
    const auto kept = KvUserPreferences::preferenceFile();
    // With no file left over, "Anna" can be found below only if the delayed write has really
    // happened.
    kept.deleteFile();
    // A call that comes before the change must not keep the later one from writing it. The file is
    // polled below because the write may still be ahead when the call returns.
    store().writeChangesSoon();
    general().designedBy = "Anna";
    store().writeChangesSoon();
    EXPECT_TRUE (test::pumpUntil ([&] { return kept.loadFileAsString().contains ("Anna"); }));

    // Without room for it the next time tries again.
    general().designedBy = "Berta";
    {
        // The drive counts as full until the block ends. Both direct writes have to report the
        // failure, and the delayed ones asked for in between must not hide it.
        const FullDrive drive;
        EXPECT_FALSE (store().WritePreferencesToFile());
        store().writeChangesSoon();
        store().writeChangesSoon();
        EXPECT_FALSE (store().writePreferencesToXmlFile (kept)) << "when the others have ended";
    }
    // Each round asks again, though the preferences haven't changed since the drive was full.
    // "Berta" gets into the file only if the failed attempt wasn't taken for a finished one.
    EXPECT_TRUE (test::pumpUntil ([&]
    {
        store().writeChangesSoon();
        return kept.loadFileAsString().contains ("Berta");
    }));
    kept.deleteFile();
}

TEST_F (Preferences, StayWhereTheUserHasPutThemBehindALink)
{
    const auto shared = test::temporaryFolder().getChildFile ("Preference.xml");
    // Here file becomes a link to shared, which has the same name in another folder; the second
    // argument lets the link replace a file that is already there.
    ASSERT_TRUE (store().writePreferencesToXmlFile (shared) && shared.createSymbolicLink (file, true));
    general().designedBy = "Anna";
    ASSERT_TRUE (store().writePreferencesToXmlFile (file));
    // A writer that simply moved a new file to this path would put it in the place of the link,
    // and the shared file would keep its old content.
    EXPECT_TRUE (file.isSymbolicLink() && shared.loadFileAsString().contains ("Anna"));
}

// Who keeps two computers alike may have the program open on both.
TEST_F (Preferences, KeepWhatAnotherComputerHasSavedMeanwhile)
{
    const auto kept = KvUserPreferences::preferenceFile();
    const auto item = makeItem ("item");
    // Goes through store() each time, so it can be used again after a reload. The cast to a
    // reference throws if the settings are of another type.
    const auto valueOfDefaults = [&]
    {
        return dynamic_cast<TestItemSettings&> (*store().getDefaultSettingsForProduct (kSwoopets, *item)->itemSettings).value;
    };

    // This saves at once: the next line reads the file without any other write. Then the text is
    // changed from 42 to 43 behind the store's back, as another computer would do it, while the
    // store in memory has read 42.
    store().setDefaultSettingsForProduct (*item);
    ASSERT_TRUE (reload (kept) && kept.replaceWithText (kept.loadFileAsString().replace ("value=\"42\"", "value=\"43\"")));
    general().designedBy = "Anna";

    // The first write has to join "Anna" from here with the 43 from there. The second has nothing
    // new to say and must not bring 42 back.
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE (store().WritePreferencesToFile());

    ASSERT_TRUE (reload (kept));
    EXPECT_EQ (general().designedBy, "Anna");
    EXPECT_EQ (valueOfDefaults(), 43);
    // The store has read 43 by now, so setting the item's 42 is a change made here, and it wins
    // over the file.
    store().setDefaultSettingsForProduct (*item);
    ASSERT_TRUE (reload (kept));
    EXPECT_EQ (valueOfDefaults(), 42) << "what is saved last counts";

    // The file says 43 again while the store holds 42. Only the save location is changed next, yet
    // 42 comes back with it: the defaults of a product are saved as a whole, not joined value by
    // value.
    ASSERT_TRUE (kept.replaceWithText (kept.loadFileAsString().replace ("value=\"42\"", "value=\"43\"")));
    item->outputSettings->saveLocation = "/renders";
    store().setDefaultSettingsForProduct (*item);
    ASSERT_TRUE (reload (kept));
    EXPECT_EQ (valueOfDefaults(), 42) << "with all that belongs to it";

    // Earlier versions wrote less, or more.
    ASSERT_TRUE (kept.replaceWithText (kept.loadFileAsString().replace ("value=\"42\"", "value=\"42\" former=\"1\"")) && reload (kept));
    // The file now has an attribute "former" that this store didn't write. This difference must
    // not count as a change made here, or the 43 that comes in next would be lost in the write.
    store().writeChangesSoon();
    ASSERT_TRUE (kept.replaceWithText (kept.loadFileAsString().replace ("value=\"42\"", "value=\"43\"")));
    ASSERT_TRUE (store().WritePreferencesToFile() && reload (kept));
    EXPECT_EQ (valueOfDefaults(), 43);

    // The drive to which a link leads may come after the program's start.
    const auto away = test::temporaryFolder().getChildFile ("away.xml"), shared = away.getSiblingFile ("Preference.xml");
    // Now kept leads to shared, which doesn't exist until away is moved there below.
    ASSERT_TRUE (kept.moveFileTo (away) && shared.createSymbolicLink (kept, true));
    EXPECT_FALSE (reload (kept));
    store().writeChangesSoon();
    // Creating the missing target would put the values of a store that has read nothing where the
    // user's file belongs.
    EXPECT_FALSE (store().WritePreferencesToFile());
    // The order matters: the file appears, then a store that never read it writes, and only then
    // is it read. "Anna" survives only if the write leaves alone what was not changed here.
    ASSERT_TRUE (away.moveFileTo (shared) && store().WritePreferencesToFile() && reload (kept));
    EXPECT_EQ (general().designedBy, "Anna");
    kept.deleteFile();
}

// As an item of somebody else's list can have them.
TEST_F (Preferences, StayReadableWhateverBecomesTheDefault)
{
    const auto kept = KvUserPreferences::preferenceFile();
    const auto item = makeItem ("item");
    auto& folder = item->outputSettings->saveLocation;
    folder = "/renders";
    store().setDefaultSettingsForProduct (*item);

    // 33 << 20 makes 34,603,008 characters. The 43 that is set along with them shows below that
    // the refusal covers all the settings of the item, not just the long path.
    folder = juce::String::repeatedString ("x", 33 << 20);
    dynamic_cast<TestItemSettings&> (*item->itemSettings).value = 43;
    {
        // The expected dialog is bound to this block, so it has to appear during the one call in
        // it.
        const test::ModalAnswers answers ({ test::saying ("too large to become the default") });
        store().setDefaultSettingsForProduct (*item);
    }
    general().designedBy = "Anna";
    EXPECT_TRUE (store().WritePreferencesToFile());
    ASSERT_TRUE (reload (kept));
    EXPECT_EQ (general().designedBy, "Anna");
    const auto& defaults = *store().getDefaultSettingsForProduct (kSwoopets, *item);
    EXPECT_EQ (defaults.outputSettings->saveLocation, "/renders");
    EXPECT_EQ (dynamic_cast<TestItemSettings&> (*defaults.itemSettings).value, 42);

    // The long text now takes another way, through a general preference, where the check for
    // defaults doesn't see it. Saving has to refuse it as a whole and leave the file as it was,
    // with "Anna".
    general().designedBy = folder;
    const test::ModalAnswers answers ({ test::saying ("too large to be read again") });
    savePreferences();
    ASSERT_TRUE (reload (kept));
    EXPECT_EQ (general().designedBy, "Anna");
    kept.deleteFile();
}

TEST_F (Preferences, KeepColumnsWhereTheUserPutsThemAndTheirRecordsInPlace)
{
    const auto names = [] (auto& columns)
    {
        juce::StringArray found;

        for (auto& column : columns)
            found.add (column.columnName);

        return found;
    };
    auto& columns = store().GetHeaderOnProductType (kTunecrate);
    // The column at 8, DiscID, goes to 1, and those at 1 to 7 move up by one. With the insertion
    // below, SongName comes from 3 to 5.
    std::rotate (columns.begin() + 1, columns.begin() + 8, columns.begin() + 9);    // the disc comes first
    columns.insert (columns.begin() + 3, { "Chordleaf", 0, 70 });                   // which others don't know
    const auto wanted = names (columns);
    ASSERT_EQ (wanted[1], "DiscID");

    // The second round writes what the first one has read, so an order that is only lost on the
    // way back shows as well.
    for (int time = 0; time < 2; ++time)
    {
        ASSERT_TRUE (store().writePreferencesToXmlFile (file));
        const auto written = juce::parseXML (file);
        const auto* records = written.get();

        // Goes down one level for each tag. The assertion also keeps the next step from using a
        // null pointer.
        for (const auto* tag : { "preference", "general", "TableHeaderProperties", "ProductHeader_33" })
            ASSERT_NE (records = records->getChildByName (tag), nullptr) << tag;

        // The records stay where other programs look for them: DiscID is shown at 1 but is written
        // at 8, and SongName is shown at 5 but is written at 3. The column that they don't know
        // comes behind both, at 22.
        EXPECT_EQ (records->getChildElement (3)->getTagName(), "SongName");
        EXPECT_EQ (records->getChildElement (8)->getTagName(), "DiscID");
        EXPECT_EQ (records->getChildElement (22)->getTagName(), "Chordleaf");

        ASSERT_TRUE (reload (file));
        // As the records stand in another order than the columns, the user's order has to come
        // from elsewhere in the file.
        EXPECT_EQ (names (store().GetHeaderOnProductType (kTunecrate)), wanted);
    }
}

// Where the file differs from what is expected: names, their order, and values.
static void compare (const juce::XmlElement& expected, const juce::XmlElement& written, const juce::String& path,
                     juce::StringArray& differences)
{
    const auto place = path + "/" + expected.getTagName();
    // JUCE gives empty strings for an index past the last attribute, so a missing one reads as "="
    // and differs from any real one.
    const auto describe = [] (const juce::XmlElement& e, int i) { return e.getAttributeName (i) + "=" + e.getAttributeValue (i); };
    const juce::StringArray cameLater { "CellSpacing", "notifyWhenNotConnectedToInternet", "ShowPoster",    // others don't read them
                                        "home", "documents" };

    // With another tag or text there is no point in going deeper: the children would only add
    // differences that follow from this one.
    if (written.getTagName() != expected.getTagName() || written.getAllSubText() != expected.getAllSubText())
        return differences.add (place + ": " + written.getTagName());

    // Attributes are compared by position and the longer list sets the end. One that came later
    // passes unnoticed only if it is added behind the others; in the middle it would shift those
    // after it.
    for (int i = 0; i < juce::jmax (expected.getNumAttributes(), written.getNumAttributes()); ++i)
        if (describe (expected, i) != describe (written, i) && ! cameLater.contains (written.getAttributeName (i)))
            differences.add (place + " " + describe (expected, i) + ": " + describe (written, i));

    // Children are matched by position too, so one that is left out shows up at its successors.
    // Only the expected ones are visited: further children at the end of the written element are
    // accepted.
    for (int i = 0; i < expected.getNumChildElements(); ++i)
        if (const auto* child = written.getChildElement (i))
            compare (*expected.getChildElement (i), *child, place, differences);
        else
            differences.add (place + " lacks " + expected.getChildElement (i)->getTagName());
}

// Puts in what depends on the machine or the running program, such as screen size, sound paths and
// panel widths, so that a comparison with a file just written shows only differences of form. The
// result is null if the text isn't valid XML.
static std::unique_ptr<juce::XmlElement> makeFixture (const GeneralPreferences& general)
{
    auto text = juce::String (preferenceFixture)
                    .replace ("WIDTH", juce::String (general.desktopResX))
                    .replace ("HEIGHT", juce::String (general.desktopResY))
                    .replace ("MODE", juce::String (general.renderMode))
                    .replace ("CHORD", KvUserPreferences::alertSound ("Chord.ogg"))
                    .replace ("ALERT", KvUserPreferences::alertSound ("Alert.ogg"))
                    .replace ("TREE", juce::String (KvDataModel::getInstance()->GetTreePanelWidth(), 0))
                    .replace ("BATCH", juce::String (KvDataModel::getInstance()->GetBatchPanelWidth(), 0));

    // The closing quote is part of the search, so that TYPE3 isn't found at the beginning of
    // TYPE33.
    for (const auto type : general.newBrowserProducts)
        text = text.replace ("TYPE" + juce::String (type) + "\"", ProductNames::getProductNameOnProductType (type) + "\"");

    return juce::parseXML (text);
}

TEST_F (Preferences, HaveTheFormThatOtherVersionsRead)
{
    // The fixture doesn't renew the state manager and other tests change these two, so the
    // expected views are set here.
    KvStateManager::getInstance()->setViewType (0);
    KvStateManager::getInstance()->currentBatchViewType = 0;
    ASSERT_TRUE (store().writePreferencesToXmlFile (file));
    const auto fixture = makeFixture (general());
    juce::StringArray differences;
    compare (*fixture, *juce::parseXML (file), {}, differences);
    EXPECT_EQ (differences.joinIntoString ("\n"), juce::String());

    // Each value is read, and written again where it stood. The last ones tell what is in view when the file is written.
    int number = 0;
    const juce::StringArray ofTheMoment { "shymode", "BatchPanelWidth", "lastviewedproduct", "lastviewedvolume", "lastviewedcategory",
                                          "lastviewedsubcategory", "lastviewedsubsubcategory" };
    // Gives the attributes new values that can be told apart: 0 and 1 are swapped, other whole
    // numbers become 1001, 1002 and so on, the rest becomes "text 3". The counter runs on over
    // both kinds, so a numbered value occurs once. It is a std::function because it calls itself
    // for the children.
    const std::function<void (juce::XmlElement&)> change = [&] (juce::XmlElement& element)
    {
        for (int i = 0; i < element.getNumAttributes(); ++i)
        {
            const auto name = element.getAttributeName (i), value = element.getAttributeValue (i);

            if (name == "ProductName" || name == "version" || ofTheMoment.contains (name))
                continue;

            // The test for an empty value is needed since containsOnly is true for it; it would
            // otherwise turn into a number.
            element.setAttribute (name, value == "1" ? "0" : value == "0" ? "1" : value.containsOnly ("-0123456789") && value.isNotEmpty()
                                                                                ? juce::String (1000 + ++number)
                                                                                : "text " + juce::String (++number));
        }

        for (auto* child : element.getChildIterator())
            change (*child);
    };
    change (*fixture->getChildElement (0));
    ASSERT_TRUE (fixture->writeTo (file));
    ASSERT_TRUE (reload (file));
    ASSERT_TRUE (store().writePreferencesToXmlFile (file));
    // The list isn't cleared, so whatever the first comparison found would be reported here again.
    compare (*fixture, *juce::parseXML (file), {}, differences);
    EXPECT_EQ (differences.joinIntoString ("\n"), juce::String());

    // Looks up an attribute by the tags that lead to it from the first child of the root. A tag
    // that isn't there ends in a null pointer, so the paths below have to exist in the fixture.
    const auto valueOf = [&] (const char* path, const char* name)
    {
        const auto* element = fixture->getChildElement (0);

        for (const auto& tag : juce::StringArray::fromTokens (path, "/", {}))
            element = element->getChildByName (tag);

        return element->getStringAttribute (name);
    };
    const auto& g = general();
    // The round trip would also succeed if a value were read into the wrong field and written back
    // from there. This table compares the fields themselves with the values in the file.
    const std::tuple<const char*, const char*, juce::String> fields[]
    {
        { "applicationpath/settings", "lastloadpath", carried().settingLastLoadPath },
        { "applicationpath/catalogmanager", "targetpath", g.catalogTargetPath },
        { "general/option/soundAlerts", "userSelectedIDAlertFile", g.userSelectedIDAlertFile },
        { "general/option/soundAlerts", "repeatAlertIntervalInSeconds", juce::String (g.repeatAlertIntervalInSeconds) },
        { "general/ExternalEditorPath", "ExternalEditorPath", g.externalEditorPath },
        { "general/AbkExportDialog", "OutputPath", carried().exportOutputPath },
        { "general/TzFont", "FormatTextOption", juce::String (g.formatTextOption) },
        { "general/AdobePrimierePath", "AdobePrimierePath", g.adobePremierPath },
        { "panels/browser/detail/column", "sort", carried().columnSort },
        { "panels/browser/communityBrowser", "itemsPerPageOption", juce::String (g.itemsPerPageOption) }
    };

    for (const auto& [path, name, value] : fields)
        EXPECT_EQ (valueOf (path, name), value) << path << " " << name;
}

TEST_F (Preferences, DefaultsOfAProductAreCopiesAndStored)
{
    auto item = makeItem ("item");
    item->outputSettings->saveLocation = "/renders";
    store().setDefaultSettingsForProduct (*item);
    // Changes the item after its settings were stored. The store has to go on saying 42, so it
    // can't share them with the item.
    dynamic_cast<TestItemSettings&> (*item->itemSettings).value = 0;

    const auto stored = [&] { return store().getDefaultSettingsForProduct (kSwoopets, *item); };
    EXPECT_EQ (dynamic_cast<TestItemSettings&> (*stored()->itemSettings).value, 42);

    // Nothing is written explicitly before this: setting the defaults must have saved them.
    ASSERT_TRUE (reload (KvUserPreferences::preferenceFile()));
    EXPECT_EQ (dynamic_cast<TestItemSettings&> (*stored()->itemSettings).value, 42);
    EXPECT_EQ (stored()->outputSettings->saveLocation, "/renders");
    EXPECT_EQ (store().getDefaultSettingsForProduct (kTzTraining, *item), nullptr);    // a line without defaults

    // A build with fewer lines passes their settings over, reads on, and leaves them to those that have the lines.
    KvFacadeFactory::deleteInstance();
    KvFacadeFactory::setLines ({ lineWith (kLivewalls) });
    item->productData->productType = kLivewalls;
    ASSERT_TRUE (reload (KvUserPreferences::preferenceFile()));
    // 0 and not 42: the settings of the line that is missing must not end up with the one that is
    // there.
    EXPECT_EQ (dynamic_cast<TestItemSettings&> (*store().getDefaultSettingsForProduct (kLivewalls, *item)->itemSettings).value, 0);

    // This store has no line to read the 42 with, yet its write must leave it in the file, as the
    // last check shows.
    ASSERT_TRUE (store().WritePreferencesToFile());
    KvFacadeFactory::deleteInstance();
    KvFacadeFactory::setLines ({ lineWith (kSwoopets) });
    ASSERT_TRUE (reload (KvUserPreferences::preferenceFile()));
    EXPECT_EQ (dynamic_cast<TestItemSettings&> (*stored()->itemSettings).value, 42);
}

TEST_F (Preferences, ReadForeignAndPartialFiles)
{
    const auto alert = KvUserPreferences::alertSound ("Alert.ogg");
    file.replaceWithText (R"(<other version="9"><PANELS><ProductView CATEGORYMODE="0" unknown="1"/><new><deeper/></new></PANELS>
        <soundAlerts alertOnRenderComplete="1" currentRCAlertFileName="" userSelectedRCAlertFile=""/><wizard type="4"/><hd><canvas resx="1920"/></hd>
        <SelectedSourceResolutionType SelectedSourceResolutionType=""/><AiEditor Name="" Path="/x"/>
        <VegasPath place="/opt/vegas"/><ProductThumProp p="Textures" a="250" b="4" c="0" d="251" e="1" f="1"/>
        <DefaultSettings type="4"><itemSettings value="9"/><outputSettings/><browser TzDView="1"/></DefaultSettings>
        <DefaultSettings/><batch viewtype="2"/></other>)");
    ASSERT_TRUE (reload (file));

    EXPECT_FALSE (general().categoryMode);
    // An empty sound name gives the usual sound, not silence or an empty path.
    EXPECT_EQ (general().userSelectedRCAlertFile, alert);
    EXPECT_EQ (general().currentRCAlertFileName, alert);
    EXPECT_EQ (carried().wizardType, -1);    // stands outside the paths
    EXPECT_EQ (store().getPreferenceData().wizard.hd.canvasResX, "1920");
    // Empty text reads as -1 here; a plain conversion to a number would give 0.
    EXPECT_EQ (general().selectedSourceResolutionType, -1);
    // An editor without a name is left out, even though it has a path.
    EXPECT_TRUE (general().aiEditors.empty());
    EXPECT_EQ (carried().vegasPath, "/opt/vegas");    // these count by their places
    EXPECT_EQ (store().thumbnailView (kTextures).shownSize, 251);
    EXPECT_TRUE (store().thumbnailView (kTextures).iconsOnMouseOver);
    EXPECT_EQ (general().tzdView, 2);        // a product's own element
    EXPECT_EQ (general().batchViewType, 2);
}

TEST_F (Preferences, KeepEditorsOfTheSameName)
{
    // Creates real files, because it matters whether the program of an entry still exists, as the
    // end of the test shows.
    const auto application = [] (const char* path)
    {
        const auto created = test::temporaryFolder().getChildFile (path);
        EXPECT_TRUE (created.create());
        return created.getFullPathName();
    };
    // Without what follows the last dot both are called "paint-2", so the second is entered as
    // "paint-2 (2)".
    const auto first = application ("old/paint-2.8"), second = application ("new/paint-2.10"), pen = application ("pen");
    auto& editors = general().graphicsEditors;
    editors.clear();

    // The first path comes twice and must not get a second entry.
    for (const auto& path : { first, second, pen, first })
        store().SetExternalEditorPath (path);

    EXPECT_EQ (editors, (GeneralPreferences::Editors { { "paint-2", first }, { "paint-2 (2)", second }, { "pen", pen } }));

    // The wanted name belongs to another program that still exists. Renaming must neither push
    // that one out nor lose the renamed entry, so three remain.
    KvUserPreferences::renameEditor (editors, "pen", "paint-2", application ("third/paint-2"));
    EXPECT_EQ (editors.size(), 3u);
    EXPECT_EQ (editors["paint-2"], first);

    // Once the program behind "paint-2" is gone, its name is free and the pen can take it over.
    ASSERT_TRUE (juce::File (first).deleteFile());
    store().SetExternalEditorPath (pen);
    KvUserPreferences::renameEditor (editors, "pen", "paint-2", pen);
    EXPECT_EQ (editors["paint-2"], pen);
}

// They can say that they were written for this home. Those that he chooses later are his own.
TEST_F (Preferences, NameProgramsOfSomebodyElseWhenTheyCameWithHisSettings)
{
    namespace origin = desktop::folderOrigin;
    const auto settings = desktop::Folders::settings();
    const juce::File his ("/home/bob/gimp"), own ("/home/anna/gimp"), shell ("/bin/sh");
    // Names the editor in the settings, writes and reads them, and tells whether it then counts as
    // unknown.
    const auto load = [&] (const juce::File& editor)
    {
        general().aiEditors = { { "GIMP", editor.getFullPathName() } };
        EXPECT_TRUE (store().writePreferencesToXmlFile (file) && reload (file));
        return desktop::programsInSettings::isUnknown (editor);
    };
    EXPECT_FALSE (load (own));
    ASSERT_TRUE (origin::note (settings, origin::fromElsewhere));
    general().externalEditorPath = shell.getFullPathName();
    EXPECT_TRUE (load (his));
    EXPECT_TRUE (desktop::programsInSettings::isUnknown (shell));    // it would run the picture
    EXPECT_FALSE (load (own));
    general().externalEditorPath.clear();
    // The note lies on the disk and not in the store, so the fixture wouldn't remove it for the
    // tests that follow.
    EXPECT_TRUE (settings.getChildFile ("Origin.txt").deleteFile());
}

TEST_F (Preferences, HistoriesKeepTheirEntries)
{
    const auto folder = test::temporaryFolder();
    // The comma shows whether the stored history is taken apart at the wrong place.
    const auto odd = folder.getChildFile ("Renders, May").getFullPathName();
    ASSERT_TRUE (juce::File (odd).createDirectory());

    for (const auto& path : { juce::String ("/a"), juce::String ("/b"), odd, juce::String(), juce::String ("/B"), juce::String ("/c") })
        store().setDefaultOutputLocation (path);

    EXPECT_EQ (store().getDefaultOutputLocation(), "/c");
    ASSERT_TRUE (store().writePreferencesToXmlFile (file));
    ASSERT_TRUE (reload (file));
    // Three of the six remain: the empty path isn't entered, "/B" counts as the "/b" that is
    // already there, and "/a", the oldest, has made room.
    EXPECT_EQ (store().getOutputLocationHistory(), juce::StringArray ("/b", odd, "/c"));

    EXPECT_EQ (store().getSearchHistory(), juce::StringArray ("Clear search history"));
}

TEST_F (Preferences, ADamagedFileGivesWayToWhatWasWrittenLast)
{
    general().designedBy = "Anna";
    ASSERT_TRUE (store().writePreferencesToXmlFile (file));
    // The first 2000 characters only, so the root element is never closed.
    const auto half = file.loadFileAsString().substring (0, 2000);

    // Three times, because the good copy must survive its own use: a damaged file must not replace
    // it on the way.
    for (const auto& text : { half, juce::String(), half })
    {
        // With nullptr the line ends stay as they are, so the text kept below can be compared
        // exactly.
        file.replaceWithText (text, false, false, nullptr);
        EXPECT_TRUE (reload (file));
        EXPECT_EQ (general().designedBy, "Anna");
    }

    const auto kept = file.getParentDirectory().findChildFiles (juce::File::findFiles, false, "*damaged*");
    // Each damaged file is kept under a name of its own, also the empty one and the second half,
    // which equals the first.
    ASSERT_EQ (kept.size(), 3);
    EXPECT_TRUE (std::any_of (kept.begin(), kept.end(), [&] (const juce::File& f) { return f.loadFileAsString() == half; }));
}

// Runs in a process of its own that may write no more than a part of the file: the system ends it in the middle.
TEST_F (Preferences, DISABLED_WriteUntilTheEnd)
{
    // An ignored signal is inherited by a new program; the write would then merely fail, and the
    // process would live on.
    std::signal (SIGXFSZ, SIG_DFL);
    // 400,000 characters, more than the limit that the next test sets.
    general().designedBy = juce::String::repeatedString ("new ", 100000);
    store().writePreferencesToXmlFile (juce::SystemStats::getEnvironmentVariable ("PREFERENCES_TO_WRITE", {}));
}

TEST_F (Preferences, SurviveACrashWhileTheyAreWritten)
{
    general().designedBy = "before";
    ASSERT_TRUE (store().writePreferencesToXmlFile (file));

    juce::ChildProcess writer;
    // The limit of 256 blocks is 128 or 256 KiB, depending on the shell, and stays in force after
    // exec. As exec replaces the shell, the process waited for is the test program itself, which
    // runs just the one test that is otherwise disabled.
    ASSERT_TRUE (writer.start (juce::StringArray ("/bin/sh", "-c",
                                                  "ulimit -f 256; PREFERENCES_TO_WRITE='" + file.getFullPathName() + "' exec '"
                                + juce::File::getSpecialLocation (juce::File::currentExecutableFile).getFullPathName()
                                + "' --gtest_also_run_disabled_tests --gtest_filter=Preferences.DISABLED_WriteUntilTheEnd")));
    ASSERT_TRUE (writer.waitForProcessToFinish (600000));
    const auto output = writer.readAllProcessOutput();
    EXPECT_TRUE (output.contains ("[ RUN ") && ! output.contains ("[  PASSED")) << output;    // it did die while it wrote

    // The writer died halfway, so the old preferences must still be there in full.
    ASSERT_TRUE (reload (file));
    EXPECT_EQ (general().designedBy, "before");
}
