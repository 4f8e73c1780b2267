/*
 * Shows the fonts or layouts of a model as a grid of thumbnails and reports what the user picks
 * there. The combo box, an opened folder or a call from outside first makes the model load
 * something, then list() rebuilds the grid from it and frames the selected item again. Picks come
 * back through picked(), which either hands the record to onChosen or opens the folder. Loads
 * asked for from outside set the combo box silently, while the user's own changes also invoke
 * VolumeSelectionChanged.
 */
#include <korvane3/products/type/chooser/FontChooser.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/products/type/FontThumbnails.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;
using juce::dontSendNotification;
using View = FontChooserListBoxModel::View;

namespace
{
    // Without what belongs to the browser card
    struct Cell : LettrifyThumbnailCell
    {
        // The base reads its record before the list is moved into the member, as bases are
        // initialised first.
        Cell (std::shared_ptr<const KvBatchItems> items, int index) : LettrifyThumbnailCell (*(*items)[index]), list (std::move (items)) {}

        std::vector<Mark> getMarks() const override    { return {}; }
        eLEDType getLamp() override                    { return eNoLED; }
        bool canBeDragged() const override             { return false; }

        const std::shared_ptr<const KvBatchItems> list;    // a cell may outlast its turn
    };
}

FontChooser::FontChooser (Kind k) : kind (k)
{
    for (auto* child : std::initializer_list<Component*> { &lister, &grid })
        addAndMakeVisible (child);

    for (auto* child : std::initializer_list<Component*> { &chooseFont, &applyType, &preserveFont })
        addChildComponent (child);

    chooseFont.setVisible (kind == fonts);
    applyType.setVisible (kind == fonts);
    preserveFont.setVisible (kind == layouts);

    // The IDs count up from applyLookOnly and are cast back to the enum, so these words must keep
    // its order.
    applyType.addItemList ({ "Apply Look Only", "Apply Font Only", "Apply Both" }, applyLookOnly);
    applyType.setSelectedId (applyBoth, dontSendNotification);

    constexpr int pictureWidth = 90, column = 100, gap = 3;
    grid.setView ({ .size = pictureWidth, .shownSize = pictureWidth, .gap = gap }, eSD);

    // The capture copies the old function before it is replaced. Spacing fills each column up to
    // 100: a cell 90 wide gets 10.
    grid.getCellSizes = [sizes = grid.getCellSizes] (int width)
    {
        auto wider = sizes (width);
        wider.interCellSpacingX = column - wider.cellWidth;
        return wider;
    };

    if (kind == layouts)
    {
        lister.addItem (FontLists::showAll, View::byFolders);
        lister.addItem ("Show only Matching Layouts", View::matchingLayouts);
        lister.setSelectedId (View::byFolders, dontSendNotification);
    }

    lister.onChange = [this] { listerChanged(); };
    applyType.onChange = preserveFont.onClick = [this] { juce::NullCheckedInvocation::invoke (onOptionChange); };
    grid.onChosen = [this] (int index, auto how) { picked (index, how); };
    grid.onMenu = [this] (int index) { picked (index, RUiBrowserListBox::Choice::byClick); };    // a right click frames it as well
    setColours();
    setSize (getWidth(), 200);
}

// Layouts, and fonts while the box is disabled, count as applyBoth.
NewCollectionApplyType FontChooser::GetSelectedApplyType() const
{
    return kind == fonts && applyType.isEnabled() ? (NewCollectionApplyType) applyType.getSelectedId() : applyBoth;
}

//---- What it lists

void FontChooser::SetCurrentText (const LettrifySettings* text)
{
    model.activeTypeface = text != nullptr ? text->editor.getFont().getTypefaceName() : String();
}

void FontChooser::UpdateFontChooserUI()
{
    if (kind != fonts)
        return;

    // Clearing loses the choice, so its text is put back afterwards.
    const auto shown = lister.getText();
    lister.clear (dontSendNotification);
    lister.addItemList (GetInstalledVolumeNames(), 1);
    lister.setText (shown, dontSendNotification);

    if (shown == FontLists::showAll)
        LoadFontData (shown);
}

void FontChooser::LoadFontData (const String& volume)
{
    if (kind != fonts)
        return RefreshComponent();

    model.LoadFontData (volume);
    lister.setText (volume, dontSendNotification);
    list();
}

