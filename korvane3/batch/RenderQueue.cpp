/*
 * Works through a list of items on a worker thread: each is checked, its sources are found, and
 * its renderer does the rest. The position only moves on when an item is rendered or put off, so a
 * run that stopped for the window continues where it was. When the jobs are through, one message
 * tells the window that some were put off, and tryAgain makes the next list of them. Between two
 * items letGo cleans up the renderer and the sources.
 */
#include <korvane3/batch/RenderQueue.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/CheckBeforeRender.h>
#include <korvane3/batch/KvItemRenderer.h>
#include <korvane3/batch/RendersLeftBehind.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/records/DrawnItem.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <kit/ProgramFolders.h>
#include <kit/files/ForeignFileNames.h>
#include <kit/files/MissingDrive.h>
#include <motionstage/packages/DrawnPictures.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/media/OpenedMovie.h>
#include <toolkit/TypedPath.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>
#include <widgetry/skin/FinePictures.h>

using juce::File;
using juce::String;

// The numbers are those of the window's bars: oneItem is 1 and must stay equal to barOfItem there.
enum ProgressBars { wholeList, oneItem };

KvRenderThread::KvRenderThread (const String& name, const KvBatchItems& items, TzThreadWithProgressWindow& w)
    : KvThread (name), window (w), numItems (items.size()), jobs (items.begin(), items.end())
{
}

// A run that was cancelled, or cut short by the program's end, leaves its last item with the renderer.
KvRenderThread::~KvRenderThread()
{
    // The renderer must hear of it before letGo, which cleans it up and forgets it.
    if (renderer != nullptr && position < jobs.size())
        renderer->CancelledRendering();

    letGo();
}

KvItemRenderer* KvRenderThread::getRenderer (const KvBatchItemDS& item)    { return findFreeRenderer (item); }

// The film would look as if it was meant without. Texts look for theirs themselves: one that was edited has taken a picture's place.
static String findMissingPicture (const KvBatchItemDS& item)
{
    const auto* video = dynamic_cast<const KvVideoItemSettings*> (item.itemSettings.get());
    std::vector<Effect*> drawn;
    String missing;

    if (video == nullptr || video->composition == nullptr || dynamic_cast<const DrawnItem*> (video) != nullptr)
        return {};

    for (const auto* layer : video->composition->GetAllLayers())
        if (layer->visible)
            std::ranges::copy_if (layer->GetAllEffects(), std::back_inserter (drawn), &Effect::enabled);

    DrawnPicture::forEach (drawn, [&] (const DrawnPicture& picture)
    {
        // Of several missing pictures, the last one found is told.
        if (const auto file = picture.getFile(); file != File() && ! picture.isFromPackage() && ! desktop::isFile (file))
            missing = "The picture " + file.getFullPathName() + " is missing. Please put it back, or choose another one.";
    });
    return missing;
}

String KvRenderThread::findTrouble (const KvBatchItemDS& item)
{
    if (getRenderer (item) == nullptr)
        return "Rendering failed. Korvane does not know the product that it belongs to.";

    const auto& data = *item.productData;
    auto refusal = KvFacadeFactory::getInstance()->getFacadeByType (data.productType)->refusal (item);

    // The line that it comes from may know editions that can't be rendered.
    if (refusal.isEmpty() && data.itemProductType != data.productType)
        if (auto* origin = KvFacadeFactory::getInstance()->getFacadeByType (data.itemProductType))
            refusal = origin->refusal (item);

    if (refusal.isEmpty())
        refusal = findMissingPicture (item);

    return refusal.isNotEmpty() ? refusal : findOutputTrouble (item);
}

//---- The run

void KvRenderThread::run()
{
    media::readersEndWhen = [this] { return threadShouldExit(); };

    while (position < jobs.size() && ! threadShouldExit())
    {
        const desktop::CallLimit ofItem (desktop::CallLimit::usual);    // the next one may find the server again
        auto& item = *jobs[position];
        current = &item;
        // Else a drive that ran full under the item before would be blamed for this one's trouble
        // in putOff.
        drive = {};
        outputFolder.set (typedFile (getOutputLocation (*item.outputSettings)).getFullPathName());
        sourceFolder.set ({});
        announce (item);

        const auto reason = prepare (item);

        if (threadShouldExit())    // perhaps long ago, and without the user
            return;

        if (reason.isNotEmpty())
        {
            // putOff reads the job at the position, so it has to come before the step to the next.
            putOff (reason);
            skipToNext();
            continue;
        }

        renderer = getRenderer (item);
        renderer->setThreadParent (this);
        renderer->setProgressBarHandler (&window);
        renderer->setRootPathOnly (sources.getRoot());
        sourceFolder.set (sources.getRoot());

        // The position and the renderer have to stay as they are, since moveToNext needs both once
        // the window has rendered the item.
        if (! item.productData->canRenderInChildThread())
        {
            renderer->prepareItem (item);
            return window.setErrorMessage (leftToMessageThread);
        }

        // The renderer may know better what happened.
        window.setErrorMessage ("Rendering failed due to an unexpected error.");

        if (! renderer->renderItem (item))
            return;

        // The text set in advance, for a renderer that fails without a word, would otherwise
        // outlast the success.
        window.setErrorMessage ({});
        moveToNext();
    }

    // A run that starts again after the last item skips the loop and still gets here.
    if (! troubles.empty())
        window.setErrorMessage (itemsWerePutOff);
}

