// The user's volumes, and for each where its previews play from and what happens to its files. What he changes becomes jobs.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>
#include <toolkit/TableHeader.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/lists/KvMyTableListBox.h>

class KvCatalogViewComponent : public DialogContent, juce::TableListBoxModel, TableHeaderListener
{
public:
    explicit KvCatalogViewComponent (const std::vector<MyProductData>&);
    ~KvCatalogViewComponent() override;

    std::vector<CatalogManagerData> getJobs() const;    // of the volumes that he has changed

    void resized() override;

private:
    enum Column { product = 1, volume, version, playFrom, action, folder, margin };

    struct Row
    {
        MyProductData volume;
        PlayOption option;                              // as chosen
        InstallJobKind job = kJobNothing;
        juce::File newFolder;
        bool isChanged = false;
    };

    int getNumRows() override                           { return (int) rows.size(); }
    void paintRowBackground (juce::Graphics&, int row, int width, int height, bool isSelected) override;
    void paintCell (juce::Graphics&, int row, int column, int width, int height, bool isSelected) override;
    void cellClicked (int row, int column, const juce::MouseEvent&) override;
    int getColumnAutoSizeWidth (int column) override;

    juce::String getCellTooltip (int row, int column) override
    {
        return column == folder ? textOf (rows[(size_t) row], folder) : juce::String();
    }

    void ResizeToFit (juce::TableHeaderComponent*, int column) override;
    void tableColumnsChanged (juce::TableHeaderComponent*) override       {}
    void tableColumnsResized (juce::TableHeaderComponent*) override       {}
    void tableSortOrderChanged (juce::TableHeaderComponent*) override     {}

    static juce::String textOf (const Row&, int column);
    int ask (juce::PopupMenu&, int row, int column);
    void showPlaces (int row);
    void showActions (int row, bool onlyThoseThatBringFiles = false);
    void choosePlace (Row&, PlayOption);
    void chooseAction (Row&, InstallJobKind);

    std::vector<Row> rows;
    KvMyTableListBox table { "Volumes", this };
};
