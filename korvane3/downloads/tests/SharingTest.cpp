/*
 * Tests how presets travel between customers: one uploads a font or blend to a local server,
 * another finds it in a community browser, and what he downloads is filed in his library together
 * with its textures. The fixture gives each test a texture folder of its own, and makeFont()
 * builds a font filled with a texture from it and leaves both ids behind. Changing the folder and
 * signing in as somebody else plays the second customer's machine. Transfers end after the call
 * that starts them, so the tests poll with until() for a state, message or file. Some tests load
 * comment pages whose scripts hang or go on running.
 */
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/downloads/community/CommentsPage.h>
#include <korvane3/downloads/community/CustomerAccount.h>
#include <korvane3/downloads/community/PresetSharing.h>
#include <korvane3/presets/LYPresetData.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/ProgramFolders.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>
#include <motionstage/packages/TexturePackage.h>
#include <motionstage/scene/Project.h>
#include <qffcodec/PackageWriter.h>
#include <toolkit/ReadPages.h>
#include <typeshelf/browser/CommunityBrowsers.h>
#include <testkit/Dialogs.h>
#include <typeshelf/forms/CommunityForms.h>
#include <typeshelf/tests/Servers.h>

using juce::File;
using juce::String;
using test::ModalAnswers;
using namespace PresetUtilities;

namespace
{
    struct Sharing : WithServers<TestCatalog>
    {
        Sharing()              { useAnotherLibrary(); }
        // Runs before the base class ends its servers, which the browsers may still be talking to.
        ~Sharing() override    { deleteCommunityBrowsers(); }

        // Points the program at a new, empty texture folder, so textures found until then are
        // unknown afterwards, as on another customer's machine.
        static void useAnotherLibrary()
        {
            Utilities::WritePathsToPreferences (Utilities::kTexturePath, test::temporaryFolder().getFullPathName());
        }

        // What he is asked before textures of his own go along.
        static void expectMessageAfterConsent (const String& message, const std::function<void()>& action)
        {
            bool wasSaid = false;
            // The answers are used in this order: first the question about his textures, then the
            // message. They have to stay in scope until the message comes, which can be after
            // action() has returned.
            const ModalAnswers answers ({ ModalAnswers::click ("OK"), says (message, &wasSaid) });
            action();
            EXPECT_TRUE (until ([&] { return wasSaid; }));
        }

        // A font whose letters are filled with a texture of the user's own.
        File makeFont()
        {
            // Sets textureId and fontId as a side effect, so a test must call this before it uses
            // either. Orange is 255, 165, 0, so a red value above 240 shows later that the picture
            // itself has arrived.
            juce::Image picture (juce::Image::RGB, 32, 32, false);
            picture.clear (picture.getBounds(), juce::Colours::orange);
            const auto texture = TextureExporter::addToLibrary (EffectSaveInfo::of (test::savePicture (picture, "shared-texture")),
                                                                K4LibraryManager::textures());
            textureId = TextureImporter (texture).GetUniqueIdForTzX();

            Composition look (1);
            auto* layer = look.AddLayer (sources.front()->id, Layer::plainLayer);
            layer->AddEffect (Effect::getEffectByName ("CG_ImageFillEffect"));
            LibraryFills::choose (*Fill::of (layer->GetEffectAt (0)), texture);

            PackageWriter writer;
            writer.info.setAttribute ("presetName", "Ember");
            writer.addDocument (gPresetXmlName, *LYPresetData().GetPresetXml ({ .composition = &look, .sources = &sources }));
            fontId = writer.getUniqueId();
            EXPECT_TRUE (writer.write (folder.getChildFile ("Ember.tzfont")));
            return folder.getChildFile ("Ember.tzfont");
        }

        std::vector<Source*> sources { Project::GetInstance().AddSource (SOURCE_TYPE::glyphText) };
        String textureId, fontId;
    };
}

