/*
 * Finds the disc that an item of the batch list needs and draws it as a cell with a picture, a
 * title and the number of items. The item's facade names the disc, or the product data where its
 * type has no facade. The constructor takes id, title and picture once, so painting only reads
 * members.
 */
#include <korvane3/batch/DiscCell.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/NumberedPictures.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/frame/PicturesAtOnce.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;

static KvFacade::Disc findDisc (const KvBatchItemDS& item)
{
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType);
    return facade != nullptr ? facade->getNeededDisc (item)
                             : KvFacade::Disc { item.productData->discId, item.productData->getDiscIDWithProductName() };
}

static String nameDisc (const KvFacade::Disc& disc)
{
    // An empty id wins over any name: the cell then stands for items that need no disc. A disc
    // that has an id but no name shows the id.
    return disc.id.isEmpty() ? "Local Disk" : disc.name.isNotEmpty() ? disc.name : disc.id;
}

String KvDiscItemCell::getDiscOf (const KvBatchItemDS& item)     { return findDisc (item).id; }

// Volumes bring a picture of their disc, which prompts for it show, too. All discs of a volume share it.
static juce::Image findPicture (const KvProductData& data)
{
    static PicturesAtOnce pictures (3);

    // Batch lists don't keep the volume's number.
    const int volume = data.volumeNumber != 0 ? data.volumeNumber : KorvaneDB::getVolNumberOnVolume (data.volumeName);
    // The number is part of the file name: volume 2 is looked up as "disc_2.png".
    const auto file = NumberedPictures::find (data.productName, data.volumeName, volume, "disc_" + String (volume) + ".png");
    return pictures.get (file, [&] { return media::loadSmallForeignPicture (file); });
}

// Members are initialized in the order of their declaration, so discId is ready when picture tests
// it. The count stays 0 here: whoever makes the cell calls countItem for this first item, too.
KvDiscItemCell::KvDiscItemCell (const KvBatchItemDS& item)
    : discId (getDiscOf (item)), title (nameDisc (findDisc (item))),
    picture (discId.isNotEmpty() ? findPicture (*item.productData) : juce::Image())
{
}

void KvDiscItemCell::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const juce::Image disc = picture.isValid() ? picture : juce::Image ("disc_not_found.png"_skin);
    constexpr int textHeight = 17;
    auto area = getLocalBounds();
    // The strip for the text is 2 * 17 + 4 = 38 pixels high, of which 36 are left after the trim,
    // enough for two lines of 17. Taking it off shortens `area`, so the picture can't run into the
    // text.
    auto text = area.removeFromBottom (2 * textHeight + 4).withTrimmedTop (2);

    const juce::RectanglePlacement fit (juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    g.drawImage (disc, fit.appliedTo (disc.getBounds(), area.reduced (4)).toFloat());
    g.setColour (isCellSelected() ? skin.getBatchListSelectedTextColour() : skin.getBatchListNormalTextColour());
    g.setFont (skin.getFont (13));
    g.drawText (title, text.removeFromTop (textHeight), juce::Justification::centred);
    g.setFont (skin.getFont (11));
    g.drawText (numItems == 1 ? "1 item" : String (numItems) + " items", text.removeFromTop (textHeight), juce::Justification::centred);
    g.setColour (isCellSelected() ? skin.getBatchItemBorderSelectedColour() : skin.getBatchItemBorderNormalColour());
    g.drawRect (getLocalBounds(), isCellSelected() ? 2 : 1);
}
