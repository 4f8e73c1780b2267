/*
 * Picks the font of a type volume from its folder and copies fonts into the desktop's font folder.
 * installFonts() calls installFont() for each file under a modal progress window and gathers the
 * failures into one message.
 */
#include <korvane3/catalog/install/KvComnEventsThread.h>
#include <korvane3/catalog/install/VolumeFonts.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Fonts.h>

using juce::File;

File findFontOf (const File& previews)
{
    // The whole tree is searched for OTF before TTF, so B.otf is taken before A.ttf.
    for (auto* pattern : { "*.otf", "*.ttf" })
    {
        auto fonts = previews.findChildFiles (File::findFiles, true, pattern, File::FollowSymlinks::no);
        // Without sorting, the choice would hang on the order in which the file system lists the
        // files.
        fonts.sort();

        for (const auto& font : fonts)
            if (const auto name = font.getFileNameWithoutExtension(); ! name.startsWithIgnoreCase ("Utility") && ! name.equalsIgnoreCase ("KOL"))
                return font;
    }

    return {};
}

bool installFont (const File& font)
{
    if (desktop::Fonts::isInstalled (font.getFileName()))
        return true;

    try
    {
        desktop::copyFile (font, desktop::Fonts::folder().getChildFile (font.getFileName()), {});
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
        return false;
    }

    desktop::Fonts::refresh();
    return true;
}

void installFonts (const std::vector<File>& fonts)
{
    KvComnEventsThread::runModally ("Installing Fonts...", [&] (KvComnEventsThread& thread)
    {
        juce::StringArray failed;

        // Cancelling takes effect between two fonts; those not reached don't count as failed.
        for (size_t i = 0; i < fonts.size() && ! thread.threadShouldExit(); ++i)
        {
            if (! installFont (fonts[i]))
                failed.add (fonts[i].getFileName());

            thread.setProgress ((i + 1.0) / double (fonts.size()));
        }

        return failed.isEmpty() ? juce::String() : "You do not have adequate rights to install " + failed.joinIntoString (", ") + " to the Fonts folder.";
    });
}
