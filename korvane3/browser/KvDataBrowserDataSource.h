// What a detailed list shows, and what it does when the user acts on a row.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;
class KvDBListHeader;

class KvDataBrowserDataSource
{
public:
    virtual ~KvDataBrowserDataSource() = default;

    virtual int getNumItems() = 0;
    virtual bool getDataForRow (int row, juce::StringArray& texts) = 0;    // appends one for each column; false: no such row
    virtual KvBatchItemDS* getDataForItem (int row)                        { return nullptr; }
    virtual KvDBListHeader* getListHeader() = 0;
    virtual int getMaxStringLengthForColumn (const juce::String& column) = 0;
    virtual int getPlayingStateForRow (int row)                            { return 2; }
    virtual juce::Image getDragImage()                                     { return {}; }

    virtual void itemClicked (int row, const juce::MouseEvent&) = 0;
    virtual void itemDoubleClicked (int row) {}
    virtual void itemSelectionChanged (int row) {}
    virtual void returnKeyPressed (int row) {}
    virtual void spaceBarKeyPressed (int row) {}
    virtual void deleteKeyPressed (int row) = 0;
    virtual bool headerClicked (const juce::String& column, bool)          { return false; }
};
