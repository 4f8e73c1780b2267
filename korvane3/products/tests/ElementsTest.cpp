/*
 * Checks two items of one product, a clip and a photo, which share one settings class but differ
 * in their defaults, in their output formats and in what they take over from other items. The
 * fixture chooses a category, fetches the list and gives each item its settings, so a test can
 * start from clip() or photo() at once. The choice is held by a single shared model, not by the
 * fixture, so it would outlast the test if the destructor did not drop it.
 */
#include "LineRoad.h"
#include <korvane3/data/tests/StoredSettings.h>
#include <korvane3/products/elements/Cutbench.h>
#include <korvane3/products/elements/CutbenchPro.h>
#include <korvane3/products/transitions/Slidewisps.h>
#include <kit/ProductNumbers.h>

namespace
{
    struct EditingElements : LineRoad
    {
        EditingElements()
        {
            KvDataModel::getInstance()->choose ({ .category = "Sets", .folder = "Starlight" });
            items = list (facade, "Cutbench Demo", "3");

            for (auto* item : *items)
                addSettings (facade, *item);
        }

        ~EditingElements() override    { KvDataModel::getInstance()->forgetChoice(); }

        // The cast is to a reference, so an item with settings of another class ends the test with
        // std::bad_cast and no caller has to look for null.
        static KvCbkSettings& settingsOf (KvBatchItemDS& item)    { return dynamic_cast<KvCbkSettings&> (*item.itemSettings); }

        // Initialised before the constructor's body, which already uses it. The list below is
        // still null at that point, so clip() and photo() may be called only after the body has
        // filled it.
        KvFacade& facade = facadeOf (kCutbench);
        std::unique_ptr<KvBatchItems> items;
        KvBatchItemDS& clip()     { return *items->getFirst(); }
        KvBatchItemDS& photo()    { return *items->getLast(); }
    };
}

TEST_F (EditingElements, OfEachKindHaveTheirOwnDefaults)
{
    EXPECT_EQ (settingsOf (clip()).composition->height, 480);
    EXPECT_EQ (settingsOf (photo()).composition->height, 600);
    EXPECT_EQ (photo().outputSettings->outputFormat, kFormatPng);

    // The user's choices for clips become the defaults of those in SD.
    ItemProductSettings defaults { kCutbench, facade.getDefaultItemSettingsForUserPrefs(), facade.getDefaultOutputSettingsForUserPrefs(),
                                   facade.getDefaultAdditionalSettingsForUserPrefs() };
    // The defaults were fetched before these two changes, so the 1000 and the TIFF can reach them
    // only through updateAdditionalDefaultSettings().
    settingsOf (clip()).composition->width = 1000;
    dynamic_cast<KvVideoOutputSettings&> (*clip().outputSettings).setFormat (kFormatTiff);
    facade.updateAdditionalDefaultSettings (defaults, clip());

    juce::XmlElement stored ("DefaultSettings");
    EXPECT_TRUE (facade.writeAdditionalSettingsForUserPref (*stored.createNewChildElement ("AdditionalSettings"),
                                                            *defaults.additionalSettings));
    EXPECT_NE (stored.getChildByName ("AdditionalSettings")->getChildByName ("PhotoObjects"), nullptr);
    clip().outputSettings->writePrefernceOutputXml (stored);
    // Both kinds are read into the same defaults object, and each call replaces what the one
    // before left there. That is why the width of 1000 is checked straight after the clip's turn,
    // before the photo's.
    const auto outputOf = [&] (KvBatchItemDS& item)
    {
        defaults.additionalSettings = facade.getAdditionalSettingForUserPrefs (stored);
        facade.prepareDefaultSettingsForUse (defaults, item);
        return defaults.outputSettings->outputFormat;
    };
    EXPECT_EQ (outputOf (clip()), kFormatTiff);
    EXPECT_EQ (dynamic_cast<KvCbkSettings&> (*defaults.itemSettings).composition->width, 1000);
    EXPECT_EQ (outputOf (photo()), kFormatPng);

    // Older files have one output for all, which may be a movie.
    for (auto* kind : stored.getChildByName ("AdditionalSettings")->getChildIterator())
        kind->deleteAllChildElementsWithTagName ("outputSettings");

    // The loop took the output away from each kind; now the common one is replaced by the facade's
    // default. The clip falls back on it and gets QuickTime, while the photo stays with PNG, as a
    // movie format cannot serve a picture.
    stored.deleteAllChildElementsWithTagName ("outputSettings");
    facade.getDefaultOutputSettingsForUserPrefs()->writePrefernceOutputXml (stored);
    EXPECT_EQ (outputOf (clip()), kFormatQuickTime);
    EXPECT_EQ (outputOf (photo()), kFormatPng);
}

TEST_F (EditingElements, ThatArePhotosAreShownWithoutTheWeb)
{
    // The address is used as a plain path on the disk, so a web address could not be loaded here.
    const juce::File shown (facade.previewAddress (photo()));
    EXPECT_TRUE (juce::ImageFileFormat::loadFrom (shown).isValid());
    EXPECT_EQ (facade.previewAddress (clip()), "");
}

