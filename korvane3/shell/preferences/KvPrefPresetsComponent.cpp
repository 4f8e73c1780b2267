/*
 * Shows the presets of the chosen type as cells in a grid, and renames, duplicates and deletes
 * them in PresetsDB at once, without waiting for OK. Choosing a type leads to showPresets(), which
 * builds the cells anew. A cell keeps its own copy of the record and reports changes of its
 * selection to the page, which then sets its buttons. Duplicating and deleting end with a rebuilt
 * grid, so pointers from getSelected() must not be used after that.
 */
#include <korvane3/shell/preferences/KvPrefPresetsComponent.h>
#include <kit/database/PresetsDB.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/KvMyLabel.h>
#include <widgetry/text/NameFilter.h>
#include <widgetry/text/TypedText.h>

using juce::String;

static SkinSelector& theSkin()                  { return SkinSelector::getSkinInstance(); }

//---- A preset in the grid

class KvPrefPresetsComponent::Cell : public MatrixCell, public juce::TooltipClient
{
public:
    static constexpr int width = 75, height = 55;

    Cell (KvPrefPresetsComponent& o, const PresetsData& p) : preset (p), owner (o)
    {
        name.setText (preset.presetName, juce::dontSendNotification);
        name.setJustificationType (juce::Justification::centred);
        name.setFont (theSkin().getFont (12));
        name.setColour (juce::Label::backgroundColourId, juce::Colours::transparentBlack);
        name.setColour (juce::Label::outlineColourId, juce::Colours::transparentBlack);
        name.onEditorShow = [this] { name.getCurrentTextEditor()->setInputFilter (NameFilter::forPreset(), true); };
        // A single click never opens the editor; a double click does, for a user's preset only.
        name.setEditable (false, isUsers());
        // The name of a predefined preset lets clicks through to the cell, whose
        // mouseDoubleClick() can then explain the refusal. A user's name takes them itself, to
        // open its editor.
        name.setInterceptsMouseClicks (isUsers(), false);
        // Where the label takes the clicks, the cell still hears of them as a listener, so a press
        // on the name counts as a press on the cell.
        name.addMouseListener (this, false);
        name.onTextChange = [this] { rename(); };
        addAndMakeVisible (name);
    }

    // Source 0 marks a predefined preset; duplicateSelected() gives its copies 1, which makes them
    // the user's.
    bool isUsers() const                  { return preset.presetSource != 0; }
    juce::String getTooltip() override    { return preset.presetName; }

    void startRenaming()
    {
        if (isUsers())
            name.edit();
        else
            tell ("Cannot rename Predefined Presets");
    }

    void paint (juce::Graphics& g) override
    {
        const juce::Image picture = cellSelected ? "preset_over.png"_skin : "preset_nor.png"_skin;
        g.drawImageAt (picture, (getWidth() - picture.getWidth()) / 2, 0);
    }

    void select (bool isOneOfSeveral) override           { MatrixCell::select (isOneOfSeveral); selectionChanged(); }
    void deselect() override                             { MatrixCell::deselect(); selectionChanged(); }
    void resized() override                              { name.setBounds (getLocalBounds().removeFromBottom (20)); }
    void mouseDown (const juce::MouseEvent&) override    { sendSynchronousChangeMessage ({ this, MatrixCellMessage::pressed }); }
    void mouseUp (const juce::MouseEvent&) override      { sendSynchronousChangeMessage ({ this, MatrixCellMessage::released }); }

    void mouseDoubleClick (const juce::MouseEvent& e) override
    {
        // The editor of a user's name opens by itself, so only predefined presets go on from here,
        // to the message in startRenaming().
        if (! isUsers() && name.getBounds().contains (e.getPosition()))
            startRenaming();
    }

    PresetsData preset;

private:
    void selectionChanged()
    {
        name.setColour (juce::Label::textColourId, cellSelected ? theSkin().getBrowserThumbnailPreviewSelectedColour()
                                                                : theSkin().getCellLabelNormalTextColour());
        owner.updateButtons();
    }

