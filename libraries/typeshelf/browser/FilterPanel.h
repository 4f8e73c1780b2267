// The filters that the service offers, below those of the browser's own, with the buttons that apply them and suggest another.
#pragma once

#include <netfetch/FontPresetData.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/buttons/StateButtons.h>
#include <widgetry/skin/SkinColours.h>

class FilterPanel : public juce::Component
{
public:
    explicit FilterPanel (bool offersSuggestions);
    ~FilterPanel() override;

    // Its own stand first, in the order of their keys, which are bits. The first of them leads back.
    void AddExtraFilter (const juce::String& name, int key);
    void ClearExtraFilter();
    void setFilters (const std::vector<FilterStructure>&);
    bool hasFilters() const    { return ! filters.empty(); }
    void refresh();            // after the filter mode or the customer has changed

    int GetFilterOption() const;                                // for the service
    bool isExtraChosen (const juce::String& name) const;

    std::function<void()> onApply, onBack, onSuggest;
    SkinColour ground = SkinColour::BrowserBackgroundColour;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct Row;
    Row& addRow (const juce::String& name, int value, bool isExtra);
    void changed (Row&);
    bool appliesAtOnce() const;

    std::map<int, juce::String> extraFilters;
    std::vector<FilterStructure> filters;
    int mode = 1;

    juce::Component list;
    juce::OwnedArray<Row> rows;
    juce::Viewport viewport;
    KvImageButton filterButton { "Filter Now" };
    LinkButton suggestButton { "Suggest Filter" };
};
