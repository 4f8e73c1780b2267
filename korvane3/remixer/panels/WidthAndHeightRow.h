// The row of a settings panel with the size of the canvas. Both sides keep their proportions while they are linked.
#pragma once

#include <korvane3/remixer/SettingsTable.h>
#include <korvane3/remixer/panels/LinkedSides.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/text/KvMyLabel.h>

class CanvasSizeRow
{
public:
    CanvasSizeRow (SettingsTable&, int largestSide, int smallestSide = 20);

    void show (int width, int height, int dpi = 0);     // 0: it isn't meant to be printed
    void setEnabled (bool);
    void tellHowPictureFollows() const;                 // to the user, who has just cut it
    juce::String getText() const    { return sides[0].getText() + " x " + sides[1].getText(); }

    // The user typed a size. Who listens then shows the size that holds.
    std::function<void (int width, int height, bool isWidthTyped)> onEdit;

private:
    void edited (bool isWidth);
    int getSide (int i) const       { return sides[i].getText().getIntValue(); }

    const LinkedSides limits;
    double linkedAspect = 1;        // width by height
    juce::Point<int> shown, before; // sizes
    KvMyLabel sides[2] { { "Canvas Width", "720" }, { "Canvas Height", "576" } };
    KvImageToggleButton link { "Canvas Aspect" };
};
