// The main window. The interface events reach its cards through the content component.
#pragma once

#include <korvane3/shell/Menus.h>
#include <korvane3/shell/WindowContent.h>
#include <widgetry/dialogs/KvDocumentWindow.h>

// Owns what the main window is made of, and passes the parts to each other by reference or
// pointer. Callers get the content and the command manager by reference, valid as long as the
// window.
class KvApplicationWindow : public KvDocumentWindow
{
public:
    KvApplicationWindow();
    ~KvApplicationWindow() override;

    KvContentComponent& getContent()                                        { return content; }
    juce::ApplicationCommandManager& getApplicationCommandManager()         { return commandManager; }

    SkinStrip getTitleBarImages() const override;
    void closeButtonPressed() override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    // The order of these members matters: menus registers with commandManager when it is built and
    // leaves it when it is destroyed, and content is built from menus. Each must come after what
    // it uses.
    juce::ApplicationCommandManager commandManager;
    KvApplicationCommandTarget commandTarget;
    KvMenuBarModel menus { commandTarget, commandManager };
    KvContentComponent content { menus };
    // It fits on the monitors that there are now.
    struct Limits : juce::ComponentBoundsConstrainer
    {
        void checkBounds (juce::Rectangle<int>& bounds, const juce::Rectangle<int>& previous, const juce::Rectangle<int>& area,
                          bool top, bool left, bool bottom, bool right) override;
    } limits;
    // Dragging the edges obeys the same limits as the window itself, so limits is declared first.
    juce::ResizableBorderComponent border { this, &limits };
};
