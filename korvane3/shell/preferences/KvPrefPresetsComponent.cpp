#include <korvane3/shell/preferences/KvPrefPresetsComponent.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <kit/KvEventHandler.h>
#include <kit/database/PresetsDB.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/KvMyLabel.h>

using juce::String;

static SkinSelector& theSkin()                  { return SkinSelector::getSkinInstance(); }
static void tell (const char* message)          { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

static bool isTaken (const std::vector<PresetsData>& presets, const String& name)
{
    return std::any_of (presets.begin(), presets.end(), [&] (auto& preset) { return preset.presetName.equalsIgnoreCase (name); });
}

//---- A preset in the grid

class KvPrefPresetsComponent::Cell : public MatrixCell
{
public:
    static constexpr int width = 104, height = 86;

    Cell (KvPrefPresetsComponent& o, const PresetsData& p) : preset (p), owner (o)
    {
        name.setText (preset.presetName, juce::dontSendNotification);
        name.setJustificationType (juce::Justification::centred);
        name.setFont (theSkin().getFont (12));
        name.setColour (juce::Label::backgroundColourId, juce::Colours::transparentBlack);
        name.setColour (juce::Label::outlineColourId, juce::Colours::transparentBlack);
        name.setInputRestriction (25, "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789 _'.+-!@#$%^&()");
        name.setEditable (false, isUsers());
        name.setInterceptsMouseClicks (isUsers(), false);
        name.addMouseListener (this, false);
        name.onTextChange = [this] { rename(); };
        addAndMakeVisible (name);
    }

    bool isUsers() const    { return preset.presetSource != 0; }

    void startRenaming()
    {
        if (isUsers())
            name.showEditor();
        else
            tell ("Cannot rename Predefined Presets");
    }

    void paint (juce::Graphics& g) override
    {
        const juce::Image picture = cellSelected ? "preset_over.png"_skin : "preset_nor.png"_skin;
        g.drawImageAt (picture, (getWidth() - picture.getWidth()) / 2, 0);
    }

    void select (bool isOneOfSeveral) override           { MatrixCell::select (isOneOfSeveral); owner.updateButtons(); }
    void deselect() override                             { MatrixCell::deselect(); owner.updateButtons(); }
    void resized() override                              { name.setBounds (getLocalBounds().removeFromBottom (20)); }
    void mouseDown (const juce::MouseEvent&) override    { sendSynchronousChangeMessage ({ this, MatrixCellMessage::pressed }); }
    void mouseUp (const juce::MouseEvent&) override      { sendSynchronousChangeMessage ({ this, MatrixCellMessage::released }); }

    PresetsData preset;

private:
    void rename()
    {
        const auto newName = name.getText().trim();
        const bool isOther = ! newName.equalsIgnoreCase (preset.presetName);

        if (newName.isNotEmpty() && isOther && isTaken (PresetsDB::getPresetRecord (preset.presetType), newName))
            tell ("The same preset type cannot have two or more presets with the same name.");
        else if (newName.isNotEmpty() && PresetsDB::updatePresetRecord (preset.presetType, preset.presetName, newName))
            preset.presetName = newName;

        name.setText (preset.presetName, juce::dontSendNotification);
    }

    KvPrefPresetsComponent& owner;
    KvMyLabel name { "Preset", {} };
};

//---- The page

KvPrefPresetsComponent::KvPrefPresetsComponent() : types (PresetsDB::getPresetTypes())
{
    typeList.setModel (this);
    typeList.setRowHeight (18);
    typeList.setTitle ("Types of presets");
    typeList.setColour (juce::ListBox::backgroundColourId, juce::Colours::transparentBlack);

    presets.setAllowMultipleSelection (true);
    presets.setTitle ("Presets");
    ListSettings settings;
    settings.cellWidth = Cell::width;
    settings.cellHeight = Cell::height;
    presets.setSettings (settings);
    presets.setAlignment (CellGrid::left);
    viewport.setViewedComponent (&presets, false);
    viewport.setScrollBarsShown (true, false);

    renameButton.onClick = [this] { renameSelected(); };
    duplicateButton.onClick = [this] { duplicateSelected(); };
    deleteButton.onClick = [this] { deleteSelected(); };

    for (auto* child : std::initializer_list<juce::Component*> { &typeList, &viewport, &renameButton, &duplicateButton, &deleteButton })
        addAndMakeVisible (*child);

    typeList.selectRow (0);
}

KvPrefPresetsComponent::~KvPrefPresetsComponent()    { typeList.setModel (nullptr); }

void KvPrefPresetsComponent::showPresets()
{
    const auto old = presets.removeAllCells (true);

    if (const int row = typeList.getSelectedRow(); row >= 0)
        for (const auto& preset : PresetsDB::getPresetRecord (types[row]))
            presets.addCell (std::make_unique<Cell> (*this, preset));

    updateButtons();
}

void KvPrefPresetsComponent::updateButtons()
{
    const auto numSelected = presets.getSelectedCell().size();
    renameButton.setEnabled (numSelected == 1);
    duplicateButton.setEnabled (numSelected > 0);
    deleteButton.setEnabled (numSelected > 0);
}

std::vector<KvPrefPresetsComponent::Cell*> KvPrefPresetsComponent::getSelected() const
{
    std::vector<Cell*> selected;

    for (int index : presets.getSelectedIndices())
        selected.push_back (static_cast<Cell*> (&presets.getCell (index)));

    return selected;
}

void KvPrefPresetsComponent::renameSelected()
{
    areChanged = true;

    if (const auto selected = getSelected(); selected.size() == 1)
        selected.front()->startRenaming();
}

static String getNameOfCopy (const PresetsData& original)
{
    const auto others = PresetsDB::getPresetRecord (original.presetType, original.presetSubType);
    auto name = "copy of " + original.presetName;

    for (int number = 1; isTaken (others, name); ++number)
        name = "copy(" + String (number) + ") of " + original.presetName;

    return name;
}

void KvPrefPresetsComponent::duplicateSelected()
{
    areChanged = true;
    bool isStored = true;

    for (auto* cell : getSelected())
    {
        auto copy = cell->preset;
        copy.presetName = getNameOfCopy (cell->preset);
        copy.presetSource = 1;
        isStored = PresetsDB::addPresetRecord (copy) && isStored;
    }

    showPresets();

    if (! isStored)
        tell ("The preset could not be saved.");
}

void KvPrefPresetsComponent::deleteSelected()
{
    areChanged = true;
    const auto selected = getSelected();
    const auto numUsers = std::count_if (selected.begin(), selected.end(), [] (auto* cell) { return cell->isUsers(); });

    if (numUsers < (int) selected.size())
        tell ("Cannot delete Predefined Presets");

    if (numUsers == 0 || Utilities::showErrorMessageDialog (TzDialogNotification, "You are about to delete items from list. Are you sure you want to do this?",
                                                            Utilities::kButtonsOKCancel) != 1)
        return;

    for (auto* cell : selected)
        if (cell->isUsers())
            PresetsDB::deletePresetRecord (cell->preset.presetType, cell->preset.presetName);

    showPresets();
}

bool KvPrefPresetsComponent::keyPressed (const juce::KeyPress& key)
{
    if (! key.isKeyCode (juce::KeyPress::deleteKey) && ! key.isKeyCode (juce::KeyPress::backspaceKey))
        return false;

    deleteSelected();
    return true;
}

// The browser lists presets of type among its items.
void KvPrefPresetsComponent::okPressed()
{
    if (areChanged && KvDataModel::getInstance()->getCurrentViewedProduct() == kTzFonts && KvStateManager::getInstance()->getActiveWindowState() == kBrowserCard)
        KvEventHandler::getInstance()->handleEvent (Event::redrawProductTree);
}

//---- Look

void KvPrefPresetsComponent::resized()
{
    constexpr int buttonWidth = 87, gap = 10;
    auto area = getLocalBounds().reduced (6, 6);
    auto buttons = area.removeFromBottom (KvImageButton::usualHeight);
    area.removeFromBottom (gap);

    for (auto* button : { &deleteButton, &duplicateButton, &renameButton })
    {
        button->setBounds (buttons.removeFromRight (buttonWidth));
        buttons.removeFromRight (gap);
    }

    typeList.setBounds (area.removeFromLeft (160));
    area.removeFromLeft (5);
    viewport.setBounds (area);
}

void KvPrefPresetsComponent::paint (juce::Graphics& g)
{
    for (auto* part : std::initializer_list<juce::Component*> { &typeList, &viewport })
    {
        const auto frame = part->getBounds().expanded (1);
        g.setColour (theSkin().getPrefContentBgColour());
        g.fillRect (frame);
        g.setColour (theSkin().getPrefContentOuterLineColour());
        g.drawRect (frame);
    }
}

void KvPrefPresetsComponent::paintListBoxItem (int row, juce::Graphics& g, int width, int height, bool isSelected)
{
    if (isSelected)
        g.fillAll (theSkin().getBrowserBackgroundHighlightColour());

    g.setColour (isSelected ? theSkin().getBrowserSelectedTextColour() : theSkin().getBrowserNormalTextColour());
    g.setFont (theSkin().getFont (12));
    g.drawText (types[row], 6, 0, width - 8, height, juce::Justification::centredLeft);
}
