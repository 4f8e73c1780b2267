/*
 * Gives the toolkit's message boxes and file chooser the skin's frame, fonts and colours. Both
 * kinds of window get their border from drawFrame, after their background has been filled. Layout
 * and plain window backgrounds are left to LookAndFeel_V2, with labels adjusted beforehand. Rows
 * of the file list are drawn wholly here.
 */
#include <widgetry/skin/KvLookAndFeel.h>
#include <widgetry/skin/SkinSelector.h>

using namespace juce;

// The toolkit's own dialogs, in the frame of all others. Both write their title themselves, into the strip at the top.

static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

// The rectangle is a copy, and removeFromTop cuts the title strip off it. The strip must therefore
// be drawn first, so that drawDialogFrame gets only what remains below.
static void drawFrame (Graphics& g, Rectangle<int> window)
{
    SkinStrip { "top_left.png"_skin, "top_tile.png"_skin,
                "top_right.png"_skin }.drawAcross (g, window.removeFromTop (KvLookAndFeel::titleBarHeight));
    KvLookAndFeel::drawDialogFrame (g, window);
}

//---- Messages

Font SkinLookAndFeel::getAlertWindowTitleFont()      { return theSkin().getFont (15.0f); }
Font SkinLookAndFeel::getAlertWindowMessageFont()    { return theSkin().getFont (13.0f); }
Font SkinLookAndFeel::getAlertWindowFont()           { return theSkin().getFont (13.0f); }

// The font must be asked for at the height that alert buttons will have, or the widths wouldn't
// fit the captions. A caption of 30 pixels gives 54 and is raised to 66; one of 60 gives 84.
Array<int> SkinLookAndFeel::getWidthsForTextButtons (AlertWindow&, const Array<TextButton*>& buttons)
{
    Array<int> widths;

    for (auto* button : buttons)
        widths.add (jmax (66, getTextButtonFont (*button, getAlertWindowButtonHeight()).getStringWidth (button->getButtonText()) + 24));

    return widths;
}

void SkinLookAndFeel::drawAlertBox (Graphics& g, AlertWindow& alert, const Rectangle<int>& textArea, TextLayout& text)
{
    g.fillAll (theSkin().getDialogboxBackgroundColour());
    drawFrame (g, alert.getLocalBounds());

    int roomForIcon = 0;

    if (const auto type = alert.getAlertType(); type != MessageBoxIconType::NoIcon)
    {
        // Text gives way only when there is an icon: a text area 300 wide then keeps 220 on the
        // right. Any type other than question and information gets the error picture.
        roomForIcon = 80;
        g.setOpacity (1.0f);
        g.drawImageAt (type == MessageBoxIconType::QuestionIcon ? "icon_confirm.png"_skin
                       : type == MessageBoxIconType::InfoIcon   ? "icon_information.png"_skin : "icon_error.png"_skin,
                       14, KvLookAndFeel::titleBarHeight + 10);
    }

    text.draw (g, textArea.withTrimmedLeft (roomForIcon).translated (0, -4).toFloat());
}

//---- Choosing a file

AttributedString SkinLookAndFeel::createFileChooserHeaderText (const String& title, const String& instructions)
{
    const auto colour = theSkin().getDialogWindowTitleTextColour();
    AttributedString text;
    text.setJustification (Justification::centred);
    text.append (title, theSkin().getFont (15.0f), colour);

    // Without instructions the blank line is left out too, so the title stands alone.
    if (instructions.isNotEmpty())
        text.append ("\n\n" + instructions, theSkin().getFont (13.0f), colour);

    return text;
}

void SkinLookAndFeel::fillResizableWindowBackground (Graphics& g, int width, int height, const BorderSize<int>& border,
                                                     ResizableWindow& window)
{
    LookAndFeel_V2::fillResizableWindowBackground (g, width, height, border, window);

    // The toolkit calls this for other resizable windows as well, so the type is checked. The
    // frame comes after the background, which would otherwise cover it.
    if (dynamic_cast<FileChooserDialogBox*> (&window) != nullptr)
        drawFrame (g, { width, height });
}

void SkinLookAndFeel::layoutFileBrowserComponent (FileBrowserComponent& browser, DirectoryContentsDisplayComponent* list,
                                                  FilePreviewComponent* preview,
                                                  ComboBox* path, TextEditor* name, Button* goUp)
{
    browser.setFilenameBoxLabel (browser.getActionVerb() == "Save" ? "Save as" : "Name");    // else it looks like the one that opens

    // Labels aren't among the arguments, so they are looked up among the browser's children. This
    // happens before the layout, so it works with the new font.
    for (auto* child : browser.getChildren())
        if (auto* label = dynamic_cast<Label*> (child))
            label->setFont (theSkin().getFont (13.0f));

    LookAndFeel_V2::layoutFileBrowserComponent (browser, list, preview, path, name, goUp);
}

void SkinLookAndFeel::drawFileBrowserRow (Graphics& g, int width, int height, const File&, const String& name, Image* icon,
                                          const String& size,
                                          const String& time, bool isFolder, bool isSelected, int, DirectoryContentsDisplayComponent&)
{
    if (isSelected)
        g.fillAll (theSkin().getBrowserBackgroundHighlightColour());

    auto row = Rectangle<int> (width, height).reduced (6, 0);
    // Each step cuts its part off the row, so the order sets the columns. The margin of 6, the
    // icon's 20 and a gap of 6 put the name at 32, with or without an icon.
    const auto place = row.removeFromLeft (20).toFloat();
    // Large icons shrink to fit, but small ones aren't blown up.
    const RectanglePlacement fit (RectanglePlacement::centred | RectanglePlacement::onlyReduceInSize);

    if (isFolder)
        g.drawImage ("mylist_folder_nor.png"_skin, place, fit);
    else if (icon != nullptr && icon->isValid())
        g.drawImage (*icon, place, fit);

    row.removeFromLeft (6);
    g.setColour (isSelected ? theSkin().getBrowserSelectedTextColour() : theSkin().getBrowserNormalTextColour());
    g.setFont (theSkin().getFont (13.0f));

    // Time and size are taken from the right before the name gets the rest. At a width of 500, 462
    // remain after the icon, and 130 + 80 + 10 less leaves 242 for the name. Narrower rows and
    // folders give the name everything.
    if (! isFolder && width > 450)
    {
        g.drawText (time, row.removeFromRight (130), Justification::centredRight);
        g.drawText (size, row.removeFromRight (80), Justification::centredRight);
        row.removeFromRight (10);
    }

    g.drawText (name, row, Justification::centredLeft);
}
