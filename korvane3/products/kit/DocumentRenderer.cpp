/*
 * Writes a still's document on a Writing thread, while a timer reports the progress every 50 ms
 * and calls finish once the thread has ended. copyDocument uses writeDocument with a writer that
 * checks the file and then copies it. The thread writes done and failure without a lock, so they
 * may be read only after it has stopped.
 */
#include <korvane3/products/kit/DocumentRenderer.h>
#include <korvane3/catalog/LibraryFile.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

DocumentRenderer::Writing::Writing (Writer writer, const File& file, const String& textOfFailure)
    : Thread ("CopyPSD"), write (std::move (writer)), target (file), failure (textOfFailure)
{
    startThread();
}

bool DocumentRenderer::Writing::failBecause (const String& reason)
{
    failure << " " << reason;
    return false;
}

void DocumentRenderer::Writing::run()
{
    try
    {
        // An exception counts as a failure: done stays false, and the text from the exception
        // replaces the one given at the start.
        done = write (*this, target);
    }
    catch (const std::exception& error)
    {
        failure = "Rendering failed. " + String::fromUTF8 (error.what());
        juce::Logger::writeToLog (failure);
    }
}

void DocumentRenderer::writeDocument (Writing::Writer writer, const String& folder, const String& name, const String& suffix,
                                      const String& failure)
{
    outputPath = getUniqueOutputFilename (File (folder).getChildFile (name).getFullPathName(), suffix);
    copying = std::make_unique<Writing> (std::move (writer), growing.startOf (File (outputPath)), failure);
    startTimer (50);
    watchDrive();
}

// Volumes come from strangers, too, and can call a program a document: the user would start it when he opens what he has rendered.
void DocumentRenderer::copyDocument (const File& document, const String& folder, const String& name)
{
    // The output's name needs a suffix before the thread starts, but the refusal comes from the
    // writer, so that it is reported like other failures. "setup.exe" gets ".psd" here and then
    // fails.
    const bool isPicture = document.hasFileExtension ("psd;psb;ai;eps;pdf;tif;tiff;png;jpg;jpeg;bmp;tga;gif");

    // rootPath is copied into the closure, so the thread doesn't read the member.
    writeDocument ([=, root = rootPath] (Writing& writing, const File& target)
    {
        if (! isPicture)
            return writing.failBecause (document.getFileName() + " is no picture.");

        if (! isInLibrary (document, root) || ! canBeMedia (document))
            return writing.failBecause (document.getFileName() + " lies elsewhere.");

        if (! desktop::isDocument (target, document))
            return writing.failBecause (document.getFileName() + " may be a program.");

        const desktop::OnlyDocuments written;
        return desktop::copyFile (document, target, [&] (double done)
        {
            writing.progress = done;
            return ! writing.threadShouldExit();
        });
    }, folder, name, isPicture ? document.getFileExtension() : String (".psd"));
}

void DocumentRenderer::timerCallback()
{
    const auto& writing = dynamic_cast<const Writing&> (*copying);
    reportProgress (writing.progress);

    if (writing.isThreadRunning())
        return;

    stopTimer();
    const bool isDone = writing.isDone();
    // The text is copied, as getFailure returns a reference into the thread object.
    finish (isDone, isDone ? String() : String (writing.getFailure()));
}

void DocumentRenderer::CancelledRendering()
{
    // timerCallback uses copying unchecked, so the ticks end before the base class cancels.
    stopTimer();
    StillRenderer::CancelledRendering();
}
