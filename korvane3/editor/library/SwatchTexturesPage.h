// The page on which the swatches of a texture flip-flop get their textures from the library, by a click or a drop.
#pragma once

#include <korvane3/editor/library/LibraryBrowser.h>
#include <korvane3/editor/library/LibraryPreview.h>
#include <korvane3/editor/library/SwatchPage.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/buttons/WordButton.h>

class LettrifyTexFFAssignTexComp : public SwatchPage, public juce::DragAndDropContainer
{
public:
    LettrifyTexFFAssignTexComp();

    void resized() override;

private:
    void visitBegins() override;
    void choose (const juce::File& package);

    LYPreviewComponent preview { "PreviewComponent" };
    KvImageToggleButton previewToggle { "Show preview component" };
    WordButton previewButton { "Preview" }, addCustomButton { "Add Custom Texture to Library...", true };
    K4SettingsBrowserController browser;

    juce::StretchableLayoutManager previewRows, rows;
    juce::StretchableLayoutResizerBar previewBar { &previewRows, 1, false }, bar { &rows, 1, false };
};
