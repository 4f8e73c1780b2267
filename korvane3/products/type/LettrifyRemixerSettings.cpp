#include <korvane3/products/type/LettrifyRemixerSettings.h>

using juce::dontSendNotification;

static constexpr double smallestSide = 20, largestSide = 6000;
static constexpr juce::Justification::Flags alignments[] { juce::Justification::left, juce::Justification::horizontallyCentred, juce::Justification::right };

// Of the selected letters or, without any, of what is typed next.
static CgFont fontOf (const LettrifySettings& text)
{
    const auto selection = text.editor.getSelection();
    return selection.isEmpty() ? text.editor.GetCgFont() : text.editor.GetCgFontAt (selection.getStart() + 1);
}

static void setFontSize (CgTextEditor& editor, float size, float horizontalScale)
{
    if (editor.getSelection().isEmpty())
        editor.SetFontSize (size, horizontalScale, false);
    else
        editor.SetFontSizeForSelectedText (size, horizontalScale, false, false);
}

LettrifyRemixerSettings::LettrifyRemixerSettings()
{
    using Text = LettrifySettings;

    table.addHeading ("Size");
    addValue ("Width", smallestSide, largestSide, 1, [] (const Text& t) { return t.editor.getCanvasWidth(); },
              [this] (Text& t, double v) { resizeCanvas (v / t.editor.getCanvasWidth(), 1); });
    addValue ("Height", smallestSide, largestSide, 1, [] (const Text& t) { return t.editor.getCanvasHeight(); },
              [this] (Text& t, double v) { resizeCanvas (1, v / t.editor.getCanvasHeight()); });
    table.addRow ("Keep Proportions", { keepProportions });
    addValue ("Resolution", 72, 300, 1, [] (const Text& t) { return t.resolution; }, [] (Text& t, double v) { t.resolution = (int) v; t.canvasPreset = "Custom"; });

    table.addHeading ("Text");
    table.addRow ("Font", { typeface });
    addValue ("Font Size", 1, 2048, 1, [] (const Text& t) { return fontOf (t).getHeight(); },
              [] (Text& t, double v) { setFontSize (t.editor, (float) v, fontOf (t).getHorizontalScale()); });
    addValue ("Tracking", -100, 100, 1, [] (const Text& t) { return fontOf (t).getTrackingFactor() * 100; },
              [] (Text& t, double v) { t.editor.SetTracking ((float) v / 100, false, false); });
    addValue ("Kerning", -100, 100, 1, [] (const Text& t) { return fontOf (t).getExtraKerningFactor() * 100; },
              [] (Text& t, double v) { t.editor.SetKerning ((float) v / 100, false, false); });
    addValue ("Leading", -100, 100, 1, [] (const Text& t) { return fontOf (t).getLeadingFactor() * 100; },
              [] (Text& t, double v) { t.editor.SetLeading ((float) v / 100, false, false); });
    addValue ("Baseline", -1000, 1000, 1, [] (const Text& t) { return -fontOf (t).GetBaselineY(); },
              [] (Text& t, double v) { t.editor.SetBaseLine ((float) -v, false, false); });
    addValue ("Rotation", -180, 180, 1, [] (const Text& t) { return fontOf (t).GetRotationAngle(); },
              [] (Text& t, double v) { t.editor.SetRotation ((int) v, false, false); });
    table.addRow ("Alignment", { { alignment, SettingsTable::shortControl } });

    alignment.addItemList ({ "Left", "Centre", "Right" }, 1);
    alignment.onChange = whileEditing ([this]
    {
        if (alignment.getSelectedItemIndex() >= 0)
        {
            text->editor.SetJustification (alignments[alignment.getSelectedItemIndex()], false);
            edited();
        }
    });
    typeface.onChange = whileEditing ([this] { fontChosen(); });
    setItemBatchData (nullptr);
}

void LettrifyRemixerSettings::addValue (const char* caption, double lowest, double highest, double step, std::function<double (const LettrifySettings&)> get,
                                        std::function<void (LettrifySettings&, double)> set)
{
    auto label = std::make_unique<KvDraggableLabel> (caption, lowest);
    label->setMinimum (lowest);
    label->setMaximum (highest);
    label->setDelta (step);
    label->setNumOfDecimalPlaces (0);
    label->addChangeListener (this);
    table.addRow (caption, { { *label, 60 } });
    values.push_back ({ caption, std::move (label), std::move (get), std::move (set) });
}

void LettrifyRemixerSettings::resizeCanvas (double across, double down)
{
    const double width = text->editor.getCanvasWidth(), height = text->editor.getCanvasHeight();

    if (keepProportions.getToggleState())
        across = down = std::min (std::max (across * down, smallestSide / std::min (width, height)), largestSide / std::max (width, height));

    text->resizeCanvas (juce::roundToInt (width * across), juce::roundToInt (height * down), juce::Justification::topLeft, keepProportions.getToggleState());
    text->canvasPreset = "Custom";
    show();
}

void LettrifyRemixerSettings::changeListenerCallback (juce::ChangeBroadcaster* source)
{
    const auto value = std::find_if (values.begin(), values.end(), [=] (auto& v) { return v.label.get() == source; });

    if (text == nullptr || value == values.end())
        return;

    const bool isButtonDown = juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown();

    if (! std::exchange (isDragging, isButtonDown))
        text->editor.newTransaction();

    value->set (*text, value->label->getValue());
    edited();

    if (! isButtonDown)
        triggerAsyncUpdate();
}

// After a number the user goes on typing, unless it is the next number.
void LettrifyRemixerSettings::handleAsyncUpdate()
{
    const auto* focused = getCurrentlyFocusedComponent();

    if (text != nullptr && (focused == nullptr || dynamic_cast<const KvDraggableLabel*> (focused) != nullptr || focused->isParentOf (this)))
        text->editor.grabKeyboardFocus();
}

//---- The item

void LettrifyRemixerSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    table.setEnabled (take (newItem, text));
    show();
}

void LettrifyRemixerSettings::show()
{
    if (text == nullptr)
        return;

    for (const auto& value : values)
        value.label->setValue (value.get (*text));

    if (typeface.getNumItems() == 0 && text->isSystemFont())
        typeface.addItemList (juce::Font::findAllTypefaceNames(), 1);

    typeface.setEnabled (text->isSystemFont());
    typeface.setText (text->getFont().getTypefaceName(), dontSendNotification);

    const auto flags = text->editor.GetJustification().getOnlyHorizontalFlags();
    alignment.setSelectedItemIndex ((int) (std::find (std::begin (alignments), std::end (alignments), flags) - std::begin (alignments)), dontSendNotification);
}

void LettrifyRemixerSettings::fontChosen()
{
    if (typeface.getSelectedId() == 0 || typeface.getText() == text->getFont().getTypefaceName())
        return;

    auto font = text->getFont();
    font.setTypefaceName (typeface.getText());
    text->setFont (font);
    edited();
}

void LettrifyRemixerSettings::edited()
{
    pictureChanged();
    notifyTarget (SettingsMessage::canvasSizeChanged);
}

void LettrifyRemixerSettings::handleNotification (VIDEOSETTINGS_MSG code, EventData, bool&)
{
    if (code == SettingsMessage::layerChosenOnCanvas)    // the caret was moved, or letters were selected
        show();
}
