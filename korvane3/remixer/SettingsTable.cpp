/*
 * Lays out captioned controls as rows of a RowForm and paints what stands around them. A control
 * stays the caller's component, borrowed by a widget of its row, while Row::Painter draws
 * captions, backgrounds and lines from the fields of the Row and the table. Rows added after a
 * heading become children of that heading's row, which opens and closes them. What alters the
 * place of rows goes through resized(), which sets the indents and lays the form out again;
 * captions, looks and dimming need just a repaint.
 */
#include <korvane3/remixer/SettingsTable.h>
#include <triadframe/view/RowForm.h>
#include <widgetry/ToolTips.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/TypedText.h>

static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

// Lies as a component in a row of its own, whose children are the rows it opens and closes. Its
// toggle state mirrors the open state of that row; setOpen() sets both.
class SettingsTable::Heading : public juce::Button
{
public:
    explicit Heading (const juce::String& title) : Button (title)
    {
        setClickingTogglesState (true);
        setToggleState (true, juce::dontSendNotification);
        setMouseClickGrabsKeyboardFocus (false);
    }

    void paintButton (juce::Graphics& g, bool isOver, bool) override
    {
        const auto arrow = getToggleState() ? "arrow_down.png"_skin.get() : "arrow_normal.png"_skin.get();
        g.fillAll (theSkin().getEffectsMainHeadingBgColour().brighter (isOver ? 0.1f : 0.0f));
        g.setOpacity (1);
        g.drawImageAt (arrow, 10, (getHeight() - arrow.getHeight()) / 2);
        g.setColour (theSkin().getEffectsSelectionTextColour());
        g.setFont (theSkin().getFont (12));
        g.drawText (getName(), getLocalBounds().withTrimmedLeft (textStart), juce::Justification::centredLeft);
    }

    static constexpr int textStart = 21;
    const Combination::Ptr row = std::make_shared<Combination>();
};

class SettingsTable::Row : public Combination
{
public:
    juce::String caption;
    Look look = Look::usual;
    bool isDimmed = false, isTitle = false;

    struct Painter : BasePaintRoutine
    {
        Painter (Combination& r, const SettingsTable& t) : BasePaintRoutine (r), table (t) {}

        void PaintCombination (juce::Graphics& g, int width, int height, bool) override
        {
            // A heading's row is a plain Combination, so the cast gives null there: the button
            // paints the title, and this routine only the line at the bottom.
            const auto* line = dynamic_cast<Row*> (&row);
            const auto look = line != nullptr ? line->look : Look::usual;

            if (table.hasLines && look != Look::usual)
                g.fillAll (look == Look::heading ? theSkin().getEffectsMainHeadingBgColour() : theSkin().getEffectsSubHeadingBgColour());

            // else there is no room for captions
            if (line != nullptr && table.getMiddle() > table.indent + 3 && ! table.isWide (row))
            {
                // Under a hidden heading, captions start at the table's indent, as if there were
                // no heading above them.
                const bool isUnderHeading = row.GetLevel() > 0 && ! row.GetParentCombination()->IsHidden();
                const int left = isUnderHeading ? Heading::textStart : table.indent;
                const int right = line->isTitle ? width : table.getMiddle();
                const auto colour = look == Look::heading ? theSkin().getEffectsSelectionTextColour()
                                                          : theSkin().getSettingsHeaderTextColour();
                const auto font = theSkin().getFont (12);
                g.setFont (line->isTitle ? font.boldened() : font);
                g.setColour (colour.withMultipliedAlpha (line->isDimmed ? 0.4f : 1.0f));
                // A title row of 30 pixels has its text at y = 30 - 20 = 10, so the extra room
                // lies above it. A caption with left at 3 and the middle at 100 gets 94 pixels.
                g.drawText (line->caption, left, line->isTitle ? height - rowHeight : 0, right - left - 3, rowHeight - 1,
                            juce::Justification::centredLeft);
                g.setColour (theSkin().getLinesDrawnColour());

                if (table.hasLines && look != Look::subHeading)
                    g.fillRect (table.getMiddle(), 0, 1, height);
            }

            g.setColour (theSkin().getLinesDrawnColour());

            if (table.hasLines)
                g.fillRect (0, height - 1, width, 1);
        }

