// The tree panel of the browser card: the product tree under its title, and the two buttons below it. "Shy mode" shows only the
// branch of the selected product, the categorised tree gathers the lines in sections.
#pragma once

#include <korvane3/browser/PanelTitle.h>
#include <korvane3/browser/tree/ProductTree.h>
#include <korvane3/browser/tree/SectionAndLineRows.h>

class KvBrowserLeftView : public juce::Component, juce::KeyListener
{
public:
    KvBrowserLeftView();
    ~KvBrowserLeftView() override;

    void redrawLeftTreeView (bool reopenAtInstalledProduct);
    void shyModeClicked();                        // turns shy mode on or off
    void CategorizedTreeBtnClicked();             // the same for the sections

    void paint (juce::Graphics&) override;
    void resized() override;
    void parentHierarchyChanged() override;

private:
    using juce::Component::keyPressed;
    bool keyPressed (const juce::KeyPress&, juce::Component*) override;
    void setShyMode (bool);
    void showMenu (juce::Component& button);
    void toggleAllProducts();

    KvBrowserHeader header { kTreePanel, [this] (juce::Component& button) { showMenu (button); } };
    KvProductTreeItem rootItem;
    KvVolumeTreeView treeView;
    KvImageToggleButton shyModeButton { "Show/Hide" }, categorizedButton { "Categorized TreePanel" };
    SafePointer<juce::Component> window;          // whose keys it hears
};