    void rename()
    {
        // The trimmed text is what counts: " Glow " becomes "Glow". If nothing is left, or the
        // name is the old one, the database isn't touched.
        const auto newName = name.getText().trim();

        if (newName.isNotEmpty() && newName != preset.presetName)
        {
            if (PresetsDB::isNameTaken (preset.presetType, newName, &preset))
                tell ("The same preset type cannot have two or more presets with the same name.");
            else if (PresetsDB::updatePresetRecord (preset, newName))
                preset.presetName = newName;
            else
                tell ("The preset could not be renamed.");
        }

        // Reached in every case: after a refusal, a failure or an empty entry the label goes back
        // to the stored name, and after a success it shows the trimmed one. Without a
        // notification, or this would call rename() again.
        name.setText (preset.presetName, juce::dontSendNotification);
    }

    KvPrefPresetsComponent& owner;
    KvMyLabel name { "Preset", {} };
};

//---- The page

KvPrefPresetsComponent::KvPrefPresetsComponent() : ListPreferencePage (330), types (PresetsDB::getPresetTypes())
{
    typeList.setTitle ("Types of presets");

    presets.setAllowMultipleSelection (true);
    presets.setTitle ("Presets");
    ListSettings settings;
    settings.cellWidth = Cell::width;
    settings.cellHeight = Cell::height;
    settings.rightMargin += viewport.getScrollBarThickness();    // its place is drawn without it, too
    presets.setSettings (settings);
    presets.setAlignment (CellGrid::left);
    // The viewport doesn't own the grid, which is a member of the page; with true it would delete
    // it.
    viewport.setViewedComponent (&presets, false);
    viewport.setScrollBarsShown (true, false);

    setContent (viewport);
    // Comes last because it leads through selectedRowsChanged() to showPresets(), which fills the
    // grid set up above.
    typeList.selectRow (0);
}

void KvPrefPresetsComponent::showPresets()
{
    // A name that is still being typed has to be taken in while its cell is in the grid.
    TypedText::takeIn (presets);
    // What is handed back is held until the end of the function, past the making of the new cells.
    const auto old = presets.removeAllCells (true);

    // With no row selected the index is -1: the grid stays empty, and updateButtons() counts no
    // cells.
    if (const int row = typeList.getSelectedRow(); row >= 0)
        for (const auto& preset : PresetsDB::getPresetRecord (types[row]))
            presets.addCell (std::make_unique<Cell> (*this, preset));

    updateButtons();
}

std::vector<KvPrefPresetsComponent::Cell*> KvPrefPresetsComponent::getSelected() const
{
    std::vector<Cell*> selected;

    // The cast holds because showPresets() is the only place that adds cells here, and it adds
    // nothing but Cell.
    for (int index : presets.getSelectedIndices())
        selected.push_back (static_cast<Cell*> (&presets.getCell (index)));

    return selected;
}

void KvPrefPresetsComponent::renameSelected()
{
    if (const auto selected = getSelected(); selected.size() == 1)
        selected.front()->startRenaming();
}

void KvPrefPresetsComponent::duplicateSelected()
{
    bool isStored = true;

    for (auto* cell : getSelected())
    {
        auto copy = cell->preset;
        juce::StringArray taken;

        // Read again for each copy, so that the second copy of one run also avoids the name just
        // given to the first.
        for (const auto& other : PresetsDB::getPresetRecord (copy.presetType))
            taken.add (other.presetName);

        copy.presetName = getNameOfCopy (copy.presetName, taken);
        copy.presetSource = 1;
        // The call stands before isStored so that it runs for the remaining cells even after one
        // has failed; a single failure still keeps the result false.
        isStored = PresetsDB::addPresetRecord (copy) && isStored;
    }

    showPresets();

    if (! isStored)
        tell ("The preset could not be saved.");
}

void KvPrefPresetsComponent::deleteSelected()
{
    const auto selected = getSelected();
    const auto numUsers = std::count_if (selected.begin(), selected.end(), [] (auto* cell) { return cell->isUsers(); });

    // In a mixed selection the rest goes on: of three cells with one predefined, numUsers is 2,
    // the message appears, and the question and the deletion concern the other two.
    if (numUsers < (int) selected.size())
        tell ("Cannot delete Predefined Presets");

    if (numUsers == 0 || ! mayDelete())
        return;

    // The counting does the deleting. A predefined cell stops at isUsers() and is neither deleted
    // nor counted, so the result is the number of user presets that are still there.
    const auto numLeft = std::count_if (selected.begin(), selected.end(), [] (auto* cell)
    {
        return cell->isUsers() && ! PresetsDB::deletePresetRecord (cell->preset);
    });
    showPresets();

    if (numLeft > 0)
        tell ("A preset could not be deleted.");
}