TEST_F (Sharing, APresetReachesAnotherCustomerWithItsTexture)
{
    const auto font = makeFont(), agreement = folder.getChildFile ("terms.txt");
    agreement.replaceWithText ("Be kind.");
    LYPresetData edited;
    edited.name = "Ember";
    {
        // Two dialogs, answered in turn: the upload form, and the terms that its button opens over
        // it.
        const ModalAnswers answers ({ [&] (juce::Component& form)
        {
            EXPECT_FALSE (named<juce::Button> (form, "Upload").isEnabled());
            named<juce::TextEditor> (form, "presetcontents").setText ("Embers & Ash");
            test::picture (form, "upload");

            // The present handler is copied before it is replaced. The new one runs it first, and
            // it returns once the terms are closed, so Upload is clicked only after the consent
            // that enables it.
            named<juce::Button> (form, "View Agreement").onClick = [&form, view = named<juce::Button> (form, "View Agreement").onClick]
            {
                view();
                ModalAnswers::click ("Upload") (form);
            };

            ModalAnswers::click ("View Agreement") (form);
        },
        [] (juce::Component& terms)
        {
            EXPECT_EQ (test::find<juce::TextEditor> (terms)->getText(), "Be kind.");
            test::find<juce::ToggleButton> (terms)->setToggleState (true, juce::dontSendNotification);
            ModalAnswers::click ("Close") (terms);
        } });
        ASSERT_TRUE (RUiAlertWindowManager::ShowUploadPresetDialog ("Upload", edited.name, edited.description, edited.keywords, agreement));
    }

    // edited has the name typed into the form by now. Embers & Ash is what the service must show,
    // not the Ember that is in the file.
    const auto upload = [&] { return UploadFont (font, getCommunityProductId ("V012 Brushes"), {}, &edited); };
    EXPECT_FALSE (upload());
    signIn ("ann@example.org");
    EXPECT_FALSE (UploadFont (agreement, "TzFonts_012", {}, nullptr));

    {
        // Declining is no error: the call returns true, and only the state tells that nothing went
        // up.
        const ModalAnswers answers ({ test::saying ("shared-texture", "Cancel") });
        EXPECT_TRUE (upload());
        EXPECT_EQ (getUploadState (fontId), UploadState::notUploaded) << "he keeps his texture to himself";
        EXPECT_EQ (TextureImporter (font).getInfo().getChildByName ("PARENTINFO"), nullptr) << "and its name, when he makes others from it";
    }

    // The call returns true here too, as the failure is only told by the message that follows. The
    // state is notUploaded again afterwards, so he can try once more.
    servers.setDown (true);
    expectMessageAfterConsent ("Failed to upload file : Embers & Ash", [&] { EXPECT_TRUE (upload()); });
    EXPECT_EQ (getUploadState (fontId), UploadState::notUploaded);

    servers.setDown (false);
    {
        const ModalAnswers answers ({ ModalAnswers::click ("OK") });
        EXPECT_TRUE (upload());
    }
    // Checked without waiting, so the call itself must have set this state and not the answer of
    // the service.
    EXPECT_EQ (getUploadState (fontId), UploadState::uploading);
    ASSERT_TRUE (until ([&] { return getUploadState (fontId) == UploadState::uploaded; }));
    EXPECT_EQ (servers.community.findPreset (fontId)->productId, "TzFonts_012");
    // The font's entry names its texture as a child, which is how the other customer's browser can
    // learn what else to fetch.
    EXPECT_EQ (servers.community.findPreset (fontId)->children, textureId);
    expectMessageAfterConsent ("The file is already uploaded.", upload);    // he may have taken back what he shared then

    for (const auto& id : { fontId, textureId })    // nothing of this machine goes along
        EXPECT_EQ (servers.community.findPreset (id)->bytes.find (folder.getParentDirectory().getFullPathName().toStdString()),
                   std::string::npos) << id;

    useAnotherLibrary();
    signIn ("bob@example.org");
    auto& browser = openCommunityFonts ("V012 Brushes");
    ASSERT_TRUE (until ([&] { return browser.find (fontId) != nullptr; }));
    EXPECT_EQ (browser.find (fontId)->presetName, "Embers & Ash");
    EXPECT_EQ (K4LibraryManager::textures().GetFileWithUniqueId (textureId), "");

    browser.DownloadFont (fontId);
    ASSERT_TRUE (until ([&] { return browser.getState (*browser.find (fontId)) == BaseController::State::downloaded; }));
    EXPECT_EQ (NewKorvaneDB::GetPresetInfo ({ fontId })[fontId]["type1"], "Downloaded");

    LYPresetData read;
    PresetParts parts { .sources = &sources };
    read.LoadPresetXml (TextureImporter (presetFolderOf ("V012 Brushes").getSiblingFile ("Downloaded").getChildFile (fontId + ".tzfont"))
                            .getDocument (gPresetXmlName)
                            .get(),
                        parts);
    ASSERT_NE (parts.composition, nullptr);
    // Must follow LoadPresetXml, which makes the composition whose fills are pointed at the files
    // of this library here.
    read.SetTzXPathForEffects (parts);
    const auto fill = *Fill::of (parts.composition->GetLayerAt (0)->GetEffectAt (0));
    EXPECT_EQ (fill.getFile().getParentDirectory(), K4LibraryManager::textures().getFolder().getChildFile ("Downloaded"));
    EXPECT_GT (LibraryFills::thumbnailOf (fill).getPixelAt (10, 10).getRed(), 240);
    Project::GetInstance().DeleteComposition (parts.composition);

    // Whoever shares another texture can give it the id of this one.
    EXPECT_TRUE (browser.downloads.isInstalled (textureId.toUpperCase(), false)
                  && browser.downloads.isInstalled (textureId.toLowerCase(), false));
    const File texture (K4LibraryManager::textures().GetFileWithUniqueId (textureId));
    const auto other = texture.getSiblingFile ("Other.tzTexture"), trash = File::getSpecialLocation (File::userHomeDirectory)
                                                                                .getChildFile (".local/share/Trash");
    // The copy keeps the id and differs only in its added bytes, so it passes for another texture
    // with the same id.
    ASSERT_TRUE (texture.copyFileTo (other) && other.appendText ("another"));
    const auto size = texture.getSize();
    // The trash must be gone beforehand, as its absence below shows that the rejected package was
    // deleted outright and not moved there.
    trash.deleteRecursively();    // of other tests
    browser.onPresetDownloaded (other, false);
    EXPECT_TRUE (texture.getSize() == size && ! other.exists() && ! trash.exists());

    TzCommentsComp comments;
    // A file address leaves the loading page up, yet the preset's id is kept, and a comment can
    // still be posted to it below.
    comments.LoadUrl ("file:///etc/passwd", fontId);
    EXPECT_TRUE (comments.getAddress().endsWith ("loading.html"));

    const ModalAnswers answers ({ [] (juce::Component& form)
    {
        named<juce::TextEditor> (form, "Comments").setText ("Warm");
        ModalAnswers::click ("Post Comment") (form);
    } });
    test::find<juce::Button> (comments)->onClick();
    EXPECT_TRUE (until ([&] { return servers.community.findPreset (fontId)->comments.contains ("Warm"); }));
}

