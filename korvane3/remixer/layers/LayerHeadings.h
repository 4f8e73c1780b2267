// The rows of a layer's panel that open and close what stands below them. A press beside their buttons reaches the panel.
#pragma once

#include <korvane3/remixer/effects/PanelButtons.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/text/SkinCaption.h>

class LayerHeading : public juce::Component
{
public:
    static constexpr int height = 19;

    LayerHeading (const juce::String& name, SkinColour text, int arrowLeft);

    bool isOpen() const                 { return fold.getToggleState(); }
    void setOpen (bool open)            { fold.setToggleState (open, juce::dontSendNotification); }
    std::function<void()> onToggle;     // by the user

    void paint (juce::Graphics&) override;
    void resized() override;

protected:
    FoldButton fold;
    SkinCaption caption;

private:
    const int arrowLeft;
};

// With a menu at the right end, which the word beside its button opens too.
class LayerMenuHeading : public LayerHeading
{
public:
    LayerMenuHeading (const juce::String& name, const juce::String& menuName, const juce::String& menuTooltip);

    int showMenu (juce::PopupMenu& menu)        { return menuButton.show (menu); }     // the chosen item; 0 for none
    std::function<void()> onMenu;

    void setMenuEnabled (bool);
    void addSwitch (juce::ToggleButton&);               // in the middle; belongs to the caller
    void setFoldVisible (bool visible)          { fold.setVisible (visible); caption.setVisible (visible); }

    void resized() override;
    void lookAndFeelChanged() override;

private:
    MenuButton menuButton;
    KvImageButton menuWord;
    juce::ToggleButton* middleSwitch = nullptr;
};

// The row that opens and closes the whole panel. In lists whose layers are handled one by one it names its layer.
class LayerTitle : public LayerHeading
{
public:
    LayerTitle();

    void setShowsLayer (bool);
    void show (const juce::String& layerName, bool isVisible, bool isSelected);     // tells nobody
    void editName();

    std::function<void (const juce::String& newName)> onRename;
    std::function<void (bool isVisible)> onVisibility;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    KvImageToggleButton eye { "Layer OnOff" };
    bool isSelected = false;
};
