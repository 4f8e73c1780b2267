#include <korvane3/batch/KvItemRenderer.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;
using juce::String;

void KvItemRenderer::cleanupItems()
{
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
    const bool isPlainSpeed = frameRate == 60 ? speedPercent == 200 || speedPercent == 400
                                              : frameRate == 30 && (speedPercent == 100 || speedPercent == 200 || speedPercent == 300);
    if (isPlainSpeed)
        option = NoField;

    return isPlainSpeed || frameRate > 60;
}

// `base`, or `base` with the sign and the smallest number that gives a free name.
template <typename IsTaken>
static String firstFree (const String& base, const char* sign, int number, IsTaken&& isTaken)
{
    auto name = number == 0 ? base : base + sign + String (number);

    while (isTaken (name))
        name = base + sign + String (++number);

    return name;
}

String KvItemRenderer::getUniqueOutputFilename (const String& path, const String& extension)
{
    constexpr int longestName = 50;
    const auto isTaken = [&] (const String& name) { return File (name + extension).existsAsFile(); };
    auto name = firstFree (path, "_", 0, isTaken);

    if (File (name).getFileNameWithoutExtension().length() > longestName)
        name = firstFree (name.dropLastCharacters (3), "~", 1, isTaken);

    return name + extension;
}

String KvItemRenderer::getUniqueOutputFolderName (const String& path)
{
    return firstFree (path, "_", 0, [] (const String& name) { return File (name).exists(); });
}
