// The looks of a font volume as a table, or the volumes as folders. Name and description of the user's own are edited in their place.
#pragma once

#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/lists/KvMyTableListBox.h>

struct ListBoxFontData
{
    enum Type { folder, standard, my };

    Type type;
    juce::File path;                       // its package, or that whose picture a folder shows; none when it is missing
    juce::String name, description;

    struct Picture;
    std::shared_ptr<Picture> picture;      // asked for when it is first shown
};

class TzFontsTable : public juce::Component, juce::TableListBoxModel
{
public:
    TzFontsTable();

    void SetFontItems (std::vector<ListBoxFontData>, bool hasWayBack);
    std::vector<ListBoxFontData> getSelected() const;
    juce::StringArray getNames() const;
    void RenameSelectedRow();

    std::function<void()> onSelectionChanged, onBack;
    std::function<void (const juce::String& name)> onOpenFolder;
    // Stores a new name or description, and changes the row once that has worked.
    std::function<void (ListBoxFontData&, const juce::String& name, const juce::String& description)> onEdited;

    void resized() override;

private:
    enum { pictureColumn = 1, nameColumn, descriptionColumn = 4, typeColumn };

    int getNumRows() override                      { return (int) rows.size(); }
    void paintRowBackground (juce::Graphics&, int row, int width, int height, bool isSelected) override;
    void paintCell (juce::Graphics&, int row, int column, int width, int height, bool isSelected) override;
    int getColumnAutoSizeWidth (int column) override;
    void cellDoubleClicked (int row, int column, const juce::MouseEvent&) override;
    void selectedRowsChanged (int) override        { onSelectionChanged(); }
    void listWasScrolled() override                { endEdit (true); }

    juce::String getText (const ListBoxFontData&, int column) const;
    void edit (int row, int column);
    void endEdit (bool keeps);

    std::vector<ListBoxFontData> rows;
    KvImageToggleButton backButton { "BackButton" };
    KvMyTableListBox table { "fonts List Box", this };
    juce::TextEditor editor { "Column Data" };
    std::optional<std::pair<int, int>> edited;     // row and column
};