TEST_F (Sharing, WhatAColleaguesLibraryDoesntTakeComesToTheUsersOwn)
{
    const auto library = folder.getChildFile ("Team/Textures"), blends = library.getSiblingFile ("Grainblend");
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, library.getFullPathName());

    // A plain file holds the name Downloaded, so no folder of that name can be made here, whatever
    // rights the tests run with.
    for (const auto& place : { library, blends })
        ASSERT_TRUE (place.getChildFile ("Standard").createDirectory()
                      && place.getChildFile ("Downloaded").create());    // as closed to him as a folder that only a colleague can write to

    // Puts a small package into the service as the second customer's and returns its id. A
    // texture's id given here makes it a child of the preset, so that the font below brings its
    // texture with it.
    const auto share = [&] (const String& product, const char* kind, const String& texture = {})
    {
        PackageWriter writer;
        juce::MemoryBlock bytes;
        const auto file = folder.getChildFile ("packed");
        writer.addDocument (gPresetXmlName, juce::XmlElement ("PRESET"));
        EXPECT_TRUE (writer.write (file) && file.loadFileAsData (bytes) && file.deleteFile());
        servers.community.addPreset ({ writer.getUniqueId(), "Slate", product, kind, { bytes.begin(), bytes.end() }, "bob@example.org",
                                       texture });
        return writer.getUniqueId();
    };
    const auto fontVolume = "V012 Brushes";
    const auto blend = share ("Mix", "tzGrainblend"), texture = share ("Texture", "tzTexture"),
        font = share (getCommunityProductId (fontVolume), "tzfont", texture);
    signIn ("ann@example.org");

    const auto comes = [] (BaseController& browser, const String& id)
    {
        if (! until ([&] { return browser.find (id) != nullptr; }))
            return false;

        browser.DownloadFont (id);
        return until ([&] { return browser.getState (*browser.find (id)) == BaseController::State::downloaded; });
    };
    EXPECT_TRUE (comes (openCommunityMix ("Mix"), blend));
    EXPECT_TRUE (comes (openCommunityFonts (fontVolume), font));

    // additionsTo() names the user's own folder that goes with a shared one. The blend is filed
    // there, and a search of the shared folder finds it too.
    EXPECT_EQ (findPackages (blends, ".tzGrainblend", true),
               std::vector { additionsTo (blends).getChildFile ("Downloaded/" + blend + ".tzGrainblend") });
    EXPECT_TRUE (File (K4LibraryManager::textures().GetFileWithUniqueId (texture)).isAChildOf (additionsTo (library)));

    for (const auto& place : { library, blends })
        additionsTo (place).deleteRecursively();
}

