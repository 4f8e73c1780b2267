/*
 * Gives renderers what they share: a report of progress to window and thread, either of which may
 * be null, the clean-up between items, and free names for output.
 */
#include <korvane3/batch/KvItemRenderer.h>
#include <kit/files/FreeFileNames.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::String;

void KvItemRenderer::cleanupItems()
{
    // Only lets go of the pointers; window and thread belong to others.
    thread = nullptr;
    progressWindow = nullptr;
    rootPath = notice = {};
}

void KvItemRenderer::reportProgress (double fraction)
{
    constexpr int itemBar = 1;

    if (progressWindow != nullptr)
        progressWindow->setProgress (fraction, itemBar);

    if (thread != nullptr)
        thread->setProgress (fraction);
}

bool KvItemRenderer::SetFieldOption (double frameRate, float speedPercent, FieldOptions& option)
{
    // The rates are compared exactly: 30 at 200 percent sets NoField, while 29.97 gives false and
    // leaves option alone.
    const bool isPlainSpeed = frameRate == 60 ? speedPercent == 200 || speedPercent == 400
                                              : frameRate == 30 && (speedPercent == 100 || speedPercent == 200 || speedPercent == 300);
    if (isPlainSpeed)
        option = NoField;

    return isPlainSpeed || frameRate > 60;
}

String KvItemRenderer::getUniqueOutputFilename (String path, const String& extension)
{
    Utilities::getUniqueOutputFilename (path, extension);
    return path;
}

String KvItemRenderer::getUniqueOutputFolderName (const String& path)    { return Utilities::getUniqueOutputFolderName (path); }