void KvRenderThread::announce (KvBatchItemDS& item)
{
    constexpr int imageSize = 77;    // what the window has room for beside two bars
    const auto& data = *item.productData;
    const auto given = getGivenName (item);
    const auto name = given.isNotEmpty() ? given : data.getItemName().trim().isNotEmpty() ? data.getItemName() : data.getItemID();

    // With 5 items, 2 rendered and 1 put off, this is item 4 of 5. tryAgain sets the number put
    // off back to 0, else a second try could begin with item 6 of 5.
    window.setLeftMessage ("Rendering item " + String (numRendered + numPutOff + 1) + " of " + String (numItems), wholeList);
    window.setLeftMessage ("Rendering " + name, oneItem);
    setProgress (0);

    if (auto* images = item.getBatchImages(); images != nullptr && images->image.isValid())
    {
        const auto size = juce::RectanglePlacement().appliedTo (images->image.getBounds(), juce::Rectangle<int> (imageSize, imageSize));
        window.SetLeftImage (makeSmaller (images->image, size.getWidth(), size.getHeight()));
    }

    // Components belong to the message thread. The disc is worked out now and copied, as the item
    // may be gone when the call comes; the panel is looked up only then.
    juce::MessageManager::callAsync ([disc = KvDiscItemCell::getDiscOf (item)]
    {
        if (auto* panel = KvBatchComponent::getPanel())
            panel->selectDiscCell (disc);
    });
}

// Why the item can't be rendered now; empty: it can.
String KvRenderThread::prepare (KvBatchItemDS& item)
{
    if (const auto reason = findTrouble (item); reason.isNotEmpty())
        return reason;

    const auto folder = typedFile (getOutputLocation (*item.outputSettings));
    desktop::noteDriveOfResults (folder, desktop::Drive::inUse);
    // The item itself gets the name and the full path, which putOff and moveToNext read later.
    item.outputSettings->saveName = Utilities::asVisibleName (item.outputSettings->saveName);
    setOutputLocation (*item.outputSettings, folder.getFullPathName());
    ejectDiscBefore (item);
    return sources.find (item);
}

// One drive serves all discs of a list, which is sorted by them.
void KvRenderThread::ejectDiscBefore (const KvBatchItemDS& next)
{
    const auto disc = KvDiscItemCell::getDiscOf (next);

    // An item without a disc leaves discInUse as it is, so with discs A, none, A nothing is
    // ejected.
    if (disc.isEmpty() || disc == discInUse)
        return;

    // If the next disc is found in a drive already, the old one can stay.
    if (discInUse.isNotEmpty() && Utilities::findDvdRoot (disc) == juce::File())
        if (const auto root = Utilities::findDvdRoot (discInUse); root != juce::File())
            desktop::ejectDisc (root);

    discInUse = disc;
}

void KvRenderThread::setProgress (double fraction)
{
    // With 4 items, 1 put off, 1 rendered and half of the next done, the list stands at 1.5 / 3 =
    // 0.5. The lower limit of 1 prevents a division by zero when all are put off.
    const int left = juce::jmax (1, numItems - numPutOff);
    window.setProgress (fraction, oneItem);
    window.setProgress ((numRendered + fraction) / left, wholeList);
}

//---- What became of an item

void KvRenderThread::putOff (const String& reasonGiven)
{
    const String lowSpace ("Rendering failed due to low disk space.");
    auto& item = *jobs[position];
    const juce::File folder (getOutputLocation (*item.outputSettings));
    const bool isFull = drive.hasRunFull() || reasonGiven.startsWith (lowSpace);    // a stick that was pulled out has no room either
    // When space ran out, a missing drive is told first, then the given text if it speaks of space
    // itself, as it may say more. The text for low space begins with "Rendering failed", so the
    // window takes it as final.
    const auto reason = ! isFull ? reasonGiven : Utilities::isOnMissingDrive (folder) ? Utilities::tellFolderAway (folder)
                      : reasonGiven.startsWith (lowSpace) ? reasonGiven : lowSpace;
    juce::Logger::writeToLog (item.productData->getItemID() + " is not rendered: " + reason);
    troubles.push_back ({ &item, reason });
    ++numPutOff;
    letGo();
}

void KvRenderThread::moveToNext()
{
    const auto& item = *jobs[position];
    rendered.insert (&item);
    const auto output = renderer->GetOutputFilePath();
    lastOutput = output.isNotEmpty() ? output : getOutputLocation (*item.outputSettings);

    takeNotice (*renderer);
    letGo();
    // Must come before numRendered grows, or the item would count twice: the second of 4 gives (1
    // + 1) / 4 = 0.5, afterwards it would be 0.75.
    setProgress (1);
    ++numRendered;
    ++position;
}

void KvRenderThread::takeNotice (const KvItemRenderer& renderer)
{
    if (renderer.getNotice().isNotEmpty())
        notices.addIfNotAlreadyThere (renderer.getNotice());
}

// Nothing of one item is left for the next.
void KvRenderThread::letGo()
{
    // The pointer is emptied as it is read, so a second call, as from the destructor, doesn't
    // clean up the same renderer again.
    if (auto* used = std::exchange (renderer, nullptr))
        used->cleanupItems();

    sources.letGo();
}

void KvRenderThread::tryAgain()
{
    jobs.clear();
    position = 0;
    numPutOff = 0;

    // The troubles are emptied here, so the next run collects only its own. What was rendered
    // stays counted, and the jobs come in the order in which they failed.
    for (auto& trouble : std::exchange (troubles, {}))
        jobs.push_back (trouble.item);
}
