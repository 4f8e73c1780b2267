// The wizard of a count: canvas, numbers, moves, sounds and output.
#include <korvane3/products/counts/Tickfall.h>
#include <korvane3/products/kit/VideoWizards.h>
#include <korvane3/remixer/wizard/CanvasSetting.h>
#include <korvane3/remixer/wizard/ItemPreview.h>
#include <korvane3/remixer/wizard/ItemWizard.h>
#include <korvane3/remixer/wizard/OutputPanels.h>
#include <korvane3/remixer/wizard/SoundPanels.h>
#include <widgetry/text/KvMyLabel.h>

using juce::dontSendNotification;
using juce::String;
using Settings = KvTickfallSettings;

namespace
{
    // Any scale type but the actual size counts as fitted. The main layer is asked because the
    // summary also needs the answer for a revealer or a wipe alone, where the count isn't the
    // layer edited.
    bool isFitted (const Settings& s)    { return LayerUserData::of (s.layer (s.getMainLayer()))->scaleType != kActualSize; }

    // Edits the numbers and the scale of the count. Each control writes straight into the settings
    // and then calls onChange(); refresh() goes the other way. The settings are held by reference
    // and have to outlive the panel.
    class TickfallCountComp : public WizardPanel
    {
    public:
        explicit TickfallCountComp (Settings& edited) : WizardPanel ("Choose Count"), settings (edited)
        {
            setNote ("Base is the end of the clip, after the last number.");
            fit.setName ("Scale To Fit");
            percent.setInputRestriction (3, "0123456789");
            percent.setEditable (true, false, false);
            table.addRow ("Scale To Fit", { fit });
            table.addRow ("Scale (%)", { { percent, 44 } });

            numbers.onChange = [this] { onChange(); };
            // Both ways pass on the present factor, so switching the fit off keeps the size the
            // picture has now instead of jumping to 100 percent.
            fit.onClick = [this] { scale (fit.getToggleState() ? kAutoFitToCanvas : kActualSize, count().transformation.scale.value.x); };
            // Three digits allow 0 to 999, and 0 or an empty field becomes 1, so the picture can't
            // vanish. Typing 250 gives a factor of 2.5.
            percent.onTextChange = [this] { scale (kActualSize, juce::jlimit (1, 999, percent.getText().getIntValue()) / 100.0); };
        }

        // Values are set without notification: otherwise showing them would run the handlers above
        // and mark the scale as the user's own.
        void refresh() override
        {
            numbers.show (&settings);
            fit.setToggleState (isFitted (settings), dontSendNotification);
            percent.setText (String (juce::roundToInt (100 * count().transformation.scale.value.x)), dontSendNotification);
            // While the picture is fitted, the percentage is only shown and can't be typed.
            percent.setEnabled (! isFitted (settings));
        }

    private:
        Layer& count()    { return settings.layer (Settings::countLayer); }

        // Type and factor are both in place before the layers are scaled and anyone is told. One
        // factor serves x and y, so proportions are kept.
        void scale (SCALE_TYPE type, double factor)
        {
            Settings::setScaleType (count(), type);
            count().transformation.scale.value.x = count().transformation.scale.value.y = factor;

            // A scale of the user's own no longer matches a named preset.
            if (type == kActualSize)
                LayerUserData::of (count())->transformationPresetName = "Custom";

            settings.ScaleLayers();
            onChange();
        }

        Settings& settings;
        CountRows numbers { table };
        CheckButton fit;
        KvMyLabel percent { "Scale", {} };
    };

    // Each move has a switch and two radio buttons for its kind. A click changes only buttons;
    // take() then reads all six and sets both moves from them.
    class TickfallMoveComp : public WizardPanel
    {
    public:
        explicit TickfallMoveComp (Settings& edited) : WizardPanel ("Choose Moves"), settings (edited)
        {
            setNote ("A reveal uncovers the count or hides it again, a wipe crosses the whole picture.");
            add (in, "In", 1);
            add (out, "Out", 2);
        }