// As another member of a shared library could do it, after the program has listed what is there.
TEST_F (Sharing, WhatTookTheTexturesPlaceMeanwhileIsNotGivenAway)
{
    const auto font = makeFont(), key = folder.getChildFile ("private key");
    const File texture (K4LibraryManager::textures().GetFileWithUniqueId (textureId));
    // The link can only be made once the texture is deleted, as false forbids overwriting. The
    // library still has this path under the texture's id.
    ASSERT_TRUE (key.replaceWithText ("secret") && texture.deleteFile() && key.createSymbolicLink (texture, false));

    signIn ("ann@example.org");
    // The font, which is sound in itself, must not go up either when its texture can't.
    expectMessageAfterConsent ("Failed to upload file : Ember", [&] { EXPECT_TRUE (UploadFont (font, "TzFonts_012", {}, nullptr)); });
    EXPECT_FALSE (servers.community.findPreset (textureId) || servers.community.findPreset (fontId));
}

// It can have gigabytes.
TEST_F (Sharing, TheWindowGoesOnWhileAPresetIsReadThatHasArrived)
{
    CustomerAccount::start();    // which files what nobody waits for
    const juce::ScopeGuard end { [] { CustomerAccount::end(); } };
    juce::MemoryBlock font;
    makeFont().loadFileAsData (font);
    servers.community.addPreset ({ fontId, "Ember", getCommunityProductId ("V012 Brushes"), "tzfont", { font.begin(), font.end() },
                                   "ann@example.org" });
    signIn ("bob@example.org");
    auto& browser = openCommunityFonts ("V012 Brushes");
    ASSERT_TRUE (until ([&] { return browser.find (fontId) != nullptr; }));

    // Wraps the check that a download has to pass. A round needs the message thread to answer:
    // were the check run on that thread, the first wait would last its 20 seconds and fail, and
    // the font would not count as downloaded. After 50 rounds the real check still decides.
    browser.downloads.isSound = [isSound = browser.downloads.isSound] (auto& file, auto& id)
    {
        for (int i = 0; i < 50; ++i)
        {
            // Shared with the callback, which may run after the wait has given up and this scope
            // is gone.
            const auto isHandled = std::make_shared<juce::WaitableEvent>();
            juce::MessageManager::callAsync ([=] { isHandled->signal(); });

            if (! isHandled->wait (20000))
                return false;
        }

        return isSound (file, id);
    };
    const ModalAnswers none ({});
    browser.DownloadFont (fontId);
    EXPECT_TRUE (until ([&] { return browser.getState (*browser.find (fontId)) == BaseController::State::downloaded; }));
}

