/*
 * A bar for turning pages, with a choice of items per page and, if asked for, of the order. The
 * buttons go through choosePage, which tells onPageChosen, while UpdatePageComponent sets the
 * pages without telling anyone. The bar works out the height it needs in getHeightFor, but its
 * parent must give it that height; resized() then lays out one row or two by the height it finds.
 */
#include <widgetry/grid/RUiPageComponent.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int rowHeight = 25, secondRow = 30, heightWithBoth = 65;
static constexpr int buttonWidth = 25, buttonStep = 29, boxWidth = 80, choiceGap = 30;
static constexpr int leftMargin = 5, beforeButtons = 2;

static SkinSelector& skin()                        { return SkinSelector::getSkinInstance(); }

// An empty label takes no room at all, not even its margin.
static int widthOf (const juce::Label& label)
{
    return label.getText().isEmpty() ? 0 : label.getFont().getStringWidth (label.getText()) + 10;
}

class RUiPageComponent::PageButton : public juce::Button
{
public:
    PageButton (const juce::String& caption, const juce::String& tip) : Button (caption)
    {
        setTooltip (tip);
        setMouseCursor (juce::MouseCursor::PointingHandCursor);
        setWantsKeyboardFocus (false);
    }

    void paintButton (juce::Graphics& g, bool isOver, bool) override
    {
        const bool isLit = (isOver && isEnabled()) || getToggleState();
        const auto shadow = isLit ? skin().getSettingsHeadingSelectedTextBgColour() : skin().getSettingsHeadingNormalTextBgColour();
        const auto text = isLit ? skin().getSettingsHeadingSelectedTextColour() : skin().getSettingsHeadingNormalTextColour();
        const float alpha = isEnabled() ? 1.0f : 0.4f;

        // Captions such as "|<" give 0 and are drawn bold; page numbers start at 1 and are plain.
        const bool isNumber = getButtonText().getIntValue() > 0;
        g.setFont (skin().getFont (13, isNumber ? juce::Font::plain : juce::Font::bold));
        g.setColour (shadow.withMultipliedAlpha (alpha));
        // The same text one pixel to the right and down makes the shadow, so it has to be drawn
        // first.
        g.drawText (getButtonText(), getLocalBounds().translated (1, 1), juce::Justification::centred, false);
        g.setColour (text.withMultipliedAlpha (alpha));
        g.drawText (getButtonText(), getLocalBounds(), juce::Justification::centred, false);

        if (getToggleState())
            g.drawRect (getLocalBounds());
    }
};

RUiPageComponent::RUiPageComponent()
{
    addAndMakeVisible (position);

    // `page` is a function and not a number, because the page a button leads to is worked out at
    // the click, from what is current then.
    const auto add = [this] (auto& buttons, const juce::String& caption, const juce::String& tip, auto&& page)
    {
        auto* button = buttons.add (new PageButton (caption, tip));
        button->onClick = [this, page] { choosePage (page()); };
        addAndMakeVisible (button);
    };

    // The order counts: UpdatePageComponent and layOutPages take the first two as leading back and
    // the last two as leading on.
    add (steps, "|<", "First Page",    []     { return 1; });
    add (steps, "<",  "Previous Page", [this] { return currentPage - 1; });
    add (steps, ">",  "Next Page",     [this] { return currentPage + 1; });
    add (steps, ">|", "Last Page",     [this] { return totalPages; });

    for (int i = 0; i < mostNumbers; ++i)
        add (numbers, juce::String (i + 1), {}, [this, i] { return firstNumber + i; });

    addChoice (itemsPerPage, "Per Page");
    itemsPerPage.box.addItemList ({ "1", "2", "5", "10", "15", "20", "Show All" }, 1);
    itemsPerPage.box.setSelectedItemIndex (itemsPerPage.box.getNumItems() - 1, juce::dontSendNotification);
    itemsPerPage.box.onChange = [this] { if (onItemsPerPageChosen != nullptr) onItemsPerPageChosen(); };

    // The fonts come first, since the layout that follows measures the labels with them.
    lookAndFeelChanged();
    UpdatePageComponent (1, 1);
}

// Defined here, where PageButton is complete and its objects can be deleted.
RUiPageComponent::~RUiPageComponent() = default;

void RUiPageComponent::addChoice (Choice& choice, const juce::String& label)
{
    choice.label.setText (label, juce::dontSendNotification);
    addAndMakeVisible (choice.label);
    addAndMakeVisible (choice.box);
}

void RUiPageComponent::CreateSortByComboBox (const juce::String& label, const juce::StringArray& orders, int selected)
{
    sorting = std::make_unique<Choice>();
    addChoice (*sorting, label);
    // The ids start at 1, as JUCE keeps 0 for "nothing selected"; onSortChosen gets the index,
    // which starts at 0.
    sorting->box.addItemList (orders, 1);
    sorting->box.setSelectedItemIndex (selected, juce::dontSendNotification);
    sorting->box.onChange = [this] { if (onSortChosen != nullptr) onSortChosen (sorting->box.getSelectedItemIndex()); };
    lookAndFeelChanged();
    resized();
}

// "Show All" doesn't begin with a number, so it gives 0.
int RUiPageComponent::getItemsPerPage() const    { return itemsPerPage.box.getText().getIntValue(); }

//---- Pages

void RUiPageComponent::choosePage (int page)
{
    if (page == currentPage || page < 1 || page > totalPages)
        return;

    // Brought up to date before the function is called, so that it finds the new page here and may
    // itself set another total.
    UpdatePageComponent (totalPages, page);

    if (onPageChosen != nullptr)
        onPageChosen (page);
}