        void refresh() override
        {
            show (in, Settings::inLayer);
            show (out, Settings::outLayer);
        }

    private:
        struct Move { FormCheckButton isOn, wipe, reveal; };

        // The two moves need different groups, or choosing a kind for one would clear the choice
        // of the other. Group 0 means no group, which leaves the switch independent.
        void add (Move& move, const String& way, int group)
        {
            constexpr int indent = 15;
            move.isOn.setName (way + " Move");
            move.wipe.setName ("Wipe " + way);
            move.reveal.setName ("Reveal " + way);

            for (auto* button : { &move.isOn, &move.wipe, &move.reveal })
            {
                addToggle (*button, button == &move.isOn ? 0 : indent);
                button->setRadioGroupId (button == &move.isOn ? 0 : group, dontSendNotification);
                // A radio button that goes off because its partner was chosen can report a click
                // too. It is ignored, so one choice leads to one take().
                button->onClick = [this, button]
                {
                    if (button->getRadioGroupId() == 0 || button->getToggleState())
                        take();
                };
            }
        }

        // A move that is off keeps its kind for when it is switched on again.
        void show (Move& move, Settings::Layers place)
        {
            const bool isOn = settings.isUsed (place);
            move.isOn.setToggleState (isOn, dontSendNotification);
            move.wipe.setEnabled (isOn);
            move.reveal.setEnabled (isOn);

            // While a move is off, the settings no longer hold its kind and the buttons alone
            // remember it. They are then set only if neither is on yet, as when the panel is first
            // shown. Turning one on clears the other through their group.
            if (isOn || ! (move.wipe.getToggleState() || move.reveal.getToggleState()))
                (settings.clipOn (place) == Settings::wipeClip ? move.wipe : move.reveal).setToggleState (true, dontSendNotification);
        }

        // The switch is asked first, then the wipe, and a reveal is what remains. With In off and
        // Wipe In still chosen, the result is noInMove. Both moves are set before onChange(), so
        // nobody sees one new and one old.
        void take()
        {
            settings.SetInMove (! in.isOn.getToggleState() ? Settings::noInMove
                                : in.wipe.getToggleState() ? Settings::wipeIn : Settings::revealIn);
            settings.SetOutMove (! out.isOn.getToggleState() ? Settings::noOutMove
                                 : out.wipe.getToggleState() ? Settings::wipeOut : Settings::revealOut);
            onChange();
        }

        Settings& settings;
        Move in, out;
    };

    // One toggle for each layer's sound, indexed by layer, so the order on the panel can differ
    // from that of Layers.
    class TickfallNoisewellComp : public WizardPanel
    {
    public:
        explicit TickfallNoisewellComp (Settings& edited) : WizardPanel ("Choose Noisewell",
                                                                         "Choose the Preferred Noisewell for your Tickfall"),
                                                                             settings (edited)
        {
            setNote ("Noisewell stands for sound effects. Tickfall is that of the numbers.");

            for (const auto& [place, name] : { std::pair (Settings::countLayer, "Tickfall"), { Settings::inLayer, "In Move" },
                                               { Settings::outLayer, "Out Move" } })
            {
                auto& toggle = toggles[place];
                toggle.setName (name);
                addToggle (toggle);
                // The structured binding is copied under its own name, as a plain capture of it
                // isn't allowed before C++20. The toggle is an array member and outlives the loop,
                // so a reference to it is enough.
                toggle.onClick = [this, &toggle, place = place]
                {
                    settings.setHeard (place, toggle.getToggleState());
                    onChange();
                };
            }
        }

        void refresh() override
        {
            for (int i = 0; i < Settings::numLayers; ++i)
            {
                // The sound of an unused layer can't be changed. The tick shows whether the sound
                // layer is on now, not the wish that soundIsWanted keeps.
                toggles[i].setEnabled (settings.isUsed (i));
                toggles[i].setToggleState (settings.isHeard (i), dontSendNotification);
            }
        }

