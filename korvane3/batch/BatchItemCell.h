// One item in the batch list: a thumbnail with its name, or a row of the detailed list. It owns the item.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <widgetry/grid/MatrixCell.h>

class KvBatchItemCell : public MatrixCell, public juce::TooltipClient
{
public:
    static constexpr auto dragDescription = "Batch Item Moved";    // to another place in the list
    static constexpr int longestName = 64;                         // a longer one isn't rendered

    explicit KvBatchItemCell (std::unique_ptr<KvBatchItemDS>);

    const std::unique_ptr<KvBatchItemDS> item;

    void showAsRow (bool);
    void itemChanged();                                // in its thumbnail or its name
    void showSettings();                               // in its thumbnail, once it is in view
    bool updateThumbnail (bool hasTime);               // false: it is drawn later, when it is in view
    void editName();                                   // the one under which the item is saved

    std::function<void (KvBatchItemCell&, bool isOneOfSeveral)> onSelect;
    std::function<void()> onDeselect, onDoubleClick, onRename, onMenu;

    void select (bool isOneOfSeveral) override;
    void deselect() override;

    void paint (juce::Graphics&) override;
    void resized() override;
    void visibilityChanged() override;
    juce::String getTooltip() override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

private:
    juce::String getCaption() const;
    juce::Rectangle<int> getPictureBox() const;
    juce::Rectangle<int> getCaptionArea() const;
    void fitPicture();
    void takeName();
    void thumbnailDrawn (bool isDone, int attemptsLeft = 200);

    std::unique_ptr<juce::TextEditor> nameEditor;      // while the user types
    juce::String nameBefore;                           // that it began with
    SafePointer<Component> edited;                     // on the settings card, which had the keys before
    bool isRow = false, isDragged = false;
    bool drawsSettings = false;                        // when it comes into view
    bool isPutOff = false;                             // there was no time to draw them
};