        const SettingsTable& table;
    };
};

// The toolkit looks for the other buttons of a group only in the same row.
static struct : juce::Button::Listener
{
    void buttonClicked (juce::Button* clicked) override
    {
        auto* form = clicked->findParentComponentOfClass<RowForm>();

        // A button without a group, or one that was just switched off, changes no other.
        if (form == nullptr || clicked->getRadioGroupId() == 0 || ! clicked->getToggleState())
            return;

        // The others go off without a notification, so that only the clicked button reports the
        // choice.
        for (auto* row : form->getChildren())
            for (auto* control : row->getChildren())
                if (auto* other = dynamic_cast<juce::Button*> (control); other != nullptr && other != clicked
                     && other->getRadioGroupId() == clicked->getRadioGroupId())
                    other->setToggleState (false, juce::dontSendNotification);
    }
} radioGroups;

SettingsTable::SettingsTable() : form (std::make_unique<RowForm>())
{
    form->setInterceptsMouseClicks (false, true);
    addAndMakeVisible (*form);
}

// Defined here, where Heading and RowForm are complete types. The form is declared last and so
// goes first, while the buttons that its rows borrowed still exist.
SettingsTable::~SettingsTable() = default;

SettingsTable::Heading& SettingsTable::addHeading (const juce::String& title)
{
    auto& heading = *headings.emplace_back (std::make_unique<Heading> (title));
    auto& widget = heading.row->AddWidget (0, WidgetKind::custom);
    widget.BorrowCustomComponent (heading);
    widget.compWidth = -1;
    // Leaves the bottom pixel of the row free for the line.
    widget.compHeight = rowHeight - 1;
    heading.row->SetPaintRoutine<Row::Painter> (*this);
    form->getRows().AddCombination (heading.row);
    lastHeading = &heading;

    // Each heading is held by its own pointer, so the captured reference stays valid when the
    // vector grows. A click gets to onHeightChange; setOpen() called from code doesn't.
    heading.onClick = [this, &heading]
    {
        setOpen (heading, heading.getToggleState());
        juce::NullCheckedInvocation::invoke (onHeightChange);
    };

    resized();
    return heading;
}

SettingsTable::Row& SettingsTable::addRow (const juce::String& caption, std::vector<Control> controls)
{
    constexpr int gap = 5;
    const auto row = std::make_shared<Row>();
    row->caption = caption;
    row->SetPaintRoutine<Row::Painter> (*this);

    for (auto& control : controls)
    {
        auto& widget = row->AddWidget (0, WidgetKind::custom);
        widget.BorrowCustomComponent (control.component);
        widget.compWidth = control.width;
        widget.compHeight = control.height;
        // Each control has a gap and the last one a second, so two controls take up 15 pixels of
        // gaps.
        widget.border = { 0, gap, 0, &control == &controls.back() ? gap : 0 };

        if (control.height > controlHeight)
        {
            widget.border = { 0, 1, 0, 0 };
            // A control 60 high makes the row 61: the extra pixel is for the line.
            row->SetHeight (control.height + 1);
        }

        // Gives screen readers the caption as the name of a control that has no title.
        if (control.component.getTitle().isEmpty())
            control.component.setTitle (caption);

        if (auto* button = dynamic_cast<juce::Button*> (&control.component))
        {
            button->addListener (&radioGroups);
            button->setMouseClickGrabsKeyboardFocus (false);    // or Return would take back what was clicked
        }
    }

    (lastHeading != nullptr ? *lastHeading->row : form->getRows()).AddCombination (row);
    resized();
    return *row;
}