void FontChooser::UpdateCellsWithSelectedIdAs (const LettrifyProductData& item, bool reload)
{
    selected = item;

    if (reload && kind == fonts)
    {
        // Emptied first, or UpdateFontChooserUI would load the whole list if showAll was chosen,
        // just before the item's own volume replaces it.
        lister.setText ({}, dontSendNotification);
        UpdateFontChooserUI();
        model.LoadSelectedFontData (item);
        lister.setText (model.getVolumeName(), dontSendNotification);
    }

    list();
}

// Leaves the model alone: picked() has opened the folder by then. An unchanged name isn't reported
// again.
void FontChooser::UpdateComboBoxSelection (const String& volume)
{
    if (kind != fonts || lister.getText() == volume)
        return;

    lister.setText (volume, dontSendNotification);
    juce::NullCheckedInvocation::invoke (VolumeSelectionChanged);
}

void FontChooser::RefreshComponent()
{
    // With nothing loaded, or in a view other than folders, the choice is evaluated anew, which
    // also invokes VolumeSelectionChanged.
    if (model.getItems()->isEmpty() || (kind != fonts && lister.getSelectedId() != View::byFolders))
        return listerChanged();

    model.reload();    // in the folder that is open
    list();
}

void FontChooser::listerChanged()
{
    if (kind == fonts)
        model.LoadFontData (lister.getText());
    else
        model.ShowItemOnSelection (gFontLayoutFolderName, (View) lister.getSelectedId());

    list();
    juce::NullCheckedInvocation::invoke (VolumeSelectionChanged);
}

void FontChooser::list()
{
    // The lambda shares the list whose size is given here, so indices still fit if the model has
    // another one later.
    grid.setItems (model.getItems()->size(), [items = model.getItems()] (int index) { return std::make_unique<Cell> (items, index); });

    // An item that isn't in this list stays selected without a frame, and gets it back when its
    // folder is listed again.
    if (const int index = selected ? model.getIndexOf (*selected) : -1; index >= 0)
        grid.selectItem (index);
}

//---- What the user does

void FontChooser::picked (int index, RUiBrowserListBox::Choice how)
{
    using enum RUiBrowserListBox::Choice;
    // A copy, since onChosen or open() may replace the list.
    const auto record = model.getRecord (index);
    const bool isFinal = how == byDoubleClick || how == byReturnKey;

    if (! record.isFolder && ! ParentEntry::is (record))
    {
        // Set before the call, so that a rebuild during onChosen already frames the new item.
        selected = record;
        return juce::NullCheckedInvocation::invoke (onChosen, record, isFinal);
    }

    // One click on a folder only frames it; a double click or Return opens it.
    if (! isFinal)
        return;

    model.open (record);
    list();
    UpdateComboBoxSelection (model.getVolumeName());
}

//---- Look

void FontChooser::setColours()
{
    // The label keeps these values, so a new skin needs another call, whereas paint() asks the
    // skin each time.
    auto& skin = SkinSelector::getSkinInstance();
    chooseFont.setFont (skin.getFont (12));
    chooseFont.setColour (juce::Label::textColourId, skin.getLabelTextColour());
}

static constexpr int firstRow = 4, secondRow = 29, controlHeight = 15;

void FontChooser::resized()
{
    const int half = getWidth() / 2;
    chooseFont.setBounds (5, 9, half - 30, controlHeight);
    lister.setBounds (half + 5, 9, half - 15, controlHeight);
    applyType.setBounds (5, secondRow + 4, half - 20, controlHeight);
    // Shares the place of chooseFont, as only one of them is visible.
    preserveFont.setBounds (5, 9, std::min (half - 5, 130), controlHeight);
    // Fonts have applyType in a second row, from 33 to 48, so their grid starts at 50; layouts
    // start at 28.
    grid.setBounds (getLocalBounds().withTrimmedTop (kind == fonts ? 50 : secondRow - 1));
}

void FontChooser::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getEffectsSubHeadingBgColour());
    g.fillRect (0, firstRow, getWidth(), secondRow - 1 - firstRow);
    g.setColour (skin.getLinesDrawnColour());
    g.fillRect (0, firstRow, getWidth(), 1);
    g.fillRect (0, secondRow - 1, getWidth(), 1);

    if (kind == fonts)
        g.fillRect (getWidth() / 2, firstRow, 1, secondRow - firstRow);
}