TEST_F (Sharing, WhatComesAfterARestartIsFiledToo)
{
    const auto place = presetFolderOf ("V012 Brushes").getSiblingFile ("Downloaded");
    const auto font = place.getChildFile ("Ember.tzfont"), arrived = place.getChildFile ("Ember.tzfont.zip"),
        damaged = place.getChildFile ("Ash.tzfont.zip");
    place.createDirectory();
    // The font is moved, so only the arrival ending in .zip is there, and its folder has to exist
    // before. The damaged one holds the start of a web page instead of a package.
    ASSERT_TRUE (makeFont().moveFileTo (arrived) && damaged.replaceWithText ("<html>"));

    ServiceWorker reader;

    // The damaged one goes first, so the good one is only filed if the reader goes on after it.
    for (auto& file : { damaged, arrived })
        takeLateArrival (file, servers.address (file.getFileName()), reader);

    EXPECT_TRUE (until ([&] { return font.existsAsFile() && ! arrived.exists(); }));
    EXPECT_EQ (NewKorvaneDB::GetPresetInfo ({ fontId })[fontId]["type1"], "Downloaded");
    EXPECT_FALSE (place.getChildFile ("Ash.tzfont").exists());
}

TEST_F (Sharing, WhatWasStillReadWhenTheProgramEndedIsFiledAtItsNextStart)
{
    const auto place = presetFolderOf ("V012 Brushes").getSiblingFile ("Downloaded");
    const auto font = place.getChildFile ("Ember.tzfont"), arrived = place.getChildFile ("Ember.tzfont.zip");
    juce::MemoryBlock bytes;
    makeFont().loadFileAsData (bytes);
    servers.serve ("/presets/Ember.tzfont.zip", { bytes.begin(), bytes.end() });
    // CustomerAccount::start() has not been called yet, so the package stays as it arrived, ending
    // in .zip, with nobody to file it.
    DQConnection::GetInstance().SendForceMessage ("Ember", servers.address ("/presets/Ember.tzfont.zip"), place);
    ASSERT_TRUE (until ([] { return DQConnection::GetInstance().getDownloaded().size() == 1; }) && arrived.existsAsFile());

    // Ends the connection as leaving the program does. Whatever files the package after start()
    // can't rely on the memory of the old object.
    DQConnection::DeleteInstance();
    CustomerAccount::start();
    const juce::ScopeGuard end { [] { CustomerAccount::end(); } };
    signIn ("bob@example.org");
    EXPECT_TRUE (until ([&] { return font.existsAsFile() && ! arrived.exists(); }));
    EXPECT_EQ (NewKorvaneDB::GetPresetInfo ({ fontId })[fontId]["type1"], "Downloaded");
}

