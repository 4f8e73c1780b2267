// The page of the editing bundles. From the top, it shows the volumes of a master disc as folders, the content of a volume in folders by
// its kind, and items. Above them stands the way up, and on a master disc a choice between SD and HD.
#pragma once

#include <korvane3/products/kit/GridPage.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class KvCbkProBrowserUI : public GridPage
{
public:
    KvCbkProBrowserUI();

    void eventOccurred (int code, int detail) override;
    void paint (juce::Graphics&) override;
    void resized() override;

    void setShowsVolumes (bool);                     // instead of what is in one

    static bool isOnMasterDisc();                    // that is in view, not a volume of its own

protected:
    int getHeaderHeight() const override             { return 20; }

private:
    void goUp();
    void showVolumes();
    void gatherChanged();
    void standardChanged();

    KvImageToggleButton up { "Folder" };
    juce::ToggleButton gathers { "Categorize Content" };
    juce::Label label { "Show", "Show" };
    juce::ComboBox standard { "ShowBox" };
    bool showsVolumes = false;
};
