/*
 * Holds together an item's product data, settings, thumbnail and undo history, and copies them
 * between items. The thumbnail object is made by the product's facade and the history on first
 * use, so both depend on going through their getters. The pictures for the batch list are derived
 * from the thumbnail and have to be rebuilt when it changes. Output settings taken from another
 * item are first overwritten as a whole, and then what has to remain this item's own is put back
 * from a copy made before.
 */
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/FittingOutput.h>
#include <korvane3/data/records/OwnOutputValues.h>
#include <korvane3/data/records/StillForm.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <toolkit/StepHistory.h>
#include <widgetry/skin/FinePictures.h>

KvBatchItemDS::KvBatchItemDS() = default;
// Members are destroyed in reverse order of declaration, so without this line the history would be
// gone before the settings.
KvBatchItemDS::~KvBatchItemDS()    { itemSettings = nullptr; }    // their editor empties the undo manager

std::unique_ptr<KvBatchItemDS> KvBatchItemDS::createCopy() const
{
    auto copy = std::make_unique<KvBatchItemDS>();

    if (productData != nullptr)       copy->productData = productData->createCopy();
    if (itemSettings != nullptr)      copy->itemSettings = itemSettings->createCopy();
    if (outputSettings != nullptr)    copy->outputSettings = outputSettings->createCopy();

    // The copy asks its own facade for the object, which works only because its product data was
    // set above. Without a facade the copy has no thumbnail.
    if (batchImages != nullptr)
        if (auto* images = copy->getBatchImages())
        {
            images->image = batchImages->image;
            images->label = batchImages->label;
        }

    copy->batchListImage = batchListImage;
    copy->batchListImagePlaying = batchListImagePlaying;
    copy->itemNumber = itemNumber;
    copy->edited = edited;
    copy->imageChanged = imageChanged;
    copy->canBeAdded = canBeAdded;
    return copy;
}

KvBatchImages* KvBatchItemDS::getBatchImages()
{
    // When no facade is found the pointer stays null, and the next call tries again.
    if (batchImages == nullptr && productData != nullptr)
        if (auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (productData->productType))
            batchImages = facade->getBatchImages();

    return batchImages.get();
}

void KvBatchItemDS::setBatchImages (std::unique_ptr<KvBatchImages> images)    { batchImages = std::move (images); }
std::unique_ptr<KvBatchImages> KvBatchItemDS::releaseBatchImages()            { return std::move (batchImages); }

// Light falls on the upper half, as on glass.
static void drawGloss (juce::Image& image)
{
    juce::Graphics g (image);
    const auto half = image.getBounds().removeFromTop (image.getHeight() / 2).toFloat();
    g.setGradientFill ({ juce::Colours::white.withAlpha (0.45f), half.getTopLeft(), juce::Colours::white.withAlpha (0.1f),
                         half.getBottomLeft(), false });
    g.fillRect (half);
}

static void drawPlaySign (juce::Image& image)
{
    juce::Graphics g (image);
    // The sign is a square of 30 percent of the height: in an image 100 high it is 30 by 30, in
    // the middle.
    const auto sign = image.getBounds().toFloat().withSizeKeepingCentre (image.getHeight() * 0.3f, image.getHeight() * 0.3f);
    juce::Path triangle;
    triangle.addTriangle (sign.getTopLeft(), sign.getBottomLeft(), { sign.getRight(), sign.getCentreY() });
    g.fillAll (juce::Colours::black.withAlpha (0.3f));
    g.setColour (juce::Colours::white.withAlpha (0.85f));
    g.fillPath (triangle);
}

void KvBatchItemDS::changeBatchListItemImage (int width, int height, bool gloss)
{
    batchListImage = {};
    batchListImagePlaying = {};

    auto* images = getBatchImages();

    // Both images were emptied above, so a missing thumbnail or a zero size leaves none of the old
    // pictures behind.
    if (images == nullptr || images->image.isNull() || width == 0 || height == 0)
        return;

    const auto& thumbnail = images->image;
    batchListImage = width < 0 || height < 0 ? thumbnail.createCopy() : resized (thumbnail, width, height);

    if (gloss && KvUserPreferences::getInstance()->general().applyGlassEffectToBatchImage)
    {
        batchListImage.duplicateIfShared();    // of the same size it is the thumbnail itself, which the browser shows too
        drawGloss (batchListImage);
    }

    // Copied after the gloss, so the playing picture has it too, and as a deep copy, so the sign
    // isn't drawn into the other one.
    batchListImagePlaying = batchListImage.createCopy();
    drawPlaySign (batchListImagePlaying);
}

void KvBatchItemDS::setOutputValuesFromObject (const KvBatchItemDS& other)
{
    if (other.itemSettings != nullptr)      itemSettings = other.itemSettings->createCopy();
    if (other.outputSettings != nullptr)    outputSettings = other.outputSettings->createCopy();

    // The copied settings come from another item, so the preview path is set again from this
    // item's product data.
    if (itemSettings != nullptr && productData != nullptr)
        itemSettings->setPreviewPath (*productData);
}

static bool isPhoto (const KvBatchItemDS& item)
{
    const auto* video = dynamic_cast<const KvVideoItemSettings*> (item.itemSettings.get());
    return video != nullptr && video->isStill;
}

void KvBatchItemDS::setOutputValuesFromObjectNotName (const KvBatchItemDS& other)
{
    if (outputSettings == nullptr || other.outputSettings == nullptr)
        return;

    // A film would become a row of pictures.
    const auto isMovie = [] (auto& item) { return item.outputSettings->outputFormat < kFormatPng; };

    // A photo set to PNG takes only the folder from an item set to QuickTime, as 4 is below 9, and
    // a movie takes only the folder from a photo.
    if (isPhoto (*this) ? isMovie (other) : isPhoto (other) && isMovie (*this))
    {
        outputSettings->saveLocation = other.outputSettings->saveLocation;
        return;
    }

    // The assignment below changes the object in place, so this pointer stays valid. The copy has
    // to be made before it, as both restoring steps at the end read the former values from it.
    auto* own = dynamic_cast<OwnOutputValues*> (outputSettings.get());
    const auto before = outputSettings->createCopy();
    outputSettings->setOutputValuesExceptName (*other.outputSettings);

    if (auto* format = dynamic_cast<KvVideoOutputSettings*> (outputSettings.get()); format != nullptr && isPhoto (*this))
        format->engineSettings->_shouldPremultiply = format->engineSettings->_is24Bit;    // it has no control for it

    if (productData != nullptr)
        renderWhatThereIs (*productData, *outputSettings);

    if (own != nullptr)
        own->restoreOwnValues (*before);

    if (other.itemSettings != nullptr)
        keepSoundNotGiven (*other.itemSettings, *before, *outputSettings);
}

StepHistory& KvBatchItemDS::GetUndoManager()
{
    if (undoManager == nullptr)
        undoManager = std::make_unique<StepHistory>();

    return *undoManager;
}

void KvBatchItemDS::exchangeSettings (KvBatchItemDS& copy)
{
    // The objects themselves don't move, only their owners change, so settings and history stay a
    // pair. Product data, output settings and thumbnail remain where they are.
    std::swap (itemSettings, copy.itemSettings);
    std::swap (undoManager, copy.undoManager);
}
