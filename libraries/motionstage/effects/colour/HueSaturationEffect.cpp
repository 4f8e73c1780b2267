// Adjusts hue, saturation and lightness of a range of hues, or gives the whole picture one hue.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Keeps three values for each of seven ranges of hues, while one set of sliders shows those of the
// range chosen in the popup. AttributeValueChanged carries values both ways between sliders and
// ranges. Rendering does not look at the ranges: it takes the shown sliders, or the colorizing
// ones if that is switched on. As the ranges are kept apart from the effect's own attributes,
// resetting, saving, loading and copying each have a step for them.
class HueSaturationEffect : public Effect
{
public:
    HueSaturationEffect() : Effect ({ "ADBE HUE SATURATION", "Hue/Saturation", "Hue/Saturation" })
    {
        // The ranges are declared with empty attributes, so they take over the sliders' settings
        // here, before Reset or the file methods use them.
        for (auto& range : ranges)
            for (size_t i = 0; i < shown.size(); ++i)
                range.values[i] = *shown[i];
    }

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const bool colorizes = colorize.isOn (frame);
        const auto value = [&] (size_t i) { return (long) (colorizes ? colorizing : shown)[i]->number (frame); };
        // Colorizing covers the whole picture, so the popup's choice is then ignored. Otherwise
        // the choice is cast as it is, so the popup's entries have to keep the order of
        // ChannelControl.
        canvas.hsvColorize (value (0), value (1), value (2), colorizes, colorizes ? Masters : (ChannelControl) control.choice (frame));
    }

    // The sliders show the values of the chosen range; each range keeps its own. Choosing one ends the colorizing.
    void AttributeValueChanged (Attribute& changed) override
    {
        // The range is searched by its control, since its place differs from the popup's: the
        // fourth entry there is Greens, but the fourth range is Magentas.
        for (auto& range : ranges)
            if (range.control == (int) control.value.x)
                for (size_t i = 0; i < shown.size(); ++i)
                {
                    // A new choice loads the sliders from the range; a moved slider is stored in
                    // the range. Any other attribute changes neither.
                    if (&changed == &control)
                        *shown[i] = range.values[i];
                    else if (&changed == shown[i])
                        range.values[i] = *shown[i];
                }

        if (&changed == &control && colorize.value.flag)
            colorize.SetValue (false);

        if (&changed == &colorize)
            enableSliders();
    }

    void Reset() override
    {
        // Only one range is on show, so resetting the sliders alone would let old values return
        // when another range is chosen.
        for (auto& range : ranges)
            for (auto& value : range.values)
                value.value = value.initialValue;

        Effect::Reset();
    }

    std::unique_ptr<juce::XmlElement> getXmlElement (int id) const override
    {
        auto element = Effect::getXmlElement (id);
        auto* list = element->getFirstChildElement();

        // Adds 21 elements behind the effect's own: the hue of all ranges, then the saturations,
        // then the lightnesses, numbered 1, 2 and 3. LoadDataFromXml counts on the same order. The
        // list owns each element after release.
        for (size_t i = 0; i < shown.size(); ++i)
            for (auto& range : ranges)
                list->addChildElement (range.values[i].GetXml ((int) i + 1).release());

        return element;
    }

    bool LoadDataFromXml (const juce::XmlElement& element) override
    {
        if (! Effect::LoadDataFromXml (element))
            return false;

        if (const auto* list = element.getFirstChildElement())
        {
            // The ranges begin after one child for each attribute. If the list ends there, child
            // is null and the ranges keep what they have; if it ends later, only the rest do.
            const auto* child = list->getChildElement (attributes.size());

            for (size_t i = 0; i < shown.size(); ++i)
                for (auto& range : ranges)
                    if (child != nullptr)
                    {
                        range.values[i].LoadDataFromXml (*child);
                        child = child->getNextElement();
                    }
        }

        return true;
    }

private:
    using Values = std::array<Attribute*, 3>;       // hue, saturation, lightness

    struct Range
    {
        ChannelControl control;
        std::array<Attribute, 3> values;
    };

    // The cast is not checked, so copy has to be a HueSaturationEffect.
    void copyStateTo (Effect& copy) const override  { static_cast<HueSaturationEffect&> (copy).ranges = ranges; }

    void enableSliders()
    {
        // Just one of the two sets can be used at a time. The declarations below set the matching
        // start: colorize off and its sliders disabled.
        const bool colorizes = colorize.value.flag;
        controlRange.enabled = ! colorizes;

        for (size_t i = 0; i < shown.size(); ++i)
        {
            shown[i]->enabled = ! colorizes;
            colorizing[i]->enabled = colorizes;
        }
    }

    Attribute& control = popup ("Channel Control", 1,
                                { "Master", "Reds", "Yellows", "Greens", "Cyans", "Blues", "Magentas" }).withoutKeyframes();
    Attribute& controlRange = add ("Channel Range", ATTR_CUSTOM).withStep (0).hidden();
    Values shown { &angle ("Hue", 0).withoutKeyframes(), &slider ("Saturation", 0, -100, 100).withoutKeyframes(),
                   &slider ("Lightness", 0, -100, 100).withoutKeyframes() };
    Attribute& colorize = checkbox ("Colorize", false).withoutKeyframes();
    Values colorizing { &angle ("Colorize Hue", 0).withoutKeyframes().disabled(),
                        &slider ("Colorize Saturation", 25, -100, 100).withoutKeyframes().disabled(),
                        &slider ("Colorize Lightness", 0, -100, 100).withoutKeyframes().disabled() };

    // In the order of files.
    std::array<Range, 7> ranges { { { Masters, {} }, { Reds, {} }, { Yellows, {} }, { Magentas, {} }, { Cyans, {} }, { Blues, {} },
                                    { Greens, {} } } };
};

static const Effect::Registration<HueSaturationEffect> hueSaturation;
