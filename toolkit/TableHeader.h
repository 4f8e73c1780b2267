// A table header whose columns can fit themselves to their contents: a double-click at a column's right edge asks the
// listeners for the width.
#pragma once

#include <toolkit/toolkit.h>

class TableHeaderListener : public juce::TableHeaderComponent::Listener
{
public:
    // Set the column's width on that header. An unknown column, 0 included, is to be ignored.
    virtual void ResizeToFit (juce::TableHeaderComponent* header, int columnId) {}
};

// Give it to a table with setHeader() before columns or listeners are added.
class TableHeader : public juce::TableHeaderComponent
{
public:
    void mouseDoubleClick (const juce::MouseEvent&) override;
};
