// A cell of the thumbnail grid: picture, caption, whether the preview is on this machine, selection, menu and drag. A line derives
// one that says where the picture lies, and draws the line's marks. Cells are made by the thousand, so what costs time waits until
// the cell comes into view.
#pragma once

#include <korvane3/browser/grid/KvItemDropData.h>
#include <korvane3/browser/grid/ThumbnailLoader.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/preview/K3MovieDownloadStack.h>
#include <widgetry/grid/MatrixCell.h>

class KvThumbnailViewport;

class KvThumbnailPreviewCell : public MatrixCell, public KvItemDropData, public juce::TooltipClient, ThumbnailLoader::Receiver, juce::Timer
{
public:
    explicit KvThumbnailPreviewCell (KvBatchItemDS*);                  // null: a folder's cell
    ~KvThumbnailPreviewCell() override;

    KvBatchItemDS* getItemInfo() const                                 { return item; }
    std::vector<KvBatchItemDS*> getItems();                            // what it adds to the batch list; a folder its content
    std::vector<KvBatchItemDS*> getSelectedItems() override;           // of the whole grid, in the order of selection

    void itemChanged();                                                // a search hit has got its details

    void select (bool isOneOfSeveral) override;
    void deselect() override;
    void removeQTComponent() override;

    void paint (juce::Graphics&) override;
    void visibilityChanged() override;
    void lookAndFeelChanged() override;
    juce::String getTooltip() override;
    void mouseEnter (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent& e) override                { mouseEnter (e); }
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

protected:
    static constexpr int inset = 2, captionHeight = 20;

    //---- What a line says

    virtual ThumbnailPlace findThumbnail() = 0;                        // asked when the cell comes into view
    virtual juce::Image getPlaceholder() const;                        // for an item whose picture is missing
    virtual juce::Rectangle<int> getPlaceOf (const juce::Image&) const;    // by default at the top left, scaled down if it must be
    virtual juce::String getCaption() const;                           // the item's id
    virtual void paintBehind (juce::Graphics&) {}                      // the picture
    virtual void paintInFront (juce::Graphics&) {}                     // of it
    virtual void paintMarks (juce::Graphics&) {}                       // on top of all
    virtual juce::String getTooltipAt (juce::Point<int>)               { return {}; }
    virtual bool clickMark (juce::Point<int>)                          { return false; }    // true: a mark took the click, and the preview changed

    juce::Rectangle<int> getPictureBox() const                         { return getLocalBounds().withTrimmedBottom (captionHeight).reduced (inset); }
    KvThumbnailViewport* getGrid() const;                              // null: the cell stands elsewhere
    bool isPreviewHere() const                                         { return previewAvailable; }

    KvBatchItemDS* const item;

private:
    void thumbnailLoaded (const juce::Image&) override;
    void timerCallback() override;
    void findPreview();
    bool isParentEntry() const;                                        // ".." leads out of a folder
    juce::Rectangle<int> getBulletArea() const;
    void paintBullet (juce::Graphics&);
    void showMenu();
    void playInPlace();
    static bool showsWithPlayer();

    juce::Image picture;
    std::unique_ptr<KvBatchItems> content;                             // of a folder, as it was handed out last
    K3MovieDownloadStack::Status download = K3MovieDownloadStack::Status::none;
    bool previewAvailable = false, pictureMissing = false;
    bool highlighted = false;                                          // its menu was opened, until the next press
    bool dragged = false, popupClick = false, markClicked = false, oneOfSeveral = false, blinkOn = false;
};
