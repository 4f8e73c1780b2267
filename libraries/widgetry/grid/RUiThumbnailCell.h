// A cell of a RUiBrowserListBox: picture, frame, caption, lamp, stars and marks. A derived one says what they are, whenever it is
// asked. Cells exist only while they are in view, so they keep nothing that matters.
#pragma once

#include <widgetry/grid/Lamp.h>
#include <widgetry/grid/MatrixCell.h>
#include <widgetry/grid/ThumbnailLoader.h>

class RUiBrowserListBox;

class RUiThumbnailCell : public MatrixCell, public juce::TooltipClient, ThumbnailLoader::Receiver, juce::Timer
{
public:
    // A small picture that says what the item is, or a button. A click on a button selects the cell first, and doesn't choose it.
    struct Mark
    {
        // The row runs from the right. Two stand where the lamp is otherwise, the last two in one corner: of these one is there under the
        // mouse only.
        enum Place { inRow, beforeCaption, topLeft, topRight, topRightOfFolder, onPicture, overPicture };

        juce::Image icon;
        juce::String tip;
        std::function<void()> clicked;                                // may end the cell
        float opacity = 1;
        juce::Image overIcon;                                         // under the mouse
        std::function<juce::PopupMenu()> menu;                        // opens at the mark; its entries carry their actions
        Place place = inRow;
        bool changesPreview = false;                                  // after the click the cell is chosen anew
        bool standsApart = false;                                     // a groove parts it from those further left

        bool isButton() const    { return clicked != nullptr || menu != nullptr; }
    };

    struct PlacedMark : Mark { juce::Rectangle<int> area; };

    RUiThumbnailCell();
    ~RUiThumbnailCell() override;

    void itemChanged();                                               // looks for its picture again
    std::vector<PlacedMark> placeMarks() const;
    void ShowEditor (std::function<void (const juce::String&)> renamed);    // in the caption; only a changed name is reported
    virtual void showMenu();                                          // the grid's, after the cell was selected

    void paint (juce::Graphics&) override;
    void visibilityChanged() override;
    void lookAndFeelChanged() override;
    juce::String getTooltip() override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseEnter (const juce::MouseEvent&) override                { repaint(); }
    void mouseExit (const juce::MouseEvent&) override                 { repaint(); }
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

protected:
    static constexpr int inset = 2, captionHeight = 20;

    virtual ThumbnailPlace findThumbnail()                            { return {}; }    // nowhere: the placeholder is the picture
    virtual ThumbnailPlace::Reader getReader() const                  { return nullptr; }    // for places that name none
    virtual juce::Image getPlaceholder() const;
    virtual void pictureIsMissing() {}
    virtual juce::Rectangle<int> getPlaceOf (const juce::Image&) const;    // by default in the middle, as large as the grid allows
    virtual juce::String getCaption() const                           { return {}; }
    virtual std::vector<Mark> getMarks() const                        { return {}; }
    virtual eLEDType getLamp()                                        { return eNoLED; }
    virtual juce::String getLampTip()                                 { return {}; }
    virtual juce::String getItemTip() const                           { return getCaption(); }    // elsewhere in the cell
    virtual std::optional<double> getRating() const                   { return {}; }
    virtual bool canRate() const                                      { return true; }    // or else the stars are dark
    virtual juce::Colour getCellColour() const                        { return {}; }    // behind the picture
    virtual void paintBehind (juce::Graphics&);                       // fills with that
    virtual void paintInFront (juce::Graphics&) {}
    virtual bool hasFrame() const                                     { return true; }    // around the picture

    virtual bool canBeDragged() const                                 { return false; }
    virtual bool isSelectedByClick() const                            { return true; }    // or else it only opens
    virtual void startDrag (juce::DragAndDropContainer&) {}

    RUiBrowserListBox* getGrid() const;                               // null: the cell stands elsewhere, or has gone out of view
    int getIndex() const;                                             // in the grid's list; -1 likewise
    juce::Rectangle<int> getPictureBox() const;
    juce::Rectangle<int> getPictureArea() const;                      // what the picture covers of it

private:
    void thumbnailLoaded (const juce::Image&) override;
    void timerCallback() override;
    juce::Rectangle<int> getCaptionStrip() const;
    juce::Rectangle<int> getLampArea() const                          { return { getWidth() - 16, 4, 12, 12 }; }
    std::optional<PlacedMark> findMark (juce::Point<int>) const;
    void use (const PlacedMark&);
    void paintCaption (juce::Graphics&, const std::vector<PlacedMark>&, bool showsMarks);

    juce::Image picture;
    std::unique_ptr<juce::TextEditor> nameEditor;
    juce::Rectangle<int> markUnderMouse;
    enum class Press { none, plain, onButton, forMenu } press = Press::none;
    bool pictureMissing = false;
};
