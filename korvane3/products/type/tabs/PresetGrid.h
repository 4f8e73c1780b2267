// The fonts or the layouts that a text can take, as thumbnails. A double click opens a folder.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/products/type/LettrifyProductData.h>
#include <widgetry/grid/RUiBrowserListBox.h>

class PresetGrid : public juce::Component
{
public:
    PresetGrid();

    // What is no font, layout or folder of them is left out.
    void show (std::unique_ptr<KvBatchItems>);
    void select (const LettrifyProductData&);      // if it is listed; tells nobody
    const KvBatchItems& getItems() const           { return *lists.back(); }

    std::function<void (const LettrifyProductData&, bool isFinal)> onChosen;

    void resized() override                        { grid.setBounds (getLocalBounds()); }

private:
    void open (std::unique_ptr<KvBatchItems>);
    void showLast();
    void chosen (int index, RUiBrowserListBox::Choice);

    std::vector<std::shared_ptr<KvBatchItems>> lists { std::make_shared<KvBatchItems>() };    // from the top to the open folder
    RUiBrowserListBox grid;
};
