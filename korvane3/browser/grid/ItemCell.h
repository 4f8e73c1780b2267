// A cell for an item of the catalog: whether its preview is on this machine, its menu and its drag. A line derives one that says
// where the picture lies, and which marks it has.
#pragma once

#include <korvane3/browser/grid/DraggedItems.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <widgetry/grid/RUiThumbnailCell.h>

class KvThumbnailViewport;

class KvThumbnailPreviewCell : public RUiThumbnailCell, public KvItemDropData
{
public:
    explicit KvThumbnailPreviewCell (KvBatchItemDS* shown) : item (shown) {}    // null: a folder's cell

    KvBatchItemDS* getItemInfo() const                                 { return item; }
    std::vector<KvBatchItemDS*> getSelectedItems() override;           // of the whole grid, in the order of selection

    virtual void deleteKeyPressed() {}                                 // while no other is selected
    void playInPlace (bool restarts);                                  // otherwise the next click ends it
    void deselect() override;
    void removeQTComponent() override;

protected:
    ThumbnailPlace::Reader getReader() const override;                 // of packs, packages and pictures
    juce::Image getPlaceholder() const override;
    void pictureIsMissing() override;
    juce::String getCaption() const override;                          // the item's id
    eLEDType getLamp() override;
    juce::String getLampTip() override;
    juce::String getItemTip() const override;                          // its name, and where it comes from

    void showMenu() override;
    bool canBeDragged() const override;
    void startDrag (juce::DragAndDropContainer&) override;

    KvThumbnailViewport* getItemGrid() const;                          // null: the cell stands elsewhere
    bool isParentEntry() const;                                        // ".." leads out of a folder
    bool isPreviewHere() const                                         { return ! lampFoundFor || lamp == eActive || lamp == eAmber; }

    KvBatchItemDS* const item;

private:
    eLEDType lamp = eNoLED;
    std::optional<std::pair<bool, K3MovieDownloadStack::Status>> lampFoundFor;    // none: not looked for yet
};
