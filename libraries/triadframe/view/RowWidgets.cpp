/*
 * Builds the widget for a description and ties the two together in both directions. create picks a
 * maker by kind; the maker sets up the widget, lets its callback pass what the user does to Send,
 * and hands it to showing, which adds the function that copies the description into the widget
 * again. These functions hold references to the description, and for toggles to the row, so both
 * must outlive the widget.
 */
#include <triadframe/view/RowWidgets.h>
#include <rasterdeck/CanvasFunctions.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/text/SkinCaption.h>
#include <widgetry/values/KvDraggableSlider.h>

using juce::dontSendNotification;
using Send = RowWidget::Send;

namespace
{
    // Turns a widget's change broadcast into a call of onChange. The makers set onChange right
    // after construction, since calling it while empty would throw.
    template <typename Widget>
    struct Listening : Widget
    {
        template <typename... Arguments>
        explicit Listening (Arguments... arguments) : Widget (arguments...)     { Widget::addChangeListener (&listener); }

        struct : juce::ChangeListener
        {
            void changeListenerCallback (juce::ChangeBroadcaster*) override     { onChange(); }
            std::function<void()> onChange;
        } listener;
    };

    // Shows an image as large as fits, in its own proportions, and keeps the rescaled copy between
    // paints.
    struct Picture : juce::Component
    {
        explicit Picture (const WidgetProperties& p) : Component (p.name), background (p.background)
        {
            setInterceptsMouseClicks (false, false);
        }

        void paint (juce::Graphics& g) override
        {
            g.fillAll (background);

            if (! image.isValid())
                return;

            // Drawn smaller it would lack pixels, and fine textures would get stripes.
            const auto scale = g.getInternalContext().getPhysicalPixelScaleFactor();
            // The place is in logical units, the copy in physical pixels. An image of 200 x 100 in
            // a component of 50 x 50 gets a place of 50 x 25; on a display with scale 2 the copy
            // is 100 x 50 pixels.
            const auto place = juce::RectanglePlacement (juce::RectanglePlacement::centred)
                                             .appliedTo (image.getBounds().toFloat(), getLocalBounds().toFloat());
            // A very flat or narrow place could round to 0, and an image needs at least one pixel
            // each way.
            const int width = std::max (1, juce::roundToInt (place.getWidth() * scale)),
                      height = std::max (1, juce::roundToInt (place.getHeight() * scale));

            // Rescaling is slow, so it is done just for another image or another size. Images
            // compare by their shared pixel data, not pixel by pixel; holding on to the original
            // also keeps that data from being freed and its address used again.
            if (original != image || scaled.getWidth() != width || scaled.getHeight() != height)
                scaled = CanvasFunctions::Rescale (original = image, width, height, FILTER_LANCZOS3);

            g.drawImage (scaled, place);
        }

        const juce::Colour background;
        juce::Image image;

    private:
        juce::Image original, scaled;
    };

    // Only a double click is the label's own; all else is a click on its row, or the start of a drag.
    struct NameLabel : juce::Label
    {
        explicit NameLabel (const WidgetProperties& p) : Label (p.name), properties (p)
        {
            // Edits on a double click, not on a single one; the last false keeps what was typed
            // when the focus goes elsewhere.
            setEditable (false, true, false);
            // Has to follow setEditable, which turns keyboard focus on for an editable label.
            setWantsKeyboardFocus (false);
            setBorderSize ({ 0, 2, 0, 2 });
            NameLabel::lookAndFeelChanged();
        }

        void lookAndFeelChanged() override
        {
            const auto& skin = SkinSelector::getSkinInstance();
            const bool isField = properties.useSkinLabelColours;
            setFont (skin.getFont (12));
            setColour (textColourId, isField ? skin.getLabelTextColour() : skin.getColour (SkinColour::SettingsHeadingSelectedTextColour));
            setColour (backgroundColourId, isField ? skin.getColour (SkinColour::LabelBackgroundColour) : juce::Colour());
            setColour (outlineColourId, isField ? skin.getLabelBorderColour() : juce::Colour());
        }