// Whoever shares a texture can exchange it.
TEST_F (Sharing, ATextureThatIsFetchedAgainComesBesideThatOfSavedTexts)
{
    juce::MemoryBlock font;
    makeFont().loadFileAsData (font);
    useAnotherLibrary();
    servers.community.addPreset ({ fontId, "Ember", getCommunityProductId ("V012 Brushes"), "tzfont", { font.begin(), font.end() },
                                   "ann@example.org", textureId });
    // Has no bytes of its own, since fetch() serves the package for this id under its address.
    servers.community.addPreset ({ textureId, "Oak", "Texture", "tzTexture", {}, "ann@example.org" });
    signIn ("bob@example.org");
    auto& browser = openCommunityFonts ("V012 Brushes");
    ASSERT_TRUE (until ([&] { return browser.find (fontId) != nullptr; }));

    bool hasFont = false;
    // Called for the texture and for the font. hasFont follows the latest of them, so the wait in
    // fetch() ends when the font is filed, which relies on the texture coming before it.
    browser.onPresetDownloaded = [&, file = browser.onPresetDownloaded] (auto& package, bool isRepeated)
    {
        hasFont = package.hasFileExtension ("tzfont");
        file (package, isRepeated);
    };
    const auto fetch = [&] (juce::Colour colour)
    {
        juce::Image picture (juce::Image::RGB, 32, 32, false);
        picture.clear (picture.getBounds(), colour);
        PackageWriter package (textureId);
        juce::MemoryBlock bytes;
        const auto file = folder.getChildFile ("packed");
        EXPECT_TRUE (TexturePackage { .displayName = "Oak" }.fill (package, test::savePicture (picture, "oak")) && package.write (file)
                      && file.loadFileAsData (bytes));
        servers.serve ("/presets/" + textureId + ".tzTexture.zip", { bytes.begin(), bytes.end() });
        hasFont = false;
        browser.DownloadFont (fontId, true);
        EXPECT_TRUE (until ([&] { return hasFont; }));
    };
    const auto colourOf = [] (const Fill& fill) { return LibraryFills::thumbnailOf (fill).getPixelAt (10, 10); };
    const auto fetched = presetFolderOf ("V012 Brushes").getSiblingFile ("Downloaded").getChildFile (fontId + ".tzfont"),
               ofRed = fetched.getSiblingFile ("Red.tzfont"), ofBlue = fetched.getSiblingFile ("Blue.tzfont");
    // Reads a font as the program would and gives the colour its fill shows. This depends on the
    // font file as well as on the texture's id, since several textures share that id here.
    const auto colourOfFont = [&] (const File& file)
    {
        const LookOfOthers reading (file);
        LYPresetData read;
        PresetParts parts { .sources = &sources };
        read.LoadPresetXml (TextureImporter (file).getDocument (gPresetXmlName).get(), parts);
        read.SetTzXPathForEffects (parts);
        const auto colour = colourOf (*Fill::of (parts.composition->GetLayerAt (0)->GetEffectAt (0)));
        Project::GetInstance().DeleteComposition (parts.composition);
        return colour;
    };
    const auto isRed = [] (juce::Colour colour) { return colour.getRed() > 200 && colour.getBlue() < 50; };
    const auto isBlue = [] (juce::Colour colour) { return colour.getBlue() > 200 && colour.getRed() < 50; };

    fetch (juce::Colours::red);
    EXPECT_TRUE (isRed (colourOfFont (fetched)) && fetched.copyFileTo (ofRed));
    const File texture (K4LibraryManager::textures().GetFileWithUniqueId (textureId));
    ImageFillEffect open, reopened;
    juce::XmlElement saved ("Text");
    LibraryFills::choose (*Fill::of (&open), texture);
    // Writes into saved which texture the fill uses, as a saved text does. The loop reads it back
    // into another effect, which must find the red one though the blue one has the same id.
    LibraryFills::note (*Fill::of (&open), saved);

    // The first round puts blue beside red, which makes 2 textures. The second brings the same
    // blue again and must leave it at 2.
    for (int i = 0; i < 2; ++i)
    {
        fetch (juce::Colours::blue);
        EXPECT_TRUE (isBlue (colourOfFont (fetched)));
        LibraryFills::pointAtNoted (*Fill::of (&reopened), saved);
        EXPECT_TRUE (isRed (colourOf (*Fill::of (&open))) && isRed (colourOf (*Fill::of (&reopened))));
        EXPECT_EQ (K4LibraryManager::textures().GetTotalNoOfItems(), 2);

        // So do looks that came with one of them.
        EXPECT_TRUE (i > 0 || fetched.copyFileTo (ofBlue));
        // ofBlue is copied in the first round only, so the second one tests a font from before the
        // latest fetch.
        EXPECT_TRUE (isRed (colourOfFont (ofRed)) && isBlue (colourOfFont (ofBlue)));
    }

    // Red after blue counts as a change again, so a third texture is added although the first one
    // is red too.
    fetch (juce::Colours::red);
    EXPECT_TRUE (isRed (colourOfFont (fetched)) && isRed (colourOfFont (ofRed)) && isBlue (colourOfFont (ofBlue)));
    EXPECT_EQ (K4LibraryManager::textures().GetTotalNoOfItems(), 3);

    // A damaged one is of no use to them.
    juce::FileOutputStream damage (texture);
    ASSERT_TRUE (damage.setPosition (texture.getSize() / 2) && damage.writeRepeatedByte (1, 100));
    // The stream is still open; without this the bytes could stay in its buffer while fetch()
    // runs.
    damage.flush();
    fetch (juce::Colours::red);
    // The damaged file is made whole at its own path, so the fill that uses it is red again and
    // the count stays at 3.
    EXPECT_TRUE (TextureImporter (texture).isSound() && isRed (colourOf (*Fill::of (&open))) && isRed (colourOfFont (fetched)));
    EXPECT_EQ (K4LibraryManager::textures().GetTotalNoOfItems(), 3);
}