void RUiPageComponent::UpdatePageComponent (int total, int current)
{
    // An empty list counts as one page, which keeps the limits below valid.
    totalPages = juce::jmax (1, total);
    currentPage = juce::jlimit (1, totalPages, current);

    // The page shown is put in the middle of the numbers, except near the ends. If mostNumbers
    // were 5, page 10 of 20 would give 8 to 12, and page 20 would give 16 to 20 instead of
    // starting at 18.
    firstNumber = juce::jlimit (1, juce::jmax (1, totalPages - mostNumbers + 1), currentPage - mostNumbers / 2);

    for (int i = 0; i < mostNumbers; ++i)
    {
        numbers[i]->setButtonText (juce::String (firstNumber + i));
        numbers[i]->setToggleState (firstNumber + i == currentPage, juce::dontSendNotification);
    }

    for (int i = 0; i < steps.size(); ++i)
        steps[i]->setEnabled (i < 2 ? currentPage > 1 : currentPage < totalPages);

    position.setText ("Page " + juce::String (currentPage) + " of " + juce::String (totalPages), juce::dontSendNotification);
    // The text of the position may have changed its width, which moves everything after it.
    resized();

    // Without a width there is no layout to compare yet. The parent is asked only when the height
    // needed differs from the present one, so this comes to rest once it has followed
    // getHeightFor.
    if (auto* parent = getParentComponent(); parent != nullptr && getWidth() > 0 && getHeightFor (getWidth()) != getHeight())
        parent->resized();    // it gives the bar a second row, or takes it back
}

//---- Layout

int RUiPageComponent::getPagesWidth() const
{
    // With 3 pages, and mostNumbers no less, there are 4 + 3 buttons of 29, which is 203; the
    // margins add 27 to the width of the text, 10 of them in widthOf.
    return leftMargin + widthOf (position) + 10 + beforeButtons + buttonStep * (steps.size() + juce::jmin (mostNumbers, totalPages));
}

int RUiPageComponent::getChoicesWidth() const
{
    return boxWidth + widthOf (itemsPerPage.label) + (sorting != nullptr ? widthOf (sorting->label) + boxWidth + choiceGap : 0);
}

int RUiPageComponent::getHeightFor (int width) const    { return getPagesWidth() + getChoicesWidth() > width ? heightWithBoth : rowHeight; }

void RUiPageComponent::resized()
{
    if (getWidth() <= 0)
        return;

    const auto area = getLocalBounds();
    // Goes by the height given, not by the width, so the layout fits what the parent decided. In
    // one row the choices are cut off the right end, and the pages get what is left.
    const bool hasTwoRows = getHeight() > rowHeight;
    auto pages = hasTwoRows ? area.withHeight (rowHeight) : area;
    auto choices = hasTwoRows ? pages.withY (secondRow) : pages.removeFromRight (getChoicesWidth());

    const auto placeBox = [&] (juce::ComboBox& box)
    {
        box.setBounds (choices.removeFromLeft (boxWidth).withSizeKeepingCentre (boxWidth, 17));
    };

    // Each removeFromLeft uses up some of `choices`, so the order of these calls is the order on
    // screen. The gap keeps the two choices apart.
    if (sorting != nullptr)
    {
        sorting->label.setBounds (choices.removeFromLeft (widthOf (sorting->label)));
        placeBox (sorting->box);
        choices.removeFromLeft (choiceGap);
    }

    placeBox (itemsPerPage.box);
    itemsPerPage.label.setBounds (choices.removeFromLeft (widthOf (itemsPerPage.label)));
    layOutPages (pages);
}

// When it's narrow, the numbers farthest from the page shown go first.
void RUiPageComponent::layOutPages (juce::Rectangle<int> row)
{
    row.removeFromLeft (leftMargin);
    position.setBounds (row.removeFromLeft (widthOf (position) + 10));
    row.removeFromLeft (beforeButtons);
    // So many numbers fit beside the four steps: 290 pixels hold 10 buttons, so 6 numbers, if
    // there are that many. At least one stays, even when there's no room for it.
    const int room = juce::jlimit (1, juce::jmin (mostNumbers, totalPages), row.getWidth() / buttonStep - steps.size());
    // Kept within the numbers that the buttons carry. If they carry 8 to 12 and 3 fit, page 10
    // gives 10 - 1 = 9, so 9 to 11 are shown.
    const int first = juce::jlimit (firstNumber, firstNumber + juce::jmin (mostNumbers, totalPages) - room, currentPage - room / 2);

    const auto place = [&] (PageButton& button)
    {
        button.setBounds (row.removeFromLeft (buttonStep).withSizeKeepingCentre (buttonWidth, 19));
    };

    place (*steps[0]);
    place (*steps[1]);

    for (int i = 0; i < mostNumbers; ++i)
    {
        // This also hides the buttons whose numbers lie beyond the last page.
        numbers[i]->setVisible (juce::isPositiveAndBelow (firstNumber + i - first, room));

        if (numbers[i]->isVisible())
            place (*numbers[i]);
    }

    place (*steps[2]);
    place (*steps[3]);
}

void RUiPageComponent::lookAndFeelChanged()
{
    // There's no label for sorting until CreateSortByComboBox has made one, which is why that
    // calls this again.
    for (auto* label : { &position, &itemsPerPage.label, sorting != nullptr ? &sorting->label : nullptr })
        if (label != nullptr)
        {
            label->setFont (skin().getFont (13));
            label->setColour (juce::Label::textColourId, skin().getLabelTextColour());
        }
}
