/*
 * Lays buttons out in a centred row and turns a click or a key into the answer with which the
 * parent window leaves its modal run. addButton() measures the caption, stores the button with its
 * keys and places the whole row anew. The order of that list is the order on screen and the one
 * the arrows follow.
 */
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/DialogStyle.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <widgetry/skin/SkinSelector.h>

// Some have a width of their own, whatever the font.
static int getLeastWidth (const juce::String& caption, int usual)
{
    static constexpr std::pair<const char*, int> widths[] { { "Render Anyway", 116 }, { "Install Source", 116 },
                                                            { "Continue Installation", 146 }, { "Continue any way", 146 } };

    for (const auto& [text, width] : widths)
        if (caption == text)
            return width;

    return usual;
}

// Without a margin a caption of 50 pixels gets 50 + 24 = 74 where 66 is usual. With a margin of 40
// one of 58 still fits into 66, while one of 59 gets its plain, not bold, width plus 40.
static int getWidthFor (const juce::String& caption, int usual)
{
    auto& skin = SkinSelector::getSkinInstance();
    const int shownWidth = skin.getFont (12.0f, juce::Font::bold).getStringWidth (caption);
    const int margin = DialogStyle::get().besideLongCaption;

    if (margin == 0)
        return juce::jmax (getLeastWidth (caption, usual), shownWidth + 24);

    return shownWidth + 8 > usual ? skin.getFont (12.0f).getStringWidth (caption) + margin : usual;
}

KvImageButton& DialogContent::addButton (const juce::String& caption, int answer, const juce::KeyPress& key1, const juce::KeyPress& key2)
{
    auto& button = *choices.emplace_back (Choice { std::make_unique<KvImageButton> (caption), { key1, key2 } }).button;
    button.setSize (getWidthFor (caption, buttons.width), buttons.height);
    button.setExplicitFocusOrder (2);
    button.onClick = [this, answer]
    {
        if (auto* window = getParentComponent())
            window->exitModalState (answer);
    };
    addAndMakeVisible (button);
    resized();
    return button;
}

void DialogContent::resized()
{
    // Starts one gap too wide, as the loop takes one off for each button. Two of 66 with gaps of
    // 10 in a width of 300: 310 - 152 = 158, so the row begins at 79 and ends at 221, with 79 left
    // over.
    int x = getWidth() + buttons.gap;

    for (auto& choice : choices)
        x -= choice.button->getWidth() + buttons.gap;

    x /= 2;
    const int y = getHeight() - buttons.toEdge - DialogStyle::get().buttonsHigher;

    for (auto& choice : choices)
    {
        choice.button->setTopLeftPosition (x, y);
        x += choice.button->getWidth() + buttons.gap;
    }
}

void DialogContent::paint (juce::Graphics& g)
{
    g.fillAll (SkinSelector::getSkinInstance().getDialogboxBackgroundColour());
    KvLookAndFeel::drawDialogFrame (g, getLocalBounds());
}

bool DialogContent::keyPressed (const juce::KeyPress& key)
{
    const int step = key == juce::KeyPress::rightKey ? 1 : key == juce::KeyPress::leftKey ? -1 : 0;
    const auto focused = std::ranges::find_if (choices, [] (auto& choice) { return choice.button->hasKeyboardFocus (false); });

    // The arrows lead from button to button: who goes to "No" and presses Return would else have said "Yes".
    if (step != 0 && focused != choices.end())
    {
        // Beyond either end the focus stays where it is, but the key still counts as used.
        if (const int next = (int) (focused - choices.begin()) + step; juce::isPositiveAndBelow (next, getNumButtons()))
            choices[(size_t) next].button->grabKeyboardFocus();

        return true;
    }

    for (auto& choice : choices)
    {
        if (key == choice.keys[0] || key == choice.keys[1])
        {
            choice.button->triggerClick();
            return true;
        }
    }

    // For Escape, FakeWindow takes this as the sign to close by itself.
    return false;
}
