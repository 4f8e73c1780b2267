/*
 * Exports the chosen glyphs one after another on a worker thread and reports to a progress window.
 * run finds the font's source, exportGlyphs makes the output folder and the exporter, and writeAll
 * goes through the glyphs. Faults travel back up as text: an empty string means that the work is
 * done or was stopped, and run shows other texts to the user. The exporter listens to the thread,
 * so that a stop also ends its wait for a glyph that is still being drawn.
 */
#include <korvane3/products/type/export/GlyphExportThread.h>
#include <korvane3/batch/GrowingOutput.h>
#include <korvane3/batch/SourceFinder.h>
#include <korvane3/products/type/TextRenderer.h>
#include <korvane3/products/type/export/LiveFontExporter.h>
#include <kit/files/FreeFileNames.h>
#include <mediagate/OutputSettings.h>
#include <motionstage/text/glyphs/QFontFace.h>
#include <platform/InPlace.h>
#include <platform/desktop/Discs.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;

void TzFontExportThread::run()
{
    if (skipped)
        return;

    SourceFinder finder;
    window.setCancelled (1);
    outputFolder.set (wanted.output.saveLocation);

    // The user can insert the disc and go on.
    if (const auto request = finder.find (wanted.item); request.isNotEmpty())
        return window.setErrorMessage (request);

    sourceFolder.set (finder.getRoot());

    // A stop can come back as a failure from further down, so a fault that arrives after a stop is
    // dropped without a message.
    if (const auto fault = exportGlyphs (finder.getRoot()); fault.isNotEmpty() && ! threadShouldExit())
    {
        juce::Logger::writeToLog (fault);
        window.setCancelled (0);
        Utilities::showErrorMessageDialog (TzDialogNotification, fault);
    }
}

String TzFontExportThread::exportGlyphs (const String& root)
{
    const auto pictures = LettrifyRenderer::findPictures (wanted.text, wanted.font, root);

    // From here on the face is dereferenced without another check, here and in the exporter. An
    // installed font needs no picture file.
    if (wanted.text.getFace() == nullptr || (! wanted.text.isSystemFont() && ! pictures.existsAsFile()))
        return askToInstallAgain (wanted.font);

    const File location (wanted.output.saveLocation);
    const auto usual = location.getChildFile (File::createLegalFileName (wanted.getName()));
    folder = Utilities::getUniqueOutputFolderName (usual.getFullPathName());
    location.createDirectory();    // when it can't be, the next one can't either
    const desktop::inPlace::NewFolder made (folder);

    if (! made.isThere())
        return "The output folder does not have permissions to Export Glyphs";

    window.setLeftMessage ("Exporting Glyphs...", 0);
    LYGlyphCache::GetInstance().ShouldHaltRendering (false);
    String fault;

    try
    {
        FontCharacterExporter exporter (wanted, pictures);
        // The guard is declared after the exporter and so goes first, also when bad_alloc is
        // thrown: the thread never calls a listener that is gone. A stop sent before this line
        // isn't passed on to the exporter, but the loop in writeAll asks threadShouldExit before
        // its first glyph.
        addListener (&exporter);
        const juce::ScopeGuard end { [&] { removeListener (&exporter); } };
        fault = writeAll (exporter, made.get());
    }
    catch (const std::bad_alloc&)
    {
        fault = "Rendering failed. There is not enough memory.";
    }

    // A run that wrote nothing leaves no empty folder. Otherwise the finished glyphs stay, even
    // after a fault, and an earlier fault isn't replaced by this one.
    if (folder.getNumberOfChildFiles (File::findFilesAndDirectories) == 0)
        folder.deleteFile();
    else if (fault.isEmpty() && ! hasReachedStick (folder))
        fault = "Rendering failed. " + folder.getFullPathName() + " could not be written.";

    return fault;
}

// Blanks have none.
static bool isPicture (const QCharacter* character)    { return character != nullptr && ! character->box.isEmpty(); }