        void mouseDown (const juce::MouseEvent& e) override
        {
            // The label's own handler isn't called, and the position is converted to the parent's
            // coordinates. This and the two handlers below need a parent, so the label must not
            // get mouse events outside a row.
            getParentComponent()->mouseDown (e.getEventRelativeTo (getParentComponent()));
        }

        void mouseDrag (const juce::MouseEvent& e) override
        {
            getParentComponent()->mouseDrag (e.getEventRelativeTo (getParentComponent()));
        }

        void mouseUp (const juce::MouseEvent& e) override
        {
            getParentComponent()->mouseUp (e.getEventRelativeTo (getParentComponent()));
        }

        const WidgetProperties& properties;
    };

    struct ReportingSlider : KvSlider, MessageBroadcaster<ValueChangeMessage>::Listener
    {
        explicit ReportingSlider (const juce::String& name) : KvSlider (name)       { addChangeListener (this); }

        void changeListenerCallback (const ValueChangeMessage& message) override
        {
            // A message marked as not for listeners is dropped, so that a value that is merely
            // being shown isn't sent on as if the user had set it.
            if (message.notifyListeners)
                onChange();
        }

        std::function<void()> onChange;
    };

    // Makes the RowWidget that owns the widget, with a refresh that calls show on it. The plain
    // pointer is taken before the move and stays good after it, since just the ownership moves;
    // refresh must not be called once the widget is gone.
    template <typename Widget, typename Show>
    RowWidget showing (std::unique_ptr<Widget> widget, Show show)
    {
        auto* made = widget.get();
        return { std::move (widget), made, [made, show] { show (*made); } };
    }

    RowWidget makeImageButton (WidgetProperties& p, const Combination&, Send send)
    {
        auto button = std::make_unique<KvImageButton> (p.text);
        button->setName (p.name);
        button->setMouseCursor (juce::MouseCursor::PointingHandCursor);
        button->setButtonImages ({}, {});
        button->justification = juce::Justification::centredLeft;
        button->onClick = [send, source = button.get()] { send ({ .sourceComponent = source }); };

        return showing (std::move (button), [&p] (auto& b)
        {
            // Looked up at each refresh, not once in the maker, so that a change of skin shows at
            // the next one.
            const auto& skin = SkinSelector::getSkinInstance();
            b.setTooltip (p.comboText);
            b.setFont (skin.getFont (12));
            b.setButtonTextColours ({}, skin.getColour (p.colour), {}, skin.getColour (p.colour).brighter());
        });
    }

    RowWidget makeToggle (WidgetProperties& p, const Combination& row, Send send)
    {
        auto button = std::make_unique<KvImageToggleButton> (p.name);
        button->onClick = [send, source = button.get()] { send ({ .toggleState = source->getToggleState(), .sourceComponent = source }); };

        // The expand button brings its own arrows unless the description already has an image. Its
        // width follows from the image and is written back to the description: an arrow 11 wide
        // gives 16.
        if (p.widgetKind == WidgetKind::expandButton)
        {
            if (p.normalImage.get().isNull())
                p.setImages ("arrow_normal.png"_skin, "arrow_down.png"_skin);

            p.compWidth = p.normalImage.get().getWidth() + 5;
            p.compHeight = -1;
        }

        return showing (std::move (button), [&p, &row] (auto& b)
        {
            b.setImages ({ p.normalImage, p.overImage }, { p.downImage });
            b.setTooltip (p.comboText);
            // An expand button shows whether the row is open, whatever toggleState says. Nothing
            // is sent, or a refresh would act like a click.
            b.setToggleState (p.widgetKind == WidgetKind::expandButton ? row.IsOpen() : p.toggleState, dontSendNotification);
        });
    }

    RowWidget makePicture (WidgetProperties& p, const Combination&, Send)
    {
        // The image is read anew at each refresh; the background was copied when the picture was
        // built and stays.
        return showing (std::make_unique<Picture> (p), [&p] (auto& picture) { picture.image = p.image; });
    }

