#include <korvane3/products/kit/DocumentRenderer.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

DocumentRenderer::~DocumentRenderer()    { stopThread (-1); }

void DocumentRenderer::writeDocument (Writer writer, const String& folder, const String& name, const String& suffix, const String& failure)
{
    outputPath = getUniqueOutputFilename (File (folder).getChildFile (name).getFullPathName(), suffix);
    write = std::move (writer);
    failureText = failure;
    progress = 0;
    startThread();
    startTimer (50);
}

bool DocumentRenderer::failBecause (const String& reason)
{
    failureText << " " << reason;
    return false;
}

void DocumentRenderer::copyDocument (const File& document, const String& folder, const String& name)
{
    writeDocument ([this, document] (const File& target)
    {
        return desktop::copyFile (document, target, [this] (double done)
        {
            progress = done;
            return ! threadShouldExit();
        });
    }, folder, name, document.getFileExtension());
}

void DocumentRenderer::run()
{
    isCopied = false;

    try
    {
        isCopied = write (growing.startOf (File (outputPath)));
    }
    catch (const std::exception& error)
    {
        failureText = "Rendering failed. " + String::fromUTF8 (error.what());
        juce::Logger::writeToLog (failureText);
    }
}

void DocumentRenderer::timerCallback()
{
    reportProgress (progress);

    if (isThreadRunning())
        return;

    stopTimer();
    finish (isCopied, isCopied ? String() : failureText);
}

void DocumentRenderer::CancelledRendering()
{
    stopTimer();
    stopThread (-1);
    StillRenderer::CancelledRendering();
}