// He has sorted the earlier one into a folder.
TEST_F (Sharing, ATextureThatIsFetchedAgainComesAfterARestartToo)
{
    const auto place = getTextureFolder().getChildFile ("Downloaded"), earlier = place.getChildFile ("Woods/Oak.tzTexture"),
               arrived = place.getChildFile ("Oak.tzTexture.zip");
    const auto write = [] (const File& file, const String& contents)
    {
        PackageWriter package ("id of Oak");
        package.add ("oak.png", QFFContentType::source, { contents.toRawUTF8(), contents.getNumBytesAsUTF8() });
        return file.getParentDirectory().createDirectory() && package.write (file);
    };
    ASSERT_TRUE (write (earlier, "earlier"));
    // The file was written past the library, so this tells it that its list of textures is out of
    // date.
    ++libraryChanges;
    const auto address = servers.address (arrived.getFileName());
    const auto before = juce::MD5 (earlier);
    bool wasRepeated = false;
    ServiceWorker reader;

    // Without a note the arrival is dropped, as its id is already there: 0 files. With one it is
    // filed beside the earlier texture: 1 file. The third round uses the same address and leaves
    // that file as it is, so a note holds for one arrival only.
    for (const bool isRepeated : { false, true, false })
    {
        // The ticks give each arrival another MD5, so the file from the second round can't pass
        // for the one that comes in the third.
        ASSERT_TRUE (write (arrived, "anew, " + String (juce::Time::getHighResolutionTicks())));
        const auto coming = juce::MD5 (arrived);

        if (isRepeated)
            openCommunityFonts ("V012 Brushes").downloads.noteRepeated (address, "id of Oak");

        takeLateArrival (arrived, address, reader);
        EXPECT_TRUE (until ([&] { return ! arrived.exists(); }));
        EXPECT_TRUE (juce::MD5 (earlier) == before);
        EXPECT_EQ (juce::MD5 (place.getChildFile ("Oak.tzTexture")) == coming, isRepeated);
        EXPECT_EQ (place.getNumberOfChildFiles (File::findFiles), isRepeated || wasRepeated ? 1 : 0);
        wasRepeated = wasRepeated || isRepeated;
    }
}

// Being an initialiser, this runs before the first test and holds for the whole program.
[[maybe_unused]] static const bool doScriptsRun = ! (arePagesOnlyRead = false);    // else none of these pages could do harm

TEST_F (Sharing, CommentsComeThoughThePageOfAnotherPresetHangs)
{
    servers.serve ("/tz_comments/", "Fine.");
    servers.route ("/tz_comments/comments.asp", [] (auto& request)
    {
        // The request is synchronous and the loop behind it never ends, so the script blocks its
        // page for good.
        return standin::Answer::text (request.field ("presetid") != "1" ? "Fine." : "<script>const hangs = new XMLHttpRequest();"
                                      "hangs.open ('GET', 'hangs', false); hangs.send(); for (;;) {}</script>");
    });

    const auto pageOf = [&] (const char* preset) { return servers.address ("/tz_comments/comments.asp?presetid=") + preset; };
    TzCommentsComp comments;
    comments.setBounds (0, 0, 300, 200);
    comments.addToDesktop (0);
    comments.LoadUrl (pageOf ("1"), "one");
    comments.setVisible (true);
    ASSERT_TRUE (until ([&] { return ! servers.requests ("/tz_comments/hangs").empty(); }));

    comments.LoadUrl (pageOf ("2"), "two");
    EXPECT_TRUE (until ([&] { return servers.requests ("/tz_comments/comments.asp").size() == 2; }));
}

