// What the row of marks under a thumbnail says of an item, and which of them are buttons. A line's cell fills this in:
//
//     ItemIcons { .animationType = record.kinds, .seam = record.seam, .menuOf = [this] (auto icon) { return menuFor (icon); } }.addTo
//     (marks);
#pragma once

#include <korvane3/browser/ItemMenu.h>
#include <widgetry/grid/RUiThumbnailCell.h>

struct ItemIcons
{
    enum Icon { collectFile, quickExport, singleAlpha, doubleAlpha, animation, afterEffects, vector, layered, plugIn, slidewisps,
                trackOne, trackTwo,
                premiere, motion, vegas, entry, loop, exit, allParts, seamAcross, seamDown, seamBoth, separator, popUp };

    bool hasCollectFile = false, hasQuickExport = false;
    int  alphaKind = 0;                 // 1 single, 2 double
    int  animationType = 0;             // up to 7 a sum of 1 animation, 2 project and 4 vector; 9 a transition, 10 that with an animation
    int  applications = 0;              // 1 or 16 After Effects, 2 or 32 Motion, 4 Vegas, 8 Premiere, 64 a transition
    int  contentType = 0;               // 1 entry, 2 loop, 4 exit, 7 all three
    int  seam = 0;                      // 2 across, 3 down, 4 both
    juce::StringArray plugIns;          // that it requires
    int  graphics = 0;                  // 1 vector, 2 layered, 3 both
    int  track = 1;                     // of a transition: the sound that plays
    bool hasPopUp = false;              // a button on the picture, while the mouse is there

    std::function<MenuTable (Icon)> menuOf;    // of a button; empty: it is `clicked`
    std::function<void (Icon)> clicked;

    void addTo (std::vector<RUiThumbnailCell::Mark>&) const;    // to the left of those that are there
    std::vector<RUiThumbnailCell::Mark> getMarks() const        { std::vector<RUiThumbnailCell::Mark> marks; addTo (marks); return marks; }
    std::vector<Icon> getIcons() const;                         // from the right
};
