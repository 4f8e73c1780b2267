/*
 * Asks in a modal dialog how a movie or a still is to be compressed. Both functions fill an
 * OptionsWindow from the caller's settings, run it and write back only after OK. Quality is stored
 * as 0 to 1024 but shown as 0 to 100, and the window converts both ways. For movies, the chosen
 * codec decides which other controls are enabled.
 */
#include <platform/media/Movie.h>
#include <platform/media/Still.h>
#include <toolkit/PlaceWhenShown.h>

namespace media
{
    namespace
    {
        constexpr int bestQuality = 1024;

        // A dialog with lists and a slider; what doesn't apply to the codec is greyed out.
        class OptionsWindow : public juce::AlertWindow
        {
        public:
            explicit OptionsWindow (const juce::String& title) : AlertWindow (title, {}, juce::MessageBoxIconType::NoIcon)
            {
                // The numbers come back from runModalLoop(); the callers take all but 1 as
                // cancelled.
                addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
                addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
            }

            void addDepth (int depth)
            {
                addComboBox ("depth", { "Colors", "Colors and alpha" }, "Channels");
                // A depth other than 32 shows as plain colours, and depth() then answers 24.
                getComboBoxComponent ("depth")->setSelectedItemIndex (depth == 32 ? 1 : 0, juce::dontSendNotification);
            }

            void addQuality (int value)
            {
                quality.setRange (0, 100, 1);
                // The slider has whole steps, so a value can shift a little: 512 shows as 50 and
                // comes back as 512, but 500 shows as 49 and comes back as 502.
                quality.setValue (juce::jlimit (0, bestQuality, value) * 100.0 / bestQuality, juce::dontSendNotification);
                quality.setTextBoxStyle (juce::Slider::TextBoxRight, false, 50, 22);
                quality.setBounds (0, 5, 300, 24);    // its track is at the top, close to the caption
                qualityArea.setSize (300, 29);
                qualityArea.addAndMakeVisible (quality);
                addCustomComponent (&qualityArea);
            }

            juce::ComboBox& list (const char* name) const    { return *getComboBoxComponent (name); }
            int depth() const                                { return list ("depth").getSelectedItemIndex() == 1 ? 32 : 24; }
            int chosenQuality() const                        { return juce::roundToInt (quality.getValue() * bestQuality / 100); }

            void mouseDown (const juce::MouseEvent& e) override
            {
                place.letGo();
                AlertWindow::mouseDown (e);
            }

            // The dialog doesn't own custom components, so they live here as members.
            juce::Component qualityArea { "Quality (%)" };
            juce::Slider quality;

        private:
            PlaceWhenShown place { *this };
        };
    }

    bool showMovieOptions (MovieCodec& codec)
    {
        const auto& choices = MovieWriter::choices();
        juce::StringArray names;

        for (auto& c : choices)
            names.add (c.name);

        OptionsWindow window ("Movie Options");
        window.addComboBox ("codec", names, "Compression");
        window.addDepth (codec.depth);
        window.addQuality (codec.quality);

        auto &codecs = window.list ("codec"), &depth = window.list ("depth");
        const auto* current = MovieWriter::choice (codec.codec);

        // Comes back with the next codec that has a choice. Who had none until now hasn't given up his transparency.
        int chosenDepth = current == nullptr || current->alpha ? depth.getSelectedItemIndex() : 1;
        depth.onChange = [&] { chosenDepth = depth.isEnabled() ? depth.getSelectedItemIndex() : chosenDepth; };    // greyed it tells, too

        const auto showWhatApplies = [&]
        {
            // The list was filled in the order of choices, so one index fits both.
            const auto& choice = choices[(size_t) codecs.getSelectedItemIndex()];
            depth.setEnabled (choice.alpha);
            depth.setSelectedItemIndex (choice.alpha ? chosenDepth : 0, juce::dontSendNotification);
            window.quality.setEnabled (choice.quality);
        };

        // A codec that cannot be written any more gives way to the first one, Animation.
        codecs.setSelectedItemIndex (current != nullptr ? (int) (current - choices.data()) : 0, juce::dontSendNotification);
        codecs.onChange = showWhatApplies;
        // The selection above sends no notification, so the controls are set by hand once.
        showWhatApplies();

        if (window.runModalLoop() != 1)
            return false;

        const auto& choice = choices[(size_t) codecs.getSelectedItemIndex()];
        codec.codec = choice.codec;
        // Without alpha the list stands at its first item, which gives 24.
        codec.depth = window.depth();

        if (choice.quality)
            codec.quality = window.chosenQuality();

        return true;
    }

    bool showStillOptions (FourCC type, StillOptions& options)
    {
        const bool isJpeg = type == 'JPEG';
        OptionsWindow window ("Image Options");

        // A quality outside 0 to 1024 counts as not chosen and starts at 921, which shows as 90.
        if (isJpeg)
            window.addQuality (options.quality >= 0 && options.quality <= bestQuality ? options.quality : bestQuality * 9 / 10);
        else
            window.addDepth (stillDepth (type, options));

        if (window.runModalLoop() != 1)
            return false;

        // The window for a JPEG has no depth list, so depth() must not be called there.
        options.depth = isJpeg ? 24 : window.depth();

        if (isJpeg)
            options.quality = window.chosenQuality();

        return true;
    }
}