void SettingsTable::addTitle (const juce::String& title)
{
    // Asked before addRow(), after which the list is no longer empty. A title at the very top gets
    // 20 pixels, one below other rows 30.
    const bool isFirst = form->getRows().GetCombinationList().empty();
    endHeading();
    auto& row = addRow (title, {});
    row.isTitle = true;
    row.SetHeight (isFirst ? rowHeight : rowHeight * 3 / 2);
    // addRow() has already laid the rows out, but before this height was set.
    resized();
}

void SettingsTable::clear()
{
    // The rows go first, since those of the headings have borrowed the buttons that
    // headings.clear() destroys. A reference from addHeading() must not be used after this.
    form->getRows().SetCombinationList ({});
    resized();
    headings.clear();
    lastHeading = nullptr;
}

void SettingsTable::setShown (Row& row, bool shown)
{
    row.SetHidden (! shown);
    resized();
}

void SettingsTable::setShown (Heading& heading, bool shown)
{
    heading.row->SetHidden (! shown);
    resized();
}

void SettingsTable::setCaption (Row& row, const juce::String& caption)
{
    row.caption = caption;
    repaint();
}

void SettingsTable::setLook (Row& row, Look look)
{
    row.look = look;
    repaint();
}

void SettingsTable::setDimmed (Row& row, bool isDimmed)
{
    row.isDimmed = isDimmed;
    repaint();
}

bool SettingsTable::isOpen (const Heading& heading) const    { return heading.row->showsChildren(); }

void SettingsTable::setOpen (Heading& heading, bool open)
{
    // Without a notification, which would count as a click and come back here through onClick.
    heading.setToggleState (open, juce::dontSendNotification);
    heading.row->SetOpenState (open);
    resized();
}

void SettingsTable::endEdit()                  { TypedText::takeIn (*this); }

int SettingsTable::getNeededHeight() const    { return form->getNeededHeight(); }

// A control without a text of its own may show its value there: that isn't what a caption is asked for.
juce::String SettingsTable::getTooltip()
{
    // The form fills the table, so the mouse position in the table can be compared with the bounds
    // of the form's rows.
    for (auto* row : form->getChildren())
        if (row->isVisible() && row->getBounds().contains (getMouseXYRelative()))
            for (auto* control : row->getChildren())
            {
                const auto* label = dynamic_cast<juce::Label*> (control);
                const auto* box = dynamic_cast<juce::ComboBox*> (control);
                const auto value = label != nullptr ? label->getText() : box != nullptr ? box->getText() : juce::String();

                // A box that shows "Fast" and has the same word as its tip is passed over, and the
                // next control is asked.
                if (const auto text = ToolTips::of (*control); text.isNotEmpty() && text != value)
                    return text;
            }

    return {};
}

bool SettingsTable::isWide (const Combination& row) const
{
    // With startOfFirstRow at -1, its default, no row is wide. The first row is known by its place
    // in the list, even when it is hidden.
    const auto& rows = form->getRows().GetCombinationList();
    return startOfFirstRow >= 0 && ! rows.empty() && rows.front().get() == &row;
}

void SettingsTable::resized()
{
    form->getRows().visit ([this] (Combination& row)
    {
        // In a table 200 wide without a caption width of its own, a Row starts its controls at
        // 100, a heading's row at 0 and a wide first row at startOfFirstRow.
        row.SetIndent (0, isWide (row) ? startOfFirstRow : dynamic_cast<Row*> (&row) != nullptr ? getMiddle() : 0);
    });
    form->setBounds (getLocalBounds());
    // Called outright because setBounds() doesn't lead to it when the size is the same, as after a
    // row was hidden.
    form->resized();

    // Must follow the layout, whose positions it reads: when folded, a row at y = 0 stays and one
    // at y = 20 is hidden.
    for (auto* row : form->getChildren())    // out of reach of the Tab key too
        if (isFolded && row->getY() >= rowHeight)
            row->setVisible (false);
}
