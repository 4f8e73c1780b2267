// The bar with which long lists are shown page by page: which page is shown, buttons to others, and how many items a page has.
#pragma once

#include <toolkit/toolkit.h>

class RUiPageComponent : public juce::Component
{
public:
    RUiPageComponent();
    ~RUiPageComponent() override;

    void UpdatePageComponent (int totalPages, int currentPage);    // counted from 1; tells nobody
    int GetCurrentPageNumber() const                 { return currentPage; }
    std::function<void (int page)> onPageChosen;

    int getItemsPerPage() const;                     // 0: all on one page, as at first
    int GetItemsPerPageId() const                    { return itemsPerPage.box.getSelectedId(); }    // ids count the entries from 1
    void SetItemsPerPage (int id)                    { itemsPerPage.box.setSelectedId (id, juce::dontSendNotification); }
    std::function<void()> onItemsPerPageChosen;

    void CreateSortByComboBox (const juce::String& label, const juce::StringArray& orders, int selected);    // by its place; -1: none

    void SetSortBy (int id)
    {
        if (sorting != nullptr) sorting->box.setSelectedId (id, juce::dontSendNotification);
    }

    std::function<void (int order)> onSortChosen;

    int getHeightFor (int width) const;              // a second row when it's narrow

    void resized() override;
    void lookAndFeelChanged() override;

private:
    class PageButton;
    struct Choice                                    // a combo box and what it is for
    {
        juce::Label label;
        juce::ComboBox box;
    };

    void choosePage (int);
    void addChoice (Choice&, const juce::String& label);
    int getPagesWidth() const;
    int getChoicesWidth() const;
    void layOutPages (juce::Rectangle<int>);

    static constexpr int mostNumbers = 5;
    int totalPages = 1, currentPage = 1, firstNumber = 1;
    juce::Label position;
    juce::OwnedArray<PageButton> steps, numbers;     // first, previous, next, last; and the pages around the one shown
    Choice itemsPerPage;
    std::unique_ptr<Choice> sorting;
};
