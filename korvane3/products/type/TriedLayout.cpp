/*
 * Shows the editor of a tried layout on this component, zoomed to fit and closed to mouse and
 * keyboard, and reports each attempt to edit it through onRefusal. show() exchanges one layout for
 * another, resized() sets bounds and zoom, and keyPressed() takes the keys meant for a text and
 * lets the others through. The layout is borrowed, so it has to stay alive until show() has been
 * called with another one or null.
 */
#include <korvane3/products/type/TriedLayout.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <widgetry/skin/SkinSelector.h>

static void enable (CgTextEditor& editor, bool isEnabled)
{
    editor.setInterceptsMouseClicks (isEnabled, isEnabled);
    editor.setWantsKeyboardFocus (isEnabled);
    editor.SetBBoxVisibility (isEnabled);
}

void TriedLayout::show (LettrifySettings* next)
{
    if (auto* const before = std::exchange (layout, next))
    {
        removeChildComponent (&before->editor);
        enable (before->editor, true);    // it may become the text
    }

    if (layout != nullptr)
    {
        LYGlyphCache::GetInstance().ShouldHaltRendering (false);
        layout->chooseGlyphPictures();
        layout->editor.SetOnScreenClearColour (SkinSelector::getSkinInstance().getPlayerBackgroundColour());
        enable (layout->editor, false);
        layout->editor.Load();
        addAndMakeVisible (layout->editor);
        // Adding a child doesn't call this, and the editor has neither our bounds nor our zoom
        // yet.
        resized();
    }

    setVisible (layout != nullptr);
}

void TriedLayout::showLateMedia()
{
    // Call this only while a layout is shown, as the pointer is used unchecked.
    if (! layout->editor.getBackground().image.isValid())
        layout->editor.Load();

    layout->editor.repaint();
}

double TriedLayout::getZoomThatFits (const CgTextEditor& editor)
{
    constexpr int margin = 40;
    // The tighter side decides: an editor of 840 x 640 with a canvas of 1600 x 800 gives min (800
    // / 1600, 600 / 800) = 0.5. The lower limit keeps the zoom positive while the editor is
    // smaller than the margin.
    return std::max (0.01, std::min ((editor.getWidth() - margin) / (double) editor.getCanvasWidth(),
                                     (editor.getHeight() - margin) / (double) editor.getCanvasHeight()));
}

void TriedLayout::resized()
{
    if (layout == nullptr)
        return;

    layout->editor.setBounds (getLocalBounds());
    layout->editor.SetZoomValue ((float) getZoomThatFits (layout->editor));
}

// The others are commands of the program.
static bool isForText (const juce::KeyPress& key)
{
    using juce::KeyPress;
    const auto mods = key.getModifiers();
    const bool isPaste = juce::CharacterFunctions::toLowerCase ((juce::juce_wchar) key.getKeyCode()) == 'v';
    // With Command or Alt only V counts, so that shortcuts such as Command+S still reach the
    // program. Without them every character from the space upwards counts.
    return key.isKeyCode (KeyPress::backspaceKey) || key.isKeyCode (KeyPress::deleteKey)
        || (mods.isCommandDown() || mods.isAltDown() ? isPaste : key.getTextCharacter() >= ' ');
}

bool TriedLayout::keyPressed (const juce::KeyPress& key)
{
    const bool isRefused = isForText (key);

    if (isRefused)
        juce::NullCheckedInvocation::invoke (onRefusal);

    return isRefused;
}
