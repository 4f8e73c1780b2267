/*
 * Lets the user edit thumbnail settings in a modal window and hands back a changed copy. The
 * constructor fills the controls from the given view, show() runs the window until a button ends
 * it, and getView() reads the controls back. The two radio buttons decide which of size and cells
 * takes input. resized() and paint() both place things by the constants below, so the painted
 * words stay in line with the numbers.
 */
#include <widgetry/grid/ThumbnailViewDialog.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/skin/SkinSelector.h>

// Row n begins at firstRow + n * rowStep: 22, 49 and 76 for size, cells and gap.
static constexpr int firstRow = 22, rowStep = 27, textX = 30, numberX = 185, numberWidth = 44;

RUiBrowserCustomizationDialog::RUiBrowserCustomizationDialog (const View& view, bool offersIconsOnMouseOver)
    : DialogContent ("Customize Thumbnails"), before (view), size ("thumbcontents", view.size), cells ("noThumbscontents", view.cells),
      gap ("thumbGapcontents", view.gap)
{
    const auto prepare = [this] (KvDraggableLabel& number, int least, int most)
    {
        number.setNumOfDecimalPlaces (0);
        number.setMinimum (least);
        number.setMaximum (most);
        number.setEditable (true);
        number.setJustificationType (juce::Justification::centred);
        addAndMakeVisible (number);
    };

    prepare (size, 65, 1000);
    prepare (cells, 1, 15);
    prepare (gap, 0, 50);

    for (auto* choice : { &sizeFixed, &countFixed })
    {
        // Buttons of one parent with the same group id switch each other off, so size and count
        // can't both be chosen.
        constexpr int group = 77;
        choice->setRadioGroupId (group);
        choice->onClick = [this] { enableNumbers(); };
    }

    (view.sizeFixed ? sizeFixed : countFixed).setToggleState (true, juce::dontSendNotification);
    names.setToggleState (view.nameShown, juce::dontSendNotification);
    // Where the option isn't offered the box is unticked and greyed, whatever the view holds;
    // getView() then ignores the box.
    iconsOnMouseOver.setToggleState (view.iconsOnMouseOver && offersIconsOnMouseOver, juce::dontSendNotification);
    iconsOnMouseOver.setEnabled (offersIconsOnMouseOver);

    for (auto* box : { &sizeFixed, &countFixed, &names, &iconsOnMouseOver })
        addAndMakeVisible (box);

    // The numbers are what the modal loop returns; show() takes 1 alone as consent.
    addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
    addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
    // The ticks above were set without notification, so onClick hasn't run and the numbers must be
    // matched to them here.
    enableNumbers();
}

void RUiBrowserCustomizationDialog::enableNumbers()
{
    size.setEnabled (sizeFixed.getToggleState());
    cells.setEnabled (countFixed.getToggleState());
}

RUiBrowserCustomizationDialog::View RUiBrowserCustomizationDialog::getView() const
{
    // Starts from the view that was passed in, so that settings without a control here come back
    // unchanged.
    auto view = before;
    // A new size also replaces shownSize, so both leave the dialog equal.
    view.size = view.shownSize = juce::roundToInt (size.getValue());
    view.cells = juce::roundToInt (cells.getValue());
    view.gap = juce::roundToInt (gap.getValue());
    view.sizeFixed = sizeFixed.getToggleState();
    view.nameShown = names.getToggleState();
    // A greyed box shows no tick even if the setting was on. Reading it would switch the setting
    // off, so the old value is kept.
    view.iconsOnMouseOver = iconsOnMouseOver.isEnabled() ? iconsOnMouseOver.getToggleState() : before.iconsOnMouseOver;
    return view;
}

std::optional<RUiBrowserCustomizationDialog::View> RUiBrowserCustomizationDialog::show (const View& view, bool offersIconsOnMouseOver)
{
    FakeWindow window ("Customize Thumbnails", false);
    auto& content = window.setContentComponent (std::make_unique<RUiBrowserCustomizationDialog> (view, offersIconsOnMouseOver));
    window.addToDesktop (0);
    window.setBounds (Utilities::getXY (350, 252));
    window.setVisible (true);
    // The window is still alive while the controls are read; the view is a copy that outlasts it.
    return window.runModalLoop() == 1 ? std::optional (content.getView()) : std::nullopt;
}

void RUiBrowserCustomizationDialog::resized()
{
    DialogContent::resized();
    int y = firstRow;

    // The gap has no button to choose it. Its null entry leaves the left of the row free for the
    // words that paint() writes there.
    for (auto& [choice, number] : { std::pair<juce::Component*, juce::Component*> { &sizeFixed, &size }, { &countFixed, &cells },
                                    { nullptr, &gap } })
    {
        if (choice != nullptr)
            choice->setBounds (textX, y, numberX - textX - 5, 19);    // as high up as its number, or the Tab key goes there first

        number->setBounds (numberX, y, numberWidth, 18);
        y += rowStep;
    }

    // Measured from the bottom, as the grooves are. At a height of 250 the grooves begin at 129
    // and 165, this box covers 139 to 156 and the next 178 to 195.
    names.setBounds (textX, getHeight() - 111, 260, 18);          // between the grooves
    iconsOnMouseOver.setBounds (textX, getHeight() - 72, 260, 18);
}

void RUiBrowserCustomizationDialog::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    const auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (13));
    // Takes the row, not a y, and counts it as resized() does: row 2 is at 22 + 2 * 27 = 76.
    const auto write = [&] (const juce::String& text, int x, int row)
    {
        g.drawText (text, x, firstRow + row * rowStep, getWidth() - x, 18, juce::Justification::centredLeft);
    };

    write ("Pixel width.", numberX + numberWidth + 8, 0);
    write ("Across.", numberX + numberWidth + 8, 1);
    write ("Gap around Thumbnails", textX, 2);
    write ("Pixels.", numberX + numberWidth + 8, 2);

    // Each groove is two lines of one pixel, the outer colour above the inner one.
    for (const int groove : { 121, 85 })
        for (const auto& [colour, shift] : { std::pair { skin.getPrefTabComOuterLineColour(), 0 },
                                             { skin.getPrefTabComInnerLineColour(), 1 } })
        {
            g.setColour (colour);
            g.fillRect (8, getHeight() - groove + shift, getWidth() - 16, 1);
        }
}
