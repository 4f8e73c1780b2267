// Rows of a settings panel: a caption on the left, and on the right what edits the value. A heading opens and closes the rows below
// it. A panel names its rows once and hides those that an item doesn't have:
//
//     SettingsTable table;
//     juce::ComboBox speed { "Speed" };
//     SettingsTable::Row& speedRow = table.addRow ("Speed", { { speed, 86 } });
#pragma once

#include <toolkit/toolkit.h>

class Combination;
class RowForm;

class SettingsTable : public juce::Component, public juce::TooltipClient
{
public:
    static constexpr int rowHeight = 20, controlHeight = 15, shortControl = 86;

    SettingsTable();
    ~SettingsTable() override;

    struct Control
    {
        Control (juce::Component& c, int w = 0, int h = controlHeight) : component (c), width (w), height (h) {}

        juce::Component& component;    // the caller's; it goes first
        int width;                     // 0: what the others leave
        int height;                    // a higher one makes the row higher, and fills its side
    };

    class Heading;

    class Row;

    Heading& addHeading (const juce::String& title);                        // of the rows that are added after it
    void endHeading()    { lastHeading = nullptr; }                         // rows from here on are always open
    Row& addRow (const juce::String& caption, std::vector<Control>);
    void addTitle (const juce::String&);                                    // in bold, above rows that can't be closed

    void clear();                                                           // before the controls of its rows go

    void setShown (Row&, bool);
    void setShown (Heading&, bool);                                         // a hidden heading leaves its rows open
    void setCaption (Row&, const juce::String&);

    enum class Look { usual, heading, subHeading };
    void setLook (Row&, Look);
    void setDimmed (Row&, bool);                                            // its caption; the controls are the caller's
    bool isOpen (const Heading&) const;
    void setOpen (Heading&, bool);

    void setCaptionWidth (int width)    { captionWidth = width; resized(); }    // by default half of the table
    void setIndent (int width)          { indent = width; repaint(); }          // of the captions without a heading
    void setLines (bool areShown)       { hasLines = areShown; repaint(); }     // between rows, and behind the captions
    void setFirstRowWide (int start)    { startOfFirstRow = start; resized(); } // its controls begin there, in place of the caption
    void setFolded (bool folded)        { isFolded = folded; resized(); }       // to the first row
    void endEdit();                                                         // what is being typed counts

    int getNeededHeight() const;
    std::function<void()> onHeightChange;                                   // by the user, who opened or closed rows

    void resized() override;
    juce::String getTooltip() override;                                     // at a caption: that of its control

private:
    int getMiddle() const    { return captionWidth > 0 ? captionWidth : getWidth() / 2; }
    bool isWide (const Combination& row) const;

    int captionWidth = 0, indent = 3, startOfFirstRow = -1;
    bool hasLines = true, isFolded = false;
    Heading* lastHeading = nullptr;
    std::vector<std::unique_ptr<Heading>> headings;
    std::unique_ptr<RowForm> form;
};