TEST_F (Sharing, CommentsGoWithTheirPresetHoweverSlowTheServiceIs)
{
    // The script asks for shown every 50 milliseconds, so the count of requests tells whether the
    // page is still alive. Its picture is held back, so the page doesn't finish loading.
    servers.serve ("/tz_comments/a", "<script>setInterval (() => fetch ('shown'), 50)</script><img src=slow>");

    for (auto* path : { "/tz_comments/slow", "/tz_comments/b" })
        servers.setFault (path, { .holdAt = 0 });

    const auto timesShown = [&] { return servers.requests ("/tz_comments/shown").size(); };

    TzCommentsComp comments;
    comments.setBounds (0, 0, 300, 200);
    comments.addToDesktop (0);
    comments.LoadUrl (servers.address ("/tz_comments/a"), "one");
    comments.setVisible (true);
    ASSERT_TRUE (until ([&] { return timesShown() > 3; }));

    comments.LoadUrl (servers.address ("/tz_comments/b"), "two");
    ASSERT_TRUE (until ([&] { return ! servers.requests ("/tz_comments/b").empty(); }));
    const auto before = timesShown();
    juce::Thread::sleep (500);
    // A page still running would ask about 10 times in 500 milliseconds. One is allowed for a
    // request that was already on its way.
    EXPECT_LE (timesShown(), before + 1);
}

TEST_F (Sharing, CommentsEndWhenTheUserLeavesThem)
{
    servers.serve ("/tz_comments/a", "<script>setInterval (() => fetch ('shown'), 50)</script>");

    // True as soon as a further request comes. False takes a full second of silence, in which
    // about 20 would be due.
    const auto isRunning = [&]
    {
        const auto timesShown = [&] { return servers.requests ("/tz_comments/shown").size(); };
        const auto before = timesShown();
        return test::pumpUntil ([&] { return timesShown() > before; }, 1000);
    };

    juce::Component page;
    TzCommentsComp comments;
    page.setBounds (0, 0, 300, 200);
    page.addToDesktop (0);
    page.addChildComponent (comments);
    comments.setBounds (page.getLocalBounds());
    comments.LoadUrl (servers.address ("/tz_comments/a"), "one");
    comments.setVisible (true);

    // Only the parent is hidden and shown. comments stays visible in itself, so it has to heed
    // whether it is really on the screen. The last round shows that the page goes on again.
    for (const bool isSeen : { true, false, true })
    {
        page.setVisible (isSeen);
        EXPECT_TRUE (until ([&] { return isRunning() == isSeen; })) << isSeen;
    }
}

TEST_F (Sharing, ABlendNamesItsSourcesAndIsRecordedOnBothWays)
{
    PackageWriter writer;
    writer.addDocument (gPresetXmlName,
                        *juce::parseXML ("<PRESET><SOURCE_INFO_STRUCTURE><INFO_STRUCTURE><S UniqueID='a'/><S "
                                         "UniqueID='b'/></INFO_STRUCTURE></SOURCE_INFO_STRUCTURE></PRESET>"));
    const auto blend = folder.getChildFile ("Slate.tzGrainblend");
    const auto id = writer.getUniqueId();
    // Looks in the database each time, since the entry goes from Uploading to Uploaded and then,
    // under the same id, to Downloaded.
    const auto recorded = [&] { return NewKorvaneDB::GetPresetInfo ({ id })[id]["type1"]; };
    ASSERT_TRUE (writer.write (blend));
    LYPresetData edited;
    edited.name = "Slate";

    signIn ("ann@example.org");
    ASSERT_TRUE (UploadGrainblend (blend, "Mix", edited, "DSGBK001"));
    EXPECT_EQ (recorded(), "Uploading");
    ASSERT_TRUE (until ([&] { return recorded() == "Uploaded"; }));
    EXPECT_EQ (servers.community.findPreset (id)->children, "a,b");
    EXPECT_EQ (servers.community.findPreset (id)->neededProducts, "DSGBK001");

    auto& browser = openCommunityMix ("Mix");
    ASSERT_TRUE (until ([&] { return browser.find (id) != nullptr; }));
    browser.DownloadFont (id);
    ASSERT_TRUE (until ([&] { return recorded() == "Downloaded"; }));
    const auto info = TextureImporter (GetPathOnExtension ("Grainblend").getChildFile ("Downloaded/" + id + ".tzGrainblend")).getInfo();
    EXPECT_EQ (info.getStringAttribute ("presetName"), "Slate");
    // The blend was written in the test's folder, whose name must not have gone along.
    EXPECT_FALSE (info.toString().contains (folder.getFileName()));
}
