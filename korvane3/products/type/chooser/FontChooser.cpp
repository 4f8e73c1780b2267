#include <korvane3/products/type/chooser/FontChooser.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/editor/library/GenericSettingsTabBrowserComp.h>
#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/products/type/LettrifyThumbnails.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;
using juce::dontSendNotification;
using View = FontChooserListBoxModel::View;

namespace
{
    // Without what belongs to the browser card
    struct Cell : LettrifyThumbnailCell
    {
        Cell (std::shared_ptr<const KvBatchItems> items, int index) : LettrifyThumbnailCell (*(*items)[index]), list (std::move (items)) {}

        std::vector<Mark> getMarks() const override    { return {}; }
        eLEDType getLamp() override                    { return eNoLED; }
        void showMenu() override {}
        bool canBeDragged() const override             { return false; }

        const std::shared_ptr<const KvBatchItems> list;    // a cell may outlast its turn
    };
}

FontChooser::Kind FontChooser::kindOf (const String& title)
{
    const auto is = [&] (const char* name) { return title.equalsIgnoreCase (name); };
    return is (gFontLayoutFolderName) ? layouts : is (gFontPatternFolderName) || is (gFontTextureFolderName) ? fills
         : is (gFontGradientFolderName) || is (gGradientMatteFolderName) ? gradients : fonts;
}

FontChooser::FontChooser (const String& title) : Component (title), kind (kindOf (title))
{
    for (auto* child : std::initializer_list<Component*> { &lister, &grid })
        addAndMakeVisible (child);

    for (auto* child : std::initializer_list<Component*> { &chooseFont, &applyType, &preserveFont, &colorsOnly, &saveButton })
        addChildComponent (child);

    chooseFont.setVisible (kind == fonts || kind == fills);
    applyType.setVisible (kind == fonts);
    preserveFont.setVisible (kind == layouts);
    colorsOnly.setVisible (kind == gradients);

    applyType.addItemList ({ "Apply Look Only", "Apply Font Only", "Apply Both" }, applyLookOnly);
    applyType.setSelectedId (applyBoth, dontSendNotification);
    saveButton.setMouseCursor (juce::MouseCursor::PointingHandCursor);

    constexpr int column = 100, gradientColumn = 80, gap = 3;
    const int size = (kind == gradients ? gradientColumn : column) - 2 * gap;
    grid.setView ({ .size = size, .shownSize = size, .gap = gap }, kind == gradients ? eNormal : eSD);

    if (kind != fonts)
    {
        lister.addItem (kind == layouts ? FontLists::showAll : "Categorize to Folders", View::byFolders);

        if (kind == layouts)
            lister.addItem ("Show only Matching Layouts", View::matchingLayouts);
        else
            lister.addItem (FontLists::showAll, View::allOfThem);

        if (kind == fills)
            lister.addItem ("Show from Font Family only", View::ofFontFamily);

        lister.setSelectedId (kind == layouts ? View::byFolders : View::allOfThem, dontSendNotification);
    }

    lister.onChange = [this] { listerChanged(); };
    applyType.onChange = preserveFont.onClick = colorsOnly.onClick = [this] { juce::NullCheckedInvocation::invoke (onOptionChange); };
    saveButton.onClick = [this] { saveCustom(); };
    grid.onChosen = [this] (int index, auto how) { picked (index, how); };
    setColours();
    setSize (getWidth(), 200);
}

//---- What it offers

void FontChooser::AddComboBox (bool isShown)
{
    lister.setVisible (isShown);
    chooseFont.setVisible (isShown && (kind == fonts || kind == fills) && ! saveButton.isVisible());
    resized();
}

void FontChooser::SetComboBoxInLeft (bool isLeft)
{
    isListerLeft = isLeft;
    resized();
}

void FontChooser::SetLabelText (const String& text)
{
    chooseFont.setText (text, dontSendNotification);
    saveButton.setButtonText (text + "...");
}

void FontChooser::EnableSaveCustomOption()
{
    saveButton.setVisible (kind == fills);
    chooseFont.setVisible (chooseFont.isVisible() && kind != fills);
    resized();
}

NewCollectionApplyType FontChooser::GetSelectedApplyType() const
{
    return kind == fonts && applyType.isEnabled() ? (NewCollectionApplyType) applyType.getSelectedId() : applyBoth;
}

//---- What it lists

