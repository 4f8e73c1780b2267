/*
 * Turns the chosen cut-outs into jobs, sorted by the disc they need, and works through them on a
 * thread behind a progress window. The position in the job list is the shared state: it moves on
 * only when a job is done or skipped, so a run that stopped for a missing disc can resume at the
 * same job. Pictures that fail are noted with a reason and shown together at the end.
 */
#include <korvane3/products/cutouts/CutoutiaExternalEditorThread.h>
#include <korvane3/batch/RenderProgressWindow.h>
#include <korvane3/catalog/CopiesForEditors.h>
#include <korvane3/catalog/ImageScaling.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/products/kit/ExternalEditor.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;

CutoutiaExternalEditorThread::CutoutiaExternalEditorThread (const std::vector<CutoutiaProductData>& items, size_t size,
                                                            const File& chosenEditor, TzThreadWithProgressWindow& progressWindow)
    : KvThread (" "), editor (chosenEditor), window (progressWindow)
{
    for (const auto& item : items)
    {
        const auto sizes = item.getSizes();
        // An item with fewer sizes gives its largest: place 3 of two versions becomes 1. Each item
        // must have at least one version.
        const auto& version = sizes[std::min (size, sizes.size() - 1)];
        jobs.push_back ({ item, version, item.findInstalled (version) != File() ? juce::String() : version.discId });
    }

    // An empty disc sorts first, so installed items need no waiting. The sort is stable and keeps
    // the given order within each disc.
    std::stable_sort (jobs.begin(), jobs.end(), [] (auto& a, auto& b) { return a.disc < b.disc; });
}

// The position is raised before the division, so the first of four jobs done shows 0.25.
void CutoutiaExternalEditorThread::jobDone()    { window.setProgress ((double) ++position / (double) jobs.size(), 0); }

void CutoutiaExternalEditorThread::run()
{
    while (position < jobs.size() && ! threadShouldExit())
    {
        auto& job = jobs[position];

        // Returning here leaves the position on this job. A disc number below 1 is announced as
        // disc 1.
        if (job.disc.isNotEmpty() && Utilities::findDvdRoot (job.disc) == File())
            return window.setErrorMessage ("Please Insert " + job.item.productName + " " + job.item.volumeName + " disc "
                                           + juce::String (std::max (1, job.version.discNumber)) + " to continue.");

        window.setLeftMessage (job.item.getItemName(), 0);
        open (job);
        jobDone();
    }
}

void CutoutiaExternalEditorThread::open (Job& job)
{
    const auto source = job.item.find (job.version);
    const auto picture = source.hasFileExtension ("tzcta") ? Utilities::ExtractCTAToPNG (source, editor)
                                                           : CopiesForEditors::keep (source, editor);

    // A failure is only noted; run still counts the job as done and goes on.
    if (! picture.existsAsFile())
        leftOut.add (job.item.getItemName() + ": its picture isn't there, or can't be read.");
    else if (! desktop::openWith (editor, picture))
        leftOut.add (job.item.getItemName() + ": " + editor.getFileNameWithoutExtension() + " can't open it.");
}

void CutoutiaExternalEditorThread::skipToNext()
{
    // The disc is copied, since position moves during the loop. Jobs for one disc are neighbours
    // after the sort, so this passes all that remain of it.
    for (const auto disc = jobs[position].disc; position < jobs.size() && jobs[position].disc == disc;)
        jobDone();
}

void CutoutiaExternalEditorThread::open (const std::vector<CutoutiaProductData>& items, size_t size)
{
    const auto editor = items.empty() ? File() : findEditor (PreferredEditor::cutouts);

    if (editor == File())
        return;

    // The window is declared first because the thread keeps a reference to it and must be
    // destroyed before it.
    KvRenderProgressWindow window;
    CutoutiaExternalEditorThread thread (items, size, editor, window);
    window.setThread (&thread);
    window.runThread();

    if (const auto& leftOut = thread.getLeftOut(); ! leftOut.isEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, leftOut.joinIntoString ("\n"));
}
