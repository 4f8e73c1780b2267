#include <platform/InstallationSettings.h>
#include <platform/desktop/Archive.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Signature.h>
#include <platform/desktop/System.h>
#include <testkit/Signing.h>
#include "OtherProcess.h"
#include <csignal>

using juce::File;

TEST (System, onlyWhatTheMakerSignedIsAuthentic)
{
    const auto folder = test::temporaryFolder();
    const auto xml = folder.getChildFile ("a.xml"), zip = folder.getChildFile ("a.zip");
    xml.replaceWithText ("<Root a=\"1\"/>");
    desktop::Archive::pack (xml, zip);

    for (auto& file : { xml, zip })
    {
        EXPECT_FALSE (desktop::isAuthentic (file));
        test::sign (file);
        EXPECT_TRUE (desktop::isAuthentic (file));
    }

    EXPECT_NE (juce::parseXML (xml), nullptr);
    EXPECT_TRUE (desktop::Archive::unpack (zip, folder.getChildFile ("out"), false));

    const auto key = installation::signingIdentity();
    installation::signingIdentity.set ({});
    EXPECT_FALSE (desktop::isAuthentic (xml));
    installation::signingIdentity.set (key);

    juce::MemoryBlock data;
    xml.loadFileAsData (data);

    for (int changed : { 9, int (data.getSize()) - 20 })
    {
        auto copy = data;
        copy[changed] ^= 1;
        xml.replaceWithData (copy.getData(), copy.getSize());
        EXPECT_FALSE (desktop::isAuthentic (xml));
    }

    EXPECT_FALSE (desktop::isAuthentic (folder.getChildFile ("missing")));
}

// Browsers save nothing under a name that is taken.
TEST (System, noWebPageCanSaveSettingsBesideTheProgram)
{
    const auto folder = desktop::Folders::installation(), settings = folder.getChildFile ("Installation.xml");
    const auto key = installation::signingIdentity();
    ASSERT_TRUE (folder.createDirectory());

    installation::readSettingsAgain();
    EXPECT_FALSE (settings.exists());

    for (const auto& saved : { desktop::Folders::downloads(), juce::File::getSpecialLocation (juce::File::userDesktopDirectory) })
    {
        ASSERT_TRUE (folder.createSymbolicLink (saved, true)) << saved.getFullPathName();
        installation::readSettingsAgain();
        EXPECT_TRUE (settings.exists() && saved.deleteFile() && settings.deleteFile());
    }

    installation::signingIdentity.set (key);
}

// Lists that were signed before name files by it.
TEST (Digests, AreSHA256)
{
    const auto file = test::temporaryFolder().getChildFile ("abc");
    file.replaceWithText ("abc");
    EXPECT_EQ (desktop::digestOf ("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ (desktop::digestOf (file), desktop::digestOf ("abc"));
    EXPECT_EQ (desktop::digestOf (file, [] { return false; }), "");
}

TEST (System, screenPixelIsWhatAWindowShows)
{
    struct Red : juce::Component
    {
        void paint (juce::Graphics& g) override    { g.fillAll (juce::Colour (0xffe04020)); }
    };
    Red window;
    window.setBounds (100, 100, 50, 50);
    window.setOpaque (true);
    window.addToDesktop (0);
    window.setVisible (true);
    EXPECT_TRUE (test::pumpUntil ([] { return desktop::screenPixel ({ 120, 120 }) == juce::Colour (0xffe04020); }));
    EXPECT_FALSE (desktop::screenPixel ({ -1, 5 }).has_value());
    EXPECT_FALSE (desktop::screenPixel ({ 5, 100000 }).has_value());
}

TEST (System, knowsWhetherAHostCanBeReached)
{
    EXPECT_TRUE (desktop::isOnline ("127.0.0.1"));
    EXPECT_FALSE (desktop::isOnline ("no.such.host.invalid"));
    EXPECT_TRUE (desktop::machineAddresses()[0].containsOnly ("0123456789"));
}

TEST (System, DISABLED_proxy)
{
    const auto settings = test::temporaryFolder(), file = settings.getChildFile ("glib-2.0/settings/keyfile");
    juce::StreamingSocket proxy;
    ASSERT_TRUE (proxy.createListener (0, "127.0.0.1"));
    ASSERT_TRUE (file.create() && file.replaceWithText ("[system/proxy]\nmode='manual'\n"
                                                        "[system/proxy/https]\nhost='127.0.0.1'\nport=3128\n"
                                                        "[system/proxy/http]\nhost='127.0.0.1'\nport="
                                                            + juce::String (proxy.getBoundPort())));
    setenv ("XDG_CONFIG_HOME", settings.getFullPathName().toRawUTF8(), 1);
    setenv ("GSETTINGS_BACKEND", "keyfile", 1);
    setenv ("XDG_CURRENT_DESKTOP", "GNOME", 1);

    for (auto* name : { "https_proxy", "HTTPS_PROXY", "http_proxy", "all_proxy", "ALL_PROXY" })
        unsetenv (name);

    EXPECT_EQ (desktop::proxyFor ("https://updates.invalid/Korvane 3.0.zip"), "http://127.0.0.1:3128");

    // Previews come by a stream of the toolkit.
    std::thread preview ([] { juce::WebInputStream (juce::URL ("http://previews.invalid/a.mov"), false).connect (nullptr); });
    std::unique_ptr<juce::StreamingSocket> stream (proxy.waitUntilReady (true, 5000) == 1 ? proxy.waitForNextConnection() : nullptr);
    std::array<char, 34> request {};
    EXPECT_TRUE (stream != nullptr && stream->read (request.data(), (int) request.size(), true) > 0);
    EXPECT_EQ (std::string_view (request.data(), request.size()), "GET http://previews.invalid/a.mov ");
    stream.reset();
    preview.join();
    setenv ("https_proxy", "proxy.invalid:1", 1);
    EXPECT_EQ (desktop::proxyFor ("https://updates.invalid/"), "proxy.invalid:1");
}

// A process reads the desktop's settings once.
TEST (System, findsTheProxyOfTheDesktop)    { const OtherProcess process ("System.DISABLED_proxy"); }

static File crashFile()    { return File::getSpecialLocation (File::tempDirectory).getChildFile ("crash.txt"); }

TEST (System, DISABLED_crash)
{
    desktop::startCrashReports (crashFile(), "Tessary", "support@example.invalid");
    std::raise (SIGSEGV);
}

TEST (System, aCrashLeavesItsCallStack)
{
    const auto letter = crashFile().getSiblingFile ("Letter.txt");
    ASSERT_TRUE (letter.replaceWithText ("Dear Anna") && letter.createSymbolicLink (crashFile(), true));

    juce::ChildProcess process;
    process.start (juce::StringArray { File::getSpecialLocation (File::currentExecutableFile).getFullPathName(),
                                       "--gtest_also_run_disabled_tests", "--gtest_filter=System.DISABLED_crash" });
    EXPECT_TRUE (process.waitForProcessToFinish (10000));
    EXPECT_EQ (letter.loadFileAsString(), "Dear Anna");
    const auto text = crashFile().loadFileAsString();
    EXPECT_TRUE (text.startsWith ("Tessary\nsupport@example.invalid\n")) << text;
    EXPECT_TRUE (text.contains ("platform_tests")) << text;
}
