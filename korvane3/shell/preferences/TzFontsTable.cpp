/*
 * Shows fonts or folders as rows, fetches their pictures when they are first painted, and lets one
 * cell at a time be edited through a text field laid over the table. `edited` holds the cell in
 * question and is empty when no edit is running. Edits and folder clicks leave through the
 * callbacks, and new rows come in through SetFontItems(). The callbacks must be set before that,
 * as an empty std::function throws when called.
 */
#include <korvane3/shell/preferences/TzFontsTable.h>
#include <korvane3/presets/TextureImporter.h>
#include <widgetry/grid/ThumbnailLoader.h>
#include <widgetry/skin/FinePictures.h>
#include <widgetry/skin/SkinSelector.h>

// Decoded on other threads: strangers make packages, too.
struct ListBoxFontData::Picture : ThumbnailLoader::Receiver
{
    // The table is held by a SafePointer because a picture may arrive after the table is gone.
    Picture (juce::Component& t, juce::Rectangle<int> p) : table (&t), place (p) {}

    void load (const juce::File& package)
    {
        constexpr int smallPicture = -2;    // as the browser asks for it
        const auto read = [] (const juce::File& file, auto&) { return std::vector { TextureImporter (file).GetThumbnailImageForTzX() }; };

        // A missing package never reaches the loader; the dummy picture is delivered at once
        // through the same method.
        if (package.existsAsFile())
            ThumbnailLoader::getInstance()->request ({ package, smallPicture, read }, *this);
        else
            thumbnailLoaded ("dummy_thumbnail.png"_skin);
    }

    void thumbnailLoaded (const juce::Image& loaded) override
    {
        // Keeps the proportions: in a place of 40 by 30, an image of 160 by 80 becomes 40 by 20,
        // and a square one 30 by 30.
        const auto size = juce::RectanglePlacement().appliedTo (loaded.getBounds(), place);
        image = makeSmaller (loaded, size.getWidth(), size.getHeight());

        // The picture does not know its row, so the whole table is repainted.
        if (table != nullptr)
            table->repaint();
    }

    juce::Image image;

private:
    const juce::Component::SafePointer<juce::Component> table;
    const juce::Rectangle<int> place;
};

TzFontsTable::TzFontsTable()
{
    auto& header = table.getHeader();
    constexpr int flags = juce::TableHeaderComponent::visible | juce::TableHeaderComponent::resizable
                        | juce::TableHeaderComponent::appearsOnColumnMenu;
    // Equal least and greatest widths fix the picture column. The flags leave out sorting and
    // dragging, so rows and columns keep their order.
    header.addColumn (" ", pictureColumn, 46, 46, 46, flags);
    header.addColumn ("Font Name", nameColumn, 110, 110, 140, flags);
    header.addColumn ("Description", descriptionColumn, 110, 110, 140, flags);
    header.addColumn ("Type", typeColumn, 80, 60, 100, flags);
    table.setHeaderHeight (22);
    table.setRowHeight (34);
    table.setMultipleSelectionEnabled (true);
    table.setColour (juce::ListBox::backgroundColourId, SkinSelector::getSkinInstance().getBrowserBackgroundColour());

    backButton.setImages ({ "cbk_folder_normal.png"_skin, "cbk_folder_over.png"_skin });
    backButton.setClickingTogglesState (false);
    backButton.setTooltip ("Back");
    backButton.onClick = [this] { onBack(); };

    editor.setFont (SkinSelector::getSkinInstance().getFont (12));
    // Clicking elsewhere stores the text just as Return does; only Escape drops it.
    editor.onReturnKey = editor.onFocusLost = [this] { endEdit (true); };
    editor.onEscapeKey = [this] { endEdit (false); };

    addAndMakeVisible (backButton);
    addAndMakeVisible (table);
    addChildComponent (editor);
}

void TzFontsTable::SetFontItems (std::vector<ListBoxFontData> fonts, bool hasWayBack)
{
    // Must come first: the edited cell is remembered by row number, which would point at another
    // font after the exchange.
    endEdit (true);
    // Cleared while the old rows still exist, so that no selected index can lie beyond the end of
    // a shorter list.
    table.deselectAllRows();
    rows = std::move (fonts);
    table.updateContent();
    table.resized();    // the columns make room for the scroll bar
    table.repaint();
    backButton.setEnabled (hasWayBack);
    // Called even if nothing was selected before, so the owner can adjust to the new rows.
    onSelectionChanged();
}

std::vector<ListBoxFontData> TzFontsTable::getSelected() const
{
    std::vector<ListBoxFontData> selected;

    // These are copies: changing them leaves the table alone, though they share the picture with
    // their row.
    for (int i = 0; i < table.getNumSelectedRows(); ++i)
        selected.push_back (rows[(size_t) table.getSelectedRow (i)]);

    return selected;
}

juce::StringArray TzFontsTable::getNames() const
{
    juce::StringArray names;

    for (const auto& row : rows)
        names.add (row.name);

    return names;
}

//---- Editing

void TzFontsTable::RenameSelectedRow()    { edit (table.getSelectedRow(), nameColumn); }

