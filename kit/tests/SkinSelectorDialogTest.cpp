#include <kit/skin/uncalled/KvSkinSelectorDialog.h>
#include <kit/skin/uncalled/KvSkinsListBox.h>
#include <kit/web/WebLinks.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <widgetry/skin/KvZipImageCreator.h>
#include <widgetry/skin/SkinSelector.h>
#include <standin/Server.h>
#include <testkit/Dialogs.h>

using juce::File;
using juce::String;

namespace
{
    struct SkinsFromTheWeb : testing::Test
    {
        SkinsFromTheWeb()
        {
            juce::LookAndFeel::setDefaultLookAndFeel (&look);
            skins.deleteRecursively();
            server.serveFolder ("/skins/", site);
            KvPathsManager::getInstance()->KorvaneSkinsURL = server.address ("/skins");
        }

        ~SkinsFromTheWeb() override
        {
            dialog.reset();
            skins.deleteRecursively();
            SkinSelector::getSkinInstance().setSkinType ("Default");
            KvPathsManager::destroyInstance();
            juce::LookAndFeel::setDefaultLookAndFeel (nullptr);
        }

        // A blue skin in a typeface that nobody has. The answer is its entry in the web's list.
        String publish (const String& name, const String& folderInside, int cutOff = 0)
        {
            const auto folder = test::temporaryFolder().getChildFile (folderInside),
                archive = site.getChildFile (name + "/" + name + ".zip");
            folder.getChildFile ("Skin.xml").create();
            folder.getChildFile ("Skin.xml")
                .replaceWithText ("<Skin><Profile><FontType>No Such "
                                  "Face</FontType><DialogboxBackgroundColour><Red>10</Red><Green>20</Green><Blue>90</Blue></"
                                  "DialogboxBackgroundColour></Profile></Skin>");
            archive.create();
            EXPECT_TRUE (KvZipImageCreator::compress_internal (folder, archive));
            juce::FileOutputStream cut (archive);
            cut.setPosition (archive.getSize() - cutOff);
            cut.truncate();
            return entry (name, archive.getSize());
        }

        String entry (const String& name, juce::int64 size, String version = {})
        {
            return "<Skin Name='" + name + "' Type='Tessary' Version='"
                 + (version.isEmpty() ? SkinList().find ("Default")->version : version) + "' size='" + String (size)
                 + "' Preview='" + (name == "Blue" ? server.address ("/skins/blue.png") : "file:///etc/passwd") + "'/>";
        }

        void open()
        {
            dialog.reset();
            dialog.emplace (true);
            dialog->setVisible (true);
        }

        juce::Button& button (const String& caption)
        {
            return dynamic_cast<juce::Button&> (*test::findComponent (*dialog, [&] (auto& c) { return c.getName() == caption; }));
        }

        void press (const String& caption, const String& skin = {})
        {
            auto& list = *test::find<KvSkinsListBox> (*dialog);

            for (int row = 0; list.getSkinName (row).isNotEmpty(); ++row)
                if (list.getSkinName (row) == skin)
                    list.selectRow (row);

            ASSERT_TRUE (button (caption).isEnabled()) << caption << " " << skin;
            button (caption).onClick();
            ASSERT_TRUE (test::pumpUntil ([&] { return list.isEnabled(); }, 60000));
        }

        static String listed()
        {
            const SkinList list;
            return std::accumulate (list.getSkins().begin(), list.getSkins().end(), String(),
                                    [] (auto names, auto& skin) { return names + skin.name + (skin.isDownloaded ? "+" : "-"); });
        }

        const File skins = SkinSelector::getSkinsFolder(), site = test::temporaryFolder();
        standin::Server server;
        KvLookAndFeel look;
        std::optional<KvSkinSelectorDialog> dialog;
    };
}

TEST_F (SkinsFromTheWeb, OneIsDownloadedAppliedAndDeletedAndBadOnesDoNoHarm)
{
    site.getChildFile ("skins.xml").replaceWithText ("<Skins>" + publish ("Blue", "Blue") + publish ("Cut", "Cut", 30)
                                                     + publish ("Thief", "default") + entry ("Gone", 10)
                                                     + entry ("~", 1) + entry ("..", 1) + entry ("previews", 1) + entry ("BLUE", 1)
                                                     + entry ("Old", 1, "0.1") + "</Skins>");
    server.serve ("/skins/blue.png", "a preview");
    open();
    EXPECT_FALSE (button ("Apply Skin").isEnabled() || button ("Delete").isEnabled() || button ("Download").isEnabled());

    press ("More Skins");
    EXPECT_EQ (listed(), "Default+Blue-Cut-Thief-Gone-");
    EXPECT_EQ (skins.getChildFile ("Previews").findChildFiles (File::findFiles, false),
               juce::Array<File> { skins.getChildFile ("Previews/Blue.png") });
    test::picture (*dialog, "skin-selector");
    {
        const test::ModalAnswers user ({ test::saying ("New skins not found.") });
        press ("More Skins");
    }

    for (auto* name : { "Blue", "Cut", "Thief", "Gone" })
        press ("Download", name);

    EXPECT_EQ (listed(), "Default+Blue+Cut+Thief+Gone-");

    for (auto* name : { "Cut", "Thief" })
    {
        const test::ModalAnswers user ({ test::itEndsByItself, test::saying ("Skin zip file is missing. Download it.") });
        press ("Apply Skin", name);
    }

    EXPECT_EQ (skins.findChildFiles (File::findDirectories, false), juce::Array<File> { skins.getChildFile ("Previews") });
    skins.getChildFile ("Blue/Skin.xml").create();    // what can't be read gives way to the archive
    {
        const test::ModalAnswers user ({ test::itEndsByItself });
        press ("Apply Skin", "Blue");
    }

    open();
    EXPECT_EQ (listed(), "Default+Blue+");
    EXPECT_TRUE (SkinList().find ("Blue")->isCurrentSkin);
    EXPECT_EQ (SkinSelector::getSkinInstance().getDialogboxBackgroundColour(), juce::Colour (10, 20, 90));
    test::picture (*dialog, "skin-selector-blue");

    press ("Apply Skin", "Default");
    EXPECT_TRUE (skins.getChildFile ("Blue.zip").exists() && ! skins.getChildFile ("Blue").exists());
    press ("Delete", "Blue");
    EXPECT_EQ (listed(), "Default+");
    EXPECT_FALSE (skins.getChildFile ("Blue.zip").exists() || skins.getChildFile ("Previews/Blue.png").exists());
}
