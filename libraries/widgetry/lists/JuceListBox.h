// A list of rows under a column header, whose columns it continues with lines down to its end. Derived lists are their own
// model: beside getNumRows() they override what they need of juce::ListBoxModel. A click (listBoxItemClicked) may delete the list;
// a new selection (selectedRowsChanged) mustn't, because the list isn't done with it yet.
#pragma once

#include <toolkit/toolkit.h>

class ListBoxHeader : public juce::Component
{
public:
    virtual int getNumColumns() const = 0;
    virtual int getSplitterXPos (int column) const = 0;            // the line after it
};

class JuceListBox : protected juce::ListBoxModel, public juce::ListBox     // in this order: the list asks its model until its end
{
public:
    explicit JuceListBox (const juce::String& name);

    template <typename Header>
    Header& setHeaderComponent (std::unique_ptr<Header> newHeader)
    {
        auto& added = *newHeader;
        header = &added;
        ListBox::setHeaderComponent (std::move (newHeader));
        return added;
    }

    ListBoxHeader* getHeaderComponent() const                      { return header; }

    void paintOverChildren (juce::Graphics&) override;
    bool keyPressed (const juce::KeyPress&) override;
    void enablementChanged() override                              { repaint(); }
    void focusGained (FocusChangeType) override                    { repaint(); }
    void focusLost (FocusChangeType) override                      { repaint(); }

protected:
    virtual std::unique_ptr<juce::Component> createRowComponent() = 0;
    virtual void updateRowComponent (juce::Component&, int row, bool isSelected) = 0;
    virtual void spaceBarKeyPressed (int lastRowSelected) {}

    int rowLeftLast = -1;                                          // where the arrow keys go on after the selected rows were removed

private:
    juce::Component* refreshComponentForRow (int row, bool isSelected, juce::Component* existing) override;
    void paintListBoxItem (int, juce::Graphics&, int, int, bool) override {}

    ListBoxHeader* header = nullptr;
};
