/*
 * Runs the modal colour dialog and returns the chosen colour, or nothing on cancel. The content
 * holds a colour selector, a preset menu and an optional preview, and the selector's change
 * messages drive the rest: they clear the preset name when the colour no longer matches it and
 * hand colours to the owner's preview function. The window sizes itself, waits in the modal loop
 * and reads the selector afterwards. On cancel the opening colour is reported again, which undoes
 * what the preview showed.
 */
#include <kit/colours/ColorChooserDialog.h>
#include <kit/colours/ColourPresets.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <widgetry/text/SkinCaption.h>
#include <widgetry/text/TypedText.h>

using juce::Colour;
using juce::KeyPress;

static const char* const noPreset = "Load Preset";

class ColorChooserDialogContent : public DialogContent, juce::ChangeListener
{
public:
    ColorChooserDialogContent (Colour colour, ColorChooserDialog::Preview p) : DialogContent ("Color Picker"), opening (colour),
        reported (colour), preview (std::move (p))
    {
        // The selector works on opaque colours, but opening and reported keep the alpha, so a
        // cancelled dialog can give a transparent swatch back as it was.
        selector.setCurrentColour (colour.withAlpha (1.0f), true);
        selector.addChangeListener (this);
        selector.onReturnKey = [this] { keyPressed (KeyPress (KeyPress::returnKey)); };
        selector.onEscapeKey = [this] { keyPressed (KeyPress (KeyPress::escapeKey)); };
        presets.onClick = [this] { usePreset (ColourPresets::choose (presets, presets.getCurrentText()), true); };
        save.onClick = [this]
        {
            TypedText::takeIn (selector);    // a click on a button leaves the keyboard in the field
            usePreset (ColourPresets::save (selector.getCurrentColour()), false);
        };
        previewToggle.onClick = [this] { report (previewToggle.getToggleState() ? selector.getCurrentColour() : opening); };

        for (auto* child : std::initializer_list<juce::Component*> { &presets, &save, &selector })
            addAndMakeVisible (child);

        previewCaption.setJustificationType (juce::Justification::centredRight);
        previewCaption.setFont (SkinSelector::getSkinInstance().getFont (13));

        for (auto* child : std::initializer_list<juce::Component*> { &previewCaption, &previewToggle })
        {
            addChildComponent (child);
            child->setVisible (preview != nullptr);
        }

        previewCaption.setInterceptsMouseClicks (true, false);    // for its tool tip

        for (auto* tip : std::initializer_list<juce::SettableTooltipClient*> { &previewCaption, &previewToggle })
            tip->setTooltip ("Shows each color in the picture while you choose");

        addButton ("OK", 1, KeyPress (KeyPress::returnKey));
        addButton ("Cancel", 0, KeyPress (KeyPress::escapeKey));
    }

    void resized() override
    {
        DialogContent::resized();
        presets.setBounds (17, 9, 100, 22);
        save.setBounds (129, 9, 94, KvImageButton::usualHeight);
        selector.setTopLeftPosition (9, 36);
        previewCaption.setBounds (0, selector.getBottom() + 5, 116, 15);
        previewToggle.setBounds (119, previewCaption.getY(), 15, 15);    // below the fields
    }

    // The 36 is the selector's top in resized(). With a preview the caption runs from 271 to 286,
    // so 36 + 230 + 32 = 298 leaves 12 below it, the same as below the selector without one.
    int getHeightNeeded() const    { return 36 + CGColourSelector::height + (preview != nullptr ? 32 : 12) + buttonRow; }

    // The colour that the preview shows in the end.
    void report (Colour colour)
    {
        // Repeats are dropped, so a cancel without any earlier preview calls nothing.
        if (preview != nullptr && colour != reported)
            preview (reported = colour);
    }

    CGColourSelector selector;
    juce::ToggleButton previewToggle;
    const Colour opening;    // of a cleared swatch it is transparent

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override
    {
        // The message comes after usePreset() has finished, so a colour just taken from a preset
        // keeps its name. At first presetColour is transparent and matches no selector colour.
        if (selector.getCurrentColour() != presetColour)
            presets.setCurrentText (noPreset);

        // During a drag the preview waits; the selector sends another message on release, which
        // brings the last colour here.
        if (previewToggle.getToggleState() && ! isMouseButtonDownAnywhere())
            report (selector.getCurrentColour());
    }

    void usePreset (const std::optional<ColourPreset>& preset, bool isReferenceToo)
    {
        if (! preset)
            return;

        presetColour = preset->colour.withAlpha (1.0f);
        presets.setCurrentText (preset->name);
        // A loaded preset also becomes the colour to compare with, a saved one doesn't.
        selector.setCurrentColour (presetColour, isReferenceToo);
    }

    Colour reported, presetColour;
    const ColorChooserDialog::Preview preview;
    LoadPresetsButton presets { "ColourPickerPresets", noPreset };
    KvImageButton save { "Save Preset" };
    SkinCaption previewCaption { "Preview:", SkinColour::DialogboxTextColour };
};

ColorChooserDialog::ColorChooserDialog (Colour colour, Preview preview)
    : FakeWindow ("Korvane 3 - Color Picker", false),
    body (setContentComponent (std::make_unique<ColorChooserDialogContent> (colour, std::move (preview))))
{
}

ColorChooserDialog::~ColorChooserDialog() = default;

void ColorChooserDialog::setPreviewing (bool on)    { body.previewToggle.setToggleState (on, juce::dontSendNotification); }
bool ColorChooserDialog::isPreviewing() const       { return body.previewToggle.getToggleState(); }

// A field that opens before the window has the keyboard wouldn't get what is typed.
static void editNumbersSoon (juce::Component::SafePointer<ColorChooserDialogContent> content)
{
    // Tries again every 10 ms until the window has the keyboard, and gives up when the content is
    // gone or has no window.
    juce::Timer::callAfterDelay (10, [content]
    {
        if (auto* peer = content != nullptr ? content->getPeer() : nullptr; peer != nullptr && peer->isFocused())
            content->selector.editNumbers();
        else if (peer != nullptr)
            editNumbersSoon (content);
    });
}

std::optional<Colour> ColorChooserDialog::showColorDialog()
{
    setBounds (Utilities::getXY (240, body.getHeightNeeded() + KvLookAndFeel::titleBarHeight));
    // This has to be started before the modal loop, which doesn't return until the dialog closes.
    editNumbersSoon (&body);
    const MenuBarLock lock;

    if (runModalLoop() != 1)
    {
        body.report (body.opening);
        return {};
    }

    // A number still being typed counts for OK. The result is opaque even if the opening colour
    // was transparent.
    TypedText::takeIn (body.selector);
    return body.selector.getCurrentColour();
}
