// Puts a picture behind the text on the canvas. It can be tried there before it is applied.
#pragma once

#include <widgetry/buttons/CheckButton.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/text/SkinCaption.h>
#include <motionstage/text/editor/TextBackground.h>

class LettrifySettings;

class BackGroundOptionsComponent : public DialogContent
{
public:
    explicit BackGroundOptionsComponent (LettrifySettings&);

    static bool runModally (LettrifySettings&);    // false: cancelled, and all is as it was

    void resized() override;

private:
    void EditorRepaint (bool restore);
    void choiceChanged();
    void apply();

    LettrifySettings& text;
    const TextBackground before;

    SkinCaption caption { "Browse File" };
    juce::TextEditor path { "Browse File" };
    KvImageButton browseButton { "Browse..." };
    juce::ComboBox scaling { "combobox" };
    CheckButton tile { "Tile" }, preview { "Preview" };
};