    RowWidget makeLabel (WidgetProperties& p, const Combination&, Send)
    {
        auto label = std::make_unique<SkinCaption> (p.text, p.colour);
        label->setName (p.name);
        label->setJustificationType (p.justification);
        return showing (std::move (label), [&p] (auto& l)
        {
            l.setText (p.text, dontSendNotification);
            l.setTooltip (p.comboText);
            // With a tooltip the label must catch the mouse to show it; without one, clicks pass
            // through to what lies behind.
            l.setInterceptsMouseClicks (p.comboText.isNotEmpty(), false);
        });
    }

    RowWidget makeEditableLabel (WidgetProperties& p, const Combination&, Send send)
    {
        auto label = std::make_unique<NameLabel> (p);
        // Lets others reach the label through the description; it is a plain pointer and owns
        // nothing.
        p.labelPtr = label.get();
        label->onTextChange = [send, source = label.get()] { send ({ .messageType = MessageType::labelEdited, .text = source->getText(),
                                                                     .sourceComponent = source }); };

        return showing (std::move (label), [&p] (auto& l)
        {
            // A refresh during editing must not replace what is being typed.
            if (! l.isBeingEdited())
                l.setText (p.text, dontSendNotification);

            constexpr int roomToType = 60;

            // A label that isn't a field grows with its text but stays wide enough to type in:
            // text 30 wide gives 60, text 80 wide gives 90. As this changes the description, a
            // layout that is to use the new width has to come after the refresh.
            if (! p.useSkinLabelColours)
                p.compWidth = std::max (roomToType, l.getFont().getStringWidth (p.text) + 10);
        });
    }

    // What is being dragged or typed is ahead of its description.
    template <typename Number>
    void showNumber (Number& number, const WidgetProperties& p)
    {
        // Limits come before the value, so that a new value meets the new range and not the old
        // one.
        number.setMaximum (p.maximum);
        number.setMinimum (p.minimum);

        // The true counts child components too: a press on a part inside the widget also holds the
        // value back. Equal values are skipped, as setValue is not told here to keep quiet.
        if (! number.isMouseButtonDown (true) && number.getValue() != p.value)
            number.setValue (p.value);
    }

    // Serves both plain and time labels, which differ just in the Label type.
    template <typename Label>
    RowWidget makeNumber (WidgetProperties& p, const Combination&, Send send)
    {
        auto number = std::make_unique<Listening<Label>> (p.name, p.value);
        number->setDelta (p.delta);
        number->sendChangeMessageOnMouseUpOnly (true);
        number->listener.onChange = [send, source = number.get()] { send ({ .value = source->getValue(), .sourceComponent = source }); };
        return showing (std::move (number), [&p] (auto& n) { showNumber (n, p); });
    }

    RowWidget makeSlider (WidgetProperties& p, const Combination&, Send send)
    {
        auto slider = std::make_unique<ReportingSlider> (p.name);
        slider->setSliderStyle (p.sliderStyle);
        slider->setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);

        slider->onChange = [send, s = slider.get()]
        {
            // Only a slider with three values has end thumbs to ask for; for the others both ends
            // are sent as 0.
            const bool hasEnds = s->isThreeValue();
            send ({ .value = s->getValue(), .minValue = hasEnds ? s->getMinValue() : 0, .maxValue = hasEnds ? s->getMaxValue() : 0,
                    .sourceComponent = s });
        };