    private:
        Settings& settings;
        FormCheckButton toggles[Settings::numLayers];
    };

    // The rows are functions that read item and settings when called, so they show later changes
    // too. Both are held by reference and have to outlive the summary.
    std::unique_ptr<SettingSummary> makeSummary (const KvBatchItemDS& item, const Settings& s)
    {
        const auto moveOn = [&s] (Settings::Layers place, const char* way)
        {
            // place and way are copied, because the outer call is over by the time the row is
            // read.
            return [&s, place, way]
            {
                return ! s.isUsed (place) ? String ("None") : String (s.clipOn (place) == Settings::wipeClip ? "Wipe " : "Reveal ") + way;
            };
        };

        auto summary = std::make_unique<SettingSummary> ("Settings Summary", "Set these settings as Default for ", "Tickfall");
        addPictureRows (*summary, item, "Field");
        summary->addRow ("Scale Type", [&] { return isFitted (s) ? "Scale To Fit" : "No Scale"; });
        summary->addRow ("Location", [&] { return item.outputSettings->saveLocation; });

        // Moves and numbers mean something only for a count, so a revealer or a wipe alone goes
        // without these rows.
        if (s.isCount())
        {
            summary->addHeading ("Tickfall");
            summary->addRow ("Count", [&]
            {
                // 10 to 0 is "Down". Base is -1, so 1 to base is "Down" as well, while equal
                // numbers are called "Up".
                const auto way = s.startCount > s.endCount ? "Down, " : "Up, ";
                return way + CountRows::nameOf (s.startCount) + " to " + CountRows::nameOf (s.endCount);
            });
            summary->addRow ("In Move", moveOn (Settings::inLayer, "In"));
            summary->addRow ("Out Move", moveOn (Settings::outLayer, "Out"));
        }

        summary->addHeading ("Audio");
        summary->addRow ("Noisewell", [&] { return s.disableAudio ? "NONE" : "NWX"; });
        addSoundRows (*summary, item, "Track Options", true);
        return summary;
    }
}

// Each panel goes on the page added last, so the order of these calls is the order the user sees.
// The panels work directly on the item's settings.
void runTickfallWizard (KvBatchItemDS& item)
{
    enum { chequered = 1, nothing };
    auto& settings = dynamic_cast<Settings&> (*item.itemSettings);

    // Comes before any panel is made, so that none of them starts from an output the item can't
    // have.
    dropImpossibleOutput (item);

    std::vector<PreviewComponent::Background> backgrounds { { "Checkerboard", chequered, true }, { "None ", nothing } };
    ItemWizard wizard (item, "Tickfalls", std::make_unique<PreviewComponent> (item, std::move (backgrounds), chequered),
                       "Korvane 3 - Tickfalls Wizard");

    wizard.addPage ("Select the Canvas dimensions for Tickfall");
    wizard.add<CanvasSetting> (item, "Tickfall");

    // A revealer or a wipe alone has no numbers or moves to choose, and goes from the canvas
    // straight to the output.
    if (settings.isCount())
    {
        wizard.addPage ("Set the count for Tickfall");
        wizard.add<TickfallCountComp> (settings);
        wizard.addPage ("Choose the moves for Tickfall");
        wizard.add<TickfallMoveComp> (settings);
        wizard.addPage ("Choose Noisewell for your Tickfall");
        wizard.add<TickfallNoisewellComp> (settings);
        wizard.add<AudioSetting> (item, "Tickfall");
    }

    wizard.addPage ("Set the output settings for Tickfall");
    wizard.add<WzrdVideoOutputFormatComponent> (item, "Tickfall");
    wizard.add<TickfallTrackOptionComponent> (item, "Tickfall");
    wizard.add<OutPutSettingsSaveLocation> (item);
    // The wizard is a local object, so all of its work has to be done before run() returns.
    wizard.run ("Settings Summary and Help note", makeSummary (item, settings));
}