void TzFontsTable::cellDoubleClicked (int row, int column, const juce::MouseEvent&)
{
    if (row >= getNumRows())
        return;

    // A copy, because the handler may replace the rows while it still uses the name. Standard
    // fonts match neither branch and cannot be edited.
    if (const auto font = rows[(size_t) row]; font.type == ListBoxFontData::folder)
        onOpenFolder (font.name);
    else if (font.type == ListBoxFontData::my && (column == nameColumn || column == descriptionColumn))
        edit (row, column);
}

// `row` must be a valid index, since it is used on `rows` without a check.
void TzFontsTable::edit (int row, int column)
{
    endEdit (true);
    // Scrolling ends any running edit through listWasScrolled(), so it has to happen before
    // `edited` is set. The cell's position is also right only afterwards.
    table.scrollToEnsureRowIsOnscreen (row);
    edited = { row, column };

    const auto place = getLocalArea (&table, table.getCellPosition (column, row, true));
    editor.setBounds (place.withSizeKeepingCentre (place.getWidth() - 2, 22));
    editor.setText (column == nameColumn ? rows[(size_t) row].name : rows[(size_t) row].description, false);
    editor.selectAll();
    editor.setVisible (true);

    // JUCE expects a component to be on screen before it takes the focus.
    if (isShowing())
        editor.grabKeyboardFocus();
}

void TzFontsTable::endEdit (bool keeps)
{
    // Emptied before the editor is hidden, because hiding it can take its focus and call this
    // method again. The second call then finds no cell and does nothing.
    const auto cell = std::exchange (edited, std::nullopt);
    editor.setVisible (false);

    const auto text = editor.getText().trim();

    // Text of nothing but spaces counts as empty and leaves the row as it was.
    if (! cell || ! keeps || text.isEmpty())
        return;

    auto& font = rows[(size_t) cell->first];
    const auto name = cell->second == nameColumn ? text : font.name, description = cell->second == nameColumn ? font.description : text;

    // The row is passed by reference and left to the handler to change. The value that was not
    // edited is passed on as it stands.
    if (name != font.name || description != font.description)
        onEdited (font, name, description);

    table.repaint();
}

//---- Look

void TzFontsTable::resized()
{
    backButton.setBounds (2, 2, 18, 16);
    table.setBounds (getLocalBounds().withTrimmedTop (20));
}

juce::String TzFontsTable::getText (const ListBoxFontData& font, int column) const
{
    return column == nameColumn ? font.name : column == descriptionColumn ? font.description
         : font.type == ListBoxFontData::folder ? "..." : font.type == ListBoxFontData::my ? "My" : "Standard";
}

// The margins are the indent of 4 on the left plus 2 on the right.
static constexpr int textIndent = 4, textMargins = 6;

int TzFontsTable::getColumnAutoSizeWidth (int column)
{
    const auto font = SkinSelector::getSkinInstance().getFont (12);
    int widest = 0;

    for (const auto& row : rows)
        widest = std::max (widest, font.getStringWidth (getText (row, column)) + textMargins);

    // Zero tells the table to leave the column's width alone; the picture column has no text to
    // measure.
    return column == pictureColumn ? 0 : widest;
}

void TzFontsTable::paintRowBackground (juce::Graphics& g, int, int, int, bool isSelected)
{
    if (isSelected)
        g.fillAll (SkinSelector::getSkinInstance().getBrowserBackgroundHighlightColour());
}

void TzFontsTable::paintCell (juce::Graphics& g, int row, int column, int width, int height, bool isSelected)
{
    // The table may also ask for cells below the last row.
    if (row >= getNumRows())
        return;

    auto& skin = SkinSelector::getSkinInstance();
    auto& font = rows[(size_t) row];
    const bool isFolder = font.type == ListBoxFontData::folder;

    if (column != pictureColumn)
    {
        g.setColour (isSelected ? skin.getBrowserSelectedTextColour() : skin.getCellLabelNormalTextColour());
        g.setFont (skin.getFont (12));
        return g.drawText (getText (font, column), textIndent, 0, width - textMargins, height, juce::Justification::centredLeft);
    }

    const juce::Rectangle place (3, 2, 40, 30), picturePlace = isFolder ? juce::Rectangle (9, 8, 28, 20) : place;

    // Made on first painting, so packages of rows that were never in view are not read. Until a
    // picture arrives its image is null and nothing is drawn for it.
    if (font.picture == nullptr)
    {
        font.picture = std::make_shared<ListBoxFontData::Picture> (table, picturePlace.withZeroOrigin());
        font.picture->load (font.path);
    }

    const auto& picture = font.picture->image;
    g.setOpacity (1);

    // The order makes the layers: folder, then picture, then the highlight over both.
    if (isFolder)
        g.drawImage (isSelected ? "folder_select.png"_skin : "folder_normal.png"_skin, place.toFloat());

    // The scaled picture may be smaller than its place: one of 30 by 30 in a place of 40 by 30 at
    // (3, 2) is drawn at (8, 2).
    const auto corner = picturePlace.withSizeKeepingCentre (picture.getWidth(), picture.getHeight()).getPosition();
    g.drawImageAt (picture, corner.x, corner.y);

    if (isFolder)
        g.drawImage (isSelected ? "folder_select_highlight.png"_skin : "folder_normal_highlight.png"_skin, place.toFloat());
}