void FontChooser::SetCurrentText (const LettrifySettings* text)
{
    const bool isOfPatterns = getName().equalsIgnoreCase (gFontPatternFolderName);
    model.activeTypeface = text != nullptr ? text->editor.getFont().getTypefaceName() : String();
    model.familyFiles = text != nullptr ? (isOfPatterns ? text->patternGroup : text->textureGroup).GetAllPatternFileNames() : juce::StringArray();

    // Presets of other systems leave the extension out.
    for (auto& name : model.familyFiles)
        if (! name.containsChar ('.'))
            name += isOfPatterns ? ".tzPattern" : ".tzTexture";
}

void FontChooser::UpdateFontChooserUI()
{
    if (kind != fonts)
        return;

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
        lister.setText ({}, dontSendNotification);
        UpdateFontChooserUI();
        model.LoadSelectedFontData (item);
        lister.setText (model.getVolumeName(), dontSendNotification);
    }

    list();
}

void FontChooser::UpdateComboBoxSelection (const String& volume)
{
    if (kind != fonts || lister.getText() == volume)
        return;

    lister.setText (volume, dontSendNotification);
    juce::NullCheckedInvocation::invoke (VolumeSelectionChanged);
}

void FontChooser::RefreshComponent()
{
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
        model.ShowItemOnSelection (getName(), (View) lister.getSelectedId());

    list();
    juce::NullCheckedInvocation::invoke (VolumeSelectionChanged);
}

void FontChooser::DeselectAllCells()
{
    selected.reset();
    grid.getComponentMatrix().deselectAll();
}

void FontChooser::list()
{
    grid.setItems (model.getItems()->size(), [items = model.getItems()] (int index) { return std::make_unique<Cell> (items, index); });

    if (const int index = selected ? model.getIndexOf (*selected) : -1; index >= 0)
        grid.selectItem (index);
}

//---- What the user does

void FontChooser::picked (int index, RUiBrowserListBox::Choice how)
{
    using enum RUiBrowserListBox::Choice;
    const auto record = model.getRecord (index);
    const bool isFinal = how == byDoubleClick || how == byReturnKey;

    if (! record.isFolder && record.itemId != LettrifyProductData::wayBack)
    {
        selected = record;
        return juce::NullCheckedInvocation::invoke (onChosen, record, isFinal);
    }

    if (! isFinal)
        return;

    model.open (record);
    list();
    UpdateComboBoxSelection (model.getVolumeName());
}

void FontChooser::saveCustom()
{
    const SafePointer stillThere (this);
    auto& library = getName().equalsIgnoreCase (gFontPatternFolderName) ? K4LibraryManager::patterns() : K4LibraryManager::textures();

    if (GenericSettingsTabBrowserComp::SaveCustomItemToLibrary (library) != juce::File() && stillThere != nullptr)
        RefreshComponent();
}

//---- Look

void FontChooser::setColours()
{
    auto& skin = SkinSelector::getSkinInstance();
    chooseFont.setFont (skin.getFont (12));
    chooseFont.setColour (juce::Label::textColourId, skin.getLabelTextColour());
    saveButton.setButtonTextColours ({}, skin.getLabelTextColour(), {}, skin.getBatchItemBorderSelectedColour());
}

static constexpr int firstRow = 4, rowHeight = 24, controlHeight = 15;

void FontChooser::resized()
{
    const int half = getWidth() / 2, second = firstRow + rowHeight + 5;
    const bool hasSecondRow = applyType.isVisible() || saveButton.isVisible();

    if (isListerLeft)
    {
        lister.setBounds (5, 9, std::min (half, 190), controlHeight);
        chooseFont.setBounds (half + 5, 9, half - 10, controlHeight);
    }
    else
    {
        chooseFont.setBounds (5, 9, half - 5, controlHeight);
        lister.setBounds (half + 5, 9, half - 15, controlHeight);
    }

    saveButton.setBounds (5, second - 2, std::min (getWidth() - 10, 230), 17);
    applyType.setBounds (5, second, half - 20, controlHeight);
    preserveFont.setBounds (5, 9, std::min (half - 5, 130), controlHeight);
    colorsOnly.setBounds (isListerLeft ? half + 5 : 5, 9, std::min (half - 5, 110), controlHeight);
    grid.setBounds (getLocalBounds().withTrimmedTop (firstRow + (hasSecondRow ? 2 * rowHeight : rowHeight)));
}

void FontChooser::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getEffectsSubHeadingBgColour());
    g.fillRect (getLocalBounds().withTop (firstRow).withBottom (grid.getY()));
    g.setColour (skin.getLinesDrawnColour());

    for (int y = firstRow; y <= grid.getY(); y += rowHeight)
        g.fillRect (0, y, getWidth(), 1);
}