// Once they were kept as transitions.
TEST_F (EditingElements, ReadTheirOldestFilesOfSettings)
{
    // Settings of kSlidewisps are read into an item of kCutbench. The 640 below shows that their
    // values arrive, beyond the mere success of the call.
    EXPECT_TRUE (loadOldSettings (*clip().itemSettings, kSlidewisps, kCutbench));
    EXPECT_EQ (settingsOf (clip()).composition->width, 640);
}

TEST_F (EditingElements, TakeNothingFromAnotherKind)
{
    const auto file = test::temporaryFolder().getChildFile ("Clip.k3s");
    ASSERT_TRUE (test::writeSettingsFile (clip(), file));

    for (auto* item : { &clip(), &photo() })
    {
        // Opened anew for each item, because the first reading moves the position of the stream.
        juce::FileInputStream in (file);
        juce::String message;
        EXPECT_EQ (item->itemSettings->readSettingsFromFile (in, message, false, kCutbench), item == &clip());
        EXPECT_EQ (message, item == &clip() ? "" : "You cannot load Sets onto Sets. The file has the settings of a film, and this is a picture.");
    }

    // The photo has 1 here. If applySettingsToAll() let a clip's values through, it would turn
    // into 3.
    settingsOf (clip()).flipType = 3;
    photo().itemSettings->applySettingsToAll (clip(), photo());
    EXPECT_EQ (settingsOf (photo()).flipType, 1);

    // What is pasted leaves a photo in shape.
    *photo().itemSettings = *clip().itemSettings;
    // Assignment does cross the kinds, unlike applySettingsToAll(): the height goes from the
    // photo's 600 to the clip's 480.
    EXPECT_EQ (settingsOf (photo()).composition->height, 480);
    EXPECT_EQ (settingsOf (photo()).composition->pixelAspect, 1);
    // The loop below expects 1 for the photo, whatever the assignment brought along from the
    // clip's 3.
    settingsOf (photo()).flipType = 1;

    // Of a transition a clip takes what it has too.
    auto& transitions = facadeOf (kSlidewisps);
    KvDataModel::getInstance()->choose ({ .category = "SD" });
    const auto listed = list (transitions, "Slidewisps Demo", "1");
    auto& transition = *listed->getFirst();
    addSettings (transitions, transition);
    dynamic_cast<KvVideoItemSettings&> (*transition.itemSettings).flipType = 2;

    // The clip goes from 3 to the transition's 2, while the photo keeps its 1.
    for (auto* item : { &clip(), &photo() })
    {
        item->itemSettings->applySettingsToAll (transition, *item);
        EXPECT_EQ (settingsOf (*item).flipType, item == &clip() ? 2 : 1);
    }
}

TEST_F (EditingElements, BecomeTransitions)
{
    auto& settings = settingsOf (clip());
    settings.composition->width = 1280;
    settings.renderTrackMatte = true;
    // The copy is null when the settings have no form for the product asked for, as with
    // kKinetiles below, so the result has to be tested wherever the product can vary.
    const auto made = settings.createCopyForCBK (kSlidewisps);
    auto& transition = dynamic_cast<KvSlidewispsSettings&> (*made);
    EXPECT_EQ (transition.composition->width, 1280);
    EXPECT_TRUE (transition.renderTrackMatte && transition.composition->GetAudioLayerAt (0)->visible);
    EXPECT_EQ (settings.createCopyForCBK (kKinetiles), nullptr);

    dynamic_cast<KvVideoOutputSettings&> (*clip().outputSettings).SetTrackOptions (kSoundSeparate);
    const auto output = clip().outputSettings->createCopyForCBK (kSlidewisps);
    EXPECT_EQ (dynamic_cast<KvSlidewispsItemOutputSettings&> (*output).getTrackOptions(), kSoundSeparate);
}

TEST_F (EditingElements, AreRenderedOnBlack)
{
    auto& composition = *settingsOf (clip()).composition;
    // JPEG has no transparency, so the background ends up in the pixels. A brightness below 0.1
    // near the corner shows that the renderer used black and not this white.
    composition.bgColor = juce::Colours::white;    // as it was looked at
    composition.GetAudioLayerAt (0)->visible = false;
    dynamic_cast<KvVideoOutputSettings&> (*clip().outputSettings).setFormat (kFormatJpeg);
    ASSERT_EQ (render (facade, clip(), discOf (clip())), "done");

    const auto frames = juce::File (facade.getItemRenderer()->GetOutputFilePath()).findChildFiles (juce::File::findFiles, false, "*.jpg");
    ASSERT_EQ (frames.size(), 30);
    EXPECT_LT (juce::ImageFileFormat::loadFrom (frames[0]).getPixelAt (2, 2).getBrightness(), 0.1f);
}

TEST_F (EditingElements, OfABundleOfferTheirSoundBesideAPreviewOnly)
{
    KvCbkProProductData data (kCutbenchPro);
    data.productType = kCutbenchPro;
    data.contentCategory = "KTL";
    data.sounds.add (std::make_unique<KvCbkProProductData> (kNoisewell));
    // The switch exists in both categories and only its dimming follows contentCategory, so its
    // presence is asserted once, before the first element is read.
    ASSERT_EQ (data.getSwitches ("Noisewell").size(), 1u);
    EXPECT_TRUE (data.getSwitches ("Noisewell")[0].isDimmed);

    data.contentCategory = "Cbk";
    EXPECT_FALSE (data.getSwitches ("Noisewell")[0].isDimmed);
}
