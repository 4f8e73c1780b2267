/*
 * Builds the list of background choices, shows it as a menu of pictures when the button is
 * clicked, and paints the present choice on the button. The list and the current type are kept
 * apart: the menu works by position in the list, while painting looks the type up in it. One
 * custom colour is shared by the choices that ask for a colour, and their picture is drawn anew
 * from it when needed.
 */
#include <korvane3/remixer/tools/CanvasBackgroundMenu.h>
#include <kit/colours/ColorChooserDialog.h>
#include <widgetry/skin/KvPopupMenuLookAndFeel.h>
#include <widgetry/skin/SkinDrawing.h>

static constexpr int swatchWidth = 21, swatchHeight = 11;

static void outline (juce::Graphics& g)
{
    g.setColour (juce::Colour (130, 146, 180));
    g.drawRect (0, 0, swatchWidth, swatchHeight);
}

static juce::Image swatchOf (juce::Colour colour)
{
    // The image is not cleared on creation, so the fill has to come first and the outline over it.
    juce::Image swatch (juce::Image::RGB, swatchWidth, swatchHeight, false);
    juce::Graphics g (swatch);
    g.fillAll (colour);
    outline (g);
    return swatch;
}

// The colour beside a little palette. A question mark says that it will be asked for; the chosen one fills its field.
juce::Image KvCanvasBgReferencePopup::customColourPicture (bool asChosen) const
{
    static const std::array<juce::Colour, 6> palette { juce::Colour (27, 89, 105), juce::Colour (139, 46, 8), juce::Colour (78, 99, 227),
                                                       juce::Colour (241, 81, 64), juce::Colour (131, 8, 9), juce::Colour (99, 251, 106) };
    juce::Image picture (juce::Image::RGB, swatchWidth, swatchHeight, false);
    juce::Graphics g (picture);
    g.fillAll (customColour);
    outline (g);
    g.setColour (juce::Colours::black);
    g.drawRect (1, 1, 13, 9);

    for (int i = 0; i < (int) palette.size(); ++i)
    {
        g.setColour (palette[(size_t) i]);
        // Two columns and three rows of 3 by 3 pixels, right of the black frame. The last one, i =
        // 5, starts at (17, 7) and ends at (19, 9), just inside the outline.
        g.fillRect (14 + i % 2 * 3, 1 + i / 2 * 3, 3, 3);
    }

    if (! asChosen)
    {
        g.setColour (juce::Colours::black);
        g.setFont (juce::Font (9.0f, juce::Font::bold));
        // The width is cut by 5 so that the mark is centred over the colour field and not over the
        // whole swatch with its palette.
        g.drawText ("?", 0, 0, swatchWidth - 5, swatchHeight, juce::Justification::centred);
    }

    return picture;
}

//---- Choices

KvCanvasBgReferencePopup::KvCanvasBgReferencePopup (CanvasBgReferenceOptionsType options) : Button ("Background")
{
    setCanvasBgReferenceOptions (options);
}

void KvCanvasBgReferencePopup::setCanvasBgReferenceOptions (CanvasBgReferenceOptionsType options)
{
    // Both image choices have the same type, but no case below lists them together, so a type
    // leads to one picture. The custom choice has no picture here, as it depends on a colour that
    // can change.
    const Choice checkerBoard { kCanvasBgCheckerBoard, "icon_checkerboard.png"_skin },
                 colour       { kCanvasBgColour, "icon_bg_color.png"_skin },
                 reference    { kCanvasBgImageReference, "icon_img_ref.png"_skin },
                 ownImage     { kCanvasBgImageReference, "custom_BG_Image.png"_skin },
                 white        { kCanvasBgWhite, swatchOf (juce::Colours::white) },
                 custom       { kCanvasBgCustomColour, {}, true };

    switch (options)
    {
        case kBgOptionsNone:                    choices = {}; break;
        case kBgOptionsCheckerAndColour:        choices = { checkerBoard, colour }; break;
        case kBgOptionsReference:
        case kBgOptionsTransitionReference:     choices = { reference, checkerBoard, colour }; break;
        case kBgOptionsCustomWithImage:         choices = { checkerBoard, colour, white, custom, ownImage }; break;
        case kBgOptionsCustom:                  choices = { checkerBoard, colour, white, custom }; break;
    }

    repaint();
}

int KvCanvasBgReferencePopup::add (Choice choice)
{
    // Numbers the choice by its place, replacing the type that the callers leave empty. In a list
    // that began empty the first gets 1 and the second 2. The enum is based on int, so numbers
    // beyond its named values can be held too.
    choice.type = (CurrentCanvasBgType) (choices.size() + 1);
    choices.push_back (std::move (choice));
    return (int) choices.size();
}

int KvCanvasBgReferencePopup::addItem (juce::Image image)      { return add ({ {}, std::move (image) }); }
int KvCanvasBgReferencePopup::addItem (juce::Colour colour)    { return add ({ {}, swatchOf (colour) }); }

int KvCanvasBgReferencePopup::addCustomColour (juce::Colour colour)
{
    customColour = colour;
    return add ({ {}, {}, true });
}

void KvCanvasBgReferencePopup::setSelectedIndex (CurrentCanvasBgType type)
{
    currentType = type;
    repaint();
}

void KvCanvasBgReferencePopup::SetColourForCustomColourBG (juce::Colour colour)
{
    customColour = colour;
    repaint();
}

//---- The button

void KvCanvasBgReferencePopup::clicked()
{
    // Declared before the menu that points to it, and so destroyed after it.
    KvPopupMenuLookAndFeel look;
    juce::PopupMenu menu;
    menu.setLookAndFeel (&look);

    for (size_t i = 0; i < choices.size(); ++i)
        menu.addItem ((int) i + 1, {}, true, false, choices[i].isCustomColour ? customColourPicture (false) : choices[i].picture.get());

    const SafePointer<KvCanvasBgReferencePopup> self (this);
    const int chosen = menu.showMenu (juce::PopupMenu::Options().withTargetComponent (this));

    // Messages are dispatched while the menu is open, so the button may have been deleted
    // meanwhile. That is tested before any member is touched, and again after the colour dialog.
    if (self == nullptr || chosen <= 0)
        return;

    const auto& choice = choices[(size_t) chosen - 1];

    if (choice.isCustomColour)
    {
        const auto colour = ColorChooserDialog (customColour).showColorDialog();

        // Without a colour from the dialog, both the former choice and the former custom colour
        // stay.
        if (self == nullptr || ! colour)
            return;

        SetColourForCustomColourBG (*colour);
    }

    setSelectedIndex (choice.type);
}

void KvCanvasBgReferencePopup::paintButton (juce::Graphics& g, bool isOver, bool)
{
    const auto opacity = isEnabled() ? 1.0f : 0.4f;
    const SkinStrip frame { "combo_left.png"_skin, "combo_tile.png"_skin, isOver ? "combo_btn_over.png"_skin : "combo_btn_nor.png"_skin };
    frame.drawAcross (g, getLocalBounds(), opacity);

    const auto shown = std::find_if (choices.begin(), choices.end(), [this] (auto& choice) { return choice.type == currentType; });
    g.setOpacity (opacity);

    // Before the first choice the type is kCanvasBgNone, which no list contains; the checkerboard
    // then stands in. The same happens when a new list lacks the current type.
    if (shown == choices.end())
        g.drawImageAt ("icon_checkerboard.png"_skin, 4, 2);
    else
        g.drawImageAt (shown->isCustomColour ? customColourPicture (true) : shown->picture.get(), 4, 2);
}