// The picture's name, with that of the export behind its number; glyphs without one are named by their code points.
String TzFontExportThread::nameOf (int code) const
{
    // The code must be of a glyph that the face has; writeAll ensures it with isPicture.
    const auto* character = wanted.text.getFace()->GetGlyphFor ((juce::juce_wchar) code);
    const auto picture = (character->imageName.containsChar ('.') ? character->imageName.upToLastOccurrenceOf (".", false, false)
                                                                  : character->imageName).trim();
    // With the save name "Demo", "012-A.png" becomes "012-" + "Demo" + "_" + "A", so files still
    // sort by the picture's number.
    const auto number = picture.containsChar ('-') ? picture.upToFirstOccurrenceOf ("-", true, false) : picture;
    return picture.isEmpty() ? String (code)
                             : Utilities::asVisibleName (File::createLegalFileName (number + wanted.output.saveName + "_"
                                                                                    + picture.fromFirstOccurrenceOf ("-", false, false)));
}

String TzFontExportThread::writeAll (FontCharacterExporter& exporter, const File& place)
{
    constexpr juce::int64 megabyte = 1024 * 1024;
    const bool isLayered = ! wanted.isForLiveType && wanted.output.outputFormat == kFormatLayeredDocument;
    const int glyphsAhead = isLayered ? 2 : 8;    // each of their layers is a picture
    const auto* format = dynamic_cast<const ImageSequenceOutputSettings*> (wanted.output.engineSettings.get());
    LiveFontExporter movies (wanted, exporter, place);

    std::vector<int> codes;

    // Repeats and blanks go, and the order of first use stays: "A BA" gives A and B, with the
    // indices 0 and 1.
    for (const auto letter : wanted.glyphs)
        if (std::find (codes.begin(), codes.end(), (int) letter) == codes.end() && isPicture (wanted.text.getFace()->GetGlyphFor (letter)))
            codes.push_back ((int) letter);

    const auto failed = [] (int code, const char* what)
    {
        return "Rendering failed. The glyph '" + String::charToString ((juce::juce_wchar) code) + "' could not be " + what + ".";
    };

    // This also keeps a null format from being dereferenced in the loop below.
    if (codes.empty() || (! wanted.isForLiveType && ! isLayered && format == nullptr))
        return "There are no glyphs to export.";

    if (wanted.isForLiveType)
    {
        window.SetLeftImage ("icon_information.png"_skin);

        if (! movies.begin())
            return "Rendering failed. The description of the font could not be written.";
    }

    for (int i = 0, prepared = 0; i < (int) codes.size(); ++i)
    {
        if (threadShouldExit())
            return {};

        if (folder.getBytesFreeOnVolume() < (isLayered ? 50 : 20) * megabyte)
            return "Disc Space is Low on " + desktop::volumeName (folder);

        // prepared never goes back, so a glyph is asked for once: with 8 ahead, the first round
        // requests 0 to 7 and the second just 8. The index must be the one that the glyph is later
        // drawn with.
        for (; prepared < std::min ((int) codes.size(), i + glyphsAhead); ++prepared)
            exporter.prepare (codes[(size_t) prepared], prepared);

        const int code = codes[(size_t) i];
        const auto file = place.getChildFile (nameOf (code));
        const auto suffix = wanted.isForLiveType ? String (".mov") : LettrifyRenderer::suffixOf (wanted.output.outputFormat);
        const File whole (file.getFullPathName() + suffix);
        // Bar 0 counts finished glyphs, so the third of four starts at 0.5; bar 1 is for the
        // current glyph.
        window.setProgress (i / (double) codes.size(), 0);
        window.setProgress (0, 1);
        window.setLeftMessage ("Exporting Item - " + whole.getFileName(), 1);

        const bool isWritten = wanted.isForLiveType ? movies.ExportItem (code, i, whole)
                             : isLayered ? exporter.RenderAsLayeredPSD (code, i, whole,
                                                                        [this] (double done) { window.setProgress (done, 1); })
                                         : exporter.RenderImageFormats (code, i, file, *format);

        if (! isWritten)
            return threadShouldExit() ? String() : failed (code, "exported");

        window.setProgress (1, 1);
    }

    window.setProgress (1, 0);
    return {};
}