        return showing (std::move (slider), [&p] (auto& s)
        {
            // An empty or reversed range is left out. The range is set only when it differs,
            // because the ends then jump to its limits: with 0 to 10 and ends at 2 and 8, a
            // refresh with the same range keeps the ends, while 0 to 20 moves them to 0 and 20.
            if (p.minimum < p.maximum && s.getRange() != juce::Range (p.minimum, p.maximum))
            {
                s.setRange (p.minimum, p.maximum);

                if (s.isThreeValue())
                    s.setMinAndMaxValues (p.minimum, p.maximum, dontSendNotification);
            }

            s.setValue (p.value, dontSendNotification);
        });
    }

    RowWidget makeDraggableSlider (WidgetProperties& p, const Combination&, Send send)
    {
        auto slider = std::make_unique<Listening<KvDraggableSlider>> (p.name, p.value, p.sliderStyle);
        slider->setName (p.name);
        slider->setDelta (p.delta);
        slider->setLabelWidth (40);

        // hasEnds is copied from the style at building time, so changing the description's style
        // later has no effect on what is sent.
        slider->listener.onChange = [send, s = slider.get(), hasEnds = p.sliderStyle == juce::Slider::ThreeValueHorizontal]
        {
            send ({ .value = s->getValue(), .minValue = hasEnds ? s->GetMinValue() : 0, .maxValue = hasEnds ? s->GetMaxValue() : 0,
                    .sourceComponent = s });
        };

        return showing (std::move (slider), [&p] (auto& s) { showNumber (s, p); });
    }

    // Fills the list anew. Ids are the keys where there are any, else positions from 1, as 0 means
    // no selection in a ComboBox. Separators use up a position: "A", "", "B" gives A id 1, a line,
    // and B id 3. Keys of real items must therefore be numbers other than 0.
    void addItems (juce::ComboBox& box, const WidgetProperties& p)
    {
        const bool hasIds = p.comboItems.size() > 0;
        const auto& texts = hasIds ? p.comboItems.getAllValues() : p.items;
        box.clear (dontSendNotification);

        for (int i = 0; i < texts.size(); ++i)
        {
            const auto id = hasIds ? p.comboItems.getAllKeys()[i] : juce::String (i + 1);

            if (texts[i].isEmpty() || id.startsWithIgnoreCase ("Separator"))
                box.addSeparator();
            else
                box.addItem (texts[i], id.getIntValue());
        }
    }

    RowWidget makeComboBox (WidgetProperties& p, const Combination&, Send send)
    {
        auto box = std::make_unique<juce::ComboBox> (p.name);
        addItems (*box, p);
        box->onChange = [send, source = box.get()] { send ({ .intValue = source->getSelectedId(), .text = source->getText(),
                                                             .sourceComponent = source }); };

        return showing (std::move (box), [&p] (auto& b)
        {
            // The flag is cleared as it is read, so a changed list is filled in once. This must
            // come before the selection below, which clearing the list would remove.
            if (std::exchange (p.comboItemsChanged, false))
                addItems (b, p);

            // Given text takes precedence over the value; without it the value is the id of the
            // item to select.
            if (p.comboText.isNotEmpty())
                b.setText (p.comboText, dontSendNotification);
            else
                b.setSelectedId ((int) p.value, dontSendNotification);
        });
    }

    // The description's owner keeps the component, so own stays null and there is nothing to
    // refresh. The SafePointer in RowWidget turns null if that owner deletes it.
    RowWidget takeCustom (WidgetProperties& p, const Combination&, Send)    { return { nullptr, p.GetCustomComponent(), [] {} }; }
}

RowWidget RowWidget::create (WidgetProperties& p, const Combination& row, Send send)
{
    using enum WidgetKind;

    static const std::map<WidgetKind, RowWidget (*) (WidgetProperties&, const Combination&, Send)> makers
    {
        { imageButton,        makeImageButton },
        { toggleButton,       makeToggle },
        { image,              makePicture },
        { label,              makeLabel },
        { editableLabel,      makeEditableLabel },
        { draggableLabel,     makeNumber<KvDraggableLabel> },
        { slider,             makeSlider },
        { draggableSlider,    makeDraggableSlider },
        { comboBox,           makeComboBox },
        { expandButton,       makeToggle },
        { secondToggleButton, makeToggle },
        { timeLabel,          makeNumber<RUiTimeBasedDraggableLabel> },
        { custom,             takeCustom }
    };

    const auto found = makers.find (p.widgetKind);
    // For a kind not in the table both the component and refresh are empty; calling that refresh
    // would throw, so check the component first.
    return found != makers.end() ? found->second (p, row, std::move (send)) : RowWidget();
}
