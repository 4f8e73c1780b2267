#include <korvane3/data/KvFacadeFactory.h>
#include <korvane3/products/layered/Quillora.h>
#include <widgetry/skin/SkinImage.h>

bool KvQuilloraThumbnailCell::isFolder() const
{
    const auto* record = dynamic_cast<const KvQuilloraProductData*> (getRecord());
    return record != nullptr && record->isFolder;
}

std::vector<KvBatchItemDS*> KvQuilloraThumbnailCell::getItems()
{
    if (item->productData->getItemID() == "..")
        return {};

    if (! isFolder())
        return { item };

    auto* facade = dynamic_cast<KvQuilloraFacade*> (KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType));
    content = facade != nullptr ? facade->getFolderContent (item->productData->getItemID()) : nullptr;
    return content != nullptr ? std::vector<KvBatchItemDS*> (content->begin(), content->end()) : std::vector<KvBatchItemDS*>();
}

static KvQuilloraRightSplitTopComponent* getShownPicture (const juce::Component& cell)
{
    auto* view = cell.findParentComponentOfClass<LayeredView>();
    return view != nullptr ? &view->picture : nullptr;
}

void KvQuilloraThumbnailCell::select (bool isOneOfSeveral)
{
    LineCell::select (isOneOfSeveral);

    if (auto* view = getShownPicture (*this); view != nullptr && ! isOneOfSeveral)
        view->setItem (isFolder() || item->productData->getItemID() == ".." ? nullptr : item);
}

void KvQuilloraThumbnailCell::mouseDoubleClick (const juce::MouseEvent& e)
{
    const SafePointer<juce::Component> stillThere (this);
    LineCell::mouseDoubleClick (e);

    if (auto* view = stillThere != nullptr && ! e.mods.isPopupMenu() ? getShownPicture (*this) : nullptr)
        view->loadLayers();
}

// A folder shares its number with the item behind it, whose picture is the next one.
ThumbnailPlace KvQuilloraThumbnailCell::findThumbnail()
{
    auto place = LineCell::findThumbnail();
    place.entry += place.isSomewhere() && isFolder() ? 1 : 0;
    return place;
}

juce::Image KvQuilloraThumbnailCell::getPlaceholder() const
{
    return item->productData->getItemID() == ".." ? juce::Image ("icon_back.png"_skin) : LineCell::getPlaceholder();
}

// In a folder the picture looks out of it.
juce::Rectangle<int> KvQuilloraThumbnailCell::getPlaceOf (const juce::Image& picture) const
{
    const juce::Rectangle<float> insideFolder (0.12f, 0.15f, 0.75f, 0.77f);
    return isFolder() ? juce::RectanglePlacement().appliedTo (picture.getBounds(), getPictureBox().getProportion (insideFolder)) : LineCell::getPlaceOf (picture);
}

void KvQuilloraThumbnailCell::paintBehind (juce::Graphics& g)
{
    if (isFolder())
        g.drawImage (isCellSelected() ? "folder_select.png"_skin : "folder_normal.png"_skin, getPictureBox().toFloat());
    else
        LineCell::paintBehind (g);
}

void KvQuilloraThumbnailCell::paintInFront (juce::Graphics& g)
{
    if (isFolder())
        g.drawImage (isCellSelected() ? "folder_select_highlight.png"_skin : "folder_normal_highlight.png"_skin, getPictureBox().toFloat());
}

void KvQuilloraThumbnailCell::paintMarks (juce::Graphics& g)
{
    if (! isFolder())
        LineCell::paintMarks (g);
}
